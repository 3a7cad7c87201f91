#include "fbxkit/fileio/alembic/channels.h"

#include <algorithm>

#include "fbxkit/fileio/alembic/mesh_converter.h"
#include "fbxkit/fileio/alembic/objects.h"
#include "fbxkit/fileio/alembic/xform.h"
#include "fbxkit/manager/manager.h"

namespace fbxkit {

FbxAlembicChannelList::FbxAlembicChannelList(FbxOgawaArchive& archive, const FbxOgawaCompound& properties) {
    Vector<const FbxOgawaProperty*> arrays;
    HashSet<std::uint64_t> known;
    const auto visit = [&](std::span<const FbxOgawaProperty> siblings) {
        for (const FbxOgawaProperty& property : siblings) {
            if (property.kind == FbxOgawaProperty::Kind::kCompound) {
                if (known.insert(property.group.position).second)
                    compounds.push_back(archive.ReadCompound(&property));
            } else if (!property.IsConstant() && property.sampleCount > 1 && property.name != ".selfBnds") {
                (property.kind == FbxOgawaProperty::Kind::kScalar ? channels : arrays).push_back(&property);
            }
        }
    };
    visit(properties.GetProperties());
    for (std::size_t i = 0; i < compounds.size(); ++i) visit(compounds[i].GetProperties());
    channels.insert(channels.end(), arrays.begin(), arrays.end());
}

FbxAlembicCacheFile::FbxAlembicCacheFile(FbxKitManager& manager)
    : manager(manager), archive(manager.GetService<FbxLoadBudget>()) {}

Owned<FbxAlembicCacheFile> FbxAlembicCacheFile::Open(FbxKitManager& manager, std::string_view path) {
    const FbxLoadBudget::Scope call(manager, FbxFileGetSize(path));
    Owned<FbxAlembicCacheFile> file = MakeOwned<FbxAlembicCacheFile>(manager);
    FbxOgawaArchive::Format format;
    try {
        if (file->archive.Open(path, format)) return file;
    } catch (const FbxReadError&) {
    }
    return nullptr;
}

std::int32_t FbxAlembicCacheFile::GetChannelIndex(std::string_view name) try {
    if (const auto known = indices.find(name); known != indices.end()) return known->second;
    const FbxLoadBudget::Scope call = BeginCall();
    const std::size_t start = name.rfind('['), end = name.rfind(']');
    if (start == name.npos || end == name.npos || end < start) return -1;
    Vector<std::int32_t> path = FbxAlembicFindPath(archive, name.substr(0, start));
    if (path.empty()) return -1;
    FbxOgawaCompound properties = archive.ReadProperties(archive.GetObjects()[path.back()]);
    FbxAlembicChannelList list(archive, properties);
    const auto all = list.GetChannels();
    const auto found =
        std::ranges::find(all, name.substr(start + 1, end - start - 1), &FbxOgawaProperty::name);
    if (found == all.end()) return -1;
    const auto index = static_cast<std::int32_t>(channels.size());
    channels.push_back({std::move(properties), std::move(list), *found, std::move(path)});
    indices.emplace(name, index);
    return index;
} catch (const FbxReadError&) {
    return -1;
}

const FbxOgawaProperty& FbxAlembicCacheFile::GetChannel(std::int32_t index) const {
    return *channels[index].property;
}

std::int32_t FbxAlembicCacheFile::GetChannelCount(std::int32_t index) const {
    return static_cast<std::int32_t>(channels[index].list.GetChannels().size());
}

std::int32_t FbxAlembicCacheFile::GetValueCount(std::int32_t index) {
    const std::size_t count = ReadChannelData(index, FbxTimeValue()).size();
    return static_cast<std::int32_t>(count / std::max(GetChannel(index).extent, 1U));
}

FbxTimeRange FbxAlembicCacheFile::GetTimes(std::int32_t index) try {
    const FbxLoadBudget::Scope call = BeginCall();
    const FbxOgawaTimeSampling* times = &archive.GetDefaultTimeSampling();
    std::uint64_t sampleCount = 0;
    const Vector<std::int32_t>& path = channels[index].path;
    for (auto i = path.rbegin(); i != path.rend() && sampleCount < 2; ++i) {
        const FbxOgawaObject& object = archive.GetObjects()[*i];
        const bool isXform = FbxAlembicFindSchema(object) == FbxAlembicSchema::kXform;
        if (i != path.rbegin() && !isXform) break;
        const FbxOgawaCompound properties = archive.ReadProperties(object);
        const FbxOgawaCompound content = archive.ReadCompound(properties.Find(isXform ? ".xform" : ".geom"));
        const FbxOgawaProperty* const property = FbxAlembicFindTimedProperty(content);
        if (!property) continue;
        times = property->timeSampling;
        sampleCount = property->sampleCount;
    }
    return {FbxTimeValue::FromSeconds(times->GetTime(0)),
            FbxTimeValue::FromSeconds(times->GetTime(std::max<std::uint64_t>(sampleCount, 1) - 1))};
} catch (const FbxReadError&) {
    return {};
}

Vector<float> FbxAlembicCacheFile::ReadChannelData(std::int32_t index, FbxTimeValue time,
                                                   bool inWorldSpace) try {
    const FbxOgawaProperty& channel = GetChannel(index);
    const FbxLoadBudget::Scope call = BeginCall();
    const std::uint32_t size = channel.name == "P" || channel.name == "N" ? 3 : channel.name == "U" ? 2 : 0;
    if (channel.kind != FbxOgawaProperty::Kind::kArray || channel.extent != size) return {};
    Vector<float> numbers = archive.ReadSampleAt<float>(channel, time.GetSeconds());
    if (!inWorldSpace || size != 3) return numbers;
    const FbxTransformMatrix world =
        FbxAlembicGetWorldMatrix(archive, channels[index].path, time.GetSeconds());
    channel.name == "P" ? FbxAlembicMovePoints(numbers, world) : FbxAlembicTurnNormals(numbers, world);
    return numbers;
} catch (const FbxReadError&) {
    return {};
}

}  // namespace fbxkit
