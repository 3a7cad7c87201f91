/// The way on which every FBX reader reaches a file.
///
/// An FBX file is a tree of named fields. A field has values and may have a block of further fields. Binary
/// and text files read alike:
///
///     FbxFieldFile file(status);
///     if (!file.OpenFile(path) || !file.SelectFirstSection()) return false;
///     file.ForEachBlock("Objects", [&] {
///         file.ForEachField("Model", [&] {
///             const std::int64_t id = file.NextInt64();      // values in order
///             const std::string_view name = file.NextString();
///             if (const FbxFieldBlock block(file); block) {  // its own fields
///                 const int version = file.ReadIntField("Version", 0);
///                 ...
///             }
///         });
///     });
///
/// Nothing here throws for what a file holds: an absent field gives the caller's default, a value of another
/// kind reads as zero or as the empty array. Texts and spans stay valid until the block that they were read
/// in is left.
///
/// The other files of this folder, from the bytes up:
///
///     stream           bytes by their offset, from a path, a stream or a file object
///     memory_stream    a block of memory as a file
///     cipher_stream    the encrypted part of a file as plain bytes, by the block_cipher
///     file_start       the first bytes, which tell text from binary and the version
///     section_trailer  where a binary file's sections begin, and the code that proves them whole
///     text             the syntax of text files; stored_text keeps such a file in memory
///     values           one value, and the values of a field; base64 for bytes in text files
///     array            a packed array; array_element lists the C++ types that arrays read as
///     arrays_ahead     arrays that several threads unpack together
///     scope            the fields of one block; scope_stack holds the blocks around the place that is read
///     block_arena      memory for what was read in a block
///     opening.cpp      the part of this class that opens files
///     section_writer   adds a section to a file
///     media            writes embedded files into a folder
///     password         the password of a section
///     keywords, binary_data   helpers for readers: words that stand for numbers, bytes in pieces
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <type_traits>

#include "fbxkit/fileio/fbx/fields/array.h"
#include "fbxkit/fileio/fbx/fields/array_element.h"
#include "fbxkit/fileio/fbx/fields/arrays_ahead.h"
#include "fbxkit/fileio/fbx/fields/media.h"
#include "fbxkit/fileio/fbx/fields/scope_stack.h"
#include "fbxkit/fileio/fbx/fields/section_trailer.h"
#include "fbxkit/fileio/file_header.h"
#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/result_status.h"
#include "fbxkit/foundation/time_value.h"
#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/mathematics/vectors.h"

namespace fbxkit {

class FbxFile;
class FbxSectionWriter;
class FbxStreamBase;
class FbxTextWriter;

struct FbxFieldOpenOptions {
    FbxFileHeaderRecord* header = nullptr;  // filled from the header extension
    bool selectFirstSection = false;
    bool verifyChecksum = false;  // of an encrypted file
};

class FbxFieldFile {
public:
    /// Clears the status, into which all failures go.
    explicit FbxFieldFile(FbxResultStatus& status);
    ~FbxFieldFile();
    FbxFieldFile(const FbxFieldFile&) = delete;
    FbxFieldFile& operator=(const FbxFieldFile&) = delete;

    // --- Opening ---------------------------------------------------------------
    // Each open first closes the file that was open. False, with the reason in the status, on a failure.

    void SetCacheMode(int kibibytes) { cacheKibibytes = kibibytes; }  // for opens by path; 0 for no cache
    void AllowVersion7(bool allow) { allowVersion7 = allow; }         // else version 7 is not supported

    /// Opens any file: one without an FBX header counts as text of version 1000.
    bool OpenFile(std::string_view path, const FbxFieldOpenOptions& options = {});
    /// Opens an FBX file, or the project folder "NAME.fbd" beside it where there is one.
    bool OpenFileWithProject(std::string_view path, const FbxFieldOpenOptions& options = {});
    bool OpenStream(FbxStreamBase* stream, void* streamData, const FbxFieldOpenOptions& options = {});
    bool OpenFileObject(FbxFile& file, const FbxFieldOpenOptions& options = {});
    bool Close();

    bool IsOpen() const { return source.stream.IsOpen(); }
    int GetVersionNumber() const { return version; }  // 7400 for 7.4; see FbxSplitFileVersion
    bool IsVersion2000OrLater() const { return isVersion2000OrLater; }
    bool IsBinary() const { return source.isBinary; }
    bool IsBodyEncrypted() const { return isBodyEncrypted; }
    /// Whether the selected section is text and lacks its end. All fields before the cut can be read.
    bool IsCutOff() const { return !IsBinary() && source.text.GetBlocks().AreCutOff(); }
    std::int64_t GetSize() const { return source.stream.GetSize(); }  // of the whole file, in bytes
    const char* FileName() const { return fileName.GetText(); }

    /// The name as a path in the folder of the open file; that folder for an empty name.
    FbxUtf8String ResolveInFolder(std::string_view name) const;
    /// The path of the target as seen from the folder of the open file.
    FbxUtf8String RelativeToFolder(std::string_view target) const;

    // --- Sections --------------------------------------------------------------
    // A file has one section; files of old writers can have more. Fields are read in the selected one.

    int ExtraSectionCount() const;
    bool SelectSection(int index);
    bool SelectFirstSection() { return SelectSection(0); }
    bool SelectExtraSection(int index) { return SelectSection(index + 1); }
    /// Ends the work in the selected section. What was written for a new section gets into the file now.
    void CloseSection();
    int GetSelectedSection() const { return section; }  // -1 when none is
    int CurrentSectionVersion() const { return SectionVersionAt(section); }
    int SectionVersionAt(int index) const;  // 0 for a section that isn't there

    /// Adds a section behind the others and selects it. With `replaceLast` it takes the place of the last
    /// one, unless that is the first, which has the scene. Null when a section is selected already, and for
    /// files that are text, encrypted, or not open for reading and writing. The writer lasts until
    /// CloseSection.
    FbxSectionWriter* BeginWriteSection(bool replaceLast = false);
    /// Adds fields at the end of a text file, which finds them once it is opened anew. False for binary
    /// files, for those not open for reading and writing, and when the text can't be written.
    bool AppendText(const FbxTextWriter& writer);

    /// Whether the selected section has a password that wasn't given yet.
    bool IsEncrypted() const { return passwordToken.has_value(); }
    /// False for a wrong password. Any is right for a section without one.
    bool CheckPassword(std::string_view password);

    // --- Fields of the current block -------------------------------------------
    // Names compare without regard to case. Fields of one name come in file order.

    int FieldCount(std::string_view name) const { return static_cast<int>(Scope().GetCount(name)); }
    /// Opens the next field of the name. False when all of them were closed.
    bool OpenField(std::string_view name) { return Scope().Open(name); }
    bool OpenFieldByIndex(std::string_view name, int index);
    /// Closes the open field. The next OpenField of its name opens the one behind it.
    void CloseField() { Scope().Close(Scope().GetPlace()); }
    /// Makes every name start over with its first field.
    void RewindScope() { Scope().Rewind(); }

    /// Opens every field once, whatever its name, in file order; FieldName tells which field it is. Opening
    /// fields by name in between doesn't disturb the order. False behind the last one.
    bool OpenNextField() { return Scope().OpenNextInFile(); }
    std::string_view FieldName() const { return Scope().GetName(); }
    /// The names of all fields, each name once, in the order in which they first come.
    Vector<std::string_view> GetFieldNames() const { return Scope().GetNames(); }

    /// Whether the open field has a block.
    bool HasBlock() const { return Scope().GetBlock().begin != 0; }
    /// Makes the open field's block the current one. False without a block, and for a damaged one (status 7).
    bool EnterBlock();
    void LeaveBlock();

    /// Opens each remaining field of the name in turn, calls visit() and closes the field. A visit may answer
    /// bool: false ends the walk, and then the whole call answers false.
    template <class Visit>
    bool ForEachField(std::string_view name, Visit&& visit);
    /// Calls visit() inside the block of each remaining field of the name. Fields without a readable block
    /// are passed over. A visit may answer bool, as for ForEachField.
    template <class Visit>
    bool ForEachBlock(std::string_view name, Visit&& visit);

    // --- Values of the open field ----------------------------------------------
    // Each call takes the next value. Behind the last one it gives zero or "". Integer calls take integers of
    // any width, floating ones both widths.

    int ValueCount() const { return static_cast<int>(Scope().GetValues().GetCount()); }
    int RemainingValueCount() const { return static_cast<int>(Scope().GetValues().GetRemaining()); }
    char PeekTypeCode() const;  // 'a' for an array of a text file, 'S' when nothing is left

    char NextChar() { return NextValue().AsCharacter(); }
    bool NextBool() { return NextInt() != 0; }
    std::int8_t NextByte() { return static_cast<std::int8_t>(NextInt64()); }
    std::uint8_t NextUByte() { return static_cast<std::uint8_t>(NextInt64()); }
    std::int16_t NextShort() { return static_cast<std::int16_t>(NextInt64()); }
    std::uint16_t NextUShort() { return static_cast<std::uint16_t>(NextInt64()); }
    std::int32_t NextInt() { return static_cast<std::int32_t>(NextInt64()); }
    std::uint32_t NextUInt() { return static_cast<std::uint32_t>(NextInt64()); }
    std::int64_t NextInt64() { return NextValue().AsInteger(); }
    std::uint64_t NextUInt64() { return static_cast<std::uint64_t>(NextInt64()); }
    float NextFloat() { return FbxFlushTinyNumber(static_cast<float>(NextValue().AsReal())); }
    double NextDouble() { return FbxFlushTinyNumber(NextValue().AsReal()); }
    void NextDoubles(std::span<double> values);
    FbxVec3 NextDouble3();
    FbxVec4 NextDouble4();
    /// A text, with a zero byte behind its end.
    std::string_view NextString() { return NextValue().AsString(source.arena); }
    /// Raw bytes. Text files have them in base64, which is decoded here.
    std::span<const std::byte> NextBlob();
    FbxTimeValue NextTime() { return ToTime(NextValue()); }

    /// A copy of the values that are left, as the file holds them; for long lists that mix numbers and
    /// letters. The field keeps its own place among them.
    FbxFieldValues GetRemainingValues() const { return Scope().GetValues(); }
    /// The time that NextTime makes of a value.
    FbxTimeValue ToTime(const FbxFieldValue& value) const;
    /// Whether times in the file count ticks of the old length.
    bool NeedsLegacyTimeConversion() const { return version != 7600 && timeDefinition == 127; }

    // --- One value of a named field ---------------------------------------------
    // Each call opens the next field of the name, takes its first value and closes it.

    char ReadCharField(std::string_view name, char absent = 0);
    bool ReadBoolField(std::string_view name, bool absent = false);
    std::int32_t ReadIntField(std::string_view name, std::int32_t absent = 0);
    std::int64_t ReadInt64Field(std::string_view name, std::int64_t absent = 0);
    double ReadDoubleField(std::string_view name, double absent = 0);
    std::string_view ReadStringField(std::string_view name, std::string_view absent = "");
    FbxTimeValue ReadTimeField(std::string_view name);
    FbxTimeRange ReadTimeRangeField(std::string_view name);
    /// False, with the values untouched, when the field is absent.
    bool ReadDoublesField(std::string_view name, std::span<double> values);
    /// False, with the value untouched, when the field is absent.
    bool ReadDouble3Field(std::string_view name, FbxVec3& value);

    // --- Arrays ----------------------------------------------------------------
    // An array is one value. In a binary file it must have the asked element type; anything else gives an
    // empty array and stays the next value. Files before version 7 have lists instead, which read alike: all
    // values left in the field are one array.

    /// Takes the next value into the caller's container (std::vector, FbxDynArray), without a copy in
    /// between. Containers of FbxVec2, FbxVec3 and FbxVec4 take 2, 3 and 4 doubles an item; what is left over
    /// at the end is dropped. False when the container is left empty.
    template <FbxFieldContainer Container>
    bool NextArrayInto(Container& items);
    /// Takes the next value into a container of FbxVec4, from three doubles an item; w is 0. False when the
    /// container is left empty.
    template <FbxFieldContainer Container>
    bool NextPointsInto(Container& points);
    /// Reads the first value of the next field of the name as NextArrayInto does. False, with the items
    /// untouched, when the field is absent; an array that can't be read leaves no items.
    template <FbxFieldContainer Container>
    bool ReadArrayField(std::string_view name, Container& items);
    /// Reads the first value of the next field of the name as NextPointsInto does. False, with the points
    /// untouched, when the field is absent; an array that can't be read leaves no points.
    template <FbxFieldContainer Container>
    bool ReadPointsField(std::string_view name, Container& points);

    /// The next value as a view, which lasts as long as the block is open.
    template <class T>
    std::span<const T> NextArray();
    std::span<const double> NextDoubleArray() { return NextArray<double>(); }
    std::span<const float> NextFloatArray() { return NextArray<float>(); }
    std::span<const std::int32_t> NextIntArray() { return NextArray<std::int32_t>(); }
    std::span<const std::uint32_t> NextUIntArray() { return NextArray<std::uint32_t>(); }
    std::span<const std::int64_t> NextInt64Array() { return NextArray<std::int64_t>(); }
    std::span<const bool> NextBoolArray() { return NextArray<bool>(); }
    std::span<const std::uint8_t> NextByteArray() { return NextArray<std::uint8_t>(); }
    /// The first value of the next field of the name as a view, which lasts as long as the block is open.
    /// Empty when the field is absent.
    template <class T>
    std::span<const T> ReadArrayField(std::string_view name);

    /// How often so far an array was asked for where the file has something else, or a damaged array. Empty
    /// arrays don't count.
    int CountUnreadableArrays() const { return unreadableArrayCount; }
    /// Whether one of them would have unpacked into more than a file of this size can have.
    bool HasTooLargeArrays() const { return hasTooLargeArrays; }

    /// Takes all values left in the open field, for the lists that files of version 7 still have here and
    /// there. An array stands for its elements.
    template <FbxFieldContainer Container>
    void RemainingValuesInto(Container& values);
    /// All values of the next field of the name; none when the field is absent.
    template <class T>
    Vector<T> ReadListField(std::string_view name);

    // --- Reading ahead -----------------------------------------------------------
    // Unpacking takes most of the time that a large file needs. Whoever knows which arrays will be read can
    // have several threads unpack them first. Readers then get them from the calls above, as ever.

    /// The size of the open field's block in bytes, when they stay in memory until the current block is left;
    /// else 0. Arrays of such a block can be planned.
    std::int64_t GetLoadedBlockSize() const { return Scope().GetLoadedBlockSize(); }
    /// Plans to read the first value of the next field of the name into a container of this type. Containers
    /// of FbxVec4 are for NextPointsInto, all others for NextArrayInto.
    template <FbxFieldContainer Container>
    void PlanArrayField(std::string_view name);
    void ReadPlannedArrays() { arraysAhead.Read(); }
    /// Forgets the planned arrays. To be called before the block is left that holds their bytes in memory.
    void DropPlannedArrays() { arraysAhead.Clear(); }

    // --- Embedded media ----------------------------------------------------------

    /// Where embedded files go.
    FbxEmbeddedMedia& GetMedia() { return media; }
    const FbxEmbeddedMedia& GetMedia() const { return media; }
    /// Takes the values left in the open field as the content of one embedded file, and writes it into the
    /// folder (the media folder when that is empty) or hands it to the host's hook. Changes both paths to
    /// where the file is now, unless the hook took it. `written` tells whether this call wrote the file.
    /// False, with the paths unchanged, when there is no such file afterwards.
    bool ExtractEmbeddedFile(FbxUtf8String& recordedPath, FbxUtf8String& relativePath,
                             std::string_view folder, bool* written, FbxClassHandle consumer);
    /// How many embedded files had pieces that can't be read. Nothing is written of them.
    int CountDamagedFiles() const { return damagedFileCount; }

    // --- For readers of documents within documents ---------------------------------

    /// A flag that readers share through the file; reading doesn't depend on it.
    bool GetPoseSectionFlag() const { return poseSectionFlag; }
    void SetPoseSectionFlag(bool flag) { poseSectionFlag = flag; }

private:
    friend class FbxFieldBlock;
    struct Place {  // an open field
        int depth = -1;
        FbxFieldScope::Place field;
    };

    // Opening
    void SetPath(std::string_view newPath);
    bool OpenPath(std::string_view newPath);
    bool FailToOpen();
    bool FailAsCorrupted(FbxStatusCode code = kStatusInvalidFile);
    bool CheckHeader(const FbxFieldOpenOptions& options, bool requireHeader);
    bool ReadHeader(std::int64_t& position, FbxFileHeaderRecord* header, bool requireHeader);
    bool ReadHeaderExtension(std::int64_t& position, FbxFileHeaderRecord* header);
    bool EnterBinaryExtension(std::int64_t& position, bool& isThere);
    bool EnterTextExtension(std::int64_t begin, bool& isThere);
    bool ReadExtensionFields(FbxFileHeaderRecord* header);
    bool DecryptBody(std::int64_t& position, bool verifyChecksum);

    // Sections
    bool VerifySectionFileId();
    void ReadPasswordToken();
    void FinishWriting();

    // Blocks
    FbxFieldScope& Scope() const { return scopes.GetInnermost(); }
    Place GetPlace() const { return {scopes.GetDepth(), Scope().GetPlace()}; }
    void LeaveBlocksBelow(const Place& place);
    void CloseFieldAt(const Place& place);

    // Values
    FbxFieldValue NextValue() { return Scope().GetValues().Next(); }
    /// The next value; not an array when it has another type.
    FbxFieldArray PeekArray(char typeCode) const;
    /// Files of these versions have no arrays: what is left of a field's values stands for one.
    bool HasListsForArrays() const { return version < 7000; }
    // The scalars in the next value when it is an array of that type, else 0.
    std::size_t PeekArrayLength(char typeCode) const;
    // Takes the array and writes its first scalars, all or none.
    bool TakeArray(char typeCode, void* scalars, std::size_t count);
    bool TakePoints(FbxVec4* points, std::size_t count);
    // Takes the array when it was read ahead.
    template <FbxFieldContainer Container>
    bool TakeReadArray(Container& items);

    static constexpr int kVersionOfNoFile = 7700;

    FbxResultStatus& status;
    FbxFieldSource source;
    FbxScopeStack scopes{source};
    FbxInflater inflater;
    FbxArraysAhead arraysAhead;
    std::int64_t unpackedSizeLeft = 0;  // bytes that arrays may still unpack
    bool hasTooLargeArrays = false;
    int unreadableArrayCount = 0;
    int damagedFileCount = 0;

    int version = kVersionOfNoFile;
    bool isVersion2000OrLater = false;  // by the first line; a header extension can lack its version
    int timeDefinition = 0;
    int cacheKibibytes = 8;
    bool allowVersion7 = false;
    bool isBodyEncrypted = false;
    bool poseSectionFlag = false;
    FbxUtf8String path;  // empty for a stream
    FbxUtf8String fileName;

    Vector<FbxFieldSection> sections;
    int section = -1;
    int parsedSection = -1;                      // whose top level is still there
    std::optional<FbxUtf8String> passwordToken;  // until the password was given
    Owned<FbxSectionWriter> writer;              // of the last section, until that is in the file

    FbxEmbeddedMedia media{status};
};

/// Enters the block of the open field, or of the next field of a name, and leaves it at the end of the C++
/// scope, however that ends.
class FbxFieldBlock {
public:
    explicit FbxFieldBlock(FbxFieldFile& file);
    FbxFieldBlock(FbxFieldFile& file, std::string_view name);
    ~FbxFieldBlock();
    FbxFieldBlock(const FbxFieldBlock&) = delete;
    FbxFieldBlock& operator=(const FbxFieldBlock&) = delete;

    explicit operator bool() const { return entered; }

private:
    FbxFieldFile& file;
    FbxFieldFile::Place place;
    bool opened;
    bool entered;
};

// --- Templates -------------------------------------------------------------------

template <class Visit>
bool FbxFieldFile::ForEachField(std::string_view name, Visit&& visit) {
    while (OpenField(name)) {
        const Place place = GetPlace();
        bool goOn = true;
        if constexpr (std::is_same_v<std::invoke_result_t<Visit&>, bool>) {
            goOn = visit();
        } else {
            visit();
        }
        CloseFieldAt(place);
        if (!goOn) return false;
    }
    return true;
}

template <class Visit>
bool FbxFieldFile::ForEachBlock(std::string_view name, Visit&& visit) {
    return ForEachField(name, [&] {
        const FbxFieldBlock block(*this);
        if constexpr (std::is_same_v<std::invoke_result_t<Visit&>, bool>) {
            return !block || visit();
        } else {
            if (block) visit();
        }
    });
}

template <FbxFieldContainer Container>
void FbxFieldFile::PlanArrayField(std::string_view name) {
    if (!OpenField(name)) return;
    const FbxFieldArray array = PeekArray(FbxFieldElement<FbxFieldContainerItem<Container>>::typeCode);
    if (array.GetUnpackedSize() > 0 && array.GetUnpackedSize() <= unpackedSizeLeft) {
        unpackedSizeLeft -= array.GetUnpackedSize();
        arraysAhead.Plan<Container>(NextValue().bytes.data(), array);
    }
    CloseField();
}

template <FbxFieldContainer Container>
bool FbxFieldFile::TakeReadArray(Container& items) {
    if (arraysAhead.IsEmpty() || !arraysAhead.Take(Scope().GetValues().Peek().bytes.data(), items))
        return false;
    NextValue();
    if (items.size() == 0) ++unreadableArrayCount;  // only arrays with elements are planned
    return true;
}

template <FbxFieldContainer Container>
bool FbxFieldFile::NextArrayInto(Container& items) {
    using Element = FbxFieldElement<FbxFieldContainerItem<Container>>;
    if constexpr (!std::is_same_v<FbxFieldContainerItem<Container>, FbxVec4>) {
        if (TakeReadArray(items)) return items.size() != 0;
    }
    const std::size_t count = PeekArrayLength(Element::typeCode) / Element::componentCount;
    FbxResizeContainer(items, count);
    if (!TakeArray(Element::typeCode, items.data(), count * Element::componentCount))
        FbxResizeContainer(items, 0);
    return items.size() != 0;
}

template <FbxFieldContainer Container>
bool FbxFieldFile::NextPointsInto(Container& points) {
    if (TakeReadArray(points)) return points.size() != 0;
    FbxResizeContainer(points, PeekArrayLength('d') / 3);
    if (!TakePoints(points.data(), points.size())) FbxResizeContainer(points, 0);
    return points.size() != 0;
}

template <FbxFieldContainer Container>
bool FbxFieldFile::ReadArrayField(std::string_view name, Container& items) {
    if (!OpenField(name)) return false;
    NextArrayInto(items);
    CloseField();
    return true;
}

template <FbxFieldContainer Container>
bool FbxFieldFile::ReadPointsField(std::string_view name, Container& points) {
    if (!OpenField(name)) return false;
    NextPointsInto(points);
    CloseField();
    return true;
}

template <class T>
std::span<const T> FbxFieldFile::NextArray() {
    using Element = FbxFieldElement<T>;
    const std::size_t count = PeekArrayLength(Element::typeCode) / Element::componentCount;
    T* const items = static_cast<T*>(source.arena.Allocate(count * sizeof(T)));
    if (!TakeArray(Element::typeCode, items, count * Element::componentCount)) return {};
    return {items, count};
}

template <class T>
std::span<const T> FbxFieldFile::ReadArrayField(std::string_view name) {
    if (!OpenField(name)) return {};
    const std::span<const T> items = NextArray<T>();
    CloseField();
    return items;
}

template <FbxFieldContainer Container>
void FbxFieldFile::RemainingValuesInto(Container& values) {
    if (NextArrayInto(values)) return;
    using Element = FbxFieldElement<FbxFieldContainerItem<Container>>;
    const std::size_t count = static_cast<std::size_t>(RemainingValueCount()) / Element::componentCount;
    FbxResizeContainer(values, count);
    Scope().GetValues().TakeAll(Element::typeCode, values.data(), count * Element::componentCount);
}

template <class T>
Vector<T> FbxFieldFile::ReadListField(std::string_view name) {
    Vector<T> values;
    if (!OpenField(name)) return values;
    RemainingValuesInto(values);
    CloseField();
    return values;
}

}  // namespace fbxkit
