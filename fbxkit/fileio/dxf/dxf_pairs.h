#pragma once

#include <cstdint>
#include <string_view>

#include "fbxkit/mathematics/vectors.h"

namespace fbxkit {

/// Walks through the text of a DXF file, which is pairs of lines: a group code that says what the value on
/// the next line is. Code 0 begins something new, such as an entity, and names it.
class FbxDxfPairs {
public:
    explicit FbxDxfPairs(std::string_view text)
        : next(text.data()), textStart(next), textEnd(next + text.size()) {}

    /// These answer false at the end of the text.
    bool Next();
    /// The next pair with code 0.
    bool NextEntity();
    /// The next pair of the present entity. False at the one that begins another entity; it stays to be read.
    bool NextInEntity();
    /// Goes on to the next entity, but only if it is one of that name.
    bool TakeEntity(std::string_view name);

    int GetCode() const { return code; }
    /// Without the blanks around it.
    std::string_view GetValue() const { return value; }
    bool Is(int wantedCode, std::string_view wantedValue) const {
        return code == wantedCode && value == wantedValue;
    }
    // 0 when the value is no number.
    double GetNumber() const;
    std::int32_t GetInteger() const;
    /// Puts the value into the point if it is one of its coordinates, which have the codes 10, 20 and 30.
    void TakeCoordinate(FbxVec3& point) const;

    std::int64_t GetSize() const { return textEnd - textStart; }
    std::int64_t GetPosition() const { return next - textStart; }
    void SetPosition(std::int64_t position) { next = textStart + position; }

private:
    bool NextLine(std::string_view& line);

    const char* next;
    const char* textStart;
    const char* textEnd;
    int code = 0;  // a byte order mark may hide the first, which is always this
    std::string_view value;
};

}  // namespace fbxkit
