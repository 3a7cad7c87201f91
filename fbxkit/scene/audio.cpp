#include "fbxkit/scene/audio.h"

namespace fbxkit {
namespace {

constexpr auto kAnimatable = FbxPropertyFlag::kAnimatable;

using Audio = FbxAudio;
// clang-format off
constexpr FbxPropertyDefinition kAudioProperties[] = {
    {.id = Audio::kBitRate, .name = "BitRate", .type = kIntegerType},
    {.id = Audio::kSampleRate, .name = "SampleRate", .type = kIntegerType},
    {.id = Audio::kChannels, .name = "Channels", .type = kUByteType},
    {.id = Audio::kDuration, .name = "Duration", .type = kTimeType},
    {.id = Audio::kAnimFX, .name = "AnimFX", .type = kCompoundType},
    {.id = Audio::kVolume, .name = "Volume", .type = kNumberType, .flags = kAnimatable, .parent = Audio::kAnimFX},
};
// clang-format on

using Layer = FbxAudioLayer;
constexpr FbxPropertyDefinition kLayerProperties[] = {
    {.id = Layer::kMute, .name = "Mute", .type = kBoolType},
    {.id = Layer::kSolo, .name = "Solo", .type = kBoolType},
    {.id = Layer::kLock, .name = "Lock", .type = kBoolType},
    {.id = Layer::kVolume, .name = "Volume", .type = kNumberType, .flags = kAnimatable},
    {.id = Layer::kColor, .name = "Color", .type = kColorType, .value = {0.8, 0.8, 0.8}},
};

}  // namespace

void FbxAudio::ConstructProperties(FbxPropertyTable& table) {
    FbxMediaClip::ConstructProperties(table);
    table.DefineProperties<FbxAudio>(kAudioProperties);
}

void FbxAudio::Reset() {
    BitRate().Set(0);
    SampleRate().Set(0);
    Channels().Set(0);
    Duration().Set({});
    GetVolume().DisconnectAllSrc();
    GetVolume().Set(0.0);
}

void FbxAudioLayer::ConstructProperties(FbxPropertyTable& table) {
    FbxCollection::ConstructProperties(table);
    table.DefineProperties<FbxAudioLayer>(kLayerProperties);
}

}  // namespace fbxkit
