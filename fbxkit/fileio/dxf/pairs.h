#pragma once

#include <cstdint>
#include <string_view>

#include "fbxkit/foundation/text_lines.h"
#include "fbxkit/mathematics/vectors.h"

namespace fbxkit {

/// Walks through the text of a DXF file, which is pairs of lines: a group code that says what the value on
/// the next line is. Code 0 begins something new, such as an entity, and names it.
class FbxDxfPairs {
public:
    explicit FbxDxfPairs(std::string_view text) : lines(text) {}

    /// Moves to the next pair. False at the end of the text.
    bool Next();
    /// Moves to the next pair with code 0. False at the end of the text.
    bool NextEntity();
    /// Moves to the next pair of the present entity. False at the end of the text, and before a pair that
    /// begins another entity, which stays to be read.
    bool NextInEntity();
    /// Moves to the next entity if that has the given name. False, without a move, if not.
    bool TakeEntity(std::string_view name);

    int GetCode() const { return code; }
    /// The value, without white space at either end.
    std::string_view GetValue() const { return value; }
    bool Is(int wantedCode, std::string_view wantedValue) const {
        return code == wantedCode && value == wantedValue;
    }
    // 0 when the value is no number.
    double GetNumber() const;
    std::int32_t GetInteger() const;
    /// Puts the value into the point if it is one of its coordinates, which have the codes 10, 20 and 30.
    void TakeCoordinate(FbxVec3& point) const;

    /// The lines behind the pair: a place to return to.
    const FbxTextLines& GetRest() const { return lines; }
    void ReturnTo(const FbxTextLines& rest) { lines = rest; }

private:
    FbxTextLines lines;
    int code = 0;
    std::string_view value;
};

}  // namespace fbxkit
