#pragma once

#include "fbxkit/deformation/cache_file.h"
#include "fbxkit/fileio/alembic/ogawa_archive.h"
#include "fbxkit/foundation/time_value.h"

namespace fbxkit {

/// The properties of an object that change over time, scalars first. Caches play them.
class FbxAlembicChannelList {
public:
    /// Lists the changing properties among the given ones and in their compounds. The given properties have
    /// to last as long as the list. Throws FbxReadError.
    FbxAlembicChannelList(FbxOgawaArchive& archive, const FbxOgawaCompound& properties);

    std::span<const FbxOgawaProperty* const> GetChannels() const { return channels; }

private:
    Vector<FbxOgawaCompound> compounds;
    Vector<const FbxOgawaProperty*> channels;
};

/// An archive whose channels a cache plays.
class FbxAlembicCacheFile final : public FbxCacheFile {
public:
    /// Use Open.
    explicit FbxAlembicCacheFile(FbxKitManager& manager);
    /// Opens an archive. Null when the file can't be read.
    static Owned<FbxAlembicCacheFile> Open(FbxKitManager& manager, std::string_view path);

    /// The index of a channel, whose name consists of object and property: "/group/mesh[P]". The same name
    /// always has the same index. -1 for an unknown name.
    std::int32_t GetChannelIndex(std::string_view name) override;

    // For indices that were found.

    /// The property that the channel plays: its name, its type and its samples.
    const FbxOgawaProperty& GetChannel(std::int32_t index) const;
    /// The number of channels that the object of a channel has.
    std::int32_t GetChannelCount(std::int32_t index) const;
    /// The number of points, normals or texture coordinates in the sample of time 0; 0 for other channels.
    std::int32_t GetValueCount(std::int32_t index);
    /// The times of the first and the last sample of the channel's object. One without samples of its own has
    /// those of the transforms around it.
    FbxTimeRange GetTimes(std::int32_t index);
    /// Reads the sample nearest to the time: three numbers for each point or normal, two for each pair of
    /// texture coordinates. In world space, points and normals are as the transforms around the object place
    /// them. Empty for other channels and for damaged samples.
    Vector<float> ReadChannelData(std::int32_t index, FbxTimeValue time, bool inWorldSpace = false);

private:
    struct Channel {
        FbxOgawaCompound properties;  // of the object
        FbxAlembicChannelList list;
        const FbxOgawaProperty* property;
        Vector<std::int32_t> path;  // to the object
    };

    /// What a call may cost. Nothing of what it reads stays.
    FbxLoadBudget::Scope BeginCall() {
        archive.ForgetReads();
        return FbxLoadBudget::Scope(manager, static_cast<std::int64_t>(archive.GetSize()));
    }

    FbxKitManager& manager;
    FbxOgawaArchive archive;
    HashMap<FbxUtf8String, std::int32_t> indices;
    Vector<Channel> channels;
};

}  // namespace fbxkit
