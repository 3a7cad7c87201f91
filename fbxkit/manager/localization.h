#pragma once

#include <map>
#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/threads.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

/// The texts of one language, kept in XLIFF 1.2 files.
class FbxLocalization {
public:
    explicit FbxLocalization(std::string_view language) : language(language) {}

    /// Reads a file of translations. Null when the file is missing or damaged.
    static Owned<FbxLocalization> Load(std::string_view language, std::string_view path);
    /// Adds the texts of a further file; equal keys take the new text. False when the file is missing or
    /// damaged.
    bool Merge(std::string_view path);
    bool Save(std::string_view path) const;

    const FbxUtf8String& GetLanguage() const { return language; }
    /// Adds a translation. Its key is the id or, without one, the source text.
    void Add(std::string_view id, std::string_view source, std::string_view target);
    /// The translation for a key; null when there is none.
    const FbxUtf8String* Find(std::string_view key) const;
    /// The translation for a key; the key itself when there is none.
    std::string_view Translate(std::string_view key) const;

    struct Entry {
        FbxUtf8String source;
        FbxUtf8String target;
    };
    using Entries =
        std::map<FbxUtf8String, Entry, std::less<>, Allocator<std::pair<const FbxUtf8String, Entry>>>;
    const Entries& GetEntries() const { return entries; }

private:
    FbxUtf8String language;
    Entries entries;
};

/// Finds the translation files of one purpose in a folder, such as "FBXLOG-fr.xlf", and loads a language when
/// somebody asks for it. Several threads may use one manager.
class FbxLocalizationManager {
public:
    explicit FbxLocalizationManager(std::string_view prefix = {}) : prefix(prefix) {}

    // Empty texts change nothing. Languages that are loaded stay until Clear.

    void SetFolder(std::string_view text);
    FbxUtf8String GetFolder() const;
    void SetPrefix(std::string_view text);
    FbxUtf8String GetPrefix() const;
    FbxUtf8String GetFileName(std::string_view language) const;

    int GetLanguageCount();
    /// The language at an index; "" outside the list.
    FbxUtf8String GetLanguageAt(int index);
    /// The texts of a language, whose name may be in any letter case. Null when there is no file for the
    /// language.
    const FbxLocalization* GetLocalization(std::string_view language);

    /// The texts of the current language: English until another one is chosen. Null when there is no file for
    /// it.
    const FbxLocalization* GetCurrent();
    /// Chooses the current language. False, and no change, for a language without a file.
    bool SetCurrent(std::string_view language);
    void Clear();

private:
    struct IgnoringCase {
        using is_transparent = void;
        bool operator()(std::string_view a, std::string_view b) const { return FbxCompareNoCase(a, b) < 0; }
    };
    /// The languages with a file. Their texts are null until somebody asks for them.
    using Languages = std::map<FbxUtf8String, Owned<FbxLocalization>, IgnoringCase,
                               Allocator<std::pair<const FbxUtf8String, Owned<FbxLocalization>>>>;
    void Scan();

    mutable FbxMutex mutex;
    FbxUtf8String folder;
    FbxUtf8String prefix;
    bool isScanned = false;
    Languages languages;
    const FbxLocalization* current = nullptr;
};

}  // namespace fbxkit
