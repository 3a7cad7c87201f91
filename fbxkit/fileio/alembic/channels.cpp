#include "fbxkit/fileio/alembic/channels.h"

#include <algorithm>

#include "fbxkit/fileio/alembic/objects.h"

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

Owned<FbxAlembicCacheFile> FbxAlembicCacheFile::Open(std::string_view path) {
    Owned<FbxAlembicCacheFile> file = MakeOwned<FbxAlembicCacheFile>();
    FbxOgawaArchive::Format format;
    try {
        if (file->archive.Open(path, format)) return file;
    } catch (const FbxReadError&) {
    }
    return nullptr;
}

std::int32_t FbxAlembicCacheFile::GetChannelIndex(std::string_view name) try {
    if (const auto known = indices.find(name); known != indices.end()) return known->second;
    const std::size_t start = name.rfind('['), end = name.rfind(']');
    if (start == name.npos || end == name.npos || end < start) return -1;
    const std::int32_t object = FbxAlembicFindObject(archive, name.substr(0, start));
    if (object < 0) return -1;
    FbxOgawaCompound properties = archive.ReadProperties(archive.GetObjects()[object]);
    FbxAlembicChannelList list(archive, properties);
    const auto all = list.GetChannels();
    const auto found =
        std::ranges::find(all, name.substr(start + 1, end - start - 1), &FbxOgawaProperty::name);
    if (found == all.end()) return -1;
    const auto index = static_cast<std::int32_t>(channels.size());
    channels.push_back({std::move(properties), std::move(list), *found});
    indices.emplace(name, index);
    return index;
} catch (const FbxReadError&) {
    return -1;
}

const FbxOgawaProperty& FbxAlembicCacheFile::GetChannel(std::int32_t index) const {
    return *channels[index].property;
}

Vector<float> FbxAlembicCacheFile::ReadChannelData(std::int32_t index, FbxTimeValue time) try {
    const FbxOgawaProperty& channel = GetChannel(index);
    const std::uint32_t size = channel.name == "P" || channel.name == "N" ? 3 : channel.name == "U" ? 2 : 0;
    if (channel.kind != FbxOgawaProperty::Kind::kArray || channel.extent != size) return {};
    return archive.ReadSampleAt<float>(channel, time.GetSeconds());
} catch (const FbxReadError&) {
    return {};
}

}  // namespace fbxkit
