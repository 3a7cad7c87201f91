#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/mathematics/transform_matrix.h"
#include "fbxkit/mathematics/vectors.h"

struct _xmlNode;

namespace fbxkit {

/// Reads the numbers and words in the text of an element, one behind the other:
///
///     FbxColladaTextCursor(color).ReadVec3(value);
///
/// A read that fails answers false and leaves 0 in the component that it failed at (infinity for a number
/// that is too large); those behind it stay as they were.
class FbxColladaTextCursor {
public:
    /// A null element has no text.
    explicit FbxColladaTextCursor(const _xmlNode* element);
    /// The text has to outlive the cursor.
    explicit FbxColladaTextCursor(std::string_view text) : rest(text) {}
    FbxColladaTextCursor(const FbxColladaTextCursor&) = delete;
    FbxColladaTextCursor& operator=(const FbxColladaTextCursor&) = delete;

    bool Read(std::int32_t& value);
    bool Read(double& value);
    bool Read(std::span<double> values);
    bool ReadVec3(FbxVec3& value);
    /// Reads three numbers. The fourth component becomes 1.
    bool ReadPoint(FbxVec4& value);
    bool ReadVec4(FbxVec4& value);
    /// Reads a matrix. Files have the translation in the last column, the result has it in the last row.
    bool ReadMatrix(FbxTransformMatrix& value);
    /// Reads a word, up to the next white space. False and an empty word at the end.
    bool ReadToken(std::string_view& token);

    // Whole arrays, at most `limit` values: one more than expected shows that there are too many.

    /// Reads all numbers up to the first word. Leaves out what is no number, such as a lone sign.
    Vector<double> ReadDoubles(std::size_t limit = SIZE_MAX);
    /// Reads integers up to the first thing that is none.
    Vector<std::int32_t> ReadInts(std::size_t limit = SIZE_MAX);
    /// Reads all words. The texts live as long as the document.
    Vector<std::string_view> ReadTokens(std::size_t limit = SIZE_MAX);

    std::string_view GetRest() const { return rest; }

private:
    std::size_t EstimateCount(std::size_t limit) const;

    FbxUtf8String joinedText;  // of an element whose text is in several pieces
    std::string_view rest;
};

/// The first number in the element's text; 0 when there is none.
double FbxColladaReadDouble(const _xmlNode* element);
/// The first word in the element's text.
FbxUtf8String FbxColladaReadToken(const _xmlNode* element);

/// All of the element's text, without white space around it.
FbxUtf8String FbxColladaReadText(const _xmlNode* element);

/// The array of a "source" element and what its accessor says. The numbers come from the file as they are.
struct FbxColladaSource {
    enum Kind { kNumbers, kNames };
    FbxColladaSource(const _xmlNode* source, Kind kind);
    /// The element with the values of a "source" element; null when it has none of this kind.
    static _xmlNode* FindArray(const _xmlNode* source, Kind kind);

    std::int32_t count = 0;   // of groups
    std::int32_t stride = 1;  // values in a group
    std::int32_t offset = 0;  // of the first group in the array
    FbxColladaTextCursor text;
};

}  // namespace fbxkit
