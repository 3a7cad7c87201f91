#ifdef _WIN32

#define NOMINMAX
#define WIN32_LEAN_AND_MEAN
#include <windows.h>
//
#include <aclapi.h>
#include <fcntl.h>
#include <io.h>
#include <sys/stat.h>
#include <sys/utime.h>

#include <algorithm>
#include <iterator>
#include <vector>

#include "fbxkit/platform/error_dialogs.h"
#include "fbxkit/platform/files.h"
#include "fbxkit/platform/folder_use.h"
#include "fbxkit/platform/libraries.h"
#include "fbxkit/platform/local_time.h"
#include "fbxkit/platform/memory.h"
#include "fbxkit/platform/native_path.h"
#include "fbxkit/platform/threads.h"

namespace fbxkit::platform {

// Paths.

namespace {

std::wstring WideText(std::string_view text) {
    const int length = static_cast<int>(text.size());
    std::wstring wide(MultiByteToWideChar(CP_UTF8, 0, text.data(), length, nullptr, 0), L'\0');
    MultiByteToWideChar(CP_UTF8, 0, text.data(), length, wide.data(), static_cast<int>(wide.size()));
    return wide;
}

}  // namespace

std::filesystem::path NativePath(std::string_view path) {
    return WideText(path);
}

std::string Utf8Path(const std::filesystem::path& path) {
    const std::wstring& wide = path.native();
    const int length = static_cast<int>(wide.size());
    std::string text(WideCharToMultiByte(CP_UTF8, 0, wide.data(), length, nullptr, 0, nullptr, nullptr),
                     '\0');
    WideCharToMultiByte(CP_UTF8, 0, wide.data(), length, text.data(), static_cast<int>(text.size()), nullptr,
                        nullptr);
    return text;
}

bool IsLink(const std::filesystem::path& path) {
    WIN32_FIND_DATAW entry;
    const HANDLE search = FindFirstFileW(path.c_str(), &entry);
    if (search == INVALID_HANDLE_VALUE) return false;
    FindClose(search);
    // Other reparse points, such as files kept in a cloud, are what they look like.
    return (entry.dwFileAttributes & FILE_ATTRIBUTE_REPARSE_POINT) != 0 &&
           IsReparseTagNameSurrogate(entry.dwReserved0);
}

bool IsPrivateFolder(const std::filesystem::path& path) {
    std::error_code error;
    return std::filesystem::is_directory(path, error) && !IsLink(path);
}

std::vector<std::filesystem::path> ListFolder(const std::filesystem::path& folder) {
    const NoErrorDialogs guard;
    std::vector<std::filesystem::path> entries;
    std::error_code error;
    for (std::filesystem::directory_iterator entry(folder, error), end; !error && entry != end;
         entry.increment(error)) {
        entries.push_back(entry->path());
    }
    return entries;
}

std::string GetTemporaryFolder() {
    wchar_t folder[MAX_PATH + 1] = {};
    GetTempPathW(MAX_PATH + 1, folder);
    return Utf8Path(folder);
}

// Files.

std::FILE* OpenFile(std::string_view path, const char* mode) {
    return _wfopen(NativePath(path).c_str(), WideText(mode).c_str());
}

bool SeekFile(std::FILE* file, std::int64_t offset, int origin) {
    return _fseeki64(file, offset, origin) == 0;
}

std::int64_t TellFile(std::FILE* file) {
    return _ftelli64(file);
}

std::int64_t GetFileLength(std::FILE* file) {
    return std::max<std::int64_t>(_filelengthi64(_fileno(file)), 0);
}

bool SetFileLength(std::FILE* file, std::int64_t length) {
    return std::fflush(file) == 0 && _chsize_s(_fileno(file), length) == 0;
}

void LockFile(std::FILE* file) {
    _lock_file(file);
}
void UnlockFile(std::FILE* file) {
    _unlock_file(file);
}
int ReadCharacter(std::FILE* file) {
    return _getc_nolock(file);
}

FileStatus GetFileStatus(std::string_view path) {
    // Only the root of a drive keeps its separator.
    while (path.size() > 1 && (path.back() == '/' || path.back() == '\\') && path[path.size() - 2] != ':')
        path.remove_suffix(1);
    struct _stat64 status = {};
    if (_wstat64(NativePath(path).c_str(), &status) != 0) return {};
    const int type = status.st_mode & _S_IFMT;
    return {true, type == _S_IFDIR, type == _S_IFREG, status.st_size, status.st_mtime};
}

namespace {

/// The account with a security identifier, as "DOMAIN\\NAME".
std::string FindAccountName(PSID account) {
    wchar_t name[256], domain[256];
    DWORD nameSize = 256, domainSize = 256;
    SID_NAME_USE kind;
    if (!account || !LookupAccountSidW(nullptr, account, name, &nameSize, domain, &domainSize, &kind))
        return {};
    return Utf8Path(std::wstring(domain) + L'\\' + name);
}

}  // namespace

FileAccess GetFileAccess(std::string_view path) {
    const std::wstring native = NativePath(path);
    struct _stat64 status = {};
    if (_wstat64(native.c_str(), &status) != 0) return {};
    return {_waccess(native.c_str(), 4) == 0, _waccess(native.c_str(), 2) == 0, status.st_ctime};
}

FileOwners GetFileOwners(std::string_view path) {
    PSID owner = nullptr, group = nullptr;
    PSECURITY_DESCRIPTOR security = nullptr;
    if (GetNamedSecurityInfoW(NativePath(path).c_str(), SE_FILE_OBJECT,
                              OWNER_SECURITY_INFORMATION | GROUP_SECURITY_INFORMATION, &owner, &group,
                              nullptr, nullptr, &security) != ERROR_SUCCESS) {
        return {};
    }
    const FileOwners owners{FindAccountName(owner), FindAccountName(group)};
    LocalFree(security);
    return owners;
}

bool CreateFolder(std::string_view path, bool) {
    return CreateDirectoryW(NativePath(path).c_str(), nullptr) != 0;
}

namespace {

/// Opens a folder itself, not what a link leads to.
std::intptr_t OpenFolder(const std::wstring& path, DWORD access, DWORD othersMay) {
    return reinterpret_cast<std::intptr_t>(
        CreateFileW(path.c_str(), access, othersMay, nullptr, OPEN_EXISTING,
                    FILE_FLAG_BACKUP_SEMANTICS | FILE_FLAG_OPEN_REPARSE_POINT, nullptr));
}

/// Keeps folders from being renamed or removed, so that no link can take their place.
class HeldFolders {
public:
    HeldFolders() = default;
    ~HeldFolders() {
        for (const HANDLE handle : handles) CloseHandle(handle);
    }
    HeldFolders(const HeldFolders&) = delete;
    HeldFolders& operator=(const HeldFolders&) = delete;

    bool Add(const std::filesystem::path& path, bool mayBeLink) {
        const auto handle = reinterpret_cast<HANDLE>(
            OpenFolder(path, FILE_LIST_DIRECTORY, FILE_SHARE_READ | FILE_SHARE_WRITE));
        if (handle == INVALID_HANDLE_VALUE) return false;
        handles.push_back(handle);
        return mayBeLink || !IsLink(path.has_filename() ? path : path.parent_path());
    }

private:
    std::vector<HANDLE> handles;
};

}  // namespace

std::FILE* CreateNewFile(const OutputFolder& folder, std::string_view name) {
    const std::filesystem::path parent = NativePath(folder.path);
    HeldFolders held;
    if (!held.Add(parent, folder.mayBeLink)) return nullptr;
    const int descriptor = _wopen((parent / NativePath(name)).c_str(),
                                  _O_WRONLY | _O_CREAT | _O_EXCL | _O_BINARY, _S_IREAD | _S_IWRITE);
    return descriptor < 0 ? nullptr : _fdopen(descriptor, "wb");
}

bool MoveFileInside(const OutputFolder& folder, std::string_view name, std::string_view newPath,
                    bool replaces) {
    const std::filesystem::path root = NativePath(folder.path), target = NativePath(newPath);
    HeldFolders held;
    if (!held.Add(root, folder.mayBeLink)) return false;
    std::filesystem::path parent = root;
    for (const std::filesystem::path& subFolder : target.parent_path()) {
        parent /= subFolder;
        CreateDirectoryW(parent.c_str(), nullptr);
        if (!held.Add(parent, false)) return false;
    }
    return MoveFileExW((root / NativePath(name)).c_str(), (parent / target.filename()).c_str(),
                       replaces ? MOVEFILE_REPLACE_EXISTING : 0) != 0;
}

bool SetFileTimes(std::string_view path, std::int64_t time) {
    __utimbuf64 times = {time, time};
    return _wutime64(NativePath(path).c_str(), &times) == 0;
}

bool RemoveFile(std::string_view path) {
    return _wunlink(NativePath(path).c_str()) == 0;
}

std::string CreateTemporaryFile(std::string_view folder, std::string_view prefix) {
    wchar_t path[MAX_PATH + 1];
    const UINT number = GetTempFileNameW(NativePath(folder).c_str(), WideText(prefix).c_str(), 0, path);
    return number == 0 ? std::string() : Utf8Path(path);
}

bool FolderUse::Begin(std::string_view path) {
    End();
    folder = path;
    handle = OpenFolder(NativePath(path), FILE_LIST_DIRECTORY, FILE_SHARE_READ | FILE_SHARE_WRITE);
    return handle != kNone;
}

void FolderUse::End() {
    if (handle != kNone) CloseHandle(reinterpret_cast<HANDLE>(handle));
    handle = kNone;
}

bool FolderUse::EndAndRename(std::string_view newPath, std::string_view mark) {
    if (handle == kNone) return false;
    End();
    handle = OpenFolder(NativePath(folder), DELETE, 0);  // refused while others have it open
    if (handle == kNone) return false;
    const std::wstring name = NativePath(newPath);
    std::vector<std::byte> buffer(sizeof(FILE_RENAME_INFO) + name.size() * sizeof(wchar_t));
    auto* const order = reinterpret_cast<FILE_RENAME_INFO*>(buffer.data());
    order->FileNameLength = static_cast<DWORD>(name.size() * sizeof(wchar_t));
    std::ranges::copy(name, order->FileName);
    const bool isRenamed = !GetFileStatus(folder + '/' + std::string(mark)).exists &&
                           SetFileInformationByHandle(reinterpret_cast<HANDLE>(handle), FileRenameInfo, order,
                                                      static_cast<DWORD>(buffer.size())) != 0;
    End();
    return isRenamed;
}

std::string GetDocumentsFolder() {
    wchar_t path[1024];
    DWORD size = sizeof path;
    const LSTATUS status = RegGetValueW(
        HKEY_CURRENT_USER, L"Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\Shell Folders",
        L"Personal", RRF_RT_REG_SZ, nullptr, path, &size);
    return status == ERROR_SUCCESS ? Utf8Path(path) : std::string();
}

bool RegistryKeyExists(std::string_view key) {
    HKEY opened = nullptr;
    if (RegOpenKeyExW(HKEY_LOCAL_MACHINE, WideText(key).c_str(), 0, KEY_READ, &opened) != ERROR_SUCCESS)
        return false;
    RegCloseKey(opened);
    return true;
}

std::tm GetLocalTime(std::time_t time) {
    std::tm local = {};
    localtime_s(&local, &time);
    return local;
}

// Memory.

void PreferLargePages(void*, std::size_t) {}

// Libraries.

void* OpenLibrary(std::string_view path) {
    const NoErrorDialogs noDialogs;
    return LoadLibraryW(NativePath(path).c_str());
}

void* FindLibrarySymbol(void* library, const char* name) {
    return reinterpret_cast<void*>(GetProcAddress(static_cast<HMODULE>(library), name));
}

bool CloseLibrary(void* library) {
    return FreeLibrary(static_cast<HMODULE>(library)) != 0;
}

// Errors.

NoErrorDialogs::NoErrorDialogs() {
    DWORD previous = 0;
    SetThreadErrorMode(SEM_FAILCRITICALERRORS | SEM_NOOPENFILEERRORBOX, &previous);
    previousMode = previous;
}

NoErrorDialogs::~NoErrorDialogs() {
    SetThreadErrorMode(previousMode, nullptr);
}

// Threads.

namespace {

constexpr int kPriorities[] = {THREAD_PRIORITY_IDLE,         THREAD_PRIORITY_LOWEST,
                               THREAD_PRIORITY_BELOW_NORMAL, THREAD_PRIORITY_NORMAL,
                               THREAD_PRIORITY_ABOVE_NORMAL, THREAD_PRIORITY_HIGHEST,
                               THREAD_PRIORITY_TIME_CRITICAL};

class ThreadHandle {
public:
    ThreadHandle(std::uint64_t thread, DWORD rights)
        : handle(OpenThread(rights, FALSE, static_cast<DWORD>(thread))) {}
    ThreadHandle(const ThreadHandle&) = delete;
    ThreadHandle& operator=(const ThreadHandle&) = delete;
    ~ThreadHandle() {
        if (handle) CloseHandle(handle);
    }
    operator HANDLE() const { return handle; }

private:
    HANDLE handle;
};

}  // namespace

std::uint64_t CurrentThreadId() {
    return GetCurrentThreadId();
}

int GetThreadPriority(std::uint64_t thread) {
    const int priority = ::GetThreadPriority(ThreadHandle(thread, THREAD_QUERY_INFORMATION));
    const auto* level = std::find(std::begin(kPriorities), std::end(kPriorities), priority);
    return level == std::end(kPriorities) ? 0 : static_cast<int>(level - kPriorities) + 1;
}

bool SetThreadPriority(std::uint64_t thread, int level) {
    return ::SetThreadPriority(ThreadHandle(thread, THREAD_SET_INFORMATION), kPriorities[level - 1]) != 0;
}

bool SuspendThread(std::uint64_t thread) {
    return ::SuspendThread(ThreadHandle(thread, THREAD_SUSPEND_RESUME)) != static_cast<DWORD>(-1);
}

bool ResumeThread(std::uint64_t thread) {
    return ::ResumeThread(ThreadHandle(thread, THREAD_SUSPEND_RESUME)) != static_cast<DWORD>(-1);
}

}  // namespace fbxkit::platform

#endif
