#include "fbxkit/fileio/fbx/fields/section_writer.h"

#include "fbxkit/fileio/fbx/fields/engine.h"

namespace fbxkit {

// Fields

void FbxSectionWriter::StoreHead(std::size_t place, std::int64_t end, std::int64_t valueCount,
                                 std::int64_t valuesSize) {
    for (const std::int64_t number : {end, valueCount, valuesSize}) {
        if (layout.hasWideOffsets) {
            Store(place, number);
            place += sizeof(std::uint64_t);
        } else {
            Store(place, static_cast<std::uint32_t>(number));
            place += sizeof(std::uint32_t);
        }
    }
}

void FbxSectionWriter::BeginField(std::string_view name) {
    Field& field = fields.back();
    field = {.isOpen = true, .head = bytes.size()};
    bytes.resize(bytes.size() + (layout.hasWideOffsets ? 24 : 12));
    bytes.push_back(static_cast<char>(name.size()));
    AppendBytes(name);
    field.valuesBegin = field.valuesEnd = bytes.size();
}

void FbxSectionWriter::EndField() {
    Field& field = fields.back();
    StoreHead(field.head, GetEnd(), field.valueCount,
              static_cast<std::int64_t>(field.valuesEnd - field.valuesBegin));
    field.isOpen = false;
}

void FbxSectionWriter::EndBlock() {
    AppendEndOfFields();
    fields.pop_back();
}

/// A field without an end, a name and anything else.
void FbxSectionWriter::AppendEndOfFields() {
    bytes.resize(bytes.size() + (layout.hasWideOffsets ? 25 : 13));
}

// Values

void FbxSectionWriter::CountValue() {
    ++fields.back().valueCount;
    fields.back().valuesEnd = bytes.size();
}

void FbxSectionWriter::AddBlob(std::string_view content) {
    bytes.push_back('R');
    Append(static_cast<std::uint32_t>(content.size()));
    AppendBytes(content);
    CountValue();
}

/// The name of an object comes first in the file, then the bytes 0 and 1, then its class.
void FbxSectionWriter::AddString(std::string_view text) {
    constexpr std::string_view kSeparator = "::";
    const std::size_t classEnd = text.find(kSeparator);
    bytes.push_back('S');
    Append(static_cast<std::uint32_t>(text.size()));
    if (classEnd == std::string_view::npos) {
        AppendBytes(text);
    } else {
        AppendBytes(text.substr(classEnd + kSeparator.size()));
        AppendBytes({"\0\1", kSeparator.size()});
        AppendBytes(text.substr(0, classEnd));
    }
    CountValue();
}

// The end of a section

void FbxSectionWriter::AppendTrailer(std::int64_t sectionBegin, int version) {
    constexpr std::int64_t kAlignment = 16;
    constexpr std::size_t kReserved = 120;
    bytes.resize(bytes.size() + static_cast<std::size_t>(kAlignment - GetEnd() % kAlignment));
    Append(static_cast<std::uint32_t>(sectionBegin == 0 ? 0 : GetEnd() - sectionBegin));
    Append(static_cast<std::uint32_t>(version));
    bytes.resize(bytes.size() + kReserved);
    AppendBytes({reinterpret_cast<const char*>(kFbxFooterId.data()), kFbxFooterId.size()});
}

}  // namespace fbxkit
