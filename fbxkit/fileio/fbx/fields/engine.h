#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <string_view>

#include "fbxkit/fileio/fbx/fields/array.h"
#include "fbxkit/fileio/fbx/fields/file.h"
#include "fbxkit/fileio/fbx/fields/scope.h"
#include "fbxkit/fileio/fbx/fields/section_writer.h"
#include "fbxkit/fileio/fbx/fields/stream.h"
#include "fbxkit/foundation/result_status.h"

namespace fbxkit {

/// The identity that a section carries twice: in its "FileId" field and, mixed with
/// the creation time, behind its last field.
using FbxFieldFileId = std::array<std::uint8_t, 16>;

/// The code behind a section with this identity, made at this time
/// ("1970-01-01 10:00:00:000").
FbxFieldFileId FbxMakeSectionCode(const FbxFieldFileId& fileId, const char* creationTime);
/// The identity that writers give a section made at this time.
FbxFieldFileId FbxMakeFileId(const char* creationTime);

/// The password that a section's token stands for.
FbxUtf8String FbxUnscramblePassword(std::string_view token);

/// What ends the trailer of a section.
inline constexpr FbxFieldFileId kFbxFooterId = {0xF8, 0x5A, 0x8C, 0x6A, 0xDE, 0xF5, 0xD9, 0x7E,
                                                0xEC, 0xE9, 0x0C, 0xE3, 0x75, 0x8F, 0x29, 0x0B};

/// The state behind an FbxFieldFile.
class FbxFieldEngine {
public:
    FbxFieldEngine(FbxFieldFile& file, FbxResultStatus& status, bool wideOffsets)
        : file(file), status(status) {
        source.hasWideOffsets = wideOffsets;
    }

    /// Reads on from the open stream until the sections are known.
    bool ReadStart(const FbxFieldOpenOptions& options, bool requireHeader);
    bool SelectSection(int index);
    void CloseSection();
    void Close();

    bool BeginWriting();
    void FinishWriting();

    bool OpenPath(std::string_view path);
    void SetPath(std::string_view path);
    bool FailToOpen();
    bool FailAsCorrupted(FbxStatusCode code = kStatusInvalidFile);

    /// Files of these versions have no arrays: what is left of a field's values stands for one.
    bool HasListsForArrays() const { return version < 7000; }
    /// The next value of the open field; not an array when it has another type.
    FbxFieldArray PeekArray(char typeCode);

    // The blocks around the place that is read.
    FbxFieldScope* GetScope() {
        return depth < 0 ? nullptr : levels[static_cast<std::size_t>(depth)].scope.get();
    }
    bool Enter(FbxFieldRange range);
    void Leave();

    FbxFieldFile& file;
    FbxResultStatus& status;
    FbxFieldStream stream;
    FbxBlockArena arena;
    FbxStoredText text{stream};
    FbxFieldSource source{stream, arena, text};
    FbxInflater inflater;

    struct Level {
        Owned<FbxFieldScope> scope;
        FbxBlockArena::Mark before;
        FbxBlockArena::Mark after;  // behind what the parse took
    };
    Vector<Level> levels;  // those behind `depth` wait to be used again
    int depth = -1;

    struct Section {
        std::int64_t begin;
        int version;
    };
    Vector<Section> sections;
    int section = -1;
    int parsedSection = -1;  // whose top level is still there

    Owned<FbxSectionWriter> writer;  // of the last section, until that is in the file
    FbxFieldFileId writtenCode;      // to stand behind its fields

    static constexpr int kVersionOfNoFile = 7700;
    int version = kVersionOfNoFile;
    bool isVersion2000OrLater = false;  // by the first line; a header extension can lack its version
    int timeDefinition = 0;
    int cacheKibibytes = 8;
    bool allowVersion7 = false;
    bool isBodyEncrypted = false;
    bool poseSectionFlag = false;

    FbxUtf8String path;  // empty for a stream
    FbxUtf8String fileName;
    FbxUtf8String folder;

    bool hasPassword = false;
    FbxUtf8String passwordToken;

    FbxProjectFolders projectFolders;
    FbxEmbeddedFileHook embeddedFileHook;
    FbxUtf8String embeddedFolder;
    struct ExtractedFile {
        FbxUtf8String target;
        bool isTakenByHook = false;
        int othersOfThisName = 0;
    };
    /// By the path that the scene file has for them, and by where they went, in lower case.
    HashMap<FbxUtf8String, ExtractedFile> extractedFiles;

    void ChooseMediaFolder(std::string_view wantedFolder);
    bool Extract(FbxUtf8String& recordedPath, FbxUtf8String& relativePath, std::string_view wantedFolder,
                 bool& isWritten, FbxClassHandle consumer);

private:
    bool ReadHeader(std::int64_t& position, FbxFileHeaderRecord* header, bool requireHeader);
    bool ReadBinaryHeader(std::int64_t& position);
    bool ReadAsciiHeader(std::int64_t& position);
    bool ReadHeaderExtension(std::int64_t& position, FbxFileHeaderRecord* header);
    bool EnterBinaryExtension(std::int64_t& position, bool& isThere);
    bool EnterAsciiExtension(std::int64_t begin, bool& isThere);
    bool ReadExtensionFields(FbxFileHeaderRecord* header);
    void ReadHeaderRecord(FbxFileHeaderRecord& header, int headerVersion);
    bool ReadBodyStart(std::int64_t position, bool verifyChecksum);
    bool DecryptBody(std::int64_t& position);
    void FindSections(std::int64_t position);
    void FindExtraSections(std::int64_t position);
    struct Trailer {
        std::int64_t sectionBegin;  // 0 for the first section
        int version;
    };
    std::optional<Trailer> ReadTrailer(std::int64_t end);
    bool VerifyFileId();
    void ReadPasswordToken();

    bool UseMediaFolder(const FbxUtf8String& folder);
    bool UseProjectFolder(std::string_view projectName, std::string_view mediaName);
    FbxUtf8String MakeExtractTarget(std::string_view targetFolder, const FbxUtf8String& name);
};

}  // namespace fbxkit
