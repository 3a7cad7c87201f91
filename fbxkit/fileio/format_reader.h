#pragma once

#include <cstdint>
#include <string_view>

#include "fbxkit/fileio/named_index_list.h"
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
class FbxStreamBase;

/// What a reader knows of its file before it reads the content. What it doesn't know stays as it is here.
struct FbxFileFacts {
    // From opening.
    int version = 0;                  // 7400 for 7.4
    FbxAxisConvention axis;           // Y up, right-handed
    FbxUnitScale unit;                // centimetres
    std::int32_t timeMode = 0;        // 0 when the file names none
    FbxNamedIndexList contentCounts;  // objects of each class

    // From PrepareReadOptions.
    Vector<FbxTakeRecord> takeRecords;
    FbxDocumentInfo* documentInfo = nullptr;  // see FbxFormatReader::SetFileDocumentInfo
};

/// Reads the files of one format. An importer makes a reader for a file, opens the
/// file with it, may read it several times (again with a password, for example)
/// and destroys it.
///
/// A reader asks its importer for whatever it needs besides the file: settings,
/// progress, the folder for embedded media, the FBX header record. Every failure
/// goes into the importer's status; a plain false counts as "Unknown error".
///
/// A new format is a class derived from this one and a row in registration/formats.cpp.
class FbxFormatReader {
public:
    explicit FbxFormatReader(FbxImporter& importer);
    /// Closes the file.
    virtual ~FbxFormatReader();
    FbxFormatReader(const FbxFormatReader&) = delete;
    FbxFormatReader& operator=(const FbxFormatReader&) = delete;

    // Opening: one of the three. Each fills the facts.

    virtual bool OpenPath(std::string_view path) = 0;
    /// The file stays the importer's and open as long as the reader. Without an override it is opened by its
    /// path or, when there is nothing at its path, as a temporary copy.
    virtual bool OpenFileObject(FbxFile& file);
    /// Without an override no stream can be read.
    virtual bool OpenStream(FbxStreamBase* stream, void* streamData);
    const FbxFileFacts& GetFacts() const { return facts; }

    // Reading.

    /// Looks through the file and writes into the settings what it finds there to choose from. Imports only
    /// do so for FBX files.
    virtual bool PrepareReadOptions() { return true; }
    virtual bool ReadDocument(FbxDocument& document) = 0;

    // The same for a document inside a file that another reader has open, for readers of FBX files.

    virtual bool PrepareReadOptionsFromFile(FbxFieldFile&) { return false; }
    virtual bool ReadDocumentFromFile(FbxDocument&, FbxFieldFile&) { return false; }

protected:
    FbxIOSettings& GetSettings() const;
    /// The reader keeps the information and destroys what it had.
    void SetFileDocumentInfo(FbxDocumentInfo* info);
    /// Appends each name that several nodes have, the root and those below it, on a line of its own. True
    /// when all names differ.
    static bool AppendCollectedNames(FbxNode& root, FbxUtf8String& text);

    FbxImporter& importer;
    FbxKitManager& manager;
    FbxResultStatus& status;
    FbxFileFacts facts;

private:
    FbxUtf8String temporaryCopy;
};

}  // namespace fbxkit
