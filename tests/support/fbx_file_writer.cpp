#include "tests/support/fbx_file_writer.h"

#include <zlib.h>

#include <algorithm>
#include <array>
#include <bit>
#include <charconv>
#include <cstring>
#include <stdexcept>
#include <type_traits>

#include "fbxkit/fileio/fbx/fields/base64.h"
#include "fbxkit/fileio/fbx/fields/block_cipher.h"
#include "fbxkit/fileio/fbx/fields/section_trailer.h"
#include "fbxkit/foundation/fixed_texts.h"

namespace fbxkit::test {

namespace {

constexpr char kCreationTime[] = "2024-05-17 12:34:56:780";

template <class T>
constexpr char kTypeCode = std::is_same_v<T, char>           ? 'C'
                           : std::is_same_v<T, std::int16_t> ? 'Y'
                           : std::is_same_v<T, std::int32_t> ? 'I'
                           : std::is_same_v<T, std::int64_t> ? 'L'
                           : std::is_same_v<T, float>        ? 'F'
                           : std::is_same_v<T, double>       ? 'D'
                           : std::is_same_v<T, bool>         ? 'B'
                           : std::is_same_v<T, std::uint8_t> ? 'c'
                                                             : '?';

std::vector<FbxField> HeaderFields(const FbxWriteOptions& options) {
    std::vector<FbxField> fields = {{"FBXHeaderVersion", {options.headerVersion}},
                                    {"FBXVersion", {options.version}}};
    if (options.isEncrypted) fields.push_back({"EncryptionType", {1}});
    fields.insert(fields.end(), options.headerFields.begin(), options.headerFields.end());
    return fields;
}

/// Files before version 7 have lists of values instead.
bool HasArrays(const FbxWriteOptions& options) {
    return options.version >= 7000;
}

// --- Binary ----------------------------------------------------------------------

class BinaryWriter {
public:
    explicit BinaryWriter(const FbxWriteOptions& options) : options(options) {
        AppendText(kBinaryFileMagic);
        AppendText({"\0\x1A", 2});
        Append(static_cast<std::uint8_t>(options.isBigEndian));
        Append(static_cast<std::uint32_t>(options.version));
        AppendField({"FBXHeaderExtension", {}, HeaderFields(options)});
        if (options.isEncrypted) AppendKey();
    }

    void AppendSection(const std::vector<FbxField>& fields) {
        const std::size_t start = bytes.size();
        const FbxFieldFileId fileId = FbxMakeFileId(kCreationTime);
        if (options.hasTrailer) {
            const auto* const idBytes = reinterpret_cast<const std::byte*>(fileId.data());
            AppendField({"FileId", {FbxBlob(idBytes, idBytes + fileId.size())}});
            AppendField({"CreationTime", {kCreationTime}});
        }
        for (const FbxField& field : fields) AppendField(field);
        AppendClosingField();
        if (!options.hasTrailer) return;

        AppendBytes(FbxMakeSectionCode(fileId, kCreationTime));
        bytes.resize(bytes.size() / 16 * 16 + 16);
        Append(static_cast<std::uint32_t>(sectionCount++ == 0 ? 0 : bytes.size() - start));
        Append(static_cast<std::uint32_t>(options.version));
        bytes.resize(bytes.size() + 120);
        AppendBytes(kFbxFooterId);
    }

    std::vector<std::byte> Finish() {
        if (options.isEncrypted) {
            bytes.resize(encryptedFrom + (bytes.size() - encryptedFrom + 15) / 16 * 16);
            FbxBlockCipher(Key()).Encrypt(std::span(bytes).subspan(encryptedFrom));
            AppendChecksum();
        }
        return std::move(bytes);
    }

private:
    static std::span<const std::byte, 16> Key() {
        return std::as_bytes(std::span<const char, 16>("key of this test", 16));
    }

    template <class T>
    void Append(T number) {
        std::array<std::byte, sizeof(T)> raw = std::bit_cast<std::array<std::byte, sizeof(T)>>(number);
        if (options.isBigEndian) std::ranges::reverse(raw);
        bytes.insert(bytes.end(), raw.begin(), raw.end());
    }
    void AppendText(std::string_view text) { AppendBytes(text); }
    template <class Range>
    void AppendBytes(const Range& range) {
        for (const std::byte byte : std::as_bytes(std::span(range))) bytes.push_back(byte);
    }

    void AppendOffset(std::size_t offset) {
        if (options.version >= 7500) {
            Append(static_cast<std::uint64_t>(offset));
        } else {
            Append(static_cast<std::uint32_t>(offset));
        }
    }
    void PatchOffsets(std::size_t at, std::initializer_list<std::size_t> offsets) {
        std::vector<std::byte> all = std::move(bytes);
        bytes.clear();
        for (const std::size_t offset : offsets) AppendOffset(offset);
        std::ranges::copy(bytes, all.begin() + static_cast<std::ptrdiff_t>(at));
        bytes = std::move(all);
    }

    void AppendField(const FbxField& field) {
        const std::size_t start = bytes.size();
        for (int i = 0; i < 3; ++i) AppendOffset(0);
        Append(static_cast<std::uint8_t>(field.name.size()));
        AppendText(field.name);
        const std::size_t valuesStart = bytes.size();
        valueCount = 0;
        for (const FbxValue& value : field.values) std::visit([&](const auto& v) { AppendValue(v); }, value);
        const std::size_t valuesSize = bytes.size() - valuesStart;
        const std::size_t ownValueCount = valueCount;
        for (const FbxField& inner : field.block) AppendField(inner);
        if (!field.block.empty() || field.hasEmptyBlock) AppendClosingField();
        PatchOffsets(start, {bytes.size(), ownValueCount, valuesSize});
    }
    void AppendClosingField() {
        for (int i = 0; i < 3; ++i) AppendOffset(0);
        Append(std::uint8_t{0});
    }

    template <class T>
    void AppendValue(const T& number) {
        Append(kTypeCode<T>);
        Append(number);
        ++valueCount;
    }
    void AppendValue(const std::string& text) {
        std::string stored = text;
        if (const std::size_t at = text.find("::"); at != std::string::npos) {
            stored = text.substr(at + 2) + std::string("\0\1", 2) + text.substr(0, at);
        }
        Append('S');
        Append(static_cast<std::uint32_t>(stored.size()));
        AppendText(stored);
        ++valueCount;
    }
    void AppendValue(const FbxBlob& blob) {
        Append('R');
        Append(static_cast<std::uint32_t>(blob.size()));
        AppendBytes(blob);
        ++valueCount;
    }
    template <class T>
    void AppendValue(const std::vector<T>& array) {
        if (!HasArrays(options)) {
            for (const T element : array) {
                if constexpr (sizeof(T) == 1) {
                    AppendValue(static_cast<std::int32_t>(element));
                } else {
                    AppendValue(element);
                }
            }
            return;
        }
        ++valueCount;
        std::vector<std::byte> rest = std::move(bytes);
        bytes.clear();
        for (const T element : array) Append(element);
        std::vector<std::byte> stored = std::move(bytes);
        if (options.deflatesArrays) stored = Deflate(stored);
        bytes = std::move(rest);

        Append(static_cast<char>(kTypeCode<T> | 0x20));
        Append(static_cast<std::uint32_t>(array.size()));
        Append(static_cast<std::uint32_t>(options.deflatesArrays));
        Append(static_cast<std::uint32_t>(stored.size()));
        AppendBytes(stored);
    }
    static std::vector<std::byte> Deflate(const std::vector<std::byte>& plain) {
        uLongf size = compressBound(plain.size());
        std::vector<std::byte> packed(size);
        const int result = compress2(reinterpret_cast<Bytef*>(packed.data()), &size,
                                     reinterpret_cast<const Bytef*>(plain.data()), plain.size(), 3);
        if (result != Z_OK) throw std::runtime_error("deflate failed");
        packed.resize(size);
        return packed;
    }

    void AppendKey() {
        AppendClosingField();
        std::array<std::byte, 160> block = {};
        std::ranges::copy(Key(), block.begin() + 38);
        AppendBytes(block);
        encryptedFrom = bytes.size();
    }
    // CRC-32 with the highest bit first, bit by bit.
    void AppendChecksum() {
        std::uint32_t checksum = ~0U;
        for (const std::byte byte : bytes) {
            checksum ^= std::to_integer<std::uint32_t>(byte) << 24;
            for (int bit = 0; bit < 8; ++bit) checksum = checksum << 1 ^ (checksum >> 31 ? 0x04C11DB7U : 0);
        }
        for (int shift = 24; shift >= 0; shift -= 8)
            bytes.push_back(static_cast<std::byte>(~checksum >> shift));
    }

    const FbxWriteOptions& options;
    std::vector<std::byte> bytes;
    std::size_t valueCount = 0;  // of the current field
    std::size_t encryptedFrom = 0;
    int sectionCount = 0;
};

// --- ASCII -----------------------------------------------------------------------

class AsciiWriter {
public:
    explicit AsciiWriter(bool hasArrays) : hasArrays(hasArrays) {}

    void AppendField(const FbxField& field) {
        Indent();
        text += field.name + ":";
        const char* separator = " ";
        for (const FbxValue& value : field.values) {
            text += separator;
            separator = ", ";
            std::visit([&](const auto& v) { AppendValue(v); }, value);
        }
        const bool isArray = text.ends_with('}');
        if (!isArray && (!field.block.empty() || field.hasEmptyBlock)) {
            text += " {\n";
            ++level;
            for (const FbxField& inner : field.block) AppendField(inner);
            --level;
            Indent();
            text += "}";
        }
        text += "\n";
    }

    std::string text;

private:
    void Indent() { text.append(static_cast<std::size_t>(level), '\t'); }

    template <class T>
    void AppendValue(T number) {
        if constexpr (std::is_same_v<T, char>) {
            text += number;
        } else {
            char digits[32];
            text.append(digits, std::to_chars(digits, digits + sizeof digits, number).ptr);
        }
    }
    void AppendValue(bool flag) { text += flag ? '1' : '0'; }
    void AppendValue(const std::string& value) {
        text += '"';
        for (const char c : value) {
            if (c == '"') {
                text += "&quot;";
            } else if (c == '\n') {
                text += "&lf;";
            } else if (c == '\r') {
                text += "&cr;";
            } else {
                text += c;
            }
        }
        text += '"';
    }
    void AppendValue(const FbxBlob& blob) {
        FbxUtf8String encoded;
        FbxBase64EncodeToString(blob, encoded);
        text += '"' + std::string(encoded.GetText()) + '"';
    }
    template <class T>
    void AppendValue(const std::vector<T>& array) {
        if (!hasArrays) return AppendList(array);
        text.append("*").append(std::to_string(array.size())).append(" {\n");
        Indent();
        text += "\ta: ";
        AppendList(array);
        text += "\n";
        Indent();
        text += "}";
    }

    template <class T>
    void AppendList(const std::vector<T>& list) {
        for (std::size_t i = 0; i < list.size(); ++i) {
            if (i != 0) text += ",";
            AppendValue(static_cast<T>(list[i]));
        }
    }

    const bool hasArrays;
    int level = 0;
};

std::vector<std::byte> WriteAscii(const std::vector<FbxField>& fields, const FbxWriteOptions& options) {
    AsciiWriter writer(HasArrays(options));
    writer.text = "; FBX " + std::to_string(options.version / 1000) + "." +
                  std::to_string(options.version / 100 % 10) + "." + std::to_string(options.version % 100) +
                  " project file\n; ----------------\n\n";
    writer.AppendField({"FBXHeaderExtension", {}, HeaderFields(options)});
    for (const FbxField& field : fields) writer.AppendField(field);
    const auto bytes = std::as_bytes(std::span(writer.text));
    return {bytes.begin(), bytes.end()};
}

}  // namespace

std::vector<std::byte> WriteFbxFile(const std::vector<FbxField>& fields, const FbxWriteOptions& options) {
    return options.isAscii ? WriteAscii(fields, options) : WriteFbxSections({fields}, options);
}

std::vector<std::byte> WriteFbxSections(const std::vector<std::vector<FbxField>>& sections,
                                        const FbxWriteOptions& options) {
    BinaryWriter writer(options);
    for (const std::vector<FbxField>& section : sections) writer.AppendSection(section);
    return writer.Finish();
}

}  // namespace fbxkit::test
