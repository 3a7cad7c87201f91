#include "fbxkit/fileio/fbx/fields/scope.h"

#include <algorithm>
#include <cstring>
#include <limits>

namespace fbxkit {

namespace {
constexpr std::size_t kLongestHead = 3 * 8 + 1 + 255;
constexpr std::uint64_t kLargestList = std::numeric_limits<std::int32_t>::max();
}  // namespace

bool FbxReadFieldHead(FbxFieldSource& source, FbxFieldRange range, const char* bytes, FbxFieldHead& head) {
    std::size_t available = static_cast<std::size_t>(std::min<std::int64_t>(range.GetSize(), kLongestHead));
    char buffer[kLongestHead];
    const char* at = bytes;
    if (at == nullptr) {
        available = source.stream.ReadAt(range.begin, buffer, available);
        at = buffer;
    }

    const std::size_t width = source.hasWideOffsets ? 8 : 4;
    const std::size_t fixedSize = 3 * width + 1;
    if (available < fixedSize) return false;
    std::uint64_t numbers[3];
    for (std::uint64_t& number : numbers) {
        number = source.hasWideOffsets ? FbxLoadNumber<std::uint64_t>(at, source.isBigEndian)
                                       : FbxLoadNumber<std::uint32_t>(at, source.isBigEndian);
        at += width;
    }
    const auto [end, valueCount, valuesSize] = numbers;
    const std::size_t nameLength = static_cast<unsigned char>(*at++);

    head.end = static_cast<std::int64_t>(end);
    head.valuesBegin = range.begin + static_cast<std::int64_t>(fixedSize);
    if (head.end == 0) return true;
    head.valuesBegin += static_cast<std::int64_t>(nameLength);
    if (available < fixedSize + nameLength) return false;
    if (head.end < head.valuesBegin || head.end > range.end) return false;
    const std::uint64_t room = static_cast<std::uint64_t>(head.end - head.valuesBegin);
    // The shortest value has two bytes.
    if (valuesSize > std::min(room, kLargestList) || valueCount > valuesSize / 2) return false;
    head.valueCount = static_cast<std::uint32_t>(valueCount);
    head.valuesSize = static_cast<std::uint32_t>(valuesSize);
    if (bytes == nullptr) {
        at = static_cast<char*>(std::memcpy(source.arena.Allocate(nameLength), at, nameLength));
    }
    head.name = {at, nameLength};
    return true;
}

// --- Parsing ---------------------------------------------------------------------

bool FbxFieldScope::Parse(FbxFieldSource& newSource, FbxFieldRange range, const FbxFieldScope& around) {
    Clear();
    source = &newSource;
    if (!Load(range, around)) return false;
    const bool isSound = source->isBinary ? ParseBinary(range) : ParseText(range);
    if (isSound) {
        SortByName();
    } else {
        Clear();
    }
    return isSound;
}

void FbxFieldScope::Clear() {
    records.clear();
    names.clear();
    nameIndex.clear();
    recordsByName.clear();
    loaded = {};
    bytes = nullptr;
    Rewind();
}

bool FbxFieldScope::Load(FbxFieldRange range, const FbxFieldScope& around) {
    if (around.bytes != nullptr && around.loaded.Contains(range)) {
        loaded = around.loaded;
        bytes = around.bytes;
        return true;
    }
    if (!source->isBinary) {
        if (!source->text.Load(range.begin, range.end)) return false;
        loaded = range;
        bytes = source->text.GetText().data();
        return true;
    }
    if (range.GetSize() > source->largestLoad) return true;

    const std::size_t size = static_cast<std::size_t>(range.GetSize());
    char* const memory = static_cast<char*>(source->arena.Allocate(size));
    if (!source->stream.ReadAllAt(range.begin, memory, size)) return false;
    loaded = range;
    bytes = memory;
    return true;
}

bool FbxFieldScope::ParseBinary(FbxFieldRange range) {
    const bool isTopLevel = range.end == source->stream.GetSize();
    while (isTopLevel || range.begin != range.end) {
        FbxFieldHead head;
        const char* const at = bytes ? bytes + (range.begin - loaded.begin) : nullptr;
        if (!FbxReadFieldHead(*source, range, at, head)) return false;
        if (head.end == 0) {
            range.begin = head.valuesBegin;
            break;
        }

        Record& record = AddRecord(head.name);
        if (head.valueCount != 0) {
            const char* list = at ? bytes + (head.valuesBegin - loaded.begin) : nullptr;
            if (list == nullptr) {
                char* const memory = static_cast<char*>(source->arena.Allocate(head.valuesSize));
                if (!source->stream.ReadAllAt(head.valuesBegin, memory, head.valuesSize)) return false;
                list = memory;
            }
            if (!FbxIsValueList({list, head.valuesSize}, head.valueCount, source->isBigEndian)) return false;
            record.values = list;
            record.valuesSize = head.valuesSize;
            record.valueCount = head.valueCount;
        }
        const std::int64_t valuesEnd = head.valuesBegin + head.valuesSize;
        if (valuesEnd < head.end) record.block = {valuesEnd, head.end};
        range.begin = head.end;
    }
    end = range.begin;
    return true;
}

bool FbxFieldScope::ParseText(FbxFieldRange range) {
    FbxStoredText& text = source->text;
    const std::int64_t topLevelEnd =
        loaded.begin + static_cast<std::int64_t>(text.GetBlocks().GetTopLevelEnd());
    end = std::min(range.end, topLevelEnd);
    if (!text.FillBlock(GetPlaceInText(range.begin), GetPlaceInText(end))) return false;

    FbxTextScanner scanner = ScanText(range.begin, end);
    for (std::size_t position = scanner.GetPosition();; position = scanner.GetPosition()) {
        const FbxTextToken token = scanner.Next();
        if (token.kind == FbxTextToken::End) break;
        if (token.kind == FbxTextToken::Name) {
            AddRecord(token.text).values = bytes + scanner.GetPosition();
            continue;
        }
        if (records.empty()) AddRecord("").values = bytes + position;
        Record& record = records.back();
        if (token.kind == FbxTextToken::Value) {
            // A text over many lines can reach across blocks.
            if (token.isQuoted && !text.Fill(position, scanner.GetPosition())) return false;
            constexpr std::uint32_t kLongList = 32;
            if (++record.valueCount % kLongList == 0) {
                record.valueCount += static_cast<std::uint32_t>(scanner.SkipNumbers());
            }
        } else {
            record.block = {loaded.begin + static_cast<std::int64_t>(token.begin),
                            loaded.begin + static_cast<std::int64_t>(token.end)};
        }
    }
    return true;
}

FbxTextScanner FbxFieldScope::ScanText(std::int64_t begin, std::int64_t scanEnd) const {
    const FbxStoredText& text = source->text;
    return {text.GetText(), text.GetBlocks(), GetPlaceInText(begin), GetPlaceInText(scanEnd)};
}

FbxTextPieces FbxFieldScope::GetBlockText() const {
    const FbxFieldRange block = GetBlock();
    if (block.begin == 0) return {};
    return {source->text, GetPlaceInText(block.begin), GetPlaceInText(block.end)};
}

// --- Names -----------------------------------------------------------------------

std::uint32_t FbxFieldScope::FindName(std::string_view name) const {
    if (!nameIndex.empty()) {
        const auto found = nameIndex.find(name);
        return found == nameIndex.end() ? kNone : found->second;
    }
    for (std::uint32_t i = 0; i < names.size(); ++i) {
        if (FbxEqualNoCase(names[i].text, name)) return i;
    }
    return kNone;
}

FbxFieldScope::Record& FbxFieldScope::AddRecord(std::string_view name) {
    // Fields of one name mostly stand together.
    std::uint32_t index =
        !records.empty() && names[records.back().name].text == name ? records.back().name : FindName(name);
    if (index == kNone) {
        index = static_cast<std::uint32_t>(names.size());
        names.push_back({name});
        if (names.size() > kMostListedNames) {
            for (std::uint32_t i = static_cast<std::uint32_t>(nameIndex.size()); i <= index; ++i) {
                nameIndex.emplace(names[i].text, i);
            }
        }
    }
    ++names[index].count;
    records.emplace_back();
    records.back().name = index;
    return records.back();
}

void FbxFieldScope::SortByName() {
    std::uint32_t first = 0;
    for (Name& name : names) {
        name.first = first;
        first += name.count;
        name.count = 0;
    }
    recordsByName.resize(records.size());
    for (std::uint32_t i = 0; i < records.size(); ++i) {
        Name& name = names[records[i].name];
        recordsByName[name.first + name.count++] = i;
    }
}

// --- Reading ---------------------------------------------------------------------

Vector<std::string_view> FbxFieldScope::GetNames() const {
    Vector<std::string_view> texts;
    for (const Name& name : names) texts.push_back(name.text);
    return texts;
}

std::uint32_t FbxFieldScope::GetCount(std::string_view name) const {
    const std::uint32_t found = FindName(name);
    return found == kNone ? 0 : names[found].count;
}

bool FbxFieldScope::Open(std::string_view name) {
    const std::uint32_t found = FindName(name);
    if (found == kNone || names[found].cursor >= names[found].count) return false;
    const std::uint32_t index = names[found].cursor;
    return OpenRecord(recordsByName[names[found].first + index], {found, index});
}

bool FbxFieldScope::OpenAt(std::string_view name, std::uint32_t index) {
    const std::uint32_t found = FindName(name);
    if (found == kNone || index >= names[found].count) return false;
    names[found].cursor = index;
    return OpenRecord(recordsByName[names[found].first + index], {found, index});
}

bool FbxFieldScope::OpenNextInFile() {
    return nextInFile < records.size() && OpenRecord(nextInFile++, {});
}

bool FbxFieldScope::OpenRecord(std::uint32_t index, Place place) {
    openRecord = index;
    openPlace = place;
    const Record& record = records[index];
    if (source->isBinary) {
        values = FbxFieldValues({record.values, record.valuesSize}, record.valueCount, source->isBigEndian);
    } else {
        const std::int64_t begin = loaded.begin + (record.values - bytes);
        values = FbxFieldValues(ScanText(begin, end), record.valueCount);
    }
    return true;
}

void FbxFieldScope::Close(Place place) {
    if (place.name < names.size()) names[place.name].cursor = place.index + 1;
    openRecord = kNone;
    openPlace = {};
    values = {};
}

void FbxFieldScope::Rewind() {
    for (Name& name : names) name.cursor = 0;
    nextInFile = 0;
    Close({});
}

std::string_view FbxFieldScope::GetName() const {
    return openRecord == kNone ? std::string_view() : names[records[openRecord].name].text;
}

}  // namespace fbxkit
