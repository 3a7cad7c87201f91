// What the links of a character are called, and how files group them.
#include <algorithm>
#include <array>
#include <iterator>

#include "fbxkit/rigging/character.h"
#include "fbxkit/scene/node.h"

namespace fbxkit {
namespace {

/// The names of the links, by their numbers.
// clang-format off
constexpr std::string_view kNames[] = {
    "Hips", "LeftUpLeg", "LeftLeg", "LeftFoot", "LeftToeBase", "RightUpLeg", "RightLeg", "RightFoot",
    "RightToeBase", "Spine", "Spine1", "LeftShoulder", "LeftArm", "LeftForeArm", "LeftHand",
    "RightShoulder", "RightArm", "RightForeArm", "RightHand", "Neck", "Head", "LeftUpLegRoll",
    "LeftLegRoll", "RightUpLegRoll", "RightLegRoll", "LeftArmRoll", "LeftForeArmRoll", "RightArmRoll",
    "RightForeArmRoll", "Spine2", "Spine3", "Spine4", "Spine5", "Spine6", "Spine7", "Spine8", "Spine9",
    "LeftHandThumb1", "LeftHandThumb2", "LeftHandThumb3", "LeftHandIndex1", "LeftHandIndex2",
    "LeftHandIndex3", "LeftHandMiddle1", "LeftHandMiddle2", "LeftHandMiddle3", "LeftHandRing1",
    "LeftHandRing2", "LeftHandRing3", "LeftHandPinky1", "LeftHandPinky2", "LeftHandPinky3",
    "RightHandThumb1", "RightHandThumb2", "RightHandThumb3", "RightHandIndex1", "RightHandIndex2",
    "RightHandIndex3", "RightHandMiddle1", "RightHandMiddle2", "RightHandMiddle3", "RightHandRing1",
    "RightHandRing2", "RightHandRing3", "RightHandPinky1", "RightHandPinky2", "RightHandPinky3",
    "Reference", "LeftFloorContact", "RightFloorContact", "HipsTranslation", "Props0", "Props1", "Props2",
    "Props3", "Props4", "GameModeParentLeftHipRoll", "GameModeParentLeftKnee", "GameModeParentLeftKneeRoll",
    "GameModeParentRightHipRoll", "GameModeParentRightKnee", "GameModeParentRightKneeRoll",
    "GameModeParentLeftShoulderRoll", "GameModeParentLeftElbow", "GameModeParentLeftElbowRoll",
    "GameModeParentRightShoulderRoll", "GameModeParentRightElbow", "GameModeParentRightElbowRoll",
    "LeftUpLegRollEx", "LeftLegRollEx", "RightUpLegRollEx", "RightLegRollEx", "LeftArmRollEx",
    "LeftForeArmRollEx", "RightArmRollEx", "RightForeArmRollEx", "LeftHandFloorContact",
    "RightHandFloorContact", "LeftFingerBase", "RightFingerBase", "Neck1", "Neck2", "Neck3", "Neck4",
    "Neck5", "Neck6", "Neck7", "Neck8", "Neck9", "LeftInHandThumb", "LeftHandThumb4", "LeftInHandIndex",
    "LeftHandIndex4", "LeftInHandMiddle", "LeftHandMiddle4", "LeftInHandRing", "LeftHandRing4",
    "LeftInHandPinky", "LeftHandPinky4", "LeftInHandExtraFinger", "LeftHandExtraFinger1",
    "LeftHandExtraFinger2", "LeftHandExtraFinger3", "LeftHandExtraFinger4", "RightInHandThumb",
    "RightHandThumb4", "RightInHandIndex", "RightHandIndex4", "RightInHandMiddle", "RightHandMiddle4",
    "RightInHandRing", "RightHandRing4", "RightInHandPinky", "RightHandPinky4", "RightInHandExtraFinger",
    "RightHandExtraFinger1", "RightHandExtraFinger2", "RightHandExtraFinger3", "RightHandExtraFinger4",
    "LeftInFootThumb", "LeftFootThumb1", "LeftFootThumb2", "LeftFootThumb3", "LeftFootThumb4",
    "LeftInFootIndex", "LeftFootIndex1", "LeftFootIndex2", "LeftFootIndex3", "LeftFootIndex4",
    "LeftInFootMiddle", "LeftFootMiddle1", "LeftFootMiddle2", "LeftFootMiddle3", "LeftFootMiddle4",
    "LeftInFootRing", "LeftFootRing1", "LeftFootRing2", "LeftFootRing3", "LeftFootRing4", "LeftInFootPinky",
    "LeftFootPinky1", "LeftFootPinky2", "LeftFootPinky3", "LeftFootPinky4", "LeftInFootExtraFinger",
    "LeftFootExtraFinger1", "LeftFootExtraFinger2", "LeftFootExtraFinger3", "LeftFootExtraFinger4",
    "RightInFootThumb", "RightFootThumb1", "RightFootThumb2", "RightFootThumb3", "RightFootThumb4",
    "RightInFootIndex", "RightFootIndex1", "RightFootIndex2", "RightFootIndex3", "RightFootIndex4",
    "RightInFootMiddle", "RightFootMiddle1", "RightFootMiddle2", "RightFootMiddle3", "RightFootMiddle4",
    "RightInFootRing", "RightFootRing1", "RightFootRing2", "RightFootRing3", "RightFootRing4",
    "RightInFootPinky", "RightFootPinky1", "RightFootPinky2", "RightFootPinky3", "RightFootPinky4",
    "RightInFootExtraFinger", "RightFootExtraFinger1", "RightFootExtraFinger2", "RightFootExtraFinger3",
    "RightFootExtraFinger4", "LeftShoulderExtra", "RightShoulderExtra", "LeafLeftUpLegRoll1",
    "LeafLeftLegRoll1", "LeafRightUpLegRoll1", "LeafRightLegRoll1", "LeafLeftArmRoll1",
    "LeafLeftForeArmRoll1", "LeafRightArmRoll1", "LeafRightForeArmRoll1", "LeafLeftUpLegRoll2",
    "LeafLeftLegRoll2", "LeafRightUpLegRoll2", "LeafRightLegRoll2", "LeafLeftArmRoll2",
    "LeafLeftForeArmRoll2", "LeafRightArmRoll2", "LeafRightForeArmRoll2", "LeafLeftUpLegRoll3",
    "LeafLeftLegRoll3", "LeafRightUpLegRoll3", "LeafRightLegRoll3", "LeafLeftArmRoll3",
    "LeafLeftForeArmRoll3", "LeafRightArmRoll3", "LeafRightForeArmRoll3", "LeafLeftUpLegRoll4",
    "LeafLeftLegRoll4", "LeafRightUpLegRoll4", "LeafRightLegRoll4", "LeafLeftArmRoll4",
    "LeafLeftForeArmRoll4", "LeafRightArmRoll4", "LeafRightForeArmRoll4", "LeafLeftUpLegRoll5",
    "LeafLeftLegRoll5", "LeafRightUpLegRoll5", "LeafRightLegRoll5", "LeafLeftArmRoll5",
    "LeafLeftForeArmRoll5", "LeafRightArmRoll5", "LeafRightForeArmRoll5",
};
// clang-format on
static_assert(std::size(kNames) == kCharacterLinkCount);

/// Links that follow each other in a group.
struct Run {
    int group;
    int first;
    int last;
};
// clang-format off
constexpr Run kRuns[] = {
    {0, 0, 3}, {0, 5, 7}, {0, 9, 9}, {0, 12, 14}, {0, 16, 18}, {0, 20, 20},  // the body
    {1, 4, 4}, {1, 8, 8}, {1, 11, 11}, {1, 15, 15}, {1, 19, 19}, {1, 98, 99}, {1, 199, 200},
    {2, 10, 10}, {2, 29, 36},  // the spine
    {3, 21, 28}, {3, 88, 91}, {3, 93, 93}, {3, 92, 92}, {3, 95, 95}, {3, 94, 94}, {3, 201, 240},  // rolls
    {4, 70, 70},
    {5, 37, 51}, {5, 109, 123},  // the left hand
    {6, 52, 66}, {6, 124, 138},  // the right one
    {7, 71, 75},  // props
    {8, 76, 87},
    {9, 100, 108},  // the neck
    {10, 139, 168},  // the left foot
    {11, 169, 198},  // the right one
    {12, 68, 69}, {12, 96, 97},  // contacts with the floor
};
// clang-format on

struct Groups {
    std::array<int, FbxCharacter::kLinkGroupCount> sizes{};
    std::array<std::array<std::uint8_t, 56>, FbxCharacter::kLinkGroupCount> members{};
    std::array<FbxCharacter::GroupMember, kCharacterLinkCount> placeOfLink{};
};
constexpr Groups kGroups = [] {
    Groups groups;
    for (const Run& run : kRuns) {
        for (int link = run.first; link <= run.last; ++link) {
            const int member = groups.sizes[run.group]++;
            groups.members[run.group][member] = static_cast<std::uint8_t>(link);
            groups.placeOfLink[link] = {run.group, member};
        }
    }
    return groups;
}();

/// The first version of characters that has the links up to the last one.
struct Generation {
    int lastLink;
    int version;
};
constexpr Generation kGenerations[] = {{87, 4000}, {95, 4600}, {97, 4000}, {200, 4500}, {240, 2016500}};

bool IsLink(int id) {
    return id >= 0 && id < kCharacterLinkCount;
}

}  // namespace

// Links

const char* FbxCharacter::GetLinkName(int linkId) {
    return IsLink(linkId) ? kNames[linkId].data() : nullptr;
}

int FbxCharacter::GetLinkVersion(int linkId) {
    if (!IsLink(linkId)) return 0;
    return std::ranges::lower_bound(kGenerations, linkId, {}, &Generation::lastLink)->version;
}

int FbxCharacter::GetLinkIdByName(std::string_view name) {
    const auto found = std::ranges::find(kNames, name);
    return found == std::end(kNames) ? -1 : static_cast<int>(found - std::begin(kNames));
}

// Groups

int FbxCharacter::GetGroupMemberCount(int group) {
    return group >= 0 && group < kLinkGroupCount ? kGroups.sizes[group] : 0;
}

int FbxCharacter::GetGroupMemberId(int group, int member) {
    return member >= 0 && member < GetGroupMemberCount(group) ? kGroups.members[group][member] : -1;
}

const char* FbxCharacter::GetGroupMemberName(int group, int member) {
    return GetLinkName(GetGroupMemberId(group, member));
}

int FbxCharacter::GetGroupMemberVersion(int group, int member) {
    return GetLinkVersion(GetGroupMemberId(group, member));
}

FbxCharacter::GroupMember FbxCharacter::FindGroupMemberById(int linkId) {
    return IsLink(linkId) ? kGroups.placeOfLink[linkId] : GroupMember();
}

FbxCharacter::GroupMember FbxCharacter::FindGroupMemberByName(std::string_view name, int lastGroup) {
    const GroupMember found = FindGroupMemberById(GetLinkIdByName(name));
    return found.group <= lastGroup ? found : GroupMember();
}

// Nodes

void FbxSetLinkedNode(FbxNode*& place, FbxNode* node, const FbxNodeCharacterLink& link) {
    if (place) place->RemoveCharacterLink(link);
    place = nullptr;
    if (node) node->AddCharacterLink(link);
    place = node;
}

}  // namespace fbxkit
