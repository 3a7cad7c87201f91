#include "fbxkit/foundation/folder.h"

#include <algorithm>
#include <filesystem>

#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/platform/files.h"
#include "fbxkit/platform/native_path.h"

namespace fbxkit {

namespace {

/// The longest path of a folder that is removed, which also bounds how deep `RemoveFolder` goes.
constexpr std::size_t kLongestFolderToRemove = 1000;

bool IsFolder(const std::filesystem::path& path) {
    std::error_code error;
    return std::filesystem::is_directory(path, error);
}

/// Removes a folder with all that is in it. Works on the system's own paths: a name that holds a backslash
/// must stay one name.
bool RemoveFolder(const std::filesystem::path& folder) {
    std::error_code error;
    if (!platform::IsLink(folder)) {
        if (folder.native().size() > kLongestFolderToRemove) return false;
        for (const std::filesystem::path& entry : platform::ListFolder(folder)) {
            if (IsFolder(entry)) {
                RemoveFolder(entry);
            } else {
                std::filesystem::remove(entry, error);
            }
        }
    }
    return std::filesystem::remove(folder, error);
}

/// Whether a name fits a pattern, in which '*' stands for any run of characters and '?' for one.
bool Matches(std::string_view name, std::string_view pattern) {
    if (pattern == "*.*") return true;  // names without a dot too
    std::size_t at = 0;
    std::size_t next = 0;
    std::size_t star = pattern.npos;
    std::size_t resume = 0;
    while (at < name.size()) {
        if (next < pattern.size() && pattern[next] == '*') {
            star = next++;
            resume = at;
        } else if (next < pattern.size() &&
                   (pattern[next] == '?' || FbxToLower(pattern[next]) == FbxToLower(name[at]))) {
            ++next;
            ++at;
        } else if (star != pattern.npos) {
            next = star + 1;
            at = ++resume;
        } else {
            return false;
        }
    }
    return pattern.find_first_not_of('*', next) == pattern.npos;
}

}  // namespace

bool FbxFolderExists(std::string_view path) {
    return !path.empty() && platform::GetFileStatus(FbxPathGetFull(path)).isFolder;
}

bool FbxFolderCreate(std::string_view path) {
    if (path.empty()) return false;
    const FbxUtf8String full = FbxPathGetFull(path);
    const FbxUtf8String drive = FbxPathGetDrive(full);
    // A drive of another system must not become a folder called "C:" here.
    if (!drive.IsEmpty() && !platform::GetFileStatus(drive + platform::kSeparator).exists) return false;
    if (FbxFolderExists(full)) return true;
    for (std::size_t end = drive.GetLength() + 1; end < full.GetLength(); ++end) {
        end = std::min(full.View().find_first_of("/\\", end), full.GetLength());
        platform::CreateFolder(full.View().substr(0, end));
    }
    return FbxFolderExists(full);
}

FbxUtf8String FbxFolderCreateTemporary(std::string_view prefix) {
    constexpr int kAttempts = 100;
    for (int attempt = 0; attempt < kAttempts; ++attempt) {
        const FbxUtf8String path = FbxPathTempFileName(FbxGetTempFolder(), prefix);
        if (path.IsEmpty()) break;
        FbxFileRemove(path);
        // Somebody else may take the name in between: only a folder that wasn't there is ours.
        if (FbxFolderCreatePrivate(path)) return path;
    }
    return {};
}

bool FbxFolderCreatePrivate(std::string_view path) {
    return platform::CreateFolder(path, true);
}

bool FbxFolderIsPrivate(std::string_view path) {
    return platform::IsPrivateFolder(platform::NativePath(path));
}

bool FbxFolderRemoveEmpty(std::string_view path) {
    std::error_code error;
    const std::filesystem::path folder = platform::NativePath(path);
    return IsFolder(folder) && !platform::IsLink(folder) && std::filesystem::remove(folder, error);
}

bool FbxFolderRemove(std::string_view path) {
    // A separator at the end would lead through a link.
    while (path.size() > 1 && (path.back() == '/' || path.back() == '\\')) path.remove_suffix(1);
    const bool isRoot = path.size() < 2 || path.back() == ':';
    return !isRoot && RemoveFolder(platform::NativePath(path));
}

bool FbxFolderIterator::Open(std::string_view path) {
    Close();
    FbxUtf8String folder = path;
    FbxUtf8String pattern = "*.*";
    if (path.find('*') != path.npos) {
        folder = FbxPathGetFolder(path);
        pattern = FbxPathGetFileName(path);
        if (folder.IsEmpty()) folder = ".";
    }
    if (!FbxFolderExists(folder)) return false;

    std::error_code error;
    Vector<Entry> found = {{".", true}, {"..", true}};
    for (const std::filesystem::path& entry : platform::ListFolder(platform::NativePath(folder))) {
        found.push_back({platform::Utf8Path(entry.filename()), std::filesystem::is_directory(entry, error)});
    }
    // Some systems list in no order; which file is met first must not depend on that.
    std::sort(found.begin() + 2, found.end(),
              [](const Entry& a, const Entry& b) { return FbxCompareNoCase(a.name, b.name) < 0; });
    std::erase_if(found, [&](const Entry& entry) { return !Matches(entry.name, pattern); });
    entries = std::move(found);
    return IsOpen();
}

bool FbxFolderIterator::Next() {
    if (current + 1 >= entries.size()) return false;
    ++current;
    return true;
}

void FbxFolderIterator::Close() {
    entries.clear();
    current = 0;
}

const char* FbxFolderIterator::GetExtension() const {
    const FbxUtf8String& name = entries[current].name;
    const std::int32_t dot = name.FindLastChar('.');
    return dot < 0 ? "" : name.TextFrom(dot + 1);
}

}  // namespace fbxkit
