#include "fbxkit/fileio/fbx/fields/file.h"

#include <algorithm>
#include <cstring>

#include "fbxkit/fileio/fbx/fields/password.h"
#include "fbxkit/fileio/fbx/fields/section_writer.h"
#include "fbxkit/fileio/fbx/fields/text_writer.h"
#include "fbxkit/foundation/path.h"

namespace fbxkit {

FbxFieldFile::FbxFieldFile(FbxResultStatus& status) : status(status) {
    status.Clear();
    Close();
}

FbxFieldFile::~FbxFieldFile() = default;

bool FbxFieldFile::Close() {
    CloseSection();
    scopes.Clear();
    source.text.Clear();
    source.stream.Close();
    source.isBinary = false;
    source.isBigEndian = false;
    sections.clear();
    parsedSection = -1;
    isBodyEncrypted = false;
    version = kVersionOfNoFile;
    isVersion2000OrLater = false;
    timeDefinition = FbxGetTimeScaleFlag();
    SetPath("");
    return true;
}

FbxUtf8String FbxFieldFile::ResolveInFolder(std::string_view name) const {
    const FbxUtf8String folder = FbxPathGetFolder(path);
    return name.empty() ? folder : FbxPathJoin(folder, name, true);
}

FbxUtf8String FbxFieldFile::RelativeToFolder(std::string_view target) const {
    return FbxPathResolveRelativeTo(path, target);
}

// --- Sections --------------------------------------------------------------------

int FbxFieldFile::ExtraSectionCount() const {
    return std::max(static_cast<int>(sections.size()) - 1, 0);
}

int FbxFieldFile::SectionVersionAt(int index) const {
    if (index < 0 || index >= static_cast<int>(sections.size())) return 0;
    return sections[index].version;
}

bool FbxFieldFile::SelectSection(int index) {
    if (section >= 0) return false;
    if (index < 0 || index >= static_cast<int>(sections.size())) {
        status.SetCode(kStatusFailure);
        return false;
    }
    if (index != parsedSection) {
        parsedSection = -1;
        source.arena.ReleaseTo({});
        const std::int64_t begin = sections[index].begin;
        if (!scopes.Enter({begin, GetSize()}) || (IsBinary() && !VerifySectionFileId())) {
            CloseSection();
            return FailAsCorrupted();
        }
        parsedSection = index;
    }
    scopes.ReturnToTopLevel();
    section = index;
    if (IsBinary()) ReadPasswordToken();
    return true;
}

void FbxFieldFile::CloseSection() {
    if (writer) FinishWriting();
    scopes.LeaveAll();
    section = -1;
    passwordToken.reset();
}

bool FbxFieldFile::VerifySectionFileId() {
    FbxFieldFileId fileId = {};
    bool hasId = false;
    if (OpenField("FileId") && ValueCount() != 0) {
        const std::span<const std::byte> bytes = NextBlob();
        hasId = bytes.size() == fileId.size();
        if (hasId) std::memcpy(fileId.data(), bytes.data(), fileId.size());
    } else if (OpenField("Source")) {
        const std::string_view text = NextString();
        std::memcpy(fileId.data(), text.data(), std::min(text.size(), fileId.size()));
        hasId = true;
    }
    const bool hasTime = OpenField("CreationTime");
    const char* const creationTime = hasTime ? NextString().data() : "";
    RewindScope();

    FbxFieldFileId code;
    const std::int64_t end = Scope().GetEnd();
    const std::size_t codeSize = source.stream.ReadAt(end, code.data(), code.size());
    if (!hasId && !hasTime) return codeSize == 0 || end < sections.back().begin;
    return hasId && hasTime && codeSize == code.size() && code == FbxMakeSectionCode(fileId, creationTime);
}

void FbxFieldFile::ReadPasswordToken() {
    for (const char* name : {"NodeId", "Param2a"}) {
        if (!OpenField(name) || ValueCount() == 0) continue;
        passwordToken = NextString();
        break;
    }
    RewindScope();
}

bool FbxFieldFile::CheckPassword(std::string_view password) {
    if (passwordToken && FbxUnscramblePassword(*passwordToken) == password) passwordToken.reset();
    return !passwordToken;
}

FbxSectionWriter* FbxFieldFile::BeginWriteSection(bool replaceLast) {
    if (section >= 0 || !IsBinary() || !source.stream.CanAppend() || !status.IsSuccess()) return nullptr;
    const bool replaces = replaceLast && sections.size() > 1;
    const FbxSectionWriter::Layout layout = {.version = version,
                                             .hasWideOffsets = source.hasWideOffsets,
                                             .isBigEndian = source.isBigEndian,
                                             .hasLegacyTimes = NeedsLegacyTimeConversion(),
                                             .begin = replaces ? sections.back().begin : GetSize()};
    writer = MakeOwned<FbxSectionWriter>(layout, status);
    if (!replaces && !FbxReadSectionTrailer(source, GetSize())) writer->EndFirstSection();
    if (!replaces) sections.push_back({writer->GetEnd(), version});
    section = static_cast<int>(sections.size()) - 1;
    writer->BeginSection();
    return writer.get();
}

void FbxFieldFile::FinishWriting() {
    const Owned<FbxSectionWriter> written = std::move(writer);
    parsedSection = -1;  // it may be the one that is replaced
    if (written->EndSection() && source.stream.ReplaceFrom(written->GetBegin(), written->GetBytes())) {
        sections.back().version = version;
        return;
    }
    if (status.IsSuccess()) status.SetCode(kStatusFailure);
    if (sections.back().begin >= GetSize()) sections.pop_back();
}

bool FbxFieldFile::AppendText(const FbxTextWriter& writer) {
    const FbxUtf8String text = FbxUtf8StringConcat('\n', writer.GetText());  // the last line may lack its end
    return !IsBinary() && source.stream.CanAppend() && source.stream.ReplaceFrom(GetSize(), text.View());
}

// --- Fields ----------------------------------------------------------------------

bool FbxFieldFile::OpenFieldByIndex(std::string_view name, int index) {
    return index >= 0 && Scope().OpenAt(name, static_cast<std::uint32_t>(index));
}

bool FbxFieldFile::EnterBlock() {
    return HasBlock() && (scopes.Enter(Scope().GetBlock()) || FailAsCorrupted());
}

void FbxFieldFile::LeaveBlock() {
    if (scopes.GetDepth() > 0) scopes.Leave();
}

void FbxFieldFile::LeaveBlocksBelow(const Place& place) {
    while (scopes.GetDepth() > std::max(place.depth, 0)) scopes.Leave();
}

void FbxFieldFile::CloseFieldAt(const Place& place) {
    LeaveBlocksBelow(place);
    if (place.depth == scopes.GetDepth()) Scope().Close(place.field);
}

FbxFieldBlock::FbxFieldBlock(FbxFieldFile& file)
    : file(file), place(file.GetPlace()), opened(false), entered(file.EnterBlock()) {}

FbxFieldBlock::FbxFieldBlock(FbxFieldFile& file, std::string_view name)
    : file(file), opened(file.OpenField(name)), entered(false) {
    place = file.GetPlace();
    entered = opened && file.EnterBlock();
}

FbxFieldBlock::~FbxFieldBlock() {
    if (opened) {
        file.CloseFieldAt(place);
    } else if (entered) {
        file.LeaveBlocksBelow(place);
    }
}

// --- Values ----------------------------------------------------------------------

char FbxFieldFile::PeekTypeCode() const {
    const FbxFieldValue value = Scope().GetValues().Peek();
    if (value.typeCode != FbxFieldValue::kText) return value.typeCode;
    return value.IsTextArray() ? 'a' : 'S';
}

void FbxFieldFile::NextDoubles(std::span<double> values) {
    for (double& value : values) value = NextDouble();
}

FbxVec3 FbxFieldFile::NextDouble3() {
    double values[3];
    NextDoubles(values);
    return {values[0], values[1], values[2]};
}

FbxVec4 FbxFieldFile::NextDouble4() {
    double values[4];
    NextDoubles(values);
    return FbxVec4(values);
}

std::span<const std::byte> FbxFieldFile::NextBlob() {
    return std::as_bytes(std::span(NextValue().AsBlob(source.arena)));
}

FbxTimeValue FbxFieldFile::ToTime(const FbxFieldValue& value) const {
    const bool isTicks = IsBinary() ? value.typeCode == 'L' : CurrentSectionVersion() >= 2001;
    if (!isTicks) return FbxTimeValue::FromSeconds(value.AsReal());
    const std::int64_t ticks = value.AsInteger();
    return FbxTimeValue(NeedsLegacyTimeConversion() ? FbxTimeLegacyToTicks(ticks) : ticks);
}

// --- Values of named fields ------------------------------------------------------

namespace {

template <class T>
T ReadField(FbxFieldFile& file, std::string_view name, T absent, T (FbxFieldFile::*next)()) {
    if (!file.OpenField(name)) return absent;
    const T value = (file.*next)();
    file.CloseField();
    return value;
}

}  // namespace

char FbxFieldFile::ReadCharField(std::string_view name, char absent) {
    return ReadField(*this, name, absent, &FbxFieldFile::NextChar);
}

bool FbxFieldFile::ReadBoolField(std::string_view name, bool absent) {
    return ReadField(*this, name, absent, &FbxFieldFile::NextBool);
}

std::int32_t FbxFieldFile::ReadIntField(std::string_view name, std::int32_t absent) {
    return ReadField(*this, name, absent, &FbxFieldFile::NextInt);
}

std::int64_t FbxFieldFile::ReadInt64Field(std::string_view name, std::int64_t absent) {
    return ReadField(*this, name, absent, &FbxFieldFile::NextInt64);
}

double FbxFieldFile::ReadDoubleField(std::string_view name, double absent) {
    return ReadField(*this, name, absent, &FbxFieldFile::NextDouble);
}

std::string_view FbxFieldFile::ReadStringField(std::string_view name, std::string_view absent) {
    return ReadField(*this, name, absent, &FbxFieldFile::NextString);
}

FbxTimeValue FbxFieldFile::ReadTimeField(std::string_view name) {
    return ReadField(*this, name, FbxTimeValue(), &FbxFieldFile::NextTime);
}

FbxTimeRange FbxFieldFile::ReadTimeRangeField(std::string_view name) {
    if (!OpenField(name)) return {};
    const FbxTimeValue start = NextTime();
    const FbxTimeValue stop = NextTime();
    CloseField();
    return {start, stop};
}

bool FbxFieldFile::ReadDoublesField(std::string_view name, std::span<double> values) {
    if (!OpenField(name)) return false;
    NextDoubles(values);
    CloseField();
    return true;
}

bool FbxFieldFile::ReadDouble3Field(std::string_view name, FbxVec3& value) {
    if (!OpenField(name)) return false;
    value = NextDouble3();
    CloseField();
    return true;
}

// --- Arrays ----------------------------------------------------------------------

FbxFieldArray FbxFieldFile::PeekArray(char typeCode) const {
    return {Scope().GetValues().Peek(), typeCode, IsBinary() ? FbxTextPieces() : Scope().GetBlockText()};
}

std::size_t FbxFieldFile::PeekArrayLength(char typeCode) const {
    const FbxFieldArray array = PeekArray(typeCode);
    if (array.GetUnpackedSize() > unpackedSizeLeft) return 0;
    return array.IsArray() || !HasListsForArrays() ? array.GetCount()
                                                   : static_cast<std::size_t>(RemainingValueCount());
}

bool FbxFieldFile::TakeArray(char typeCode, void* scalars, std::size_t count) {
    const FbxFieldArray array = PeekArray(typeCode);
    if (!array.IsArray()) {
        if (HasListsForArrays()) {
            Scope().GetValues().TakeAll(typeCode, scalars, count);
            return true;
        }
        if (RemainingValueCount() != 0) ++unreadableArrayCount;
        return false;
    }
    NextValue();
    if (array.GetUnpackedSize() > unpackedSizeLeft) {
        hasTooLargeArrays = true;
    } else {
        unpackedSizeLeft -= array.GetUnpackedSize();
        if (array.Read(inflater, scalars, count)) return true;
    }
    if (!array.IsEmpty()) ++unreadableArrayCount;
    return false;
}

bool FbxFieldFile::TakePoints(FbxVec4* points, std::size_t count) {
    double* const coordinates = points ? points->AsDoubles() + count : nullptr;
    if (!TakeArray('d', coordinates, 3 * count)) return false;
    FbxSpreadPoints(points, count);
    return true;
}

// --- Embedded media --------------------------------------------------------------

bool FbxFieldFile::ExtractEmbeddedFile(FbxUtf8String& recordedPath, FbxUtf8String& relativePath,
                                       std::string_view folder, bool* written, FbxClassHandle consumer) {
    FbxEmbeddedMedia::Contents contents;
    bool isDamaged = false;
    while (RemainingValueCount() != 0) {
        const FbxFieldValue value = NextValue();
        contents.push_back(std::as_bytes(std::span(value.AsBlob(source.arena))));
        isDamaged |= value.isQuoted && !value.bytes.empty() && contents.back().empty();
    }
    if (isDamaged) {
        if (written) *written = false;
        ++damagedFileCount;
        return false;
    }
    const FbxEmbeddedMedia::Result result = media.Extract(recordedPath, folder, contents, consumer);
    if (written) *written = result.isWritten;
    if (!result.path.IsEmpty()) {
        relativePath = RelativeToFolder(result.path);
        recordedPath = result.path;
    }
    return result.isUsable;
}

}  // namespace fbxkit
