#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <variant>
#include <vector>

/// FBX files for tests: one description, written in any encoding.
///
///     const std::vector<FbxField> scene = {
///         {"Objects", {}, {
///             {"Geometry", {std::int64_t{7}, "Geometry::Quad", "Mesh"}, {
///                 {"Vertices", {std::vector<double>{0, 0, 0, 1, 0, 0, 1, 1, 0, 0, 1, 0}}},
///             }},
///         }},
///     };
///     for (const FbxWriteOptions& options : kEveryFbxEncoding) {
///         const std::vector<std::byte> file = WriteFbxFile(scene, options);
namespace fbxkit::test {

/// Raw bytes ('R'); a std::string is text ('S').
using FbxBlob = std::vector<std::byte>;

/// "Class::Name" becomes what each encoding has for it.
using FbxValue =
    std::variant<char, std::int16_t, std::int32_t, std::int64_t, float, double, std::string, FbxBlob,
                 std::vector<bool>, std::vector<std::uint8_t>, std::vector<std::int32_t>,
                 std::vector<std::int64_t>, std::vector<float>, std::vector<double>>;

struct FbxField {
    std::string name;
    std::vector<FbxValue> values = {};
    std::vector<FbxField> block = {};
    bool hasEmptyBlock = false;
};

struct FbxWriteOptions {
    const char* name = "";  // for messages of tests
    int version = 7400;     // from 7500 on with wide offsets, before 7000 with lists instead of arrays
    bool isAscii = false;
    bool isBigEndian = false;
    bool deflatesArrays = true;
    bool hasTrailer = true;  // with file id and creation time
    bool isEncrypted = false;
    int headerVersion = 1003;
    std::vector<FbxField> headerFields = {};  // added to the header extension
};

inline const std::vector<FbxWriteOptions> kEveryFbxEncoding = {
    {.name = "7.4"},
    {.name = "7.4 plain arrays", .deflatesArrays = false},
    {.name = "7.4 big-endian", .isBigEndian = true},
    {.name = "7.5", .version = 7500},
    {.name = "7.5 big-endian", .version = 7500, .isBigEndian = true},
    {.name = "7.4 encrypted", .isEncrypted = true},
    {.name = "ASCII", .isAscii = true},
};

std::vector<std::byte> WriteFbxFile(const std::vector<FbxField>& fields, const FbxWriteOptions& options = {});
/// A binary file with several sections.
std::vector<std::byte> WriteFbxSections(const std::vector<std::vector<FbxField>>& sections,
                                        const FbxWriteOptions& options = {});

}  // namespace fbxkit::test
