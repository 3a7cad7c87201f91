// The settings of characters: what they take their movement from, and how a solver moves them.
#include <array>
#include <iterator>

#include "fbxkit/rigging/character.h"

namespace fbxkit {
namespace {

using Names = std::span<const char* const>;
constexpr const char* kPostures[] = {"Biped", "Quadruped"};
constexpr const char* kOffAutoUser[] = {"Off", "Auto", "User"};
constexpr const char* kAutoUser[] = {"Auto", "User"};
constexpr const char* kExtractions[] = {"Relative", "Absolute"};
constexpr const char* kPivots[] = {"Auto", "Ankle", "Toes"};
constexpr const char* kTranslations[] = {"World Rigid", "Body Rigid"};
constexpr const char* kFootContacts[] = {"Normal", "Ankle", "ToeBase", "Hoof"};
constexpr const char* kHandContacts[] = {"Normal", "Wrist", "FingerBase", "Hoof"};
constexpr const char* kFingerContacts[] = {"Sticky", "Spread", "Sticky & Spread"};
constexpr const char* kContactBehaviors[] = {"Never Sync", "Sync On Key", "Always Sync"};

// The kinds of rows. Ids come from the order.

constexpr FbxPropertyDefinition Object(const char* name) {
    return {0, name, kObjectType};
}
constexpr FbxPropertyDefinition Bool(const char* name, bool value = false, std::uint32_t flags = 0) {
    return {0, name, kBoolType, value, flags};
}
constexpr FbxPropertyDefinition Size(const char* name, double value) {
    return {0, name, kNumberType, value};
}
/// The definition of a number that can be animated, as most are.
constexpr FbxPropertyDefinition Number(const char* name, double value = 0) {
    return {0, name, kNumberType, value, FbxPropertyFlag::kAnimatable};
}
constexpr FbxPropertyDefinition Vector(const char* name) {
    return {0, name, kVectorType, {}, FbxPropertyFlag::kAnimatable};
}
constexpr FbxPropertyDefinition Choice(const char* name, Names names, int value = 0) {
    return {0, name, kEnumType, value, 0, names};
}

constexpr auto kSettings = std::to_array<FbxPropertyDefinition>({
    Object("SourceObject"),
    Object("DestinationObject"),
    Object("Actor"),
    Object("Character"),
    Object("ControlSet"),

    {0, "PullIterationCount", kIntegerType, 10},
    Choice("Posture", kPostures),
    Bool("ForceActorSpace"),

    Number("ScaleCompensation", 100),
    Choice("ScaleCompensationMode", kOffAutoUser, 1),
    Number("HipsHeightCompensation"),
    Choice("HipsHeightCompensationMode", kOffAutoUser, 1),
    Number("AnkleHeightCompensation"),
    Choice("AnkleHeightCompensationMode", kOffAutoUser, 1),
    Number("AnkleProximityCompensation"),
    Choice("AnkleProximityCompensationMode", kOffAutoUser, 1),
    Number("MassCenterCompensation", 80),
    Bool("ApplyLimits"),
    Number("ChestReduction"),
    Number("CollarReduction"),
    Number("NeckReduction"),
    Number("HeadReduction"),

    Number("ReachActorLeftAnkle", 100),
    Number("ReachActorRightAnkle", 100),
    Number("ReachActorLeftKnee"),
    Number("ReachActorRightKnee"),
    Number("ReachActorChest"),
    Number("ReachActorHead"),
    Number("ReachActorLeftWrist"),
    Number("ReachActorRightWrist"),
    Number("ReachActorLeftElbow"),
    Number("ReachActorRightElbow"),
    Number("ReachActorLeftFingerBase"),
    Number("ReachActorRightFingerBase"),
    Number("ReachActorLeftToesBase"),
    Number("ReachActorRightToesBase"),
    Number("ReachActorLeftFingerBaseRotation"),
    Number("ReachActorRightFingerBaseRotation"),
    Number("ReachActorLeftToesBaseRotation"),
    Number("ReachActorRightToesBaseRotation"),
    Number("ReachActorLeftAnkleRotation", 100),
    Number("ReachActorRightAnkleRotation", 100),
    Number("ReachActorHeadRotation"),
    Number("ReachActorLeftWristRotation"),
    Number("ReachActorRightWristRotation"),
    Number("ReachActorChestRotation"),
    Number("ReachActorLowerChestRotation"),

    Vector("HipsTOffset"),
    Vector("ChestTOffset"),

    Number("LeftUpLegRoll"),
    Bool("LeftUpLegRollMode", true),
    Number("LeftLegRoll", 60),
    Bool("LeftLegRollMode", true),
    Number("RightUpLegRoll"),
    Bool("RightUpLegRollMode", true),
    Number("RightLegRoll", 60),
    Bool("RightLegRollMode", true),
    Number("LeftArmRoll"),
    Bool("LeftArmRollMode", true),
    Number("LeftForeArmRoll"),
    Bool("LeftForeArmRollMode", true),
    Number("RightArmRoll"),
    Bool("RightArmRollMode", true),
    Number("RightForeArmRoll"),
    Bool("RightForeArmRollMode", true),
    Number("LeftUpLegRollEx", 40),
    Bool("LeftUpLegRollExMode", true),
    Number("LeftLegRollEx", 80),
    Bool("LeftLegRollExMode", true),
    Number("RightUpLegRollEx", 40),
    Bool("RightUpLegRollExMode", true),
    Number("RightLegRollEx", 80),
    Bool("RightLegRollExMode", true),
    Number("LeftArmRollEx", 40),
    Bool("LeftArmRollExMode", true),
    Number("LeftForeArmRollEx", 40),
    Bool("LeftForeArmRollExMode", true),
    Number("RightArmRollEx", 40),
    Bool("RightArmRollExMode", true),
    Number("RightForeArmRollEx", 40),
    Bool("RightForeArmRollExMode", true),
    Number("LeafLeftUpLegRoll1", 50),
    Bool("LeafLeftUpLegRoll1Mode", true),
    Number("LeafLeftLegRoll1", 50),
    Bool("LeafLeftLegRoll1Mode", true),
    Number("LeafRightUpLegRoll1", 50),
    Bool("LeafRightUpLegRoll1Mode", true),
    Number("LeafRightLegRoll1", 50),
    Bool("LeafRightLegRoll1Mode", true),
    Number("LeafLeftArmRoll1", 50),
    Bool("LeafLeftArmRoll1Mode", true),
    Number("LeafLeftForeArmRoll1", 50),
    Bool("LeafLeftForeArmRoll1Mode", true),
    Number("LeafRightArmRoll1", 50),
    Bool("LeafRightArmRoll1Mode", true),
    Number("LeafRightForeArmRoll1", 50),
    Bool("LeafRightForeArmRoll1Mode", true),
    Number("LeafLeftUpLegRoll2", 50),
    Bool("LeafLeftUpLegRoll2Mode", true),
    Number("LeafLeftLegRoll2", 50),
    Bool("LeafLeftLegRoll2Mode", true),
    Number("LeafRightUpLegRoll2", 50),
    Bool("LeafRightUpLegRoll2Mode", true),
    Number("LeafRightLegRoll2", 50),
    Bool("LeafRightLegRoll2Mode", true),
    Number("LeafLeftArmRoll2", 50),
    Bool("LeafLeftArmRoll2Mode", true),
    Number("LeafLeftForeArmRoll2", 50),
    Bool("LeafLeftForeArmRoll2Mode", true),
    Number("LeafRightArmRoll2", 50),
    Bool("LeafRightArmRoll2Mode", true),
    Number("LeafRightForeArmRoll2", 50),
    Bool("LeafRightForeArmRoll2Mode", true),
    Number("LeafLeftUpLegRoll3", 50),
    Bool("LeafLeftUpLegRoll3Mode", true),
    Number("LeafLeftLegRoll3", 50),
    Bool("LeafLeftLegRoll3Mode", true),
    Number("LeafRightUpLegRoll3", 50),
    Bool("LeafRightUpLegRoll3Mode", true),
    Number("LeafRightLegRoll3", 50),
    Bool("LeafRightLegRoll3Mode", true),
    Number("LeafLeftArmRoll3", 50),
    Bool("LeafLeftArmRoll3Mode", true),
    Number("LeafLeftForeArmRoll3", 50),
    Bool("LeafLeftForeArmRoll3Mode", true),
    Number("LeafRightArmRoll3", 50),
    Bool("LeafRightArmRoll3Mode", true),
    Number("LeafRightForeArmRoll3", 50),
    Bool("LeafRightForeArmRoll3Mode", true),
    Number("LeafLeftUpLegRoll4", 50),
    Bool("LeafLeftUpLegRoll4Mode", true),
    Number("LeafLeftLegRoll4", 50),
    Bool("LeafLeftLegRoll4Mode", true),
    Number("LeafRightUpLegRoll4", 50),
    Bool("LeafRightUpLegRoll4Mode", true),
    Number("LeafRightLegRoll4", 50),
    Bool("LeafRightLegRoll4Mode", true),
    Number("LeafLeftArmRoll4", 50),
    Bool("LeafLeftArmRoll4Mode", true),
    Number("LeafLeftForeArmRoll4", 50),
    Bool("LeafLeftForeArmRoll4Mode", true),
    Number("LeafRightArmRoll4", 50),
    Bool("LeafRightArmRoll4Mode", true),
    Number("LeafRightForeArmRoll4", 50),
    Bool("LeafRightForeArmRoll4Mode", true),
    Number("LeafLeftUpLegRoll5", 50),
    Bool("LeafLeftUpLegRoll5Mode", true),
    Number("LeafLeftLegRoll5", 50),
    Bool("LeafLeftLegRoll5Mode", true),
    Number("LeafRightUpLegRoll5", 50),
    Bool("LeafRightUpLegRoll5Mode", true),
    Number("LeafRightLegRoll5", 50),
    Bool("LeafRightLegRoll5Mode", true),
    Number("LeafLeftArmRoll5", 50),
    Bool("LeafLeftArmRoll5Mode", true),
    Number("LeafLeftForeArmRoll5", 50),
    Bool("LeafLeftForeArmRoll5Mode", true),
    Number("LeafRightArmRoll5", 50),
    Bool("LeafRightArmRoll5Mode", true),
    Number("LeafRightForeArmRoll5", 50),
    Bool("LeafRightForeArmRoll5Mode", true),

    Number("LeftLegFullRollExtraction"),
    Number("RightLegFullRollExtraction"),
    Number("LeftArmFullRollExtraction"),
    Number("RightArmFullRollExtraction"),
    Choice("RollExtractionMode", kExtractions),

    Bool("FootFloorContact"),
    Bool("FootAutomaticToes"),
    Choice("FootFloorPivot", kPivots),
    Size("FootBottomToAnkle", 0),
    Size("FootBackToAnkle", 4.5),
    Size("FootMiddleToAnkle", 13),
    Size("FootFrontToMiddle", 7),
    Size("FootInToAnkle", 5),
    Size("FootOutToAnkle", 5),
    Size("FootContactSize", 100),
    Number("FootContactStiffness"),
    Number("FootFingerContactRollStiffness"),

    Bool("HandFloorContact"),
    Bool("HandAutomaticFingers"),
    Choice("HandFloorPivot", kPivots),
    Size("HandBottomToWrist", 0),
    Size("HandBackToWrist", 4.5),
    Size("HandMiddleToWrist", 13),
    Size("HandFrontToMiddle", 7),
    Size("HandInToWrist", 5),
    Size("HandOutToWrist", 5),
    Size("HandContactSize", 100),
    Number("HandContactStiffness"),
    Number("HandFingerContactRollStiffness"),

    Number("CtrlPullLeftToeBase"),
    Number("CtrlPullLeftFoot"),
    Number("CtrlPullLeftKnee"),
    Number("CtrlPullRightToeBase"),
    Number("CtrlPullRightFoot"),
    Number("CtrlPullRightKnee"),
    Number("CtrlPullLeftFingerBase"),
    Number("CtrlPullLeftHand", 100),
    Number("CtrlPullLeftElbow"),
    Number("CtrlPullRightFingerBase"),
    Number("CtrlPullRightHand", 100),
    Number("CtrlPullRightElbow"),
    Number("CtrlChestPullLeftHand"),
    Number("CtrlChestPullRightHand"),
    Number("CtrlPullHead"),
    Number("CtrlResistHipsPosition"),
    Number("CtrlEnforceGravity", 60),
    Number("CtrlResistHipsOrientation"),
    Number("CtrlResistChestPosition"),
    Number("CtrlResistChestOrientation"),
    Number("CtrlResistLeftCollar", 50),
    Number("CtrlResistRightCollar", 50),
    Number("CtrlResistLeftKnee", 50),
    Number("CtrlResistMaximumExtensionLeftKnee", 50),
    Number("CtrlResistCompressionFactorLeftKnee", 50),
    Number("CtrlResistRightKnee", 50),
    Number("CtrlResistMaximumExtensionRightKnee", 50),
    Number("CtrlResistCompressionFactorRightKnee", 50),
    Number("CtrlResistLeftElbow", 50),
    Number("CtrlResistMaximumExtensionLeftElbow", 50),
    Number("CtrlResistCompressionFactorLeftElbow", 50),
    Number("CtrlResistRightElbow", 50),
    Number("CtrlResistMaximumExtensionRightElbow", 50),
    Number("CtrlResistCompressionFactorRightElbow", 50),
    Number("CtrlSpineStiffness"),
    Number("CtrlNeckStiffness"),

    Bool("MirrorMode"),
    Number("ShoulderCorrection"),
    Bool("LeftKneeKillPitch"),
    Bool("RightKneeKillPitch"),
    Bool("LeftElbowKillPitch"),
    Bool("RightElbowKillPitch"),
    Choice("HipsTranslationMode", kTranslations),
    Bool("WriteReference"),
    Bool("SyncMode", false, FbxPropertyFlag::kHidden),

    Number("Damping"),
    Number("OrientationDamping"),
    Choice("OrientationDampingMode", kOffAutoUser, 1),
    Number("DisplacementDamping"),
    Choice("DisplacementDampingMode", kOffAutoUser, 1),
    Number("DisplacementMemory"),
    Choice("DisplacementMemoryMode", kAutoUser),
    Number("HipsDisplacementDamping"),
    Choice("HipsDisplacementDampingMode", kAutoUser),
    Number("AnkleDisplacementDamping"),
    Choice("AnkleDisplacementDampingMode", kAutoUser),
    Number("WristDisplacementDamping"),
    Choice("WristDisplacementDampingMode", kAutoUser),
    Number("Stabilization"),
    Number("AnkleStabilizationTime"),
    Choice("AnkleStabilizationTimeMode", kAutoUser),
    Number("AnkleStabilizationPerimeter"),
    Choice("AnkleStabilizationPerimeterMode", kAutoUser),
    Number("AnkleStabilizationAngularPerimeter"),
    Choice("AnkleStabilizationAngularPerimeterMode", kOffAutoUser, 1),
    Number("AnkleStabilizationFloorProximity"),
    Choice("AnkleStabilizationFloorProximityMode", kOffAutoUser, 1),
    Number("AnkleStabilizationDamping"),
    Choice("AnkleStabilizationDampingMode", kOffAutoUser),
    Number("AnkleStabilizationRecoveryTime"),
    Choice("AnkleStabilizationRecoveryTimeMode", kOffAutoUser, 1),

    Size("LeftHandThumbTip", 0.5),
    Size("LeftHandIndexTip", 0.5),
    Size("LeftHandMiddleTip", 0.5),
    Size("LeftHandRingTip", 0.5),
    Size("LeftHandPinkyTip", 0.5),
    Size("LeftHandExtraFingerTip", 0.5),
    Size("RightHandThumbTip", 0.5),
    Size("RightHandIndexTip", 0.5),
    Size("RightHandMiddleTip", 0.5),
    Size("RightHandRingTip", 0.5),
    Size("RightHandPinkyTip", 0.5),
    Size("RightHandExtraFingerTip", 0.5),
    Size("LeftFootThumbTip", 0.5),
    Size("LeftFootIndexTip", 0.5),
    Size("LeftFootMiddleTip", 0.5),
    Size("LeftFootRingTip", 0.5),
    Size("LeftFootPinkyTip", 0.5),
    Size("LeftFootExtraFingerTip", 0.5),
    Size("RightFootThumbTip", 0.5),
    Size("RightFootIndexTip", 0.5),
    Size("RightFootMiddleTip", 0.5),
    Size("RightFootRingTip", 0.5),
    Size("RightFootPinkyTip", 0.5),
    Size("RightFootExtraFingerTip", 0.5),

    Bool("FingerSolving", true),
    Bool("FootFingerContact"),
    Choice("FootContactType", kFootContacts),
    Choice("FootFingerContactMode", kFingerContacts, 1),
    Bool("HandFingerContact"),
    Choice("HandContactType", kHandContacts),
    Choice("HandFingerContactMode", kFingerContacts, 1),
    Choice("ContactBehaviour", kContactBehaviors),

    Size("HikVersion", 1),
    Bool("Characterize", true),
    Bool("LockXForm", false, FbxPropertyFlag::kNotSaved),
    Bool("LockPick", false, FbxPropertyFlag::kNotSaved),

    Number("RealisticShoulder"),
    Number("CollarStiffnessX"),
    Number("CollarStiffnessY"),
    Number("CollarStiffnessZ"),
    Number("ExtraCollarRatio", 50),
    Number("LeftLegMaxExtensionAngle", 180),
    Number("RightLegMaxExtensionAngle", 180),
    Number("LeftArmMaxExtensionAngle", 180),
    Number("RightArmMaxExtensionAngle", 180),
    Number("StretchStartArmsAndLegs", 90),
    Number("StretchStopArmsAndLegs", 110),
    Number("SnSScaleArmsAndLegs"),
    Number("SnSReachLeftWrist"),
    Number("SnSReachRightWrist"),
    Number("SnSReachLeftAnkle"),
    Number("SnSReachRightAnkle"),
    Number("SnSScaleSpine"),
    Number("SnSScaleSpineChildren"),
    Number("SnSSpineFreedom", 10),
    Number("SnSReachChestEnd"),
    Number("SnSScaleNeck"),
    Number("SnSNeckFreedom", 10),
    Number("SnSReachHead"),
});
static_assert(kSettings.size() == FbxCharacter::kSettingCount);
static_assert(std::string_view(kSettings[FbxCharacter::kControlSet - FbxCharacter::kSourceObject].name) ==
              "ControlSet");

/// The user tag of the first link's property. Those of the others follow.
constexpr int kFirstLinkTag = 1000;

}  // namespace

void FbxCharacter::ConstructProperties(FbxPropertyTable& table) {
    FbxConstraint::ConstructProperties(table);
    auto settings = kSettings;
    for (std::size_t i = 0; i < settings.size(); ++i) settings[i].id = kSourceObject + static_cast<int>(i);
    table.DefineProperties(settings);
    for (int linkId = 0; linkId < kCharacterLinkCount; ++linkId) {
        const FbxUtf8String name = FbxUtf8StringConcat(GetLinkName(linkId), "Link");
        const FbxPropertyDefinition link[] = {{kFirstLink + linkId, name.GetText(), kObjectType}};
        table.DefineProperties(link);
        FbxPropertyRef(&table, kFirstLink + linkId).SetUserTag(kFirstLinkTag + linkId);
    }
}

}  // namespace fbxkit
