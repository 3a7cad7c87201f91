// From the first byte of a file to the list of its sections.
#include <algorithm>
#include <array>

#include "fbxkit/fileio/fbx/fields/file.h"
#include "fbxkit/fileio/fbx/fields/file_start.h"
#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/folder.h"
#include "fbxkit/foundation/path.h"

namespace fbxkit {

namespace {

constexpr std::uint32_t kLastVersionWithNarrowOffsets = 7400;

constexpr std::string_view kExtensionName = "FBXHeaderExtension";

}  // namespace

// --- The ways to open ------------------------------------------------------------

bool FbxFieldFile::OpenFile(std::string_view path, const FbxFieldOpenOptions& options) {
    Close();
    return OpenPath(path) ? CheckHeader(options, false) : FailToOpen();
}

bool FbxFieldFile::OpenFileWithProject(std::string_view path, const FbxFieldOpenOptions& options) {
    Close();
    const FbxUtf8String projectFolder = FbxPathChangeExtension(path, ".fbd");
    if (!FbxFolderExists(projectFolder)) {
        return OpenPath(path) ? CheckHeader(options, true) : FailToOpen();
    }
    const bool isOpen = OpenPath(FbxPathJoin(projectFolder, "Project.txt")) ||
                        OpenPath(FbxPathJoin(projectFolder, "Project.bin"));
    media.SetSceneFile(path);  // embedded files go beside the project folder, not into it
    return isOpen ? CheckHeader(options, true) : FailToOpen();
}

bool FbxFieldFile::OpenStream(FbxStreamBase* stream, void* streamData, const FbxFieldOpenOptions& options) {
    Close();
    if (!source.stream.OpenStream(stream, streamData)) {
        status.SetCodeFormatted(kStatusFailure, "Unable to open stream %p with data %p",
                                static_cast<void*>(stream), streamData);
        return false;
    }
    return CheckHeader(options, true);
}

bool FbxFieldFile::OpenFileObject(FbxFile& file, const FbxFieldOpenOptions& options) {
    Close();
    if (file.GetMode() == kFileClosed || file.GetMode() == kFileUpdate || !source.stream.AttachFile(file)) {
        status.SetCode(kStatusFailure);
        return false;
    }
    SetPath(file.GetPath());
    return CheckHeader(options, true);
}

bool FbxFieldFile::OpenPath(std::string_view newPath) {
    SetPath(newPath);
    return source.stream.OpenPath(newPath, cacheKibibytes);
}

bool FbxFieldFile::FailToOpen() {
    status.SetCodeFormatted(kStatusFailure, "Unable to open file %s", path.GetText());
    return false;
}

void FbxFieldFile::SetPath(std::string_view newPath) {
    path = newPath;
    fileName = FbxPathGetFileName(newPath);
    media.SetSceneFile(newPath);
}

bool FbxFieldFile::FailAsCorrupted(FbxStatusCode code) {
    status.SetCodeFormatted(code, "File is corrupted %s", fileName.GetText());
    return false;
}

// --- The header ------------------------------------------------------------------

bool FbxFieldFile::CheckHeader(const FbxFieldOpenOptions& options, bool requireHeader) {
    // Arrays of zeros are packed a thousandfold. Scenes as a whole don't come near this.
    unpackedSizeLeft = (std::int64_t{128} << 20) + 50 * GetSize();
    hasTooLargeArrays = false;
    std::int64_t position = 0;
    const bool isRead = ReadHeader(position, options.header, requireHeader) &&
                        (!isBodyEncrypted || DecryptBody(position, options.verifyChecksum));
    if (isRead) sections = FbxFindSections(source, {position, version});
    if (isRead && (!options.selectFirstSection || SelectSection(0))) return true;
    source.stream.Close();
    return false;
}

bool FbxFieldFile::ReadHeader(std::int64_t& position, FbxFileHeaderRecord* header, bool requireHeader) {
    if (header) {
        header->hasTimeStamp = false;
        header->extras.isValid = false;
    }
    const FbxFileStart start = FbxReadFileStart(source.stream);
    if (!start.hasHeader && requireHeader) return FailAsCorrupted(kStatusFailure);
    source.isBinary = start.isBinary;
    source.isBigEndian = start.isBigEndian;
    version = start.version;
    position = start.end;
    isVersion2000OrLater = version >= 2000;
    source.hasWideOffsets = static_cast<std::uint32_t>(version) > kLastVersionWithNarrowOffsets;

    if (!ReadHeaderExtension(position, header)) return false;
    const auto [major, minor, revision] = FbxSplitFileVersion(version);
    if (major < 7 || (major == 7 && allowVersion7)) return true;
    status.SetCodeFormatted(kStatusUnsupportedVersion,
                            "FBX file version %d.%d.%d is not supported in this product", major, minor,
                            revision);
    sections.assign(1, {position, version});
    return false;
}

// --- The header extension --------------------------------------------------------

bool FbxFieldFile::ReadHeaderExtension(std::int64_t& position, FbxFileHeaderRecord* header) {
    bool isThere = false;
    const bool isReadable =
        source.isBinary ? EnterBinaryExtension(position, isThere) : EnterTextExtension(position, isThere);
    if (!isReadable) return FailAsCorrupted();
    if (!isThere) return true;
    bool isAccepted = ReadExtensionFields(header);
    if (isAccepted && header) {
        RewindScope();
        isAccepted = header->OnHeaderExtension(*this);
    }
    scopes.LeaveAll();
    return isAccepted;
}

// In a binary file the extension stands before the first section.
bool FbxFieldFile::EnterBinaryExtension(std::int64_t& position, bool& isThere) {
    const std::int64_t size = source.stream.GetSize();
    FbxFieldHead head;
    if (!FbxReadFieldHead(source, {position, size}, nullptr, head) || head.name != kExtensionName)
        return true;
    const FbxFieldRange block{head.valuesBegin + head.valuesSize, head.end};
    if (block.begin >= block.end) return true;

    position = block.end;
    FbxFieldHead next;
    if (FbxReadFieldHead(source, {position, size}, nullptr, next) && next.end == 0)
        position = next.valuesBegin;
    isThere = true;
    return scopes.Enter(block);
}

// In a text file it is the first field of the section, and mostly a small part of it.
bool FbxFieldFile::EnterTextExtension(std::int64_t begin, bool& isThere) {
    const std::int64_t size = source.stream.GetSize();
    for (std::int64_t tried = 65536;; tried *= 16) {
        const std::int64_t end = std::min(tried, size);
        if (!scopes.Enter({begin, end})) return false;
        const bool isAnyThere = OpenNextField();
        if (isAnyThere && FieldName() == kExtensionName && HasBlock()) {
            const FbxFieldRange block = Scope().GetBlock();
            isThere = block.end < end || end == size;
            if (isThere) return scopes.Enter(block);
        }
        const bool isOther = isAnyThere && FieldName() != kExtensionName;
        scopes.Leave();
        if (isOther || end == size) return true;
    }
}

namespace {

void ReadHeaderRecord(FbxFieldFile& file, int headerVersion, FbxFileHeaderRecord& header) {
    header.fileVersion = file.GetVersionNumber();
    if (headerVersion > 1000) {
        if (const FbxFieldBlock block(file, "CurrentCameraResolution"); block) {
            header.extras.cameraName = file.ReadStringField("CameraName");
            header.extras.resolutionMode = file.ReadStringField("CameraResolutionMode");
            header.extras.width = file.ReadDoubleField("CameraResolutionW");
            header.extras.height = file.ReadDoubleField("CameraResolutionH");
            header.extras.isValid = true;
        }
    }
    if (headerVersion >= 1002) {
        if (const FbxFieldBlock block(file, "CreationTimeStamp");
            block && file.ReadIntField("Version") >= 1000) {
            FbxTimeStampFields& stamp = header.timeStamp;
            stamp.year = file.ReadIntField("Year");
            stamp.month = file.ReadIntField("Month");
            stamp.day = file.ReadIntField("Day");
            stamp.hour = file.ReadIntField("Hour");
            stamp.minute = file.ReadIntField("Minute");
            stamp.second = file.ReadIntField("Second");
            stamp.millisecond = file.ReadIntField("Millisecond");
            header.hasTimeStamp = true;
        }
        header.creator = file.ReadStringField("Creator");
    }
    if (headerVersion >= 1003) {
        if (const FbxFieldBlock block(file, "OtherFlags"); block) {
            header.flagPLE = file.ReadIntField("FlagPLE") == 1;
            header.flagIOPlugin = file.ReadIntField("FlagIOPlugin") == 1;
        }
    }
}

}  // namespace

bool FbxFieldFile::ReadExtensionFields(FbxFileHeaderRecord* header) {
    const int headerVersion = ReadIntField("FBXHeaderVersion");
    version = ReadIntField("FBXVersion");
    bool isSupported = true;
    if (source.isBinary) {
        const int encryption = ReadIntField("EncryptionType");
        isBodyEncrypted = encryption == 1;
        isSupported = encryption == 0 || encryption == 1;
        if (!isSupported) status.SetCodeFormatted(kStatusFailure, "Encryption type is not supported");
    }
    if (headerVersion >= 1004) {
        const FbxFieldBlock block(*this, "OtherFlags");
        if (block) timeDefinition = ReadIntField("TCDefinition", timeDefinition);
    }
    RewindScope();
    if (header) ReadHeaderRecord(*this, headerVersion, *header);
    return isSupported;
}

// --- The body --------------------------------------------------------------------

// A block with the key stands before an encrypted body.
bool FbxFieldFile::DecryptBody(std::int64_t& position, bool verifyChecksum) {
    constexpr std::size_t kKeyOffset = 38;
    if (verifyChecksum && !source.stream.VerifyChecksum()) {
        status.SetCodeFormatted(kStatusFailure, "CRC check failed");
        return false;
    }
    std::array<std::byte, 160> block;
    if (!source.stream.ReadAllAt(position, block.data(), block.size())) return FailAsCorrupted();
    position += std::ssize(block);
    source.stream.DecryptFrom(position, std::span(block).subspan<kKeyOffset, 16>());
    return true;
}

}  // namespace fbxkit
