#ifndef _WIN32

#include <dlfcn.h>
#include <fcntl.h>
#include <grp.h>
#include <pwd.h>
#include <sys/mman.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <climits>
#include <cstdlib>

#include "fbxkit/platform/files.h"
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

bool CreateFolder(std::string_view path) {
    return mkdir(NativePath(path).c_str(), 0777) == 0;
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
