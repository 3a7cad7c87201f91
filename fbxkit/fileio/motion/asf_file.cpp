#include "fbxkit/fileio/motion/asf_file.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "fbxkit/foundation/numbers.h"

namespace fbxkit {
namespace {

constexpr std::string_view kRootName = "root";
constexpr std::string_view kBlockKeywords[] = {"begin", "end"};

}  // namespace

bool FbxAsfFile::IsAtSection() const {
    constexpr std::string_view kSection[] = {":"};
    return FindKeyword(kSection) == 0;
}

bool FbxAsfFile::SkipToSection() {
    while (NextToken()) {
        if (IsAtSection()) return true;
    }
    return false;
}

bool FbxAsfFile::Read(FbxAsfSkeleton& skeleton) {
    Rewind();
    while (!IsAtEnd()) {
        if (!ReadSection(skeleton)) return false;
    }
    return !skeleton.bones.empty();
}

bool FbxAsfFile::ReadSection(FbxAsfSkeleton& skeleton) {
    enum { kVersion, kName, kUnits, kDocumentation, kRoot, kBoneData, kHierarchy, kSkin };
    constexpr std::string_view kSections[] = {":version", ":name",     ":units",     ":documentation",
                                              ":root",    ":bonedata", ":hierarchy", ":skin"};
    switch (MatchKeyword(kSections)) {
        case kVersion:
            CheckVersion();
            return SkipToSection();
        case kDocumentation:
            return SkipToSection();
        case kName:
            skeleton.name = ReadWord();
            if (skeleton.name.IsEmpty()) Warning("Can't read skeleton name");
            return ReadUnits(skeleton);
        case kUnits:
            return ReadUnits(skeleton);
        case kRoot:
            return ReadRoot(skeleton);
        case kBoneData:
            return !skeleton.bones.empty() && ReadBones(skeleton);
        case kHierarchy:
            return !skeleton.bones.empty() && ReadHierarchy(skeleton);
        case kSkin:
            SkipToSection();
            return true;
        default:
            Warning("Ignoring unknown keyword (", GetLine(), ')');
            SkipToSection();
            return true;
    }
}

void FbxAsfFile::CheckVersion() {
    constexpr double kVersion = 1.1;
    const std::string_view text = GetLine();
    double version;
    if (!ReadDouble(version)) {
        Warning("Can't read file format version (", text, "), trying version 1.10");
    } else if (std::fabs(version - kVersion) > 0.005) {
        Warning("Bad File format version (", text, "), trying 1.10");
    }
}

bool FbxAsfFile::ReadUnits(FbxAsfSkeleton& skeleton) {
    enum { kLength, kAngle, kMass };
    constexpr std::string_view kUnits[] = {"length", "angle", "mass"};
    constexpr double kSmallestUnit = 1e-6;

    while (NextToken()) {
        if (IsAtSection()) return true;
        double unit;
        switch (MatchKeyword(kUnits)) {
            case kLength:
                if (ReadCoordinate(unit) && unit > kSmallestUnit) {
                    skeleton.lengthUnit = unit;
                } else {
                    Warning("Can't read length unit, using ", FbxNumberText(skeleton.lengthUnit));
                }
                break;
            case kAngle:
                if (ReadKeyword("rad")) {
                    skeleton.angleFactor = kDegreesPerRadian;
                } else if (ReadKeyword("deg")) {
                    skeleton.angleFactor = 1;
                } else {
                    Warning("Unknown angle unit, using default (deg)");
                }
                break;
            case kMass:
                if (!ReadDouble(unit)) Warning("Can't read mass unit");
                break;
            default:
                Warning("Unknown unit token");
        }
    }
    return false;
}

bool FbxAsfFile::ReadRoot(FbxAsfSkeleton& skeleton) {
    enum { kAxis, kOrder, kPosition, kOrientation };
    constexpr std::string_view kKeywords[] = {"axis", "order", "position", "orientation"};

    FbxAsfBone root;
    root.name = kRootName;
    FbxRotationOrderValue axisOrder;
    FbxVec4 orientation(0, 0, 0, 0);
    while (NextToken()) {
        if (IsAtSection()) {
            root.start.ScaleInPlace(skeleton.GetLengthFactor());
            root.axes = axisOrder.AnglesToMatrix(orientation.Scaled(skeleton.angleFactor));
            skeleton.bones.clear();
            skeleton.bones.push_back(std::move(root));
            return true;
        }
        switch (MatchKeyword(kKeywords)) {
            case kAxis:
                if (!ReadAxisOrder(axisOrder)) return Error("Unknown rotation order");
                break;
            case kOrder:
                ReadFreedoms(root);
                break;
            case kPosition:
                if (!ReadVec3(root.start)) Warning("Can't read position, using 0.0 0.0 0.0");
                break;
            case kOrientation:
                if (!ReadVec3(orientation)) Warning("Can't read orientation, using 0.0 0.0 0.0");
                break;
            default:
                Warning("Unknown :root token (", GetLine(), ')');
        }
    }
    return false;
}

// Bones

bool FbxAsfFile::ReadBones(FbxAsfSkeleton& skeleton) {
    if (!NextToken()) return false;
    while (!IsAtEnd() && !IsAtSection()) {
        if (!ReadKeyword("begin")) {
            if (!ReadKeyword("end")) Warning("Begin/End keyword expected");
            NextToken();
        } else if (!ReadBone(skeleton)) {
            return false;
        }
    }
    return true;
}

bool FbxAsfFile::ReadBone(FbxAsfSkeleton& skeleton) {
    enum { kName, kDirection, kLength, kAxis, kFreedoms, kLimits, kId, kBodyMass, kMassCenter };
    constexpr std::string_view kKeywords[] = {"name",   "direction", "length",   "axis",   "dof",
                                              "limits", "id",        "bodymass", "cofmass"};

    FbxAsfBone bone;
    FbxVec4 direction(0, 0, 0, 0), angles(0, 0, 0, 0);
    FbxRotationOrderValue axisOrder;
    bool hasDirection = false, hasLength = false, hasLimits = false;
    Vector<FbxAsfBone::Limit> limits;
    double ignored;
    while (NextToken()) {
        if (FindKeyword(kBlockKeywords) >= 0) {
            if (bone.name.IsEmpty()) return Error("Bone has no name");
            if (!hasDirection) return Error("Bone has no direction");
            if (!hasLength) return Error("Bone has no length");
            if (hasLimits && !SetLimits(skeleton, limits, bone)) return Error("Can't read dof limits");
            const double size = direction.Length3();
            if (size > 0) bone.vector = direction.Scaled(bone.length / size);
            bone.axes = axisOrder.AnglesToMatrix(angles.Scaled(skeleton.angleFactor));
            skeleton.bones.push_back(std::move(bone));
            return true;
        }
        switch (MatchKeyword(kKeywords)) {
            case kName:
                bone.name = ReadWord();
                if (bone.name.IsEmpty()) return Error("Can't read bone name");
                if (bone.name == kRootName) return Error("Forbidden bone name");
                break;
            case kDirection:
                if (!ReadVec3(direction)) return Error("Can't read bone direction");
                hasDirection = true;
                break;
            case kLength:
                if (!ReadCoordinate(bone.length)) return Error("Can't read bone length");
                bone.length *= skeleton.GetLengthFactor();
                hasLength = true;
                break;
            case kAxis:
                if (!ReadVec3(angles)) return Error("Can't read bone local coordinate system");
                if (!ReadAxisOrder(axisOrder)) return Error("Unknown rotation order");
                break;
            case kFreedoms:
                ReadFreedoms(bone);
                break;
            case kLimits:
                hasLimits = true;
                ReadLimits(limits);
                break;
            case kId:
                if (!ReadDouble(ignored)) Warning("Can't read bone id value");
                break;
            case kBodyMass:
                if (!ReadDouble(ignored)) Warning("Can't read bodymass value");
                break;
            case kMassCenter:
                if (!ReadDouble(ignored)) Warning("Can't read cofmass value");
                break;
            default:
                if (!hasLimits || !ReadLimits(limits)) Warning("Unknown bonedata token");
        }
    }
    return false;
}

bool FbxAsfFile::ReadAxisOrder(FbxRotationOrderValue& order) {
    constexpr std::string_view kOrders[] = {"xyz", "xzy", "yzx", "yxz", "zxy", "zyx"};  // by FbxRotationOrder
    const int keyword = MatchKeyword(kOrders);
    if (keyword >= 0) order.SetOrder(keyword);
    return keyword >= 0;
}

/// Reads in what ways a bone can move. No bone has more than all of them.
void FbxAsfFile::ReadFreedoms(FbxAsfBone& bone) {
    constexpr std::string_view kFreedoms[] = {"tx", "ty", "tz", "rz", "ry", "rx", "l"};  // as in Freedom
    bone.freedoms.clear();
    for (int freedom; (freedom = MatchKeyword(kFreedoms)) >= 0;) {
        if (freedom == FbxAsfBone::kStretch) Warning("Unknown degree of freedom (l)");
        if (bone.freedoms.size() < FbxAsfBone::kFreedomCount)
            bone.freedoms.push_back(static_cast<std::uint8_t>(freedom));
    }
}

/// Adds the pairs of numbers on the line, of which a bone can have some on one line and more on the next
/// ones. False when there is none.
bool FbxAsfFile::ReadLimits(Vector<FbxAsfBone::Limit>& limits) {
    bool isAnyThere = false;
    for (FbxAsfBone::Limit pair; ReadDouble(pair.low) && ReadDouble(pair.high); isAnyThere = true) {
        if (limits.size() < FbxAsfBone::kFreedomCount) limits.push_back(pair);
    }
    return isAnyThere;
}

/// Gives each freedom of a bone its limits. Where one pair is missing, the bone may stretch without any.
bool FbxAsfFile::SetLimits(const FbxAsfSkeleton& skeleton, std::span<const FbxAsfBone::Limit> limits,
                           FbxAsfBone& bone) {
    const bool hasAll = limits.size() >= bone.freedoms.size();
    auto pair = limits.begin();
    for (const std::uint8_t freedom : bone.freedoms) {
        if (freedom == FbxAsfBone::kStretch && !hasAll) continue;
        if (pair == limits.end()) return false;
        const double factor = skeleton.GetFactor(freedom);
        bone.limits[freedom] = {pair->low * factor, pair->high * factor};
        ++pair;
    }
    return true;
}

// Which bone hangs on which

bool FbxAsfFile::ReadHierarchy(FbxAsfSkeleton& skeleton) {
    BoneIndices indices;
    for (std::size_t i = 0; i < skeleton.bones.size(); ++i) {
        indices.emplace(skeleton.bones[i].name, static_cast<int>(i));
    }
    bool isInBlock = false;
    while (NextToken() && !IsAtSection()) {
        // Whole words: a bone may be called "endeffector".
        const std::string_view word = ReadWord();
        const bool begins = FbxEqualNoCase(word, kBlockKeywords[0]);
        if (begins || FbxEqualNoCase(word, kBlockKeywords[1])) {
            isInBlock = begins;
        } else if (!isInBlock) {
            Warning("Begin/End keyword expected");
        } else if (!ReadChildren(skeleton, indices, word)) {
            return false;
        }
    }
    return true;
}

/// Reads the children of a bone. A child stays below the first parent that the file names for it; without any
/// it hangs on the root.
bool FbxAsfFile::ReadChildren(FbxAsfSkeleton& skeleton, const BoneIndices& indices,
                              std::string_view parentName) {
    const auto parent = indices.find(parentName);
    if (parent == indices.end()) return Error("Unknown parent bone name (", parentName, ')');
    if (parent->second == 0) return true;
    for (std::string_view word; !(word = ReadWord()).empty();) {
        const auto child = indices.find(word);
        if (child == indices.end()) return Error("Unknown child bone name (", word, ')');
        FbxAsfBone& bone = skeleton.bones[child->second];
        if (child->second == 0 || bone.parent != 0) continue;
        bone.parent = parent->second;
        skeleton.bones[parent->second].children.push_back(child->second);
    }
    return true;
}

}  // namespace fbxkit
