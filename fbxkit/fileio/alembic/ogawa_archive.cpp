#include "fbxkit/fileio/alembic/ogawa_archive.h"

#include <algorithm>
#include <cstring>
#include <numeric>
#include <tuple>

namespace fbxkit {
namespace {

// What the root group lists.
enum RootChild { kLayoutVersion, kLibraryVersion, kTopObject, kArchiveMetadata, kTimeSamplings, kMetadata };

constexpr std::size_t kOwnMetadata = 0xff;                // in place of an index: it follows the name
constexpr std::size_t kObjectHashSize = 32;               // behind the headers of objects
constexpr std::size_t kSampleKeySize = 16;                // in front of each sample
constexpr double kNotRepeated = 0x1.fffffffffffffp+1018;  // the largest double / 32, as a period

/// Takes the values of headers one after another.
class HeaderReader {
public:
    explicit HeaderReader(std::string_view bytes) : rest(bytes) {}

    bool IsAtEnd() const { return rest.empty(); }
    std::string_view TakeText(std::size_t length) {
        if (length > rest.size()) throw FbxReadError("A header ends too early");
        const std::string_view text = rest.substr(0, length);
        rest.remove_prefix(length);
        return text;
    }
    template <class T>
    T Take() {
        T value;
        std::memcpy(&value, TakeText(sizeof value).data(), sizeof value);
        return value;
    }
    /// Headers of properties write their numbers as small as they can.
    std::uint32_t TakeOfSize(std::uint32_t sizeCode) {
        return sizeCode == 0   ? Take<std::uint8_t>()
               : sizeCode == 1 ? Take<std::uint16_t>()
                               : Take<std::uint32_t>();
    }

private:
    std::string_view rest;
};

/// Roughly what a byte of a sample becomes in the scene and in the image.
std::uint64_t GetSizePerByte(FbxOgawaType type) {
    using enum FbxOgawaType;
    switch (type) {
        case kFloat32:
            return 28;  // each point can become a vertex of its own
        case kText:
        case kWideText:
            return 10;
        case kFloat64:
            return 1;  // only transforms have these
        default:
            return 3;
    }
}

std::string_view ViewOf(const Vector<char>& bytes) {
    return {bytes.data(), bytes.size()};
}

}  // namespace

// Times

double FbxOgawaTimeSampling::GetTime(std::uint64_t sample) const {
    if (!isRepeated) return times[std::min<std::uint64_t>(sample, times.size() - 1)];
    return times[sample % times.size()] + static_cast<double>(sample / times.size()) * period;
}

std::uint64_t FbxOgawaTimeSampling::FindNearestSample(double time, std::uint64_t sampleCount) const {
    std::uint64_t first = 0, end = sampleCount;  // of the samples that may be the first one not before it
    while (first < end) {
        const std::uint64_t middle = first + (end - first) / 2;
        if (GetTime(middle) < time) {
            first = middle + 1;
        } else {
            end = middle;
        }
    }
    if (first == 0) return 0;
    const bool isBeforeNearer = first == sampleCount || time - GetTime(first - 1) < GetTime(first) - time;
    return isBeforeNearer ? first - 1 : first;
}

// The archive

std::string_view FbxOgawaFindMetadata(std::string_view metadata, std::string_view key) {
    while (!metadata.empty()) {
        const std::string_view entry = FbxNextToken(metadata, ";");
        if (entry.size() > key.size() && entry.starts_with(key) && entry[key.size()] == '=')
            return entry.substr(key.size() + 1);
    }
    return {};
}

bool FbxOgawaArchive::Open(std::string_view path, Format& format) {
    if (!file.Open(path, format)) return false;
    ForgetReads();
    const FbxOgawaGroup root = file.GetRoot();
    if (HeaderReader(ViewOf(ReadBlock(file.GetData(root, kLayoutVersion)))).Take<std::int32_t>() != 0)
        return false;
    ReadMetadata(root);
    ReadTimeSamplings(root);
    ReadObjects(file.GetGroup(root, kTopObject));
    return true;
}

FbxOgawaArchiveInfo FbxOgawaArchive::ReadInfo() {
    const FbxOgawaGroup root = file.GetRoot();
    const Vector<char> metadata = ReadBlock(file.GetData(root, kArchiveMetadata));
    const Vector<char> version = ReadBlock(file.GetData(root, kLibraryVersion));
    const auto find = [&](std::string_view key) { return FbxOgawaFindMetadata(ViewOf(metadata), key); };
    return {.application = find("_ai_Application"),
            .libraryVersionText = find("_ai_AlembicVersion"),
            .libraryVersion = HeaderReader(ViewOf(version)).Take<std::int32_t>(),
            .dateWritten = find("_ai_DateWritten"),
            .description = find("_ai_Description")};
}

void FbxOgawaArchive::Spend(std::uint64_t byteCount) {
    const std::uint64_t paid = std::min(byteCount, paidSize);
    paidSize -= paid;
    if (!budget.Spend(static_cast<std::int64_t>(byteCount - paid), "nodes or meshes"))
        throw FbxReadError("The archive is too large");
}

Vector<char> FbxOgawaArchive::ReadBlock(const FbxOgawaData& data) {
    Spend(data.size);
    return file.ReadBlock(data);
}

std::string_view FbxOgawaArchive::KeepBlock(const FbxOgawaData& data) {
    blocks.push_back(ReadBlock(data));
    return ViewOf(blocks.back());
}

void FbxOgawaArchive::ReadMetadata(const FbxOgawaGroup& root) {
    indexedMetadata.push_back({});
    HeaderReader reader(KeepBlock(file.GetData(root, kMetadata)));
    while (!reader.IsAtEnd()) indexedMetadata.push_back(reader.TakeText(reader.Take<std::uint8_t>()));
}

void FbxOgawaArchive::ReadTimeSamplings(const FbxOgawaGroup& root) {
    const Vector<char> bytes = ReadBlock(file.GetData(root, kTimeSamplings));
    HeaderReader reader(ViewOf(bytes));
    while (!reader.IsAtEnd()) {
        reader.Take<std::uint32_t>();  // the number of samples of the longest property
        FbxOgawaTimeSampling sampling;
        sampling.period = reader.Take<double>();
        sampling.isRepeated = sampling.period != kNotRepeated;
        const std::size_t count = reader.Take<std::uint32_t>();
        const std::string_view times = reader.TakeText(count * sizeof(double));
        if (count != 0) {
            sampling.times.resize(count);
            std::memcpy(sampling.times.data(), times.data(), times.size());
        }
        timeSamplings.push_back(std::move(sampling));
    }
    if (timeSamplings.empty()) timeSamplings.emplace_back();
}

std::string_view FbxOgawaArchive::GetIndexedMetadata(std::size_t index) const {
    if (index >= indexedMetadata.size()) throw FbxReadError("Metadata is missing");
    return indexedMetadata[index];
}

// Objects

void FbxOgawaArchive::ReadObjects(const FbxOgawaGroup& top) {
    objects.push_back({.group = top});
    HashSet<std::uint64_t> known = {top.position};
    for (std::size_t i = 0; i < objects.size(); ++i) {
        ReadChildren(static_cast<std::int32_t>(i));
        const auto children = std::span(objects).subspan(static_cast<std::size_t>(objects[i].firstChild));
        for (const FbxOgawaObject& child : children) {
            if (child.group.count != 0 && !known.insert(child.group.position).second)
                throw FbxReadError("An object is in several places");
        }
    }
}

/// An object's group lists its properties, its children and the headers of the children.
void FbxOgawaArchive::ReadChildren(std::int32_t parent) {
    const FbxOgawaGroup group = objects[static_cast<std::size_t>(parent)].group;
    const std::size_t first = objects.size();
    if (group.count > 1) {
        std::string_view headers = KeepBlock(file.GetData(group, group.count - 1));
        headers.remove_suffix(std::min(headers.size(), kObjectHashSize));
        HeaderReader reader(headers);
        for (std::uint64_t child = 1; !reader.IsAtEnd(); ++child) {
            if (child + 1 >= group.count) throw FbxReadError("An object is missing");
            FbxOgawaObject object{.group = file.GetGroup(group, child), .parent = parent};
            object.name = reader.TakeText(reader.Take<std::uint32_t>());
            const std::size_t index = reader.Take<std::uint8_t>();
            object.metadata = index == kOwnMetadata ? reader.TakeText(reader.Take<std::uint32_t>())
                                                    : GetIndexedMetadata(index);
            objects.push_back(object);
        }
    }
    objects[static_cast<std::size_t>(parent)].firstChild = static_cast<std::int32_t>(first);
    objects[static_cast<std::size_t>(parent)].childCount = static_cast<std::int32_t>(objects.size() - first);
}

std::int32_t FbxOgawaArchive::FindObject(std::string_view path, std::int32_t from) {
    const auto at = [this](std::int32_t index) -> const FbxOgawaObject& {
        return objects[static_cast<std::size_t>(index)];
    };
    if (objectsByName.empty()) {
        objectsByName.resize(objects.size());
        std::iota(objectsByName.begin(), objectsByName.end(), 0);
        std::ranges::sort(objectsByName, {},
                          [&](std::int32_t index) { return std::tuple(at(index).parent, at(index).name); });
    }
    std::int32_t found = from;
    while (!path.empty()) {
        const std::string_view name = FbxNextToken(path, "/");
        if (name.empty()) break;
        // Level by level, the children of an object have the same places in both lists.
        const auto children = std::span(objectsByName)
                                  .subspan(static_cast<std::size_t>(at(found).firstChild),
                                           static_cast<std::size_t>(at(found).childCount));
        const auto child =
            std::ranges::lower_bound(children, name, {}, [&](std::int32_t index) { return at(index).name; });
        if (child == children.end() || at(*child).name != name) return -1;
        found = *child;
    }
    return found;
}

// Properties

const FbxOgawaProperty* FbxOgawaCompound::Find(std::string_view name) const {
    const auto found = std::ranges::find(properties, name, &FbxOgawaProperty::name);
    return found == properties.end() ? nullptr : &*found;
}

FbxOgawaCompound FbxOgawaArchive::ReadProperties(const FbxOgawaObject& object) {
    return object.group.count == 0 ? FbxOgawaCompound() : ReadCompound(file.GetGroup(object.group, 0));
}

FbxOgawaCompound FbxOgawaArchive::ReadCompound(const FbxOgawaProperty* property) {
    return property && property->kind == FbxOgawaProperty::Kind::kCompound ? ReadCompound(property->group)
                                                                           : FbxOgawaCompound();
}

/// A compound's group lists its properties and their headers.
FbxOgawaCompound FbxOgawaArchive::ReadCompound(const FbxOgawaGroup& group) {
    FbxOgawaCompound compound;
    if (group.count == 0) return compound;
    compound.headers = ReadBlock(file.GetData(group, group.count - 1));
    HeaderReader reader(ViewOf(compound.headers));
    constexpr std::uint64_t kPropertySize = 10;
    while (!reader.IsAtEnd()) {
        Spend(kPropertySize);
        // Bits 0 to 1 kind, 2 to 3 size of the numbers, 4 to 7 type, 8 to 11 which numbers follow, 12 to 19
        // extent, 20 to 27 metadata.
        const auto info = reader.Take<std::uint32_t>();
        const std::uint32_t sizeCode = (info >> 2) & 3;
        const auto take = [&] { return reader.TakeOfSize(sizeCode); };
        FbxOgawaProperty property;
        property.timeSampling = &timeSamplings.front();
        if ((info & 3) != 0) {
            using enum FbxOgawaProperty::Kind;
            property.kind = (info & 3) == 1 ? kScalar : kArray;  // 3 is an array that always had one value
            property.type = static_cast<FbxOgawaType>((info >> 4) & 0xf);
            property.extent = (info >> 12) & 0xff;
            property.sampleCount = take();
            if (info & 0x200) {
                property.firstChange = take();
                property.lastChange = take();
            } else if (!(info & 0x800) && property.sampleCount > 1) {
                property.firstChange = 1;
                property.lastChange = property.sampleCount - 1;
            }
            const std::size_t timeSampling = info & 0x100 ? take() : 0;
            if (timeSampling >= timeSamplings.size()) throw FbxReadError("A time sampling is missing");
            property.timeSampling = &timeSamplings[timeSampling];
        }
        property.name = reader.TakeText(take());
        const std::size_t metadata = (info >> 20) & 0xff;
        property.metadata = metadata == kOwnMetadata ? reader.TakeText(take()) : GetIndexedMetadata(metadata);
        property.group = file.GetGroup(group, compound.properties.size());
        compound.properties.push_back(property);
    }
    return compound;
}

// Samples

/// Scalars have a block for each stored sample. Arrays have two, the second with the lengths of their
/// dimensions; the product of these is the length of the first.
FbxOgawaData FbxOgawaArchive::FindBlock(const FbxOgawaProperty& property, std::uint64_t sample) {
    std::uint64_t stored = 0;
    if (!property.IsConstant() && sample >= property.firstChange) {
        const std::uint64_t last = std::max(property.firstChange, property.lastChange);
        stored = std::min(sample, last) - property.firstChange + 1;
    }
    const bool isArray = property.kind == FbxOgawaProperty::Kind::kArray;
    return file.GetData(property.group, isArray ? 2 * stored : stored);
}

FbxOgawaData FbxOgawaArchive::FindSample(const FbxOgawaProperty& property, std::uint64_t sample) {
    const FbxOgawaData data = FindBlock(property, sample);
    if (data.size == 0) return data;
    if (data.size < kSampleKeySize) throw FbxReadError("A sample has no key");
    PayForSample(property, data);
    return {data.position + kSampleKeySize, data.size - kSampleKeySize};
}

void FbxOgawaArchive::PayForSample(const FbxOgawaProperty& property, const FbxOgawaData& data) {
    const bool isArray = property.kind == FbxOgawaProperty::Kind::kArray;
    const bool areVertices = isArray && property.type == FbxOgawaType::kFloat32;
    std::uint64_t repeated = data.size - kSampleKeySize;
    // Arrays are free the first time. They can overlap, but not for more than the file has.
    if (isArray && data.size <= unreadSize && readArrays.insert(data.position).second) {
        unreadSize -= data.size;
        if (areVertices) newVertexSize += repeated;
        return;
    }
    if (areVertices) {
        // Texture coordinates that meshes share belong to the vertices that each one has anyway.
        const std::uint64_t isThere = std::min(repeated, newVertexSize);
        newVertexSize -= isThere;
        repeated -= isThere;
    }
    Spend(GetSizePerByte(property.type) * repeated);
}

FbxOgawaData FbxOgawaArchive::FindNumbers(const FbxOgawaProperty& property, std::uint64_t sample,
                                          FbxOgawaType type, std::size_t typeSize) {
    if (property.kind == FbxOgawaProperty::Kind::kCompound || property.type != type || property.extent == 0)
        throw FbxReadError("A property has another type than it should have");
    const FbxOgawaData data = FindSample(property, sample);
    if (data.size / typeSize > INT32_MAX) throw FbxReadError("A sample is too long");
    const std::size_t valueSize = typeSize * property.extent;
    const bool isScalar = property.kind == FbxOgawaProperty::Kind::kScalar;
    if (isScalar ? data.size != valueSize : data.size % valueSize != 0)
        throw FbxReadError("A sample has the wrong size");
    return data;
}

/// Each text ends with a zero.
Vector<FbxUtf8String> FbxOgawaArchive::ReadTexts(const FbxOgawaProperty& property, std::uint64_t sample) {
    Vector<FbxUtf8String> texts;
    if (property.kind == FbxOgawaProperty::Kind::kCompound) return texts;
    if (property.type == FbxOgawaType::kText) {
        const Vector<char> bytes = file.ReadBlock(FindSample(property, sample));
        for (std::string_view rest = ViewOf(bytes); !rest.empty();) {
            const std::string_view text = rest.substr(0, rest.find('\0'));
            texts.push_back(text);
            rest.remove_prefix(std::min(text.size() + 1, rest.size()));
        }
    } else if (property.type == FbxOgawaType::kWideText) {
        const Vector<char> bytes = file.ReadBlock(FindSample(property, sample));
        Vector<char32_t> text;
        for (HeaderReader reader(ViewOf(bytes)); !reader.IsAtEnd();) {
            text.push_back(reader.Take<std::uint32_t>());
            if (text.back() != 0) continue;
            texts.push_back(FbxWideToUtf8(text.data()));
            text.clear();
        }
    }
    return texts;
}

}  // namespace fbxkit
