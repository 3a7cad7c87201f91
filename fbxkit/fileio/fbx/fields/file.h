/// The one road on which every FBX reader reaches a file.
///
/// An FBX file is a tree of named fields. A field has values and may have a
/// block of further fields. Binary and ASCII files read alike:
///
///     FbxFieldFile file(wideOffsets, status);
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
/// Nothing here throws for what a file holds: an absent field gives the caller's
/// default, a value of another kind reads as zero or as the empty array. Texts and
/// spans stay valid until the block that they were read in is left.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>
#include <string_view>
#include <type_traits>

#include "fbxkit/fileio/fbx/fields/array_element.h"
#include "fbxkit/fileio/file_header.h"
#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/time_value.h"
#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/mathematics/vectors.h"

namespace fbxkit {

class FbxClassHandle;
class FbxFieldEngine;
class FbxFieldValues;
class FbxFile;
class FbxResultStatus;
class FbxSectionWriter;
class FbxStreamBase;
struct FbxFieldValue;

/// What a host's hook did with an embedded file that it was offered.
enum class FbxEmbeddedFileAnswer { Refused = 0, WriteFile = 1, Taken = 2 };
using FbxEmbeddedFileHook = std::function<FbxEmbeddedFileAnswer(
    FbxClassHandle consumer, std::string_view path, std::span<const std::byte> content)>;

/// Answers the folder of a named project ("EmbeddedFileProject"), empty when there is none.
using FbxProjectFolders = std::function<FbxUtf8String(std::string_view projectName)>;

struct FbxFieldOpenOptions {
    FbxFileHeaderRecord* header = nullptr;  // filled from the header extension
    bool selectFirstSection = false;
    bool verifyChecksum = false;  // of an encrypted file
};

class FbxFieldFile {
public:
    /// Clears the status, into which all failures go. Versions up to 7400 have narrow
    /// record offsets, those from 7500 on wide ones. Opening a file of the other width
    /// fails and leaves the status a success: only then try a field file of that width.
    FbxFieldFile(bool wideOffsets, FbxResultStatus& status);
    ~FbxFieldFile();
    FbxFieldFile(const FbxFieldFile&) = delete;
    FbxFieldFile& operator=(const FbxFieldFile&) = delete;

    // --- Opening ---------------------------------------------------------------
    /// Each open first closes the file that was open. Failures are in the status.

    void SetCacheMode(int kibibytes);  // read buffer of the next open by path, 0 for none
    void AllowVersion7(bool allow);    // else version 7 counts as not supported

    bool OpenFile(std::string_view path, const FbxFieldOpenOptions& options = {});
    /// Prefers a project folder "NAME.fbd" beside the file. Unlike OpenFile it refuses
    /// a file that isn't FBX at all.
    bool OpenFileWithProject(std::string_view path, const FbxFieldOpenOptions& options = {});
    bool OpenStream(FbxStreamBase* stream, void* streamData, const FbxFieldOpenOptions& options = {});
    bool OpenFileObject(FbxFile& file, const FbxFieldOpenOptions& options = {});
    bool Close();

    bool IsOpen() const;
    int GetVersionNumber() const;  // 7400 for 7.4; see FbxSplitFileVersion
    bool IsVersion2000OrLater() const;
    bool IsBinary() const;
    bool IsBodyEncrypted() const;
    /// Whether the selected section is text and lacks its end. All that is there can be read.
    bool IsCutOff() const;
    std::int64_t GetSize() const;  // of the whole file, in bytes
    const char* FileName() const;

    // --- Sections --------------------------------------------------------------
    /// A file has one section; files of old writers can have more. Fields are read
    /// in the selected one.

    int ExtraSectionCount() const;
    bool SelectSection(int index);
    bool SelectFirstSection() { return SelectSection(0); }
    bool SelectExtraSection(int index) { return SelectSection(index + 1); }
    void CloseSection();
    int GetSelectedSection() const;  // -1 when none is
    int CurrentSectionVersion() const;
    int SectionVersionAt(int index) const;

    // --- Fields of the current block -------------------------------------------
    /// Names compare without regard to case. Fields of one name come in file order.

    int FieldCount(std::string_view name) const;
    bool OpenField(std::string_view name);  // the next one of that name; false when all were closed
    bool OpenFieldByIndex(std::string_view name, int index);
    void CloseField();   // the next OpenField of the name goes on behind it
    void RewindScope();  // all names start over

    /// Every field once, whatever its name, in file order; FieldName tells which it is.
    /// Opening fields by name in between doesn't disturb the order.
    bool OpenNextField();
    std::string_view FieldName() const;
    /// Each name once, in the order in which they first come.
    Vector<std::string_view> GetFieldNames() const;

    bool HasBlock() const;  // of the open field
    bool EnterBlock();      // false when it has none or a damaged one (status 7)
    void LeaveBlock();

    /// Opens each remaining field of the name in turn, calls visit() and closes it. A
    /// visit may answer bool: false ends the walk, and then the whole call answers false.
    template <class Visit>
    bool ForEachField(std::string_view name, Visit&& visit);
    /// The same inside the field's block; fields without a readable block are passed over.
    template <class Visit>
    bool ForEachBlock(std::string_view name, Visit&& visit);

    // --- Values of the open field ----------------------------------------------
    /// Each call takes the next value. Behind the last one it gives zero or "".
    /// Integer calls take integers of any width, floating ones both widths.

    int ValueCount() const;
    int RemainingValueCount() const;
    char PeekTypeCode() const;  // 'a' for an ASCII array, 'S' when nothing is left

    char NextChar();
    bool NextBool();
    std::int8_t NextByte();
    std::uint8_t NextUByte();
    std::int16_t NextShort();
    std::uint16_t NextUShort();
    std::int32_t NextInt();
    std::uint32_t NextUInt();
    std::int64_t NextInt64();
    std::uint64_t NextUInt64();
    float NextFloat();
    double NextDouble();
    void NextDoubles(std::span<double> values);
    FbxVec3 NextDouble3();
    FbxVec4 NextDouble4();
    std::string_view NextString();          // data() ends in a zero byte
    std::span<const std::byte> NextBlob();  // raw bytes; of ASCII files decoded from base64
    FbxTimeValue NextTime();

    /// The values that are left, as the file holds them (field_values.h). They stay left. For long lists that
    /// mix numbers and letters.
    FbxFieldValues GetRemainingValues() const;
    /// What NextTime makes of a value.
    FbxTimeValue ToTime(const FbxFieldValue& value) const;

    // --- One value of a named field ---------------------------------------------
    /// Open the next field of the name, take its first value, close it.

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
    bool ReadDouble3Field(std::string_view name, FbxVec3& value);

    // --- Arrays ----------------------------------------------------------------
    /// The next value of the open field as a whole array. A binary file's array must
    /// have the asked element type; anything else gives an empty array and stays the
    /// next value. Files before version 7 have lists instead, which read alike: all
    /// values left in the field are one array.

    /// Into the caller's container (std::vector, FbxDynArray) without a copy in between.
    /// Containers of FbxVec2, FbxVec3 and FbxVec4 take 2, 3 and 4 doubles an item; what is
    /// left over at the end is dropped. False when the container is left empty.
    template <FbxFieldContainer Container>
    bool NextArrayInto(Container& items);
    /// A container of FbxVec4 from three doubles an item; w is 0.
    template <FbxFieldContainer Container>
    bool NextPointsInto(Container& points);
    /// The first value of the next field of the name. False, with the items untouched, when
    /// the field is absent; an array that doesn't read leaves none.
    template <FbxFieldContainer Container>
    bool ReadArrayField(std::string_view name, Container& items);
    template <FbxFieldContainer Container>
    bool ReadPointsField(std::string_view name, Container& points);
    /// The same as a view; empty when the field is absent.
    template <class T>
    std::span<const T> ReadArrayField(std::string_view name);

    /// As a view that lasts as long as the block is open.
    std::span<const double> NextDoubleArray() { return NextArray<double>(); }
    std::span<const float> NextFloatArray() { return NextArray<float>(); }
    std::span<const std::int32_t> NextIntArray() { return NextArray<std::int32_t>(); }
    std::span<const std::uint32_t> NextUIntArray() { return NextArray<std::uint32_t>(); }
    std::span<const std::int64_t> NextInt64Array() { return NextArray<std::int64_t>(); }
    std::span<const bool> NextBoolArray() { return NextArray<bool>(); }
    std::span<const std::uint8_t> NextByteArray() { return NextArray<std::uint8_t>(); }
    template <class T>
    std::span<const T> NextArray();

    /// All values left in the open field, for the lists that files of version 7 still have here and there. An
    /// array stands for its elements.
    template <FbxFieldContainer Container>
    void RemainingValuesInto(Container& values);
    /// All values of the next field of the name; none when it is absent.
    template <class T>
    Vector<T> ReadListField(std::string_view name);

    // --- Settings that readers share through the file ----------------------------

    bool NeedsLegacyTimeConversion() const;  // times are in file ticks
    /// For the readers of old layouts and for nested pose documents; nothing here looks at it.
    bool GetPoseSectionFlag() const;
    void SetPoseSectionFlag(bool flag);

    // --- Writing -----------------------------------------------------------------
    /// For readers that leave a summary in an old file. CloseSection puts the new section into the file.
    /// After a failure that is told by the status, nothing is written.

    /// Behind the others, while none is selected. False unless the file is binary and open for reading and
    /// writing.
    bool BeginWriteSection();
    void WriteFieldBegin(std::string_view name);
    void WriteFieldEnd();
    void WriteBlockBegin();  // of the open field, behind its values
    void WriteBlockEnd();
    void WriteStringValue(std::string_view text);
    void WriteIntValue(std::int32_t number);
    void WriteTimeValue(FbxTimeValue time);

    void WriteStringField(std::string_view name, std::string_view text);
    void WriteIntField(std::string_view name, std::int32_t number);
    void WriteBoolField(std::string_view name, bool value) { WriteIntField(name, value); }
    void WriteTimeRangeField(std::string_view name, const FbxTimeRange& range);

    // --- Password ----------------------------------------------------------------

    bool IsEncrypted() const;  // a password is asked for and wasn't given yet
    bool CheckPassword(std::string_view password);

    // --- Embedded media ------------------------------------------------------------

    void SetReadContext(FbxProjectFolders folders);
    const FbxProjectFolders& GetReadContext() const;
    void SetEmbeddedFolder(std::string_view folder);
    void SetEmbeddedFileHook(FbxEmbeddedFileHook hook);
    bool HasEmbeddedFileHook() const;

    /// Where embedded files go; with `create` the folder is chosen and made on first use.
    FbxUtf8String MediaFolderPath(bool create, std::string_view folder = {});
    /// The folder for a dotted template name ("a.b.c" gives .../templates/a/b).
    FbxUtf8String TemplateFolderPath(std::string_view templateName, bool create);
    /// Writes the values left in the open field as one file, or hands them to the hook.
    /// On success `path` is where the file is and `relativePath` the same as seen from
    /// this file. `written` tells whether this call wrote it. Whatever the names in
    /// the file say, the result lies in the media folder or the temporary one.
    bool ExtractEmbeddedFile(FbxUtf8String& path, FbxUtf8String& relativePath, std::string_view folder,
                             bool* written, FbxClassHandle consumer);

    FbxUtf8String ResolveInFolder(std::string_view name) const;
    FbxUtf8String RelativeToFolder(std::string_view path) const;

private:
    friend class FbxFieldBlock;
    friend class FbxFieldEngine;
    struct Place {  // an open field
        int depth = -1;
        std::uint32_t name = 0;
        std::uint32_t index = 0;
    };

    Place GetPlace() const;
    void LeaveBlocksBelow(const Place& place);
    void CloseFieldAt(const Place& place);

    // The scalars in the next value when it is an array of that type, else 0.
    std::size_t PeekArrayLength(char typeCode) const;
    // Takes the array and writes its first scalars, all or none.
    bool TakeArray(char typeCode, void* scalars, std::size_t count);
    bool TakePoints(FbxVec4* points, std::size_t count);
    void TakeValues(char typeCode, void* scalars, std::size_t count);
    void* AllocateInBlock(std::size_t bytes);

    // Null when nothing can be written there.
    FbxSectionWriter* GetWriter() const;
    FbxSectionWriter* GetWriterOfField() const;

    Owned<FbxFieldEngine> engine;
};

/// Enters the block of the open field, or of the next field of a name, and comes
/// back when it goes out of scope, however that happens.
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
bool FbxFieldFile::NextArrayInto(Container& items) {
    using Element = FbxFieldElement<FbxFieldContainerItem<Container>>;
    const std::size_t count = PeekArrayLength(Element::typeCode) / Element::componentCount;
    FbxResizeContainer(items, count);
    if (!TakeArray(Element::typeCode, items.data(), count * Element::componentCount))
        FbxResizeContainer(items, 0);
    return items.size() != 0;
}

template <FbxFieldContainer Container>
bool FbxFieldFile::NextPointsInto(Container& points) {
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
    T* const items = static_cast<T*>(AllocateInBlock(count * sizeof(T)));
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
    TakeValues(Element::typeCode, values.data(), count * Element::componentCount);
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
