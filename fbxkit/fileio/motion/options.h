// The options of motion capture: those that all formats share, and those of each format.
#pragma once

#include "fbxkit/manager/io_motion_info.h"
#include "fbxkit/manager/io_option.h"

namespace fbxkit {

namespace motion_options {

inline constexpr const FbxOptionPath& kSharedGroup = kImportMotionOptions.group;
inline constexpr const FbxOptionPath& kStart = kImportMotionOptions.start;
inline constexpr const FbxOptionPath& kFrameCount = kImportMotionOptions.frameCount;
inline constexpr const FbxOptionPath& kFrameRate = kImportMotionOptions.frameRate;

// Of optical markers.

inline constexpr FbxOptionPath kActorPrefix(kSharedGroup, "MotionActorPrefix");
inline constexpr FbxOptionPath kRenameDuplicates(kSharedGroup, "MotionRenameDuplicateNames");
inline constexpr FbxOptionPath kZeroAsOccluded(kSharedGroup, "MotionExactZeroAsOccluded");
inline constexpr FbxOptionPath kKeepLastPosition(kSharedGroup, "MotionSetOccludedToLastValidPos");
inline constexpr FbxOptionPath kAsOptical(kSharedGroup, "MotionAsOpticalSegments");
inline constexpr FbxOptionPath kUpAxis(kSharedGroup, "MotionUpAxisUsedInFile");

}  // namespace motion_options

/// The options that a format of skeletons has for itself. No format has all of them.
struct FbxSkeletonFormatOptions {
    consteval explicit FbxSkeletonFormatOptions(std::string_view name)
        : group(kImportFormatsOption, name),
          referenceNode(group, "MotionCreateReferenceNode"),
          dummyNodes(group, "MotionDummyNodes"),
          limits(group, "MotionLimits"),
          translationInOffset(group, "MotionBaseTInOffset"),
          rotationInPrerotation(group, "MotionBaseRInPrerotation") {}

    FbxOptionPath group;
    FbxOptionPath referenceNode;
    FbxOptionPath dummyNodes;
    FbxOptionPath limits;
    FbxOptionPath translationInOffset;
    FbxOptionPath rotationInPrerotation;
};
inline constexpr FbxSkeletonFormatOptions kBvhOptions("Biovision_BVH");
inline constexpr FbxSkeletonFormatOptions kHtrOptions("MotionAnalysis_HTR");
inline constexpr FbxSkeletonFormatOptions kAsfOptions("Acclaim_ASF");
inline constexpr FbxSkeletonFormatOptions kAmcOptions("Acclaim_AMC");

// Each of these adds the shared options and those of a format to new settings.

void FbxFillBvhReaderSettings(FbxIOSettings& settings);
void FbxFillHtrReaderSettings(FbxIOSettings& settings);
void FbxFillTrcReaderSettings(FbxIOSettings& settings);
void FbxFillAsfReaderSettings(FbxIOSettings& settings);
void FbxFillAmcReaderSettings(FbxIOSettings& settings);
/// Adds only the shared options: C3D, AOA and MCD have no others.
void FbxFillMotionReaderSettings(FbxIOSettings& settings);

}  // namespace fbxkit
