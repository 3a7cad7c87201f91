#include "fbxkit/fileio/dxf/pairs.h"

#include "fbxkit/foundation/numbers.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

bool FbxDxfPairs::Next() {
    std::string_view codeLine;
    if (!lines.Next(codeLine) || !lines.Next(value)) return false;
    FbxTrimStart(value);
    FbxTrimEnd(value);
    std::int32_t number = 0;
    // A line that isn't a number leaves the code as it was.
    if (FbxReadNumber(codeLine, number) != codeLine.data()) code = number;
    return true;
}

bool FbxDxfPairs::NextEntity() {
    while (Next()) {
        if (code == 0) return true;
    }
    return false;
}

bool FbxDxfPairs::NextInEntity() {
    const FbxTextLines start = lines;
    if (!Next()) return false;
    if (code != 0) return true;
    lines = start;
    return false;
}

bool FbxDxfPairs::TakeEntity(std::string_view name) {
    const FbxTextLines start = lines;
    if (Next() && Is(0, name)) return true;
    lines = start;
    return false;
}

double FbxDxfPairs::GetNumber() const {
    return FbxNumberFromText<double>(value);
}

std::int32_t FbxDxfPairs::GetInteger() const {
    return FbxNumberFromText<std::int32_t>(value);
}

void FbxDxfPairs::TakeCoordinate(FbxVec3& point) const {
    if (code == 10) point.x = GetNumber();
    if (code == 20) point.y = GetNumber();
    if (code == 30) point.z = GetNumber();
}

}  // namespace fbxkit
