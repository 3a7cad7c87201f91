#include "fbxkit/documents/processor_shader_dependency.h"

#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/file_content.h"
#include "fbxkit/foundation/folder.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/shading/binding_table.h"

namespace fbxkit {
namespace {

using Dependency = FbxProcessorShaderDependency;
constexpr FbxPropertyDefinition kProperties[] = {
    {.id = Dependency::kRootProcessPath, .name = "RootProcessPath", .type = kKStringType},
    {.id = Dependency::kCleanupOnDestroy, .name = "CleanupOnDestroy", .type = kBoolType, .value = true},
    {.id = Dependency::kAdditionalIncludePaths, .name = "AdditionalIncludePaths", .type = kKStringType},
};

constexpr std::int64_t kLargestShader = 5 * 1024 * 1024;
constexpr std::size_t kLongestName = 4096;
constexpr int kDeepestInclude = 200;

/// The name in quotation marks or angle brackets with which a text begins, after blanks, and where it ends.
/// The end is 0 when there is none.
struct IncludeName {
    std::string_view name;
    std::size_t end = 0;
};
IncludeName ReadIncludeName(std::string_view text) {
    const std::size_t open = text.find_first_not_of(" \t");
    if (open == text.npos || (text[open] != '<' && text[open] != '"')) return {};
    const std::string_view line = text.substr(open + 1, kLongestName);
    const std::size_t length = line.find_first_of(text[open] == '<' ? ">\n" : "\"\n");
    if (length == line.npos || line[length] == '\n') return {};
    return {line.substr(0, length), open + 1 + length + 1};
}

bool WriteText(const FbxUtf8String& path, std::string_view text) {
    FbxFile file;
    return file.OpenPath(path, kFileWrite) && file.Write(text.data(), std::ssize(text)) == std::ssize(text) &&
           file.Close();
}

}  // namespace

void FbxProcessorShaderDependency::ConstructProperties(FbxPropertyTable& table) {
    FbxProcessor::ConstructProperties(table);
    table.DefineProperties<FbxProcessorShaderDependency>(kProperties);
}

void FbxProcessorShaderDependency::Destruct(bool recursive) {
    if (CleanupOnDestroy().Get()) Cleanup();
    FbxProcessor::Destruct(recursive);
}

void FbxProcessorShaderDependency::Cleanup() {
    for (const FbxUtf8String& copy : allCopies) FbxFileRemove(copy);
    allCopies.clear();
    if (!ownFolder.IsEmpty()) FbxFolderRemove(ownFolder);
    ownFolder.Clear();
    RootProcessPath().Set("");
}

// Tables

bool FbxProcessorShaderDependency::ProcessObject(FbxObject* object) {
    const auto* const table = object ? object->As<FbxBindingTable>() : nullptr;
    if (!table) return true;
    copies.clear();
    copiesBySource.clear();
    if (!PrepareFolder() || !ProcessShaderFiles(*table)) return false;

    // The files that the table names come first, in their order.
    FbxUtf8String value;
    HashSet<FbxUtf8String> listed;
    const auto list = [&](const FbxUtf8String& copy) {
        if (!value.IsEmpty()) value += '|';
        value += copy;
        listed.insert(copy);
    };
    FbxPropertyRef references = table->DescAbsoluteURL();
    for (int i = 0; i < FbxReferenceResolver::GetUrlCount(references); ++i)
        list(copiesBySource.at(FbxReferenceResolver::GetUrl(references, i)));
    for (const FbxUtf8String& copy : copies) {
        if (!listed.contains(copy)) list(copy);
    }
    references.Set(value);
    return true;
}

bool FbxProcessorShaderDependency::PrepareFolder() {
    if (!RootProcessPath().Get().IsEmpty()) return FbxFolderCreate(RootProcessPath().Get());
    ownFolder = FbxFolderCreateTemporary("fbx.shader.temp.");
    RootProcessPath().Set(ownFolder);
    return !ownFolder.IsEmpty();
}

bool FbxProcessorShaderDependency::ProcessShaderFiles(const FbxBindingTable& table) {
    const FbxPropertyRef references = table.DescAbsoluteURL();
    const int count = FbxReferenceResolver::GetUrlCount(references);
    bool areCopied = count > 0;
    for (int i = 0; i < count; ++i)
        areCopied &= ProcessFile(FbxReferenceResolver::GetUrl(references, i), kDeepestInclude);
    return areCopied;
}

// Files

/// Copies a file and all that it includes. It is recorded before its includes are followed, so that a file
/// which includes itself is copied once.
bool FbxProcessorShaderDependency::ProcessFile(const FbxUtf8String& path, int depth) {
    if (copiesBySource.contains(path)) return true;
    if (depth == 0 || !FbxFileExists(path)) return false;
    const FbxUtf8String copy = MakeCopyPath(path);
    if (copy.IsEmpty()) return false;
    allCopies.push_back(copy);
    if (!FbxFileCopy(copy, path)) return false;
    copies.push_back(copy);
    copiesBySource.emplace(path, copy);

    includeResolver.AddProject(path, FbxPathGetFolder(path));
    const bool isComplete = ProcessIncludes(copy, depth);
    includeResolver.RemoveProject(path);
    return isComplete;
}

/// The path of the copy of a file: "shader.fx", or "shader1.fx" where that name is taken. Empty when too many
/// names are.
FbxUtf8String FbxProcessorShaderDependency::MakeCopyPath(std::string_view sourcePath) const {
    constexpr int kMostOfOneName = 9997;
    const FbxUtf8String name = FbxPathPlainFileName(sourcePath);
    if (name.IsEmpty()) return {};
    const FbxUtf8String extension = FbxPathGetExtension(name);
    const FbxUtf8String folder = RootProcessPath().Get();
    FbxUtf8String copy = FbxPathJoin(folder, name, true);
    for (int number = 1; FbxFileExists(copy); ++number) {
        if (number > kMostOfOneName) return {};
        const FbxUtf8String ending = FbxUtf8StringConcat(number, extension.IsEmpty() ? "" : ".", extension);
        copy = FbxPathJoin(folder, FbxPathChangeExtension(name, ending), true);
    }
    return copy;
}

/// Copies what a file includes, and lets the copy of the file include these copies. Includes stay as they are
/// when the file is too large or one of them can't be found.
bool FbxProcessorShaderDependency::ProcessIncludes(const FbxUtf8String& copy, int depth) {
    Vector<char> content;
    if (FbxFileGetSize(copy) > kLargestShader || !FbxReadFileContent(copy, content)) return true;
    const std::string_view text(content.data(), content.size());
    Vector<Include> includes;
    if (!FindIncludes(text, includes) || includes.empty()) return true;
    for (const Include& include : includes) {
        if (!ProcessFile(include.path, depth - 1)) return false;
    }
    return WriteText(copy, ReplaceIncludes(text, includes));
}

bool FbxProcessorShaderDependency::FindIncludes(std::string_view text, Vector<Include>& includes) const {
    constexpr std::string_view kDirective = "#include";
    for (std::size_t begin = 0; (begin = text.find(kDirective, begin)) != text.npos;) {
        const std::size_t nameBegin = begin + kDirective.size();
        const IncludeName found = ReadIncludeName(text.substr(nameBegin));
        const std::size_t end = nameBegin + found.end;
        if (found.end > 0) {
            Include include{begin, end, {}};
            if (!includeResolver.FindInProjects(FbxUtf8String(found.name), include.path)) return false;
            includes.push_back(std::move(include));
        }
        begin = end;
    }
    return true;
}

/// Lets the text include the copies, which lie in one folder, by their file names.
FbxUtf8String FbxProcessorShaderDependency::ReplaceIncludes(std::string_view text,
                                                            const Vector<Include>& includes) const {
    FbxUtf8String replaced;
    std::size_t end = 0;
    for (const Include& include : includes) {
        replaced += text.substr(end, include.begin - end);
        const FbxUtf8String name = FbxPathGetFileName(copiesBySource.at(include.path));
        replaced += FbxUtf8StringConcat("#include \"", name, '"');
        end = include.end;
    }
    return replaced += text.substr(end);
}

}  // namespace fbxkit
