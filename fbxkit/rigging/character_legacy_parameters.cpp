#include <algorithm>
#include <iterator>

#include "fbxkit/rigging/character.h"

namespace fbxkit {
namespace {

struct Row {
    std::string_view name;
    std::string_view value;
    std::string_view mode;
    int component = 0;
};

// Where a parameter isn't called like its property, or has no value. Otherwise the mode, if there is one, is
// called like the value with "Mode" behind it.
constexpr Row kRows[] = {
    {"ForceActorSpace", "", "ForceActorSpace"},
    {"ApplyLimits", "", "ApplyLimits"},
    {"ParamFootContactStiffness", "FootContactStiffness", ""},
    {"ParamHandContactStiffness", "HandContactStiffness", ""},
    {"ParamFootFingerContactRollStiffness", "FootFingerContactRollStiffness", ""},
    {"ParamHandFingerContactRollStiffness", "HandFingerContactRollStiffness", ""},
    {"ReachActorLeftAnkleRotationRotation", "ReachActorLeftAnkleRotation", ""},
    {"HipsTOffsetX", "HipsTOffset", "", 0},
    {"HipsTOffsetY", "HipsTOffset", "", 1},
    {"HipsTOffsetZ", "HipsTOffset", "", 2},
    {"ChestTOffsetX", "ChestTOffset", "", 0},
    {"ChestTOffsetY", "ChestTOffset", "", 1},
    {"ChestTOffsetZ", "ChestTOffset", "", 2},
    {"FloorContact", "FootFloorContact", "FootFloorContact"},
    {"AutomaticToes", "", "FootAutomaticToes"},
    {"FloorPivot", "FootFloorPivot", ""},
    {"ContactSize", "FootContactSize", ""},
    {"HandFloorContact", "HandFloorContact", "HandFloorContact"},
    {"AutomaticFingers", "", "HandAutomaticFingers"},
    {"FingerSolving", "", "FingerSolving"},
    {"FootFingerContact", "FootFingerContact", "FootFingerContact"},
    {"HandFingerContact", "HandFingerContact", "HandFingerContact"},
    {"ParamCtrlSpineStiffness", "CtrlSpineStiffness", ""},
    {"ParamCtrlNeckStiffness", "CtrlNeckStiffness", ""},
    {"Mirror", "", "MirrorMode"},
    {"LeftKneeKillPitch", "", "LeftKneeKillPitch"},
    {"RightKneeKillPitch", "", "RightKneeKillPitch"},
    {"LeftElbowKillPitch", "", "LeftElbowKillPitch"},
    {"RightElbowKillPitch", "", "RightElbowKillPitch"},
    {"WriteReference", "", "WriteReference"},
    {"SyncMode", "", "SyncMode"},
    {"Orientation", "OrientationDamping", "OrientationDampingMode"},
    {"Displacement", "DisplacementDamping", "DisplacementDampingMode"},
};

/// Settings that FBX 5 doesn't have, at least not by these names.
constexpr std::string_view kNewerSettings[] = {"HikVersion", "Characterize", "LockXForm", "LockPick",
                                               "RealisticShoulder"};

}  // namespace

FbxCharacterLegacyParameter FbxCharacter::FindLegacyParameter(std::string_view name) const {
    const auto row = std::ranges::find(kRows, name, &Row::name);
    if (row != std::end(kRows)) return {FindProperty(row->value), FindProperty(row->mode), row->component};
    const bool hasOtherName = std::ranges::find(kNewerSettings, name) != std::end(kNewerSettings) ||
                              std::ranges::any_of(kRows, [&](const Row& other) {
                                  return name == other.value || name == other.mode;
                              });
    const FbxPropertyRef value = hasOtherName ? FbxPropertyRef() : FindProperty(name);
    const bool isSetting = value.GetId() > kControlSet && value.GetId() < kFirstLink;
    if (!isSetting) return {};
    // A mode isn't a parameter of its own, but goes with that of its value.
    constexpr std::string_view kMode = "Mode";
    if (name.ends_with(kMode) &&
        FindLegacyParameter(name.substr(0, name.size() - kMode.size())).mode == value) {
        return {};
    }
    return {value, FindProperty(FbxUtf8StringConcat(name, "Mode"))};
}

std::vector<FbxCharacterLegacyParameter> FbxCharacter::GetLegacyParameters() const {
    std::vector<FbxCharacterLegacyParameter> parameters;
    const auto add = [&](std::string_view name) {
        parameters.push_back(FindLegacyParameter(name));
        parameters.back().name = name;
    };
    for (const Row& row : kRows) add(row.name);
    for (int id = kControlSet + 1; id < kFirstLink; ++id) {
        const std::string_view name = Property(id).GetName();
        const bool isInRows = std::ranges::find(kRows, name, &Row::name) != std::end(kRows);
        if (!isInRows && FindLegacyParameter(name).value.IsValid()) add(name);
    }
    parameters.push_back({FindProperty("RealisticShoulder"), {}, 0, "ShoulderCorrection"});
    return parameters;
}

}  // namespace fbxkit
