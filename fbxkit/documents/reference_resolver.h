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
/// A relative reference is looked for around the document that it belongs to and then in the projects: named
/// folders that a host adds. An absolute one that is no longer there is looked for in the projects as it lay
/// to the document. Each manager has one (FbxKitManager::GetReferenceResolver).
class FbxReferenceResolver {
public:
    // The text of a property may hold several references: "a.png|b.png".

    /// The number of references in a text.
    static int GetUrlCount(FbxTextView references);
    static int GetUrlCount(const FbxPropertyRef& property);
    /// A reference as the property states it, with clean slashes and dots. Empty behind the last one.
    static FbxUtf8String GetUrl(const FbxPropertyRef& property, int index);
    static bool IsRelativeUrl(const FbxPropertyRef& property, int index);

    // Finding files.

    /// Finds the file that a reference of the document means. False when there is none; `path` is then where
    /// it should be. Without a document, only the projects are searched.
    bool GetResolvedUrl(FbxTextView reference, const FbxDocument* document, FbxUtf8String& path) const;
    bool GetResolvedUrl(const FbxPropertyRef& property, int index, FbxUtf8String& path) const;
    /// Finds a file in the projects, by its relative path or else by its bare file name. False when there is
    /// none.
    bool FindInProjects(FbxTextView name, FbxUtf8String& path) const;
    /// Finds the first file whose name begins with `prefix` and has the extension, in any letter case. An
    /// empty extension allows all. False, with `path` unchanged, when there is none.
    bool GetFirstMatchingUrl(FbxTextView prefix, FbxTextView extension, const FbxDocument* document,
                             FbxUtf8String& path) const;

    // Projects: named folders, searched in the order in which they were added. Names match exactly.

    static constexpr const char* kTemporaryFileProject = "TemporaryFileProject";
    static constexpr const char* kConfigurationProject = "ConfigurationProject";
    static constexpr const char* kLocalizationProject = "LocalizationProject";
    static constexpr const char* kEmbeddedFileProject = "EmbeddedFileProject";

    /// Adds a project, or gives the one of that name another folder.
    bool AddProject(FbxTextView name, FbxTextView folder) { return AddProject(name, {}, folder); }
    bool AddProject(FbxTextView name, FbxTextView extension, FbxTextView folder);
    /// Adds the media folder of a document as a project with the document's name. False when it has no such
    /// folder.
    bool AddDocumentProject(const FbxDocument* document);
    bool RemoveProject(FbxTextView name);
    void RemoveAllProjects() { projects.clear(); }
    int GetProjectCount() const { return static_cast<int>(projects.size()); }
    /// Null when there is no project of that index or name.
    const char* GetProjectName(int index) const;
    const char* GetProjectUrlAt(int index) const;
    const char* GetProjectUrl(FbxTextView name) const;

    // The folders in which the files of a document are looked for, in that order.

    enum DocumentFolder {
        kEmbeddedFolder,
        kDocumentFolder,
        kDocumentMediaFolder,  // "shot.fbm" beside "shot.fbx"
        kSourceFolder,
        kSourceMediaFolder,
        kDocumentFolderCount
    };
    using DocumentFolders = std::array<FbxUtf8String, kDocumentFolderCount>;
    /// Folders that the document doesn't tell are empty.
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

/// Makes a path relative to a folder: "maps/a.png" for "/shot/maps/a.png" in "/shot".
FbxUtf8String FbxPathRelativeToFolder(std::string_view folder, std::string_view path);

}  // namespace fbxkit
