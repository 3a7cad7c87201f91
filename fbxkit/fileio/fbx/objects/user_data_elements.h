#pragma once

#include "fbxkit/fileio/fbx/objects/element_reader.h"

namespace fbxkit {

/// Reads all "LayerElementUserData" blocks, which `field` names, and appends an element for each. The values
/// of such an element are columns of several types; an element with a column of an unknown type is left out.
void ReadUserDataElements(FbxElementReader& reader, std::string_view field, const FbxElementFormat& format,
                          FbxElementList& elements);

}  // namespace fbxkit
