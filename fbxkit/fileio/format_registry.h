#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>

#include "fbxkit/fileio/format_reader.h"
#include "fbxkit/foundation/allocator.h"
#include "fbxkit/manager/plugin.h"

namespace fbxkit {

class FbxIOBase;

/// Answers null for a file that the format's readers can't read. The reason may be in the importer's status.
using FbxCreateReaderCallback = Owned<FbxFormatReader> (*)(FbxImporter& importer);

/// The create callback of a format that one class reads.
template <class Reader>
Owned<FbxFormatReader> FbxCreateReader(FbxImporter& importer) {
    return MakeOwned<Reader>(importer);
}

/// Texts of formats are constants that outlive every registry.
struct FbxReaderFormat {
    const char* extension;  // without dot
    const char* description;
    FbxCreateReaderCallback create = nullptr;  // null for a format that can only be listed
    void (*fillSettings)(FbxIOSettings& settings) = nullptr;
    FbxCreateReaderCallback createForNestedDocument = nullptr;
    bool isNative = false;   // FBX: has options, takes and a password
    bool isPackage = false;  // holds files of any format, but no further package
    bool isBuiltIn = false;
};

/// What writes a file. The library has no writers of its own: a host derives its own ones, registers them as
/// formats, and knows how to use them.
class FBX_SHARED_TYPE FbxFormatWriter {
public:
    virtual ~FbxFormatWriter() = default;
};

/// Makes a writer for the object that exports. `variant` is that of the format. May answer null.
using FbxCreateWriterCallback = Owned<FbxFormatWriter> (*)(FbxIOBase& owner, int variant);

struct FbxWriterFormat {
    const char* extension;
    const char* description;
    std::span<const char* const> versions = {};
    bool isNative = false;
    bool isBuiltIn = false;
    FbxCreateWriterCallback create = nullptr;  // null for a format that can only be listed
    void (*fillSettings)(FbxIOSettings& settings) = nullptr;
    int variant = 0;  // tells formats apart that have the same callback
};

/// What a library of readers or writers tells of its format: the extensions, the descriptions and, for one
/// extension of a writer, the versions of the file, as lists of texts that end with a null, or for kIsNative
/// the address of a bool. Null for what it doesn't know.
enum class FbxFormatInfoKind : std::int32_t {
    kExtensions = 0,
    kDescriptions = 1,
    kVersions = 2,
    kIsNative = 0xFBFB,
};
using FbxFormatInfoCallback = const void* (*)(FbxFormatInfoKind kind, int extension);

/// The file formats that a manager knows. A format's index never changes.
/// The registry of a manager is FbxKitManager::GetFormatRegistry().
class FbxFormatRegistry {
public:
    // Readers.

    /// Without regard to case; -1 when no format has the extension.
    int FindReaderByExtension(std::string_view fileName) const;
    int FindReaderByExactExtension(std::string_view extension) const;
    int FindReaderByDescription(std::string_view description) const;
    /// FBX reads what no other format claims.
    int GetNativeReaderIndex() const { return 0; }
    bool IsNativeReader(int index) const;
    int GetReaderCount() const { return static_cast<int>(readers.size()); }
    /// Null for an index that there isn't.
    const FbxReaderFormat* GetReader(int index) const;

    Owned<FbxFormatReader> CreateReader(FbxImporter& importer, int index) const;
    /// For the documents that FBX files can have inside.
    Owned<FbxFormatReader> CreateNestedReader(FbxImporter& importer) const;
    /// Lets every format add its options.
    void FillReaderIOSettings(FbxIOSettings& settings) const;

    // Writers.

    int FindWriterByExtension(std::string_view fileName) const;
    int FindWriterByExactExtension(std::string_view extension) const;
    int FindWriterByDescription(std::string_view description) const;
    int GetNativeWriterIndex() const { return 0; }
    int GetWriterCount() const { return static_cast<int>(writers.size()); }
    const FbxWriterFormat* GetWriter(int index) const;
    /// Null for an index that there isn't, and for a format that can only be listed.
    Owned<FbxFormatWriter> CreateWriter(FbxIOBase& owner, int index) const;
    /// Lets every format for writing add its options.
    void FillWriterIOSettings(FbxIOSettings& settings) const;

    // Both answer the index. With `replace` the format takes the place of the one that has its extension.

    int RegisterReader(const FbxReaderFormat& format, bool replace = false);
    int RegisterWriter(const FbxWriterFormat& format, bool replace = false);
    /// For a library that exports "CreateReader", an FbxCreateReaderCallback, and "GetInfoReader", an
    /// FbxFormatInfoCallback. It stays loaded as long as the registry. Each of its extensions becomes a
    /// format; the answer is the index of the first, or -1 when there is none. Only the host loads libraries:
    /// nothing in a file can.
    int RegisterReaderLibrary(std::string_view path, bool replace = false);
    /// Does the same for a library that exports "CreateWriter", an FbxCreateWriterCallback, and
    /// "GetInfoWriter". The variant of each format is the index of its extension in the library.
    int RegisterWriterLibrary(std::string_view path, bool replace = false);

private:
    struct FreeLibrary {
        void operator()(void* library) const { FbxFreeModule(library); }
    };
    template <class AddFormat>
    int RegisterLibrary(std::string_view path, const char* createName, const char* infoName,
                        const AddFormat& addFormat);

    Vector<std::unique_ptr<void, FreeLibrary>> libraries;
    Vector<FbxReaderFormat> readers;
    Vector<FbxWriterFormat> writers;
};

}  // namespace fbxkit
