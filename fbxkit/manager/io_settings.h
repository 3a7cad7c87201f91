#pragma once

#include <array>
#include <map>
#include <span>
#include <string_view>
#include <utility>

#include "fbxkit/manager/io_motion_info.h"
#include "fbxkit/manager/io_option.h"
#include "fbxkit/object/object.h"

namespace fbxkit {

/// The options of an import, found by their paths:
///
///     settings->WriteBool("Import|AdvOptGrp|FileFormat|Fbx|Material", false);
///     importer->Initialize("cube.fbx", -1, settings);
///
/// A new object has every option of the library and of all registered file formats, with its default. Paths
/// may also begin at the root, "IOSRoot|Import|...".
class FbxIOSettings final : public FbxObject {
    FBX_OBJECT_CLASS(FbxIOSettings, FbxObject)
public:
    static constexpr const char* kRootName = "IOSRoot";

    // Values. Reading an option that there isn't answers the caller's default, writing one does nothing.

    bool ReadBool(std::string_view path, bool otherwise) const { return Read(path, otherwise); }
    int ReadInt(std::string_view path, int otherwise) const { return Read(path, otherwise); }
    int ReadEnum(std::string_view path, int otherwise) const { return Read(path, otherwise); }
    double ReadDouble(std::string_view path, double otherwise) const { return Read(path, otherwise); }
    FbxTimeValue ReadTime(std::string_view path, FbxTimeValue otherwise) const {
        return Read(path, otherwise);
    }
    FbxUtf8String ReadString(std::string_view path, std::string_view otherwise) const {
        return Read(path, FbxUtf8String(otherwise));
    }
    void WriteBool(std::string_view path, bool value) { FindProperty(path).Set(value); }
    void WriteInt(std::string_view path, int value) { FindProperty(path).Set(value); }
    void WriteEnum(std::string_view path, int index) { FindProperty(path).Set(index); }
    void WriteDouble(std::string_view path, double value) { FindProperty(path).Set(value); }
    void WriteTime(std::string_view path, FbxTimeValue value) { FindProperty(path).Set(value); }
    void WriteString(std::string_view path, std::string_view text) { FindProperty(path).Set(text); }

    /// The option at a path; invalid when there is none.
    FbxPropertyRef FindProperty(std::string_view path) const;

    // Options with items to choose from. Their value is the index of an item, or -1.

    static int IndexOfEnumItem(const FbxPropertyRef& option, std::string_view text, bool ignoreCase);
    static bool HasEnumText(const FbxPropertyRef& option, std::string_view text) {
        return IndexOfEnumItem(option, text, true) != -1;
    }
    int IndexOfEnumText(std::string_view path, std::string_view text) const {
        return IndexOfEnumItem(FindProperty(path), text, false);
    }
    /// The text of the chosen item; `otherwise` when none is chosen.
    FbxUtf8String ReadEnumText(std::string_view path, std::string_view otherwise) const;
    /// Chooses the item with this text, in any letter case.
    void SelectEnumText(std::string_view path, std::string_view text);
    /// Removes the item with this text, in any letter case.
    void RemoveEnumText(std::string_view path, std::string_view text);
    void ClearEnum(std::string_view path);

    // New options.

    /// Adds an option below a parent. One that is there already gets the new description and the new default.
    static FbxPropertyRef AddOption(FbxPropertyRef parent, const FbxIOOption& option);
    /// Adds a tree of options below the one at the path. Changes nothing when that option is missing, or has
    /// a child with the name of the first row.
    void AddOptions(std::string_view parentPath, std::span<const FbxIOOption> options);

    // How hosts show the options.

    /// Sets or clears bits of FbxIOOption::Flag. False when there is no such option.
    bool SetFlagsAt(std::string_view path, std::uint32_t bits, bool on);
    static void SetHiddenRecursive(FbxPropertyRef option, bool recursive, bool visible);

    static constexpr std::array<const char*, 7> kLanguages = {"ENU", "DEU", "FRA", "JPN",
                                                              "KOR", "CHS", "PTB"};
    /// Chooses the language of labels by its index in kLanguages.
    void SetLanguage(int index) { language = index; }
    int GetLanguage() const { return language; }
    /// The label of an option in the chosen language, or in English when there is no translation.
    FbxUtf8String GetLanguageLabel(const FbxPropertyRef& option) const;
    void SetLanguageLabel(FbxPropertyRef option, std::string_view text, int languageIndex = 0);

    // Settings files. Reading one changes the options that it names and leaves the others.

    bool ReadXmlFile(std::string_view path);
    bool WriteXmlFile(std::string_view path) const { return WriteXmlSubtree(path, kRootName); }
    /// Writes a settings file with only the option at the second path and all below it.
    bool WriteXmlSubtree(std::string_view path, std::string_view optionPath) const;
    /// Reads a settings file from a folder of the user's documents.
    bool ReadXmlFromPersonalFolder(std::string_view folder, std::string_view fileName);
    bool WriteXmlSubtreeToPersonalFolder(std::string_view folder, std::string_view fileName,
                                         std::string_view optionPath) const;

    // For readers of motion-capture files.

    FbxIOMotionInfo& GetImportMotionInfo() { return importMotionInfo; }
    FbxIOMotionInfo& GetExportMotionInfo() { return exportMotionInfo; }

protected:
    void Construct(FbxObject* prototype) override;

private:
    template <class T>
    T Read(std::string_view path, const T& otherwise) const {
        const FbxPropertyRef option = FindProperty(path);
        return option.IsValid() ? option.Get<T>() : otherwise;
    }

    int language = 0;
    /// The translated labels by property id and language.
    std::map<std::pair<int, int>, FbxUtf8String> translations;
    FbxIOMotionInfo importMotionInfo{*this, FbxIOMotionInfo::Direction::kImport};
    FbxIOMotionInfo exportMotionInfo{*this, FbxIOMotionInfo::Direction::kExport};
};

}  // namespace fbxkit
