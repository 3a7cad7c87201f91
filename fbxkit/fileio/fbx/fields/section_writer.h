#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <span>
#include <string_view>

#include "fbxkit/foundation/allocator.h"

namespace fbxkit {

/// The bytes of a binary section while it is written. They go to the file as a whole, so that a section that
/// fails leaves no trace there.
class FbxSectionWriter {
public:
    struct Layout {
        bool hasWideOffsets;
        bool isBigEndian;
        std::int64_t begin;  // of the bytes, in the file
    };
    explicit FbxSectionWriter(const Layout& layout) : layout(layout) {}

    /// The field ends with EndField, also when it has a block.
    void BeginField(std::string_view name);
    void EndField();
    bool HasOpenField() const { return fields.back().isOpen; }
    /// Of the open field, behind its values.
    void BeginBlock() { fields.emplace_back(); }
    void EndBlock();
    bool IsInBlock() const { return fields.size() > 1; }

    template <class T>
    void AddNumber(char typeCode, T number) {
        bytes.push_back(typeCode);
        Append(number);
        CountValue();
    }
    /// "Class::Name" is the name of an object.
    void AddString(std::string_view text);
    void AddBlob(std::string_view content);

    // What stands behind the last field.

    void AppendEndOfFields();
    void AppendBytes(std::string_view content) { bytes.insert(bytes.end(), content.begin(), content.end()); }
    /// Ends a section that begins there; 0 stands for the first one.
    void AppendTrailer(std::int64_t sectionBegin, int version);

    std::int64_t GetEnd() const { return layout.begin + std::ssize(bytes); }
    std::span<const char> GetBytes() const { return bytes; }

private:
    struct Field {
        bool isOpen = false;
        std::size_t head = 0;
        std::size_t valuesBegin = 0;
        std::size_t valuesEnd = 0;
        std::int64_t valueCount = 0;
    };

    template <class T>
    void Store(std::size_t place, T number) {
        char* const begin = bytes.data() + place;
        std::memcpy(begin, &number, sizeof number);
        if (layout.isBigEndian) std::reverse(begin, begin + sizeof number);
    }
    template <class T>
    void Append(T number) {
        bytes.resize(bytes.size() + sizeof number);
        Store(bytes.size() - sizeof number, number);
    }
    void StoreHead(std::size_t place, std::int64_t end, std::int64_t valueCount, std::int64_t valuesSize);
    void CountValue();

    const Layout layout;
    Vector<char> bytes;
    Vector<Field> fields = Vector<Field>(1);  // the last one of each block around the place
};

}  // namespace fbxkit
