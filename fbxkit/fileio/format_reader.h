#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "fbxkit/fileio/named_index_list.h"
#include "fbxkit/fileio/read_error.h"
#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/unit_scale.h"
#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/mathematics/axis_convention.h"
#include "fbxkit/object/take_record.h"

namespace fbxkit {

class FbxDocument;
class FbxDocumentInfo;
class FbxFieldFile;
class FbxFile;
class FbxImporter;
class FbxIOSettings;
class FbxKitManager;
class FbxNode;
class FbxResultStatus;
class FbxScene;
class FbxStreamBase;

/// What a reader knows of its file before it reads the content. What it doesn't know stays as it is here: the
/// axis and the unit of all but FBX and Collada files, which their scenes get in the read.
struct FbxFileFacts {
    // From opening.
    int version = 0;                  // 7400 for 7.4
    FbxAxisConvention axis;           // Y up, right-handed
    FbxUnitScale unit;                // centimetres
    std::int32_t timeMode = 0;        // 0 when the file names none
    FbxNamedIndexList contentCounts;  // objects of each class

    // From PrepareReadOptions.
    Vector<FbxTakeRecord> takeRecords;
    FbxUtf8String currentTakeName;
    FbxDocumentInfo* documentInfo = nullptr;  // see FbxFormatReader::SetFileDocumentInfo
};

/// Reads the files of one format. An importer makes a reader for a file, opens the file with it, may read it
/// several times (again with a password, for example) and destroys it.
///
/// Most formats need two functions and look alike:
///
///     reader.h          derives from this class: OpenPath opens the file, ReadScene reads it
///     scene_builder.h   fills the scene with what the file says
///     options.h         names the options of the format and adds them to new settings
///
/// A new format is a folder with these and a row in registration/formats.cpp.
///
/// Errors: a reader that can't go on throws FbxReadError with a reason for the user, from whatever depth.
/// Small functions may answer false for what they don't find; whoever can't do without it throws. Damage that
/// concerns only a part of the scene leaves out that part, and a notice tells the user.
class FbxFormatReader {
public:
    explicit FbxFormatReader(FbxImporter& importer);
    /// Closes the file.
    virtual ~FbxFormatReader();
    FbxFormatReader(const FbxFormatReader&) = delete;
    FbxFormatReader& operator=(const FbxFormatReader&) = delete;

    // Opening: the importer calls one of the three. Each fills the facts.

    virtual void OpenPath(std::string_view path) = 0;
    /// Opens a file that the importer keeps open as long as the reader lives. Without an override the reader
    /// opens the path of the file or, when there is nothing at that path, a temporary copy.
    virtual void OpenFileObject(FbxFile& file);
    /// Without an override no stream can be read.
    virtual void OpenStream(FbxStreamBase* stream, void* streamData);
    const FbxFileFacts& GetFacts() const { return facts; }
    /// The takes in the facts, for a host that chooses among them.
    std::span<FbxTakeRecord> GetTakeRecords() { return facts.takeRecords; }

    // Reading.

    /// Looks through the file and writes into the settings what there is to choose from. Imports only do so
    /// for FBX files.
    virtual void PrepareReadOptions() {}
    /// Fills the document. Without an override that must be a scene, which ReadScene fills.
    virtual void ReadDocument(FbxDocument& document);

    // Both steps for a document inside a file that another reader has open. Only readers of FBX files can.

    virtual void PrepareReadOptionsFromFile(FbxFieldFile& file);
    virtual void ReadDocumentFromFile(FbxDocument& document, FbxFieldFile& file);

protected:
    /// Fills the scene with the content of the file that is open. Every reader overrides either this function
    /// or ReadDocument.
    virtual void ReadScene(FbxScene& scene);

    /// The options of the import.
    FbxIOSettings& GetSettings() const;
    /// Replaces the document information in the facts. The reader destroys the former one, and the last one
    /// when the reader itself is destroyed.
    void SetFileDocumentInfo(FbxDocumentInfo* info);
    /// Appends to the text, each on a line of its own, the names that several nodes have, among the root and
    /// all nodes below it. True when there is no such name.
    static bool AppendCollectedNames(FbxNode& root, FbxUtf8String& text);

    FbxImporter& importer;
    FbxKitManager& manager;
    FbxResultStatus& status;
    FbxFileFacts facts;

private:
    FbxUtf8String temporaryCopy;
};

}  // namespace fbxkit
