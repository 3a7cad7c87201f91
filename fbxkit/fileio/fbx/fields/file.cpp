// Fields, values and arrays of the selected section.
#include "fbxkit/fileio/fbx/fields/file.h"

#include <algorithm>
#include <cstring>
#include <vector>

#include "fbxkit/fileio/fbx/fields/engine.h"

namespace fbxkit {

namespace {

const FbxFieldScope::Record* GetRecord(const Owned<FbxFieldEngine>& engine) {
    const FbxFieldScope* const scope = engine->GetScope();
    return scope ? scope->GetRecord() : nullptr;
}

// The next value; the empty one without an open field or behind the last value.
FbxFieldValue Next(const Owned<FbxFieldEngine>& engine) {
    return GetRecord(engine) ? engine->GetScope()->GetValues().Next() : FbxFieldValue();
}

template <class T>
T ReadField(FbxFieldFile& file, std::string_view name, T absent, T (FbxFieldFile::*next)()) {
    if (!file.OpenField(name)) return absent;
    const T value = (file.*next)();
    file.CloseField();
    return value;
}

}  // namespace

FbxFieldFile::FbxFieldFile(bool wideOffsets, FbxResultStatus& status)
    : engine(MakeOwned<FbxFieldEngine>(*this, status, wideOffsets)) {
    status.Clear();
    engine->Close();
}

FbxFieldFile::~FbxFieldFile() = default;

bool FbxFieldFile::Close() {
    engine->Close();
    return true;
}

void FbxFieldFile::SetCacheMode(int kibibytes) {
    engine->cacheKibibytes = kibibytes;
}

void FbxFieldFile::AllowVersion7(bool allow) {
    engine->allowVersion7 = allow;
}

bool FbxFieldFile::IsOpen() const {
    return engine->stream.IsOpen();
}

int FbxFieldFile::GetVersionNumber() const {
    return engine->version;
}

bool FbxFieldFile::IsVersion2000OrLater() const {
    return engine->isVersion2000OrLater;
}

bool FbxFieldFile::IsBinary() const {
    return engine->source.isBinary;
}

bool FbxFieldFile::IsBodyEncrypted() const {
    return engine->isBodyEncrypted;
}

bool FbxFieldFile::IsCutOff() const {
    return !engine->source.isBinary && engine->text.GetBlocks().AreCutOff();
}

std::int64_t FbxFieldFile::GetSize() const {
    return engine->stream.GetSize();
}

const char* FbxFieldFile::FileName() const {
    return engine->fileName.GetText();
}

bool FbxFieldFile::NeedsLegacyTimeConversion() const {
    return engine->version != 7600 && engine->timeDefinition == 127;
}

bool FbxFieldFile::GetPoseSectionFlag() const {
    return engine->poseSectionFlag;
}

void FbxFieldFile::SetPoseSectionFlag(bool flag) {
    engine->poseSectionFlag = flag;
}

// --- Fields ----------------------------------------------------------------------

int FbxFieldFile::FieldCount(std::string_view name) const {
    const FbxFieldScope* const scope = engine->GetScope();
    return scope ? static_cast<int>(scope->GetCount(name)) : 0;
}

bool FbxFieldFile::OpenField(std::string_view name) {
    FbxFieldScope* const scope = engine->GetScope();
    return scope && scope->Open(name);
}

bool FbxFieldFile::OpenFieldByIndex(std::string_view name, int index) {
    FbxFieldScope* const scope = engine->GetScope();
    return scope && index >= 0 && scope->OpenAt(name, static_cast<std::uint32_t>(index));
}

void FbxFieldFile::CloseField() {
    if (FbxFieldScope* const scope = engine->GetScope()) scope->Close(scope->GetPlace());
}

void FbxFieldFile::RewindScope() {
    if (FbxFieldScope* const scope = engine->GetScope()) scope->Rewind();
}

bool FbxFieldFile::OpenNextField() {
    FbxFieldScope* const scope = engine->GetScope();
    return scope && scope->OpenNextInFile();
}

std::string_view FbxFieldFile::FieldName() const {
    const FbxFieldScope* const scope = engine->GetScope();
    return scope ? scope->GetName() : std::string_view();
}

Vector<std::string_view> FbxFieldFile::GetFieldNames() const {
    const FbxFieldScope* const scope = engine->GetScope();
    return scope ? scope->GetNames() : Vector<std::string_view>();
}

bool FbxFieldFile::HasBlock() const {
    const FbxFieldScope::Record* const record = GetRecord(engine);
    return record && record->block.begin != 0;
}

bool FbxFieldFile::EnterBlock() {
    return HasBlock() && (engine->Enter(GetRecord(engine)->block) || engine->FailAsCorrupted());
}

void FbxFieldFile::LeaveBlock() {
    if (engine->depth > 0) engine->Leave();
}

FbxFieldFile::Place FbxFieldFile::GetPlace() const {
    const FbxFieldScope* const scope = engine->GetScope();
    if (!scope) return {};
    return {engine->depth, scope->GetPlace().name, scope->GetPlace().index};
}

void FbxFieldFile::LeaveBlocksBelow(const Place& place) {
    while (engine->depth > std::max(place.depth, 0)) engine->Leave();
}

void FbxFieldFile::CloseFieldAt(const Place& place) {
    LeaveBlocksBelow(place);
    if (place.depth >= 0 && place.depth == engine->depth)
        engine->GetScope()->Close({place.name, place.index});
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

int FbxFieldFile::ValueCount() const {
    return GetRecord(engine) ? static_cast<int>(engine->GetScope()->GetValues().GetCount()) : 0;
}

int FbxFieldFile::RemainingValueCount() const {
    return GetRecord(engine) ? static_cast<int>(engine->GetScope()->GetValues().GetRemaining()) : 0;
}

char FbxFieldFile::PeekTypeCode() const {
    if (!GetRecord(engine)) return 'S';
    const FbxFieldValue value = engine->GetScope()->GetValues().Peek();
    if (value.typeCode != FbxFieldValue::kText) return value.typeCode;
    return value.IsTextArray() ? 'a' : 'S';
}

char FbxFieldFile::NextChar() {
    return Next(engine).AsCharacter();
}

bool FbxFieldFile::NextBool() {
    return NextInt() != 0;
}

std::int8_t FbxFieldFile::NextByte() {
    return static_cast<std::int8_t>(NextInt64());
}

std::uint8_t FbxFieldFile::NextUByte() {
    return static_cast<std::uint8_t>(NextInt64());
}

std::int16_t FbxFieldFile::NextShort() {
    return static_cast<std::int16_t>(NextInt64());
}

std::uint16_t FbxFieldFile::NextUShort() {
    return static_cast<std::uint16_t>(NextInt64());
}

std::int32_t FbxFieldFile::NextInt() {
    return static_cast<std::int32_t>(NextInt64());
}

std::uint32_t FbxFieldFile::NextUInt() {
    return static_cast<std::uint32_t>(NextInt64());
}

std::int64_t FbxFieldFile::NextInt64() {
    return Next(engine).AsInteger();
}

std::uint64_t FbxFieldFile::NextUInt64() {
    return static_cast<std::uint64_t>(NextInt64());
}

float FbxFieldFile::NextFloat() {
    return FbxFlushTinyNumber(static_cast<float>(Next(engine).AsReal()));
}

double FbxFieldFile::NextDouble() {
    return FbxFlushTinyNumber(Next(engine).AsReal());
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

std::string_view FbxFieldFile::NextString() {
    return Next(engine).AsString(engine->arena);
}

std::span<const std::byte> FbxFieldFile::NextBlob() {
    return std::as_bytes(std::span(Next(engine).AsBlob(engine->arena)));
}

FbxTimeValue FbxFieldFile::NextTime() {
    return ToTime(Next(engine));
}

FbxFieldValues FbxFieldFile::GetRemainingValues() const {
    return GetRecord(engine) ? engine->GetScope()->GetValues() : FbxFieldValues();
}

FbxTimeValue FbxFieldFile::ToTime(const FbxFieldValue& value) const {
    const bool isTicks = IsBinary() ? value.typeCode == 'L' : CurrentSectionVersion() >= 2001;
    if (!isTicks) return FbxTimeValue::FromSeconds(value.AsReal());
    const std::int64_t ticks = value.AsInteger();
    return FbxTimeValue(NeedsLegacyTimeConversion() ? FbxTimeLegacyToTicks(ticks) : ticks);
}

// --- Values of named fields ------------------------------------------------------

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

FbxFieldArray FbxFieldEngine::PeekArray(char typeCode) {
    FbxFieldScope* const scope = GetScope();
    if (!scope || !scope->GetRecord()) return {};
    return {scope->GetValues().Peek(), typeCode, source.isBinary ? FbxTextPieces() : scope->GetBlockText()};
}

void* FbxFieldFile::AllocateInBlock(std::size_t bytes) {
    return engine->arena.Allocate(bytes);
}

std::size_t FbxFieldFile::PeekArrayLength(char typeCode) const {
    const FbxFieldArray array = engine->PeekArray(typeCode);
    return array.IsArray() || !engine->HasListsForArrays() ? array.GetCount()
                                                           : static_cast<std::size_t>(RemainingValueCount());
}

bool FbxFieldFile::TakeArray(char typeCode, void* scalars, std::size_t count) {
    const FbxFieldArray array = engine->PeekArray(typeCode);
    if (!array.IsArray()) {
        if (!engine->HasListsForArrays()) return false;
        TakeValues(typeCode, scalars, count);
        return true;
    }
    Next(engine);
    if (count == array.GetCount()) return array.Read(engine->inflater, scalars);

    // The caller leaves out what makes no whole item.
    const FbxBlockArena::Mark mark = engine->arena.GetMark();
    const std::size_t elementSize = FbxGetElementSize(typeCode);
    void* const all = engine->arena.Allocate(array.GetCount() * elementSize);
    const bool isRead = count < array.GetCount() && array.Read(engine->inflater, all);
    if (isRead && count != 0) std::memcpy(scalars, all, count * elementSize);
    engine->arena.ReleaseTo(mark);
    return isRead;
}

bool FbxFieldFile::TakePoints(FbxVec4* points, std::size_t count) {
    // The coordinates go to the end of the points' own memory and spread from there:
    // point i is written behind coordinate 3 * i at the latest, never before it is read.
    double* const values = points ? points->AsDoubles() : nullptr;
    const double* next = values + count;
    if (!TakeArray('d', values + count, 3 * count)) return false;
    for (std::size_t i = 0; i < count; ++i, next += 3) points[i] = {next[0], next[1], next[2], 0};
    return true;
}

void FbxFieldFile::TakeValues(char typeCode, void* scalars, std::size_t count) {
    if (GetRecord(engine)) engine->GetScope()->GetValues().TakeAll(typeCode, scalars, count);
}

}  // namespace fbxkit
