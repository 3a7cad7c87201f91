#include "fbxkit/manager/localization.h"

#include <mutex>

#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/folder.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/foundation/xml.h"

namespace fbxkit {
namespace {

constexpr std::string_view kExtension = "xlf";
constexpr std::string_view kSourceLanguage = "en";

bool IsLanguage(const _xmlNode* node, std::string_view attribute, std::string_view language) {
    const FbxUtf8String text = FbxXmlGetAttributeText(node, attribute);
    return text.IsEmpty() || text == language;
}

/// Takes the texts out of an XLIFF tree while FbxXmlWalk goes through it.
class XliffVisitor {
public:
    explicit XliffVisitor(FbxLocalization& localization) : localization(localization) {}

    bool operator()(_xmlNode* node) {
        const std::string_view language = localization.GetLanguage();
        if (FbxXmlNameIs(node, "file")) {
            return FbxXmlGetAttributeText(node, "source-language") == kSourceLanguage &&
                   IsLanguage(node, "target-language", language);
        }
        if (FbxXmlNameIs(node, "alt-trans")) return false;  // texts that a translator was offered
        if (FbxXmlNameIs(node, "trans-unit")) {
            id = FbxXmlGetAttributeText(node, "id");
            source.Clear();
        } else if (FbxXmlNameIs(node, "source")) {
            source = IsLanguage(node, "xml:lang", kSourceLanguage) ? FbxXmlGetNodeText(node) : "";
        } else if (FbxXmlNameIs(node, "target") && IsLanguage(node, "xml:lang", language)) {
            const FbxUtf8String target = FbxXmlGetNodeText(node);
            if (!target.IsEmpty()) localization.Add(id, source, target);
        }
        return true;
    }

private:
    FbxLocalization& localization;
    FbxUtf8String id;
    FbxUtf8String source;
};

}  // namespace

// The texts of a language

Owned<FbxLocalization> FbxLocalization::Load(std::string_view language, std::string_view path) {
    auto localization = MakeOwned<FbxLocalization>(language);
    return localization->Merge(path) ? std::move(localization) : nullptr;
}

bool FbxLocalization::Merge(std::string_view path) {
    const FbxXmlTree file = FbxFileExists(path) ? FbxXmlLoadFile(path) : nullptr;
    if (!file) return false;
    XliffVisitor visitor(*this);
    FbxXmlWalk(file.get(), std::ref(visitor));
    return true;
}

bool FbxLocalization::Save(std::string_view path) const {
    if (path.empty()) return false;
    FbxXmlWriter writer;
    writer.OpenElement("xliff");
    writer.SetAttribute("version", "1.2");
    writer.SetAttribute("xmlns", "urn:oasis:names:tc:xliff:document:1.2");
    writer.OpenElement("file");
    writer.SetAttribute("source-language", kSourceLanguage.data());
    writer.SetAttribute("target-language", language.GetText());
    writer.SetAttribute("datatype", "FBX");
    writer.OpenElement("body");
    for (const auto& [key, entry] : entries) {
        writer.OpenElement("trans-unit");
        writer.SetAttribute("id", key.GetText());
        if (!entry.source.IsEmpty()) writer.AddTextElement("source", entry.source.GetText());
        writer.AddTextElement("target", entry.target.GetText());
        writer.CloseElement();
    }
    return writer.SaveFile(path);
}

void FbxLocalization::Add(std::string_view id, std::string_view source, std::string_view target) {
    const std::string_view key = id.empty() ? source : id;
    if (!key.empty()) entries.insert_or_assign(key, Entry{source, target});
}

const FbxUtf8String* FbxLocalization::Find(std::string_view key) const {
    const auto found = entries.find(key);
    return found == entries.end() ? nullptr : &found->second.target;
}

std::string_view FbxLocalization::Translate(std::string_view key) const {
    const FbxUtf8String* translation = Find(key);
    return translation ? translation->View() : key;
}

// The languages of a folder

void FbxLocalizationManager::SetFolder(std::string_view text) {
    const std::lock_guard lock(mutex);
    if (!text.empty()) folder = text;
}

FbxUtf8String FbxLocalizationManager::GetFolder() const {
    const std::lock_guard lock(mutex);
    return folder;
}

void FbxLocalizationManager::SetPrefix(std::string_view text) {
    const std::lock_guard lock(mutex);
    if (!text.empty()) prefix = text;
}

FbxUtf8String FbxLocalizationManager::GetPrefix() const {
    const std::lock_guard lock(mutex);
    return prefix;
}

FbxUtf8String FbxLocalizationManager::GetFileName(std::string_view language) const {
    const std::lock_guard lock(mutex);
    return FbxPathJoin(folder, FbxUtf8StringConcat(prefix, '-', language, '.', kExtension), true);
}

void FbxLocalizationManager::Scan() {
    if (isScanned || prefix.IsEmpty()) return;
    isScanned = true;
    FbxFolderIterator file;
    for (bool hasFile = file.Open(folder.IsEmpty() ? "." : folder); hasFile; hasFile = file.Next()) {
        const std::string_view name = file.GetName();
        const std::size_t start = prefix.GetLength() + 1;  // behind the "-"
        const std::size_t end = name.size() - std::min(name.size(), kExtension.size() + 1);
        if (start < end && file.GetExtension() == kExtension &&
            FbxEqualNoCase(name.substr(0, prefix.GetLength()), prefix)) {
            languages.try_emplace(name.substr(start, end - start));
        }
    }
    if (!current) current = GetLocalization(kSourceLanguage);
}

int FbxLocalizationManager::GetLanguageCount() {
    const std::lock_guard lock(mutex);
    Scan();
    return static_cast<int>(languages.size());
}

FbxUtf8String FbxLocalizationManager::GetLanguageAt(int index) {
    const std::lock_guard lock(mutex);
    if (index < 0 || index >= GetLanguageCount()) return {};
    return std::next(languages.begin(), index)->first;
}

const FbxLocalization* FbxLocalizationManager::GetLocalization(std::string_view language) {
    const std::lock_guard lock(mutex);
    if (language.empty()) return nullptr;
    Scan();
    const auto known = languages.find(language);
    if (known != languages.end() && known->second) return known->second.get();
    // The file is called as the folder lists it.
    const FbxUtf8String name = known == languages.end() ? language : known->first.View();
    Owned<FbxLocalization> loaded = FbxLocalization::Load(name, GetFileName(name));
    if (!loaded) return nullptr;
    return (languages[name] = std::move(loaded)).get();
}

const FbxLocalization* FbxLocalizationManager::GetCurrent() {
    const std::lock_guard lock(mutex);
    Scan();
    return current;
}

bool FbxLocalizationManager::SetCurrent(std::string_view language) {
    const std::lock_guard lock(mutex);
    const FbxLocalization* chosen = GetLocalization(language);
    if (chosen) current = chosen;
    return chosen != nullptr;
}

void FbxLocalizationManager::Clear() {
    const std::lock_guard lock(mutex);
    current = nullptr;
    languages.clear();
    isScanned = false;
}

}  // namespace fbxkit
