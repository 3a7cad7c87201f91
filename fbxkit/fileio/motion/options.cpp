#include "fbxkit/fileio/motion/options.h"

#include "fbxkit/manager/io_settings.h"

namespace fbxkit {
namespace {

using enum FbxIOOption::Flag;
using namespace motion_options;

// clang-format off
constexpr FbxIOOption kSharedOptions[] = {
    FbxIOGroup(0, kSharedGroup.GetName(), "Motion_Base"),
    {1, kStart.GetName(), kTimeType, "Frame Start"},
    {1, kFrameCount.GetName(), kIntegerType, "Frame Count", 0},
    {1, kFrameRate.GetName(), kNumberType, "Frame Rate", 0.0},
    {1, kActorPrefix.GetName(), kBoolType, "Actor Prefix", true},
    {1, kRenameDuplicates.GetName(), kBoolType, "Rename Duplicate Names", true},
    {1, kZeroAsOccluded.GetName(), kBoolType, "Exact Zero As Occluded", true},
    {1, kKeepLastPosition.GetName(), kBoolType, "Set Occluded To Last Valid Pos", true},
    {1, kAsOptical.GetName(), kBoolType, "As Optical Segments", true},
    {1, kImportMotionOptions.ownsASFScene.GetName(), kBoolType, "ASF Scene Owned", true},
    {1, kUpAxis.GetName(), kIntegerType, "Up Axis Used in File", 3},
};

constexpr FbxIOOption kBvhRows[] = {
    FbxIOGroup(0, kBvhOptions.group.GetName(), "Biovision .bvh", kNotSaved),
    {1, kBvhOptions.referenceNode.GetName(), kBoolType, "Create Reference Node", true},
};

constexpr FbxIOOption kHtrRows[] = {
    FbxIOGroup(0, kHtrOptions.group.GetName(), "Motionanalysis .htr", kNotSaved),
    {1, kHtrOptions.referenceNode.GetName(), kBoolType, "Create reference node", true},
    {1, kHtrOptions.translationInOffset.GetName(), kBoolType, "Rename Base T in Offset", true},
    {1, kHtrOptions.rotationInPrerotation.GetName(), kBoolType, "Rename Base R in Prerotation", true},
};

constexpr FbxIOOption kTrcRows[] = {
    FbxIOGroup(0, "MotionAnalysis_TRC", "Motionanalysis .trc", kNotSaved),
};

/// Files of skeletons and of motions have the same options.
constexpr std::array<FbxIOOption, 6> MakeAcclaimRows(const FbxSkeletonFormatOptions& options, const char* label) {
    return {{
        FbxIOGroup(0, options.group.GetName(), label, kNotSaved),
        {1, options.referenceNode.GetName(), kBoolType, "Create reference node", true},
        {1, options.dummyNodes.GetName(), kBoolType, "Dummy nodes", true},
        {1, options.limits.GetName(), kBoolType, "Limits", true},
        {1, options.translationInOffset.GetName(), kBoolType, "Rename Base T in Offset", true},
        {1, options.rotationInPrerotation.GetName(), kBoolType, "Rename Base R in Prerotation", true},
    }};
}
// clang-format on

void AddOptions(FbxIOSettings& settings, std::span<const FbxIOOption> options) {
    FbxFillMotionReaderSettings(settings);
    settings.AddOptions(kImportFormatsOption, options);
}

}  // namespace

void FbxFillMotionReaderSettings(FbxIOSettings& settings) {
    settings.AddOptions(kImportFormatsOption, kSharedOptions);
}
void FbxFillBvhReaderSettings(FbxIOSettings& settings) {
    AddOptions(settings, kBvhRows);
}
void FbxFillHtrReaderSettings(FbxIOSettings& settings) {
    AddOptions(settings, kHtrRows);
}
void FbxFillTrcReaderSettings(FbxIOSettings& settings) {
    AddOptions(settings, kTrcRows);
}
void FbxFillAsfReaderSettings(FbxIOSettings& settings) {
    AddOptions(settings, MakeAcclaimRows(kAsfOptions, "Acclaim .asf"));
}
void FbxFillAmcReaderSettings(FbxIOSettings& settings) {
    AddOptions(settings, MakeAcclaimRows(kAmcOptions, "Acclaim .amc"));
}

}  // namespace fbxkit
