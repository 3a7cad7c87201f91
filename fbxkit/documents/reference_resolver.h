#pragma once

#include <array>
#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

class FbxDocument;
class FbxPropertyRef;

/// Finds the files that a scene refers to.
///
/// A relative reference is looked for around the document that it belongs to and
/// then in the projects: named folders that a host adds. An absolute one that is
/// no longer there is looked for in the projects as it lay to the document.
/// Each manager has one (FbxKitManager::GetReferenceResolver).
class FbxReferenceResolver {
public:
    // The text of a property may hold several references: "a.png|b.png".

    static int GetUrlCount(FbxTextView references);
    static int GetUrlCount(const FbxPropertyRef& property);
    /// Cleaned, but not resolved; empty behind the last one.
    static FbxUtf8String GetUrl(const FbxPropertyRef& property, int index);
    static bool IsRelativeUrl(const FbxPropertyRef& property, int index);

    /// False when nothing exists there; `path` is then the best guess. The document may be null.
    bool GetResolvedUrl(FbxTextView reference, const FbxDocument* document, FbxUtf8String& path) const;
    bool GetResolvedUrl(const FbxPropertyRef& property, int index, FbxUtf8String& path) const;
    /// Asks only the projects. What isn't there under its relative path is looked for by its bare file name.
    bool FindInProjects(FbxTextView name, FbxUtf8String& path) const;
    /// The first file whose name begins and ends like that, in any letter case. An empty extension allows
    /// all. Changes `path` only when there is one.
    bool GetFirstMatchingUrl(FbxTextView prefix, FbxTextView extension, const FbxDocument* document,
                             FbxUtf8String& path) const;

    // Projects are searched in the order in which they were added. Their names are exact.

    static constexpr const char* kTemporaryFileProject = "TemporaryFileProject";
    static constexpr const char* kConfigurationProject = "ConfigurationProject";
    static constexpr const char* kLocalizationProject = "LocalizationProject";
    static constexpr const char* kEmbeddedFileProject = "EmbeddedFileProject";

    /// Replaces the folder of a project that is there already.
    bool AddProject(FbxTextView name, FbxTextView folder) { return AddProject(name, {}, folder); }
    bool AddProject(FbxTextView name, FbxTextView extension, FbxTextView folder);
    /// Names the document's media folder after the document. False when it has none.
    bool AddDocumentProject(const FbxDocument* document);
    bool RemoveProject(FbxTextView name);
    void RemoveAllProjects() { projects.clear(); }
    int GetProjectCount() const { return static_cast<int>(projects.size()); }
    // Null when there is no such project.
    const char* GetProjectName(int index) const;
    const char* GetProjectUrlAt(int index) const;
    const char* GetProjectUrl(FbxTextView name) const;

    // The folders around a document in the order of search; empty where it doesn't tell.

    enum DocumentFolder {
        kEmbeddedFolder,
        kDocumentFolder,
        kDocumentMediaFolder,  // "shot.fbm" beside "shot.fbx"
        kSourceFolder,
        kSourceMediaFolder,
        kDocumentFolderCount
    };
    using DocumentFolders = std::array<FbxUtf8String, kDocumentFolderCount>;
    static DocumentFolders GetDocumentFolders(const FbxDocument* document);

private:
    struct Project {
        FbxUtf8String name;
        FbxUtf8String extension;
        FbxUtf8String url;
    };
    const Project* FindProject(FbxTextView name) const;

    Vector<Project> projects;
};

/// The path as seen from the folder.
FbxUtf8String FbxPathRelativeToFolder(std::string_view folder, std::string_view path);

}  // namespace fbxkit
