#pragma once

#include "fbxkit/object/collection.h"
#include "fbxkit/scene/media_clip.h"

namespace fbxkit {

/// A sound file: what it is like, and how loud it plays. The inherited operations say where the file is and
/// which part of it is used.
class FbxAudio : public FbxMediaClip {
    FBX_OBJECT_CLASS(FbxAudio, FbxMediaClip)
public:
    /// Sets bit rate, sample rate, channels, duration and volume to 0, and ends the animation of the volume.
    /// The file stays.
    void Reset() override;

    // clang-format off
    enum PropertyId {
        kBitRate = FbxMediaClip::kPropertyEnd, kSampleRate, kChannels, kDuration, kAnimFX, kVolume, kPropertyEnd
    };
    // clang-format on
    /// Bits a second.
    FbxPropertyT<std::int32_t> BitRate() const { return Property<std::int32_t>(kBitRate); }
    /// Samples a second.
    FbxPropertyT<std::int32_t> SampleRate() const { return Property<std::int32_t>(kSampleRate); }
    FbxPropertyT<std::uint8_t> Channels() const { return Property<std::uint8_t>(kChannels); }
    FbxPropertyT<FbxTimeValue> Duration() const { return Property<FbxTimeValue>(kDuration); }
    /// The volume as a property, since it can be animated.
    FbxPropertyT<double> GetVolume() const { return Property<double>(kVolume); }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
};

/// A group of sounds that are mixed together. The sounds are its members.
class FbxAudioLayer : public FbxCollection {
    FBX_OBJECT_CLASS(FbxAudioLayer, FbxCollection)
public:
    void Reset() { ResetPropertiesToClassDefaults(); }

    enum PropertyId { kMute = FbxCollection::kPropertyEnd, kSolo, kLock, kVolume, kColor, kPropertyEnd };
    FbxPropertyT<bool> Mute() const { return Property<bool>(kMute); }
    FbxPropertyT<bool> Solo() const { return Property<bool>(kSolo); }
    FbxPropertyT<bool> Lock() const { return Property<bool>(kLock); }
    /// Scales the volume of all sounds of the layer. Can be animated.
    FbxPropertyT<double> Volume() const { return Property<double>(kVolume); }
    FbxPropertyT<FbxVec3> Color() const { return Property<FbxVec3>(kColor); }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
};

}  // namespace fbxkit
