#include "components/cache/file_services.h"

#include <algorithm>
#include <array>
#include <filesystem>

#include "fbxkit/foundation/folder.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/platform/files.h"
#include "fbxkit/platform/native_path.h"

namespace fbxkit {
namespace {

constexpr std::string_view kMessages[] = {
    "",
    "Not Implemented",
    "File Exists",
    "End Of File",
    "An I/O problem has occurred",
    "No write permission",
    "No read permission",
    "No Overwrite permission",
    "File is not open",
    "File is open",
    "Resource is not a directory",
    "Resource is not a file",
    "The path is too long",
    "The directory is not empty",
    "ErrSyscall",
    "The URL is invalid",
    "Permission Denied",
    "Authentication Failed",
    "File does not exist",
    "Cannot become the parent of a root directory",
};

awIoStatus SuccessIf(bool isDone, awIoCode otherwise = awIoCode::kFailure) {
    return isDone ? awIoCode::kSuccess : otherwise;
}

/// A file or folder of this machine.
class LocalFileTransport final : public awFileTransport {
public:
    explicit LocalFileTransport(std::string_view path) : path(path) {}

    const FbxUtf8String& GetPath() const override { return path; }
    awFileStatus GetStatus(bool withOwner) const override {
        const platform::FileStatus status = platform::GetFileStatus(path);
        const platform::FileAccess access = platform::GetFileAccess(path);
        awFileStatus result;
        result.exists = status.exists;
        result.isFolder = status.isFolder;
        result.isReadable = access.isReadable;
        result.isWritable = access.isWritable;
        result.size = status.size;
        result.created = access.created;
        result.modified = status.modified;
        if (!withOwner) return result;
        const platform::FileOwners owners = platform::GetFileOwners(path);
        result.owner = owners.user.empty() ? "Unknown" : owners.user;
        result.group = owners.group.empty() ? "Unknown" : owners.group;
        return result;
    }

    awIoStatus Open(FbxFileMode mode) override {
        if (file.OpenPath(path, mode)) return {};
        return FbxFileExists(path) ? awIoCode::kFailure : awIoCode::kNoSuchFile;
    }
    bool IsOpen() const override { return file.IsOpen(); }
    awIoStatus Close() override { return SuccessIf(file.Close()); }
    awIoStatus Read(std::span<char> bytes, std::int64_t& count) override {
        count = file.Read(bytes.data(), std::ssize(bytes));
        if (file.GetError() != 0) return awIoCode::kFailure;
        return SuccessIf(count == std::ssize(bytes), awIoCode::kEndOfFile);
    }
    awIoStatus Write(std::span<const char> bytes) override {
        return SuccessIf(file.Write(bytes.data(), std::ssize(bytes)) == std::ssize(bytes));
    }

    awIoStatus MakeFolder(bool withParents) override {
        if (withParents) return SuccessIf(FbxFolderCreate(path));
        if (platform::CreateFolder(path)) return {};
        return FbxFileExists(path) ? awIoCode::kFileExists : awIoCode::kFailure;
    }
    awIoStatus List(Vector<FbxUtf8String>& names) const override {
        FbxFolderIterator entries;
        for (bool isThere = entries.Open(path + "/*"); isThere; isThere = entries.Next())
            names.emplace_back(entries.GetName());
        return {};
    }
    awIoStatus Remove(bool withContent) override {
        if (!FbxFolderExists(path)) return SuccessIf(FbxFileRemove(path));
        if (withContent) return SuccessIf(FbxFolderRemove(path));
        return SuccessIf(FbxFolderRemoveEmpty(path), awIoCode::kFolderNotEmpty);
    }
    awIoStatus Rename(awFileTransport& target) override {
        const bool isLocal = dynamic_cast<LocalFileTransport*>(&target) != nullptr;
        return SuccessIf(isLocal && FbxFileRename(path, target.GetPath()));
    }

    awIoStatus OpenTemporary() override {
        const FbxUtf8String name = FbxPathTempFileName(GetFolder(), FbxPathGetFileName(path));
        if (name.IsEmpty()) return awIoCode::kFailure;
        path = name;
        return Open(kFileReplace);
    }
    awIoStatus MakeTemporaryFolder() override {
        // The name of a new file is free again once the file is gone. Somebody else may take it first.
        for (int attempt = 0; attempt < 3; ++attempt) {
            const FbxUtf8String name = FbxPathTempFileName(GetFolder(), FbxPathGetFileName(path));
            if (name.IsEmpty() || !FbxFileRemove(name)) break;
            if (!platform::CreateFolder(name)) continue;
            path = name;
            return {};
        }
        return awIoCode::kFailure;
    }

private:
    FbxUtf8String GetFolder() const {
        const FbxUtf8String folder = FbxPathGetFolder(path);
        return folder.IsEmpty() ? FbxGetTempFolder() : folder;
    }

    FbxUtf8String path;
    FbxFile file;
};

bool IsSameOrInside(std::string_view path, std::string_view folder) {
    std::error_code error;
    const auto inner = std::filesystem::weakly_canonical(platform::NativePath(path), error);
    const auto outer = std::filesystem::weakly_canonical(platform::NativePath(folder), error);
    return std::mismatch(outer.begin(), outer.end(), inner.begin(), inner.end()).first == outer.end();
}

/// The path without the "file:" of an URL. One slash stays, unless a drive follows.
std::string_view WithoutScheme(std::string_view path) {
    constexpr std::string_view kScheme = "file:";
    if (!path.starts_with(kScheme)) return path;
    path.remove_prefix(kScheme.size());
    while (path.starts_with("//") || (path.starts_with('/') && path.substr(2).starts_with(':')))
        path.remove_prefix(1);
    return path;
}

}  // namespace

awIoStatus::awIoStatus(awIoCode code)
    : code(code),
      message(code == awIoCode::kUnsupported ? "This function is not implemented."
                                             : kMessages[static_cast<std::size_t>(code)]) {}

// Files

awIoStatus awFileHandle::Close() {
    return IsOpen() ? transport->Close() : awIoCode::kNotOpen;
}

awIoStatus awFileHandle::Read(std::span<char> bytes, std::int64_t& count) {
    return IsOpen() ? transport->Read(bytes, count) : awIoCode::kFailure;
}

awIoStatus awFileHandle::Write(std::span<const char> bytes) {
    return IsOpen() ? transport->Write(bytes) : awIoCode::kFailure;
}

awIoStatus awFileHandle::Open(FbxFileMode mode) {
    return IsOpen() ? awIoCode::kIsOpen : transport->Open(mode);
}

awIoStatus awFileHandle::OpenTemporary() {
    return IsOpen() ? awIoCode::kIsOpen : transport->OpenTemporary();
}

awIoStatus awFileHandle::MakeFolder(bool withParents) {
    return IsOpen() ? awIoCode::kIsOpen : transport->MakeFolder(withParents);
}

awIoStatus awFileHandle::MakeTemporaryFolder() {
    return IsOpen() ? awIoCode::kIsOpen : transport->MakeTemporaryFolder();
}

awIoStatus awFileHandle::Remove(bool withContent) {
    return IsOpen() ? awIoCode::kIsOpen : transport->Remove(withContent);
}

awIoStatus awFileHandle::List(Vector<FbxUtf8String>& names) const {
    if (!GetStatus().isFolder) return awIoCode::kNotAFolder;
    names.clear();
    return transport->List(names);
}

// Copies

/// Refuses to copy or move onto the file itself or into the folder itself, under whatever name.
awIoStatus awFileHandle::CheckTarget(const awFileHandle& target) const {
    if (IsOpen() || target.IsOpen()) return awIoCode::kIsOpen;
    return SuccessIf(!IsSameOrInside(target.GetPath(), GetPath()), awIoCode::kNoOverwritePermission);
}

awIoStatus awFileHandle::CopyTo(awFileHandle& target) {
    const awIoStatus status = CheckTarget(target);
    if (!status.IsSuccess()) return status;
    return GetStatus().isFolder ? CopyFolder(target) : CopyFile(target);
}

awIoStatus awFileHandle::CopyFile(awFileHandle& target) {
    awIoStatus status = Open(kFileRead);
    if (!status.IsSuccess()) return status;
    status = target.Open(kFileWrite);
    std::array<char, 4096> block;
    bool isAtEnd = false;
    while (status.IsSuccess() && !isAtEnd) {
        std::int64_t count = 0;
        status = Read(block, count);
        isAtEnd = status.code == awIoCode::kEndOfFile;
        if (status.IsSuccess() || isAtEnd)
            status = target.Write({block.data(), static_cast<std::size_t>(count)});
    }
    Close();
    const awIoStatus closed = target.IsOpen() ? target.Close() : awIoStatus();
    return status.IsSuccess() ? closed : status;
}

awIoStatus awFileHandle::CopyFolder(awFileHandle& target) {
    Vector<FbxUtf8String> names;
    awIoStatus status = List(names);
    if (status.IsSuccess()) status = target.MakeFolder();
    if (!status.IsSuccess() && status.code != awIoCode::kFileExists) return status;
    status = {};
    for (const FbxUtf8String& name : names) {
        if (name == "." || name == "..") continue;
        awFileServices& services = awFileServices::Get();
        awFileHandle entry = services.OpenFile(FbxUtf8StringConcat(GetPath(), '/', name));
        awFileHandle copy = services.OpenFile(FbxUtf8StringConcat(target.GetPath(), '/', name));
        const awIoStatus copied = entry.CopyTo(copy);
        if (status.IsSuccess()) status = copied;
    }
    return status;
}

awIoStatus awFileHandle::MoveTo(awFileHandle& target) {
    awIoStatus status = CheckTarget(target);
    if (!status.IsSuccess()) return status;
    if (!GetStatus().exists) return awIoCode::kNoSuchFile;
    if (transport->Rename(*target.transport).IsSuccess()) return {};
    status = CopyTo(target);
    return status.IsSuccess() ? Remove(true) : status;
}

// Services

awFileServices& awFileServices::Get() {
    static awFileServices services;
    return services;
}

void awFileServices::RegisterFactory(Factory factory) {
    const std::lock_guard guard(lock);
    factories.push_back(std::move(factory));
}

awFileHandle awFileServices::OpenFile(std::string_view path) {
    const std::lock_guard guard(lock);
    for (const Factory& factory : factories) {
        if (Owned<awFileTransport> transport = factory(path)) return awFileHandle(std::move(transport));
    }
    return awFileHandle(MakeOwned<LocalFileTransport>(WithoutScheme(path)));
}

}  // namespace fbxkit
