#include "fbxkit/fileio/fbx/legacy/engine.h"

#include <gtest/gtest.h>
