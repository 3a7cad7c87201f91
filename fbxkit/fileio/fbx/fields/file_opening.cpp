// From the first byte of a file to the list of its sections.
#include <algorithm>
#include <cstdio>
#include <cstring>

#include "fbxkit/fileio/fbx/fields/engine.h"
#include "fbxkit/fileio/file_header.h"
#include "fbxkit/foundation/file_content.h"
#include "fbxkit/foundation/folder.h"
#include "fbxkit/foundation/path.h"

namespace fbxkit {

namespace {

constexpr int kLastNarrowVersion = 7400;
constexpr int kFirstWideVersion = 7500;

constexpr std::string_view kExtensionName = "FBXHeaderExtension";

}  // namespace

// --- The ways to open ------------------------------------------------------------

bool FbxFieldFile::OpenFile(std::string_view path, const FbxFieldOpenOptions& options) {
    Close();
    return engine->OpenPath(path) ? engine->ReadStart(options, false) : engine->FailToOpen();
}

bool FbxFieldFile::OpenFileWithProject(std::string_view path, const FbxFieldOpenOptions& options) {
    Close();
    const FbxUtf8String projectFolder = FbxPathChangeExtension(path, ".fbd");
    if (!FbxFolderExists(projectFolder)) {
        return engine->OpenPath(path) ? engine->ReadStart(options, true) : engine->FailToOpen();
    }
    const bool isOpen = engine->OpenPath(FbxPathJoin(projectFolder, "Project.txt")) ||
                        engine->OpenPath(FbxPathJoin(projectFolder, "Project.bin"));
    return isOpen ? engine->ReadStart(options, true) : engine->FailToOpen();
}

bool FbxFieldFile::OpenStream(FbxStreamBase* stream, void* streamData, const FbxFieldOpenOptions& options) {
    Close();
    if (!engine->stream.OpenStream(stream, streamData)) {
        engine->status.SetCodeFormatted(kStatusFailure, "Unable to open stream %p with data %p",
                                        static_cast<void*>(stream), streamData);
        return false;
    }
    return engine->ReadStart(options, true);
}

bool FbxFieldFile::OpenFileObject(FbxFile& file, const FbxFieldOpenOptions& options) {
    Close();
    if (file.GetMode() == kFileClosed || file.GetMode() == kFileUpdate || !engine->stream.AttachFile(file)) {
        engine->status.SetCode(kStatusFailure);
        return false;
    }
    engine->SetPath(file.GetPath());
    return engine->ReadStart(options, true);
}

bool FbxFieldEngine::OpenPath(std::string_view newPath) {
    SetPath(newPath);
    return stream.OpenPath(newPath, cacheKibibytes);
}

bool FbxFieldEngine::FailToOpen() {
    status.SetCodeFormatted(kStatusFailure, "Unable to open file %s", path.GetText());
    return false;
}

void FbxFieldEngine::SetPath(std::string_view newPath) {
    path = newPath;
    fileName = FbxPathGetFileName(newPath);
    folder = FbxPathGetFolder(newPath);
}

bool FbxFieldEngine::FailAsCorrupted(FbxStatusCode code) {
    status.SetCodeFormatted(code, "File is corrupted %s", fileName.GetText());
    return false;
}

// --- The header ------------------------------------------------------------------

bool FbxFieldEngine::ReadStart(const FbxFieldOpenOptions& options, bool requireHeader) {
    std::int64_t position = 0;
    const bool isRead = ReadHeader(position, options.header, requireHeader) &&
                        ReadBodyStart(position, options.verifyChecksum) &&
                        (!options.selectFirstSection || SelectSection(0));
    if (!isRead) stream.Close();
    return isRead;
}

bool FbxFieldEngine::ReadHeader(std::int64_t& position, FbxFileHeaderRecord* header, bool requireHeader) {
    if (header) {
        header->hasTimeStamp = false;
        header->extras.isValid = false;
    }
    source.isBinary = ReadBinaryHeader(position);
    if (!source.isBinary && !ReadAsciiHeader(position)) {
        if (requireHeader) return FailAsCorrupted(kStatusFailure);
        version = 1000;
    }
    isVersion2000OrLater = version >= 2000;
    const std::uint32_t widthVersion = static_cast<std::uint32_t>(version);
    if (widthVersion <= kLastNarrowVersion && source.hasWideOffsets) return false;
    if (widthVersion >= kFirstWideVersion && !source.hasWideOffsets) return false;

    if (!ReadHeaderExtension(position, header)) return false;
    const auto [major, minor, revision] = FbxSplitFileVersion(version);
    if (major < 7 || (major == 7 && allowVersion7)) return true;
    status.SetCodeFormatted(kStatusUnsupportedVersion,
                            "FBX file version %d.%d.%d is not supported in this product", major, minor,
                            revision);
    sections.assign(1, {position, version});
    return false;
}

// Magic text with its zero byte, a byte without meaning, the byte order, the version.
bool FbxFieldEngine::ReadBinaryHeader(std::int64_t& position) {
    constexpr std::string_view kMagicTexts[] = {"\113\141\171\144\141\162\141 FBX Binary  ",
                                                "Vorarevi FBX Binary "};
    constexpr std::size_t kMagicSize = 21;
    char header[kMagicSize + 6];
    if (!stream.ReadAllAt(0, header, sizeof header)) return false;
    const std::string_view magic(header, strnlen(header, kMagicSize));
    if (std::ranges::find(kMagicTexts, magic) == std::end(kMagicTexts)) return false;

    source.isBigEndian = header[kMagicSize + 1] != 0;
    version = static_cast<int>(FbxLoadNumber<std::uint32_t>(header + kMagicSize + 2, source.isBigEndian));
    position = sizeof header;
    return true;
}

// "; FBX 7.4.0 project file", or an older form with a version of two numbers.
bool FbxFieldEngine::ReadAsciiHeader(std::int64_t& position) {
    char start[65];
    const std::size_t size = stream.ReadAt(0, start, sizeof start - 1);
    start[size] = '\0';
    position = std::ssize(std::string_view(start, size)) - std::ssize(FbxWithoutByteOrderMark({start, size}));
    char* const line = start + position;
    line[std::strcspn(line, "\r\n")] = '\0';

    char lead, separators[2] = {'.', '.'}, product[65], words[2][65];
    int major, minor, revision = 0;
    const bool isShort =
        std::sscanf(line, "%c %64s %9d%c%9d%c%9d %64s %64s", &lead, product, &major, &separators[0], &minor,
                    &separators[1], &revision, words[0], words[1]) != 9;
    if (isShort) {
        separators[1] = '.';
        revision = 0;
        if (std::sscanf(line, "%c %64s %9d%c%9d %64s %64s", &lead, product, &major, &separators[0], &minor,
                        words[0], words[1]) != 7) {
            return false;
        }
    }
    if (lead != ';' || separators[0] != '.' || separators[1] != '.' || !FbxEqualNoCase(words[0], "project") ||
        !FbxEqualNoCase(words[1], "file")) {
        return false;
    }

    struct OldVersion {
        int major, minor, version;
    };
    constexpr OldVersion kOldVersions[] = {{1, 5, 1000}, {2, 7, 2001}, {3, 0, 3000},
                                           {4, 0, 4000}, {4, 1, 4001}, {4, 5, 4050}};
    version = static_cast<int>(std::int64_t{major} * 1000 + minor % 10 * 100 + revision % 100);
    if (isShort && std::string_view(product) == "\106\151\154\155\142\157\170") {
        for (const OldVersion& old : kOldVersions) {
            if (old.major == major && old.minor == minor) version = old.version;
        }
    }
    return true;
}

// --- The header extension --------------------------------------------------------

bool FbxFieldEngine::ReadHeaderExtension(std::int64_t& position, FbxFileHeaderRecord* header) {
    bool isThere = false;
    const bool isReadable =
        source.isBinary ? EnterBinaryExtension(position, isThere) : EnterAsciiExtension(position, isThere);
    if (!isReadable) return FailAsCorrupted();
    if (!isThere) return true;
    bool isAccepted = ReadExtensionFields(header);
    if (isAccepted && header) {
        file.RewindScope();
        isAccepted = header->OnHeaderExtension(file);
    }
    while (depth >= 0) Leave();
    return isAccepted;
}

// In a binary file the extension stands before the first section.
bool FbxFieldEngine::EnterBinaryExtension(std::int64_t& position, bool& isThere) {
    const std::int64_t size = stream.GetSize();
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
    return Enter(block);
}

// In an ASCII file it is the first field of the section, and mostly a small part of it.
bool FbxFieldEngine::EnterAsciiExtension(std::int64_t begin, bool& isThere) {
    const std::int64_t size = stream.GetSize();
    for (std::int64_t tried = 65536;; tried *= 16) {
        const std::int64_t end = std::min(tried, size);
        if (!Enter({begin, end})) return false;
        const bool isAnyThere = file.OpenNextField();
        if (isAnyThere && file.FieldName() == kExtensionName && file.HasBlock()) {
            const FbxFieldRange block = GetScope()->GetRecord()->block;
            isThere = block.end < end || end == size;
            if (isThere) return Enter(block);
        }
        const bool isOther = isAnyThere && file.FieldName() != kExtensionName;
        Leave();
        if (isOther || end == size) return true;
    }
}

bool FbxFieldEngine::ReadExtensionFields(FbxFileHeaderRecord* header) {
    const int headerVersion = file.ReadIntField("FBXHeaderVersion");
    version = file.ReadIntField("FBXVersion");
    bool isSupported = true;
    if (source.isBinary) {
        const int encryption = file.ReadIntField("EncryptionType");
        isBodyEncrypted = encryption == 1;
        isSupported = encryption == 0 || encryption == 1;
        if (!isSupported) status.SetCodeFormatted(kStatusFailure, "Encryption type is not supported");
    }
    if (headerVersion >= 1004) {
        const FbxFieldBlock block(file, "OtherFlags");
        if (block) timeDefinition = file.ReadIntField("TCDefinition", timeDefinition);
    }
    file.RewindScope();
    if (header) ReadHeaderRecord(*header, headerVersion);
    return isSupported;
}

void FbxFieldEngine::ReadHeaderRecord(FbxFileHeaderRecord& header, int headerVersion) {
    header.fileVersion = version;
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

// --- The body --------------------------------------------------------------------

bool FbxFieldEngine::ReadBodyStart(std::int64_t position, bool verifyChecksum) {
    if (isBodyEncrypted) {
        if (verifyChecksum && !stream.VerifyChecksum()) {
            status.SetCodeFormatted(kStatusFailure, "CRC check failed");
            return false;
        }
        if (!DecryptBody(position)) return false;
    }
    FindSections(position);
    return true;
}

// A block with the key stands before an encrypted body.
bool FbxFieldEngine::DecryptBody(std::int64_t& position) {
    constexpr std::size_t kKeyOffset = 38;
    std::array<std::byte, 160> block;
    if (!stream.ReadAllAt(position, block.data(), block.size())) return FailAsCorrupted();
    position += std::ssize(block);
    stream.DecryptFrom(position, std::span(block).subspan<kKeyOffset, 16>());
    return true;
}

// Each section ends with a trailer that tells how far back the section begins, so the
// sections are found from the last to the first.
void FbxFieldEngine::FindSections(std::int64_t position) {
    sections.assign(1, {position, version});
    if (source.isBinary) FindExtraSections(position);
    std::reverse(sections.begin() + 1, sections.end());
}

void FbxFieldEngine::FindExtraSections(std::int64_t position) {
    std::int64_t end = stream.GetSize();
    while (const std::optional<Trailer> trailer = ReadTrailer(end)) {
        if (trailer->sectionBegin == 0) {
            if (trailer->version != 0) sections.front().version = trailer->version;
            return;
        }
        end = trailer->sectionBegin;
        if (end <= position) return;
        sections.push_back({end, trailer->version != 0 ? trailer->version : 4000});
    }
}

std::optional<FbxFieldEngine::Trailer> FbxFieldEngine::ReadTrailer(std::int64_t end) {
    constexpr std::int64_t kBlockSize = 128;
    char trailer[kBlockSize + sizeof kFbxFooterId];
    const std::int64_t begin = end - end % 16 - std::ssize(trailer);
    if (!stream.ReadAllAt(begin, trailer, sizeof trailer)) return {};
    if (std::memcmp(trailer + kBlockSize, kFbxFooterId.data(), sizeof kFbxFooterId) != 0) return {};

    const std::int64_t distance = FbxLoadNumber<std::uint32_t>(trailer, source.isBigEndian);
    const auto trailerVersion = FbxLoadNumber<std::uint32_t>(trailer + 4, source.isBigEndian);
    return Trailer{distance == 0 ? 0 : begin - distance, static_cast<int>(trailerVersion)};
}

}  // namespace fbxkit
