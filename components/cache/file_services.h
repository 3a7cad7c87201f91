// Files and folders wherever a host keeps them: on this machine, or behind a transport of its own.
#pragma once

#include <cstdint>
#include <functional>
#include <mutex>
#include <span>
#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/file.h"

namespace fbxkit {

enum class awIoCode : std::int32_t {
    kUnsupported = -1,  // the transport doesn't do this
    kSuccess = 0,
    kNotImplemented = 1,
    kFileExists = 2,
    kEndOfFile = 3,
    kFailure = 4,
    kNoWritePermission = 5,
    kNoReadPermission = 6,
    kNoOverwritePermission = 7,
    kNotOpen = 8,
    kIsOpen = 9,
    kNotAFolder = 10,
    kNotAFile = 11,
    kPathTooLong = 12,
    kFolderNotEmpty = 13,
    kSystemFailure = 14,
    kInvalidUrl = 15,
    kPermissionDenied = 16,
    kAuthenticationFailed = 17,
    kNoSuchFile = 18,
    kParentOfRoot = 19,
};

/// How an operation on a file went: a code and a message for people.
struct awIoStatus {
    awIoStatus() = default;
    /// A status with the message that belongs to its code.
    awIoStatus(awIoCode code);
    awIoStatus(awIoCode code, std::string_view message) : code(code), message(message) {}

    bool IsSuccess() const { return code == awIoCode::kSuccess; }
    bool operator==(const awIoStatus&) const = default;

    awIoCode code = awIoCode::kSuccess;
    FbxUtf8String message;
};

/// What there is at a path. Times are in seconds since 1970.
struct awFileStatus {
    bool exists = false;
    bool isFolder = false;
    bool isReadable = false;
    bool isWritable = false;
    std::int64_t size = 0;
    std::int64_t created = 0;
    std::int64_t modified = 0;
    FbxUtf8String owner;  // "Unknown" for one without a name, "" unless it was asked for
    FbxUtf8String group;
};

/// One path and what can be done with the file or folder there. Hosts derive transports to serve files from
/// elsewhere. awFileHandle checks before each call whether the file is open.
class awFileTransport {
public:
    virtual ~awFileTransport() = default;

    virtual const FbxUtf8String& GetPath() const = 0;
    virtual awFileStatus GetStatus(bool withOwner) const = 0;

    virtual awIoStatus Open(FbxFileMode mode) = 0;
    virtual bool IsOpen() const = 0;
    virtual awIoStatus Close() = 0;
    /// Stores how many bytes were read. The code is kEndOfFile when they were fewer than asked for.
    virtual awIoStatus Read(std::span<char> bytes, std::int64_t& count) = 0;
    virtual awIoStatus Write(std::span<const char> bytes) = 0;

    /// Creates a folder, and with `withParents` those above it that are missing.
    virtual awIoStatus MakeFolder(bool withParents) = 0;
    /// Stores the names of all that is in the folder.
    virtual awIoStatus List(Vector<FbxUtf8String>& names) const = 0;
    /// Removes a file or a folder; a folder that isn't empty only with its content.
    virtual awIoStatus Remove(bool withContent) = 0;
    /// Gives a file or folder another path, if the transport can do so without copying.
    virtual awIoStatus Rename(awFileTransport&) { return awIoCode::kUnsupported; }
    /// Creates and opens a file with a new name beside the path, which becomes the path.
    virtual awIoStatus OpenTemporary() { return awIoCode::kUnsupported; }
    /// Creates a folder with a new name beside the path, which becomes the path.
    virtual awIoStatus MakeTemporaryFolder() { return awIoCode::kUnsupported; }
};

/// A file or folder that awFileServices found.
///
///     awFileServices& services = awFileServices::Get();
///     awFileHandle file = services.OpenFile("shots/body.mc"), copy = services.OpenFile("kept/body.mc");
///     const awIoStatus status = file.CopyTo(copy);
class awFileHandle {
public:
    explicit awFileHandle(Owned<awFileTransport> transport) : transport(std::move(transport)) {}

    const FbxUtf8String& GetPath() const { return transport->GetPath(); }
    /// What there is at the path. The owner and the group take longer to find out.
    awFileStatus GetStatus(bool withOwner = false) const { return transport->GetStatus(withOwner); }
    bool IsOpen() const { return transport->IsOpen(); }

    // The file must be open.

    awIoStatus Close();
    awIoStatus Read(std::span<char> bytes, std::int64_t& count);
    awIoStatus Write(std::span<const char> bytes);

    // It must not be open.

    awIoStatus Open(FbxFileMode mode);
    awIoStatus OpenTemporary();
    awIoStatus MakeFolder(bool withParents = false);
    awIoStatus MakeTemporaryFolder();
    awIoStatus Remove(bool withContent = false);
    /// Copies the file, or the folder with all that is in it, to a path that isn't inside. A file that can't
    /// be copied doesn't keep the others in its folder; the answer is the first failure.
    awIoStatus CopyTo(awFileHandle& target);
    /// Moves the file or folder, also to another disk.
    awIoStatus MoveTo(awFileHandle& target);

    awIoStatus List(Vector<FbxUtf8String>& names) const;

private:
    awIoStatus CheckTarget(const awFileHandle& target) const;
    awIoStatus CopyFile(awFileHandle& target);
    awIoStatus CopyFolder(awFileHandle& target);

    Owned<awFileTransport> transport;
};

/// Finds the transport for a path. Several threads may do so at the same time.
class awFileServices {
public:
    /// Answers null for a path that it doesn't serve.
    using Factory = std::function<Owned<awFileTransport>(std::string_view path)>;

    /// The services of this process.
    static awFileServices& Get();

    /// Adds a host's transports. Whoever was added first is asked first.
    void RegisterFactory(Factory factory);
    /// The file or folder at a path, which need not exist. Paths that no factory serves are those of this
    /// machine and may begin with "file:".
    awFileHandle OpenFile(std::string_view path);

private:
    std::mutex lock;
    Vector<Factory> factories;
};

}  // namespace fbxkit
