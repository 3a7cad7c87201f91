#include "fbxkit/documents/reference_resolver.h"

#include <algorithm>

#include "fbxkit/documents/document.h"
#include "fbxkit/documents/document_info.h"
#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/folder.h"
#include "fbxkit/foundation/path.h"

namespace fbxkit {
namespace {

using Resolver = FbxReferenceResolver;

FbxUtf8String AsFolder(const FbxUtf8String& path) {
    return path.IsEmpty() ? path : FbxPathClean(path) + '/';
}

FbxUtf8String MediaFolderOf(const FbxUtf8String& url) {
    return url.IsEmpty() ? url : AsFolder(FbxPathChangeExtension(url, ".fbm"));
}

/// The folders to search for the files of a document. A folder that the document doesn't tell stands for the
/// current one; only that of embedded media is left out then.
Vector<FbxUtf8String> FoldersAround(const FbxDocument* document) {
    Vector<FbxUtf8String> folders;
    if (!document) return folders;
    Resolver::DocumentFolders all = Resolver::GetDocumentFolders(document);
    for (std::size_t i = all[Resolver::kEmbeddedFolder].IsEmpty() ? 1 : 0; i < all.size(); ++i) {
        folders.push_back(std::move(all[i]));
    }
    return folders;
}

bool FindFirstInFolder(std::string_view folder, std::string_view prefix, std::string_view extension,
                       FbxUtf8String& path) {
    const FbxUtf8String start = FbxPathGetFileName(prefix);
    const FbxUtf8String subFolder = FbxPathGetFolder(prefix);
    const FbxUtf8String searched = FbxPathGetFull(FbxPathJoin(folder, subFolder));
    FbxFolderIterator entry;
    for (bool isOpen = entry.Open(searched); isOpen; isOpen = entry.Next()) {
        const std::string_view name = entry.GetName();
        if (entry.IsFolder() || !FbxEqualNoCase(name.substr(0, start.GetLength()), start)) continue;
        if (!extension.empty() && !FbxEqualNoCase(entry.GetExtension(), extension)) continue;
        path = FbxPathJoin(searched, name, true);
        return true;
    }
    return false;
}

}  // namespace

FbxUtf8String FbxPathRelativeToFolder(std::string_view folder, std::string_view path) {
    return FbxPathMakeRelative(AsFolder(folder), FbxPathClean(path));
}

// References

int FbxReferenceResolver::GetUrlCount(FbxTextView references) {
    return FbxUtf8String(references).CountTokens("|");
}

int FbxReferenceResolver::GetUrlCount(const FbxPropertyRef& property) {
    return GetUrlCount(property.Get<FbxUtf8String>());
}

FbxUtf8String FbxReferenceResolver::GetUrl(const FbxPropertyRef& property, int index) {
    return FbxPathClean(property.Get<FbxUtf8String>().GetToken(index, "|"));
}

bool FbxReferenceResolver::IsRelativeUrl(const FbxPropertyRef& property, int index) {
    return FbxPathIsRelative(GetUrl(property, index));
}

bool FbxReferenceResolver::GetResolvedUrl(const FbxPropertyRef& property, int index,
                                          FbxUtf8String& path) const {
    const FbxObject* owner = property.GetOwner();
    return GetResolvedUrl(GetUrl(property, index), owner ? owner->GetDocument() : nullptr, path);
}

bool FbxReferenceResolver::GetResolvedUrl(FbxTextView reference, const FbxDocument* document,
                                          FbxUtf8String& path) const {
    const FbxUtf8String wanted(reference);
    path = wanted;
    if (wanted.IsEmpty()) return false;
    if (FbxPathIsRelative(wanted)) {
        for (const FbxUtf8String& folder : FoldersAround(document)) {
            path = FbxPathJoin(folder, wanted);
            if (FbxFileExists(path)) return true;
        }
        return FindInProjects(wanted, path);
    }
    if (FbxFileExists(wanted)) return true;
    if (!projects.empty()) {
        for (const FbxUtf8String& folder : FoldersAround(document)) {
            if (FindInProjects(FbxPathRelativeToFolder(folder, wanted), path)) return true;
        }
        path = wanted;
    }
    return false;
}

bool FbxReferenceResolver::FindInProjects(FbxTextView name, FbxUtf8String& path) const {
    FbxUtf8String wanted(name);
    if (!FbxPathIsRelative(wanted)) {
        path = FbxPathClean(wanted);
        return FbxFileExists(path);
    }
    while (!wanted.IsEmpty()) {
        for (const Project& project : projects) {
            path = FbxPathJoin(project.url, wanted, true);
            if (FbxFileExists(path)) return true;
        }
        path = FbxPathClean(wanted);
        FbxUtf8String fileName = FbxPathGetFileName(wanted);
        if (fileName == wanted) break;
        wanted = std::move(fileName);
    }
    return false;
}

bool FbxReferenceResolver::GetFirstMatchingUrl(FbxTextView prefix, FbxTextView extension,
                                               const FbxDocument* document, FbxUtf8String& path) const {
    if (extension.starts_with('.')) extension = FbxTextView(extension.substr(1));
    if (!FbxPathIsRelative(prefix)) {
        return FindFirstInFolder(FbxPathGetFolder(prefix), FbxPathGetFileName(prefix), extension, path);
    }
    const bool isDescribed = document && document->GetDocumentInfo();
    Vector<FbxUtf8String> folders = FoldersAround(isDescribed ? document : nullptr);
    for (const Project& project : projects) folders.push_back(project.url);
    return std::any_of(folders.begin(), folders.end(), [&](const FbxUtf8String& folder) {
        return FindFirstInFolder(folder, prefix, extension, path);
    });
}

// Projects

const FbxReferenceResolver::Project* FbxReferenceResolver::FindProject(FbxTextView name) const {
    const auto found = std::find_if(projects.begin(), projects.end(),
                                    [&](const Project& project) { return project.name == name; });
    return found == projects.end() ? nullptr : &*found;
}

bool FbxReferenceResolver::AddProject(FbxTextView name, FbxTextView extension, FbxTextView folder) {
    Project project{name, extension, FbxPathClean(folder)};
    if (const Project* existing = FindProject(name)) {
        projects[existing - projects.data()] = std::move(project);
    } else {
        projects.push_back(std::move(project));
    }
    return true;
}

bool FbxReferenceResolver::AddDocumentProject(const FbxDocument* document) {
    if (!document) return false;
    const DocumentFolders folders = GetDocumentFolders(document);
    const FbxUtf8String& embedded = folders[kEmbeddedFolder];
    const FbxUtf8String& folder = embedded.IsEmpty() ? folders[kSourceMediaFolder] : embedded;
    return !folder.IsEmpty() && AddProject(document->GetNameAsString(), folder);
}

bool FbxReferenceResolver::RemoveProject(FbxTextView name) {
    const Project* project = FindProject(name);
    if (project) projects.erase(projects.begin() + (project - projects.data()));
    return project != nullptr;
}

const char* FbxReferenceResolver::GetProjectName(int index) const {
    return index >= 0 && index < GetProjectCount() ? projects[index].name.GetText() : nullptr;
}

const char* FbxReferenceResolver::GetProjectUrlAt(int index) const {
    return index >= 0 && index < GetProjectCount() ? projects[index].url.GetText() : nullptr;
}

const char* FbxReferenceResolver::GetProjectUrl(FbxTextView name) const {
    const Project* project = FindProject(name);
    return project ? project->url.GetText() : nullptr;
}

// Documents

FbxReferenceResolver::DocumentFolders FbxReferenceResolver::GetDocumentFolders(const FbxDocument* document) {
    const FbxDocumentInfo* info = document ? document->GetDocumentInfo() : nullptr;
    if (!info) return {};
    const FbxUtf8String url = info->DocumentUrl().Get();
    const FbxUtf8String sourceUrl = info->SrcDocumentUrl().Get();
    return {AsFolder(info->DocumentEmbeddedUrl().Get()), AsFolder(FbxPathGetFolder(url)), MediaFolderOf(url),
            AsFolder(FbxPathGetFolder(sourceUrl)), MediaFolderOf(sourceUrl)};
}

}  // namespace fbxkit
