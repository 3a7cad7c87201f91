#ifndef _WIN32

#include <dirent.h>
#include <dlfcn.h>
#include <fcntl.h>
#include <grp.h>
#include <pwd.h>
#include <sys/file.h>
#include <sys/mman.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <climits>
#include <cstdlib>
#include <memory>

#include "fbxkit/platform/files.h"
#include "fbxkit/platform/folder_use.h"
#include "fbxkit/platform/libraries.h"
#include "fbxkit/platform/local_time.h"
#include "fbxkit/platform/memory.h"
#include "fbxkit/platform/native_path.h"
#include "fbxkit/platform/threads.h"

namespace fbxkit::platform {

// Paths.

std::filesystem::path NativePath(std::string_view path) {
    std::string text(path);
    std::replace(text.begin(), text.end(), '\\', '/');
    return text;
}

std::string Utf8Path(const std::filesystem::path& path) {
    return path.native();
}

bool IsLink(const std::filesystem::path& path) {
    std::error_code error;
    return std::filesystem::is_symlink(path, error);
}

bool IsPrivateFolder(const std::filesystem::path& path) {
    struct stat status = {};
    return lstat(path.c_str(), &status) == 0 && S_ISDIR(status.st_mode) && status.st_uid == geteuid() &&
           (status.st_mode & (S_IRWXG | S_IRWXO)) == 0;
}

/// The directory iterators of some standard libraries end the process when there is no memory for a name.
std::vector<std::filesystem::path> ListFolder(const std::filesystem::path& folder) {
    struct Close {
        void operator()(DIR* stream) const { closedir(stream); }
    };
    const std::unique_ptr<DIR, Close> stream(opendir(folder.c_str()));
    std::vector<std::filesystem::path> entries;
    while (const dirent* const entry = stream ? readdir(stream.get()) : nullptr) {
        const std::string_view name = entry->d_name;
        if (name != "." && name != "..") entries.push_back(folder / name);
    }
    return entries;
}

std::string GetTemporaryFolder() {
    for (const char* const variable : {"TMPDIR", "TMP", "TEMP", "TEMPDIR"}) {
        if (const char* const folder = std::getenv(variable)) return folder;
    }
    return "/tmp";
}

// Files.

std::FILE* OpenFile(std::string_view path, const char* mode) {
    return std::fopen(NativePath(path).c_str(), mode);
}

bool SeekFile(std::FILE* file, std::int64_t offset, int origin) {
    return fseeko(file, offset, origin) == 0;
}

std::int64_t TellFile(std::FILE* file) {
    return ftello(file);
}

std::int64_t GetFileLength(std::FILE* file) {
    struct stat status = {};
    return fstat(fileno(file), &status) == 0 ? status.st_size : 0;
}

bool SetFileLength(std::FILE* file, std::int64_t length) {
    return std::fflush(file) == 0 && ftruncate(fileno(file), length) == 0;
}

void LockFile(std::FILE* file) {
    flockfile(file);
}
void UnlockFile(std::FILE* file) {
    funlockfile(file);
}
int ReadCharacter(std::FILE* file) {
    return getc_unlocked(file);
}

FileStatus GetFileStatus(std::string_view path) {
    // The system would say no, but only after copies of a path that thousands of objects may have.
    if (path.size() >= PATH_MAX) return {};
    struct stat status = {};
    if (stat(NativePath(path).c_str(), &status) != 0) return {};
    return {true, S_ISDIR(status.st_mode), S_ISREG(status.st_mode), status.st_size, status.st_mtime};
}

namespace {

/// The name that the system's `find` (getpwuid_r, getgrgid_r) has for a number.
template <class Entry, class Id>
std::string FindAccountName(int (*find)(Id, Entry*, char*, std::size_t, Entry**), char* Entry::*name, Id id) {
    char buffer[16 * 1024];
    Entry entry;
    Entry* found = nullptr;
    return find(id, &entry, buffer, sizeof buffer, &found) == 0 && found ? found->*name : "";
}

}  // namespace

FileAccess GetFileAccess(std::string_view path) {
    const std::string native = NativePath(path);
    struct stat status = {};
    if (stat(native.c_str(), &status) != 0) return {};
    std::int64_t created = status.st_ctime;
#if defined(__APPLE__)
    created = status.st_birthtimespec.tv_sec;
#elif defined(STATX_BTIME)
    struct statx more = {};
    if (statx(AT_FDCWD, native.c_str(), 0, STATX_BTIME, &more) == 0 && (more.stx_mask & STATX_BTIME))
        created = more.stx_btime.tv_sec;
#endif
    return {access(native.c_str(), R_OK) == 0, access(native.c_str(), W_OK) == 0, created};
}

FileOwners GetFileOwners(std::string_view path) {
    struct stat status = {};
    if (stat(NativePath(path).c_str(), &status) != 0) return {};
    return {FindAccountName(&getpwuid_r, &passwd::pw_name, status.st_uid),
            FindAccountName(&getgrgid_r, &group::gr_name, status.st_gid)};
}

bool CreateFolder(std::string_view path, bool isPrivate) {
    return mkdir(NativePath(path).c_str(), isPrivate ? S_IRWXU : 0777) == 0;
}

namespace {

constexpr int kOpenFolder = O_RDONLY | O_DIRECTORY | O_CLOEXEC;

/// An open folder, which stays the same one whatever its path becomes.
class OpenFolder {
public:
    explicit OpenFolder(const OutputFolder& folder) {
        std::filesystem::path path = NativePath(folder.path);
        // A separator at the end would lead through a link.
        if (!path.has_filename()) path = path.parent_path();
        number = open(path.c_str(), folder.mayBeLink ? kOpenFolder : kOpenFolder | O_NOFOLLOW);
    }
    ~OpenFolder() {
        if (number >= 0) close(number);
    }
    OpenFolder(const OpenFolder&) = delete;
    OpenFolder& operator=(const OpenFolder&) = delete;

    /// Goes on to a sub-folder, which is made if it is missing. False for a link.
    bool Enter(const char* name) {
        mkdirat(number, name, 0777);
        const int inner = openat(number, name, kOpenFolder | O_NOFOLLOW);
        if (number >= 0) close(number);
        number = inner;
        return number >= 0;
    }
    int Get() const { return number; }

private:
    int number;
};

}  // namespace

std::FILE* CreateNewFile(const OutputFolder& folder, std::string_view name) {
    const OpenFolder parent(folder);
    const int descriptor =
        openat(parent.Get(), std::string(name).c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
    return descriptor < 0 ? nullptr : fdopen(descriptor, "wb");
}

bool MoveFileInside(const OutputFolder& folder, std::string_view name, std::string_view newPath,
                    bool replaces) {
    const std::filesystem::path target = NativePath(newPath);
    const OpenFolder root(folder);
    OpenFolder parent(folder);
    if (root.Get() < 0 || parent.Get() < 0) return false;
    for (const std::filesystem::path& subFolder : target.parent_path()) {
        if (!parent.Enter(subFolder.c_str())) return false;
    }
    const std::string from(name), to = target.filename();
    const auto rename = [&] { return renameat(root.Get(), from.c_str(), parent.Get(), to.c_str()) == 0; };
    if (replaces) return rename();
    if (linkat(root.Get(), from.c_str(), parent.Get(), to.c_str(), 0) == 0)
        return unlinkat(root.Get(), from.c_str(), 0) == 0;
    // Some file systems have no second names.
    struct stat status = {};
    return errno != EEXIST && fstatat(parent.Get(), to.c_str(), &status, AT_SYMLINK_NOFOLLOW) != 0 &&
           rename();
}

bool SetFileTimes(std::string_view path, std::int64_t time) {
    const timespec times[2] = {{time, 0}, {time, 0}};
    return utimensat(AT_FDCWD, NativePath(path).c_str(), times, 0) == 0;
}

bool RemoveFile(std::string_view path) {
    return unlink(NativePath(path).c_str()) == 0;
}

std::string CreateTemporaryFile(std::string_view folder, std::string_view prefix) {
    std::string path = NativePath(folder) / (std::string(prefix) + "XXXXXX");
    const int descriptor = mkstemp(path.data());
    if (descriptor < 0) return {};
    close(descriptor);
    return path;
}

namespace {

/// Whether an open folder still has its path, and no other one that was made since.
bool HasPath(int folder, const std::string& path) {
    struct stat open = {}, present = {};
    return fstat(folder, &open) == 0 && lstat(path.c_str(), &present) == 0 && open.st_dev == present.st_dev &&
           open.st_ino == present.st_ino;
}

}  // namespace

bool FolderUse::Begin(std::string_view path) {
    End();
    folder = NativePath(path);
    const int descriptor = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
    if (descriptor < 0) return false;
    handle = descriptor;
    // Nobody holds the other lock for longer than a rename. Some file systems have no locks: folders stay
    // there.
    while (flock(descriptor, LOCK_SH) != 0 && errno == EINTR) {
    }
    if (HasPath(descriptor, folder)) return true;
    End();
    return false;
}

void FolderUse::End() {
    if (handle != kNone) close(static_cast<int>(handle));
    handle = kNone;
}

bool FolderUse::EndAndRename(std::string_view newPath, std::string_view mark) {
    if (handle == kNone) return false;
    const int descriptor = static_cast<int>(handle);
    // Of several that end at once, the last one finds no other lock.
    flock(descriptor, LOCK_UN);
    const bool isRenamed = flock(descriptor, LOCK_EX | LOCK_NB) == 0 && HasPath(descriptor, folder) &&
                           faccessat(descriptor, std::string(mark).c_str(), F_OK, 0) != 0 &&
                           std::rename(folder.c_str(), NativePath(newPath).c_str()) == 0;
    End();
    return isRenamed;
}

std::string GetDocumentsFolder() {
    const char* home = std::getenv("HOME");
    return home && *home ? std::string(home) + "/Documents" : std::string();
}

bool RegistryKeyExists(std::string_view) {
    return false;
}

std::tm GetLocalTime(std::time_t time) {
    std::tm local = {};
    localtime_r(&time, &local);
    return local;
}

// Memory.

void PreferLargePages([[maybe_unused]] void* block, [[maybe_unused]] std::size_t size) {
#ifdef MADV_HUGEPAGE
    if (size < kLargePage) return;
    const std::uintptr_t address = reinterpret_cast<std::uintptr_t>(block);
    const std::uintptr_t begin = (address + kLargePage - 1) & ~(kLargePage - 1);
    const std::uintptr_t end = (address + size) & ~(kLargePage - 1);
    if (begin < end) madvise(reinterpret_cast<void*>(begin), end - begin, MADV_HUGEPAGE);
#endif
}

// Libraries.

void* OpenLibrary(std::string_view path) {
    return dlopen(NativePath(path).c_str(), RTLD_NOW | RTLD_LOCAL);
}

void* FindLibrarySymbol(void* library, const char* name) {
    return dlsym(library, name);
}

bool CloseLibrary(void* library) {
    return dlclose(library) == 0;
}

// Threads. The scheduler knows no levels but a "nice" value for each thread; to make one less nice takes a
// right that few processes have.

namespace {
constexpr int kNiceValues[] = {19, 10, 5, 0, -5, -10, -20};  // idle to time-critical
}

std::uint64_t CurrentThreadId() {
    return static_cast<std::uint64_t>(syscall(SYS_gettid));
}

int GetThreadPriority(std::uint64_t thread) {
    errno = 0;
    const int nice = getpriority(PRIO_PROCESS, static_cast<id_t>(thread));
    if (nice == -1 && errno != 0) return 0;
    const auto* level = std::find(std::begin(kNiceValues), std::end(kNiceValues), nice);
    return level == std::end(kNiceValues) ? 0 : static_cast<int>(level - kNiceValues) + 1;
}

bool SetThreadPriority(std::uint64_t thread, int level) {
    return setpriority(PRIO_PROCESS, static_cast<id_t>(thread), kNiceValues[level - 1]) == 0;
}

bool SuspendThread(std::uint64_t) {
    return false;
}
bool ResumeThread(std::uint64_t) {
    return false;
}

}  // namespace fbxkit::platform

#endif
