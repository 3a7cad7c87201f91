#pragma once

#include <vector>

#include "fbxkit/fileio/fbx/fields/file.h"

namespace fbxkit::test {

/// Touches everything that can be read. Answers the number of fields.
inline int ReadEverything(FbxFieldFile& file, int depth = 0) {
    int count = 0;
    while (depth < 50 && file.OpenNextField()) {
        ++count;
        for (int i = 0; file.RemainingValueCount() != 0; ++i) {
            std::vector<double> doubles;
            if (!file.NextArrayInto(doubles) && file.NextIntArray().empty()) file.NextString();
            if (i % 3 == 0) file.NextBlob();
            if (i % 3 == 1) file.NextDouble();
        }
        if (const FbxFieldBlock block(file); block) count += ReadEverything(file, depth + 1);
    }
    return count;
}

}  // namespace fbxkit::test
