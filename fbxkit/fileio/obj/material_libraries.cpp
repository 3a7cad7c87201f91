#include "fbxkit/fileio/obj/material_libraries.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <optional>

#include "fbxkit/fileio/obj/statements.h"
#include "fbxkit/fileio/texture_path.h"
#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/file_content.h"
#include "fbxkit/foundation/numbers.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/manager/load_budget.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/surface_phong.h"

namespace fbxkit {
namespace {

struct MaterialValues {
    std::optional<FbxVec3> ambient;
    std::optional<FbxVec3> diffuse;
    std::optional<FbxVec3> specular;
    std::optional<double> shininess;
    std::optional<double> transparency;
    std::int32_t illumination = 2;
    FbxUtf8String diffuseMap;
};

std::optional<double> ReadNumber(std::string_view text) {
    double number;
    return FbxReadNumber(text, number) == text.data() ? std::nullopt : std::optional(number);
}

bool IsNumber(std::string_view word) {
    double number;
    return !word.empty() && FbxReadNumber(word, number) == word.data() + word.size();
}

std::optional<FbxVec3> ReadColor(std::string_view text) {
    double color[3];
    if (FbxObjReadNumbers(text, color) < 3) return std::nullopt;
    return FbxVec3{color[0], color[1], color[2]};
}

struct MaterialStatement {
    std::string_view keyword;
    void (*read)(std::string_view text, MaterialValues& values);
};

/// What stands behind the options of a map, as in "-clamp on -s 2 2 1 wood.png". They aren't used.
std::string_view SkipMapOptions(std::string_view text) {
    constexpr std::string_view kOptions[] = {"-blendu", "-blendv",  "-bm",  "-boost", "-cc",
                                             "-clamp",  "-imfchan", "-mm",  "-o",     "-s",
                                             "-t",      "-texres",  "-type"};
    std::string_view rest = text;
    std::string_view word = FbxObjNextWord(rest);
    while (std::ranges::find(kOptions, word) != std::end(kOptions)) {
        FbxObjNextWord(rest);  // its value, which may go on with more numbers
        do {
            word = FbxObjNextWord(rest);
        } while (IsNumber(word));
    }
    return {word.data(), text.data() + text.size()};
}

// Where several statements tell how transparent a material is, the last one counts.
constexpr MaterialStatement kStatements[] = {
    {"Ka", [](std::string_view text, MaterialValues& values) { values.ambient = ReadColor(text); }},
    {"Kd", [](std::string_view text, MaterialValues& values) { values.diffuse = ReadColor(text); }},
    {"Ks", [](std::string_view text, MaterialValues& values) { values.specular = ReadColor(text); }},
    {"Ns", [](std::string_view text, MaterialValues& values) { values.shininess = ReadNumber(text); }},
    {"Tr",
     [](std::string_view text, MaterialValues& values) {
         // Some exporters write 1 for opaque, and nobody means a material that can't be seen.
         const std::optional<double> transparency = ReadNumber(text);
         if (transparency != 1) values.transparency = transparency;
     }},
    {"d",
     [](std::string_view text, MaterialValues& values) {
         values.transparency = ReadNumber(text);
         if (values.transparency) values.transparency = 1 - *values.transparency;
     }},
    {"Tf",
     [](std::string_view text, MaterialValues& values) {
         const std::optional<FbxVec3> filter = ReadColor(text);
         if (!filter) return;
         // White is what exporters write when there is no filter, for glass too.
         const double transparency = 1 - (filter->x + filter->y + filter->z) / 3;
         if (transparency != 0 || !values.transparency) values.transparency = transparency;
     }},
    {"illum",
     [](std::string_view text, MaterialValues& values) {
         std::int32_t illumination;
         if (FbxReadNumber(text, illumination) != text.data()) values.illumination = illumination;
     }},
    {"map_Kd",
     [](std::string_view text, MaterialValues& values) { values.diffuseMap = SkipMapOptions(text); }},
};

constexpr std::string_view kNewMaterial = "newmtl";

/// Up to the next definition.
MaterialValues ReadDefinition(const FbxTextLines& lines) {
    MaterialValues values;
    FbxObjStatements statements(lines);
    while (statements.Next() && statements.GetKeyword() != kNewMaterial) {
        const auto found =
            std::ranges::find(kStatements, statements.GetKeyword(), &MaterialStatement::keyword);
        if (found != std::end(kStatements)) found->read(statements.GetArguments(), values);
    }
    return values;
}

void SetColor(FbxPropertyT<FbxVec3> color, FbxPropertyT<double> factor, const std::optional<FbxVec3>& value) {
    if (!value) return;
    color.Set(*value);
    factor.Set(1.0);
}

FbxSurfaceLambert* CreateMaterial(FbxKitManager& manager, std::string_view name,
                                  const MaterialValues& values) {
    constexpr int kFirstModelWithHighlights = 2;
    FbxSurfaceLambert* material;
    if (values.illumination < kFirstModelWithHighlights) {
        material = FbxSurfaceLambert::Create(&manager, name);
    } else {
        FbxSurfacePhong* const phong = FbxSurfacePhong::Create(&manager, name);
        SetColor(phong->SpecularColor(), phong->SpecularFactor(), values.specular);
        if (values.shininess) phong->ShininessExponent().Set(*values.shininess);
        material = phong;
    }
    SetColor(material->AmbientColor(), material->AmbientFactor(), values.ambient);
    SetColor(material->DiffuseColor(), material->DiffuseFactor(), values.diffuse);
    if (values.transparency) {
        material->TransparentColor().Set({1, 1, 1});
        material->TransparencyFactor().Set(*values.transparency);
    }
    return material;
}

/// Whether a path begins with the name of a server. Opening it would tell that server who reads the file.
bool NamesOtherComputer(std::string_view path) {
    return path.size() > 1 && path.find_first_not_of("/\\") > 1;
}

bool IsBlack(const FbxVec3& color) {
    constexpr double kTolerance = 1e-6;
    return std::abs(color.x) <= kTolerance && std::abs(color.y) <= kTolerance &&
           std::abs(color.z) <= kTolerance;
}

}  // namespace

FbxObjMaterialLibraries::FbxObjMaterialLibraries(FbxKitManager& manager, std::string_view objPath)
    : manager(manager), budget(manager.GetService<FbxLoadBudget>()), folder(FbxPathGetFolder(objPath)) {}

bool FbxObjMaterialLibraries::OpenMaterialLibraries(std::string_view names) {
    if (OpenLibrary(names)) return true;  // one file, with blanks in its name
    bool areOpen = !names.empty();
    while (!names.empty()) areOpen &= OpenLibrary(FbxObjNextWord(names));
    return areOpen;
}

/// Libraries lie where the name says, which may be anywhere on this computer: they only give colours and
/// names. One that isn't there was usually copied beside the OBJ file.
bool FbxObjMaterialLibraries::OpenLibrary(std::string_view name) {
    // A file can name any other one on this computer, any number of times. To look for one takes time too.
    constexpr std::int64_t kNameSize = 4000, kSizePerByte = 3;
    const auto [known, isNew] = isOpen.try_emplace(name, false);
    if (!isNew) return known->second;
    if (!budget.Spend(kNameSize, "material libraries")) return false;
    const FbxUtf8String wanted = NamesOtherComputer(name) ? FbxPathPlainFileName(name) : FbxUtf8String(name);
    const FbxUtf8String path = FbxFindFileOfScene({folder}, wanted);
    Vector<char> text;
    if (path.IsEmpty() || !budget.Spend(kSizePerByte * FbxFileGetSize(path), "material libraries") ||
        !FbxReadFileContent(path, text)) {
        return false;
    }
    known->second = true;
    FbxObjStatements statements(FbxTextLines({text.data(), text.size()}));
    texts.push_back(std::move(text));  // which stays where it is in memory
    while (statements.Next()) {
        if (statements.GetKeyword() == kNewMaterial) {
            definitions.try_emplace(statements.GetArguments(),
                                    Definition{statements.GetRest(), FbxPathGetFolder(path)});
        }
    }
    return true;
}

FbxObjLook FbxObjMaterialLibraries::ReadMaterial(std::string_view name) const {
    const auto definition = definitions.find(name);
    if (definition == definitions.end()) return {};
    const MaterialValues values = ReadDefinition(definition->second.lines);
    FbxObjLook look{CreateMaterial(manager, name, values)};
    if (values.diffuseMap.IsEmpty()) return look;
    look.texture = FbxFileTexture::Create(&manager, name);
    FbxSetTextureFile(*look.texture, {definition->second.folder, folder}, values.diffuseMap);
    // It would tint the texture black.
    if (IsBlack(look.material->DiffuseColor().Get())) look.material->DiffuseColor().Set({1, 1, 1});
    return look;
}

}  // namespace fbxkit
