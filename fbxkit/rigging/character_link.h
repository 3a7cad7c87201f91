// Characters describe bodies by their links: 241 parts ("Hips", "LeftArm", ...), each with a fixed number.
// What the links are called and how files group them is asked of FbxCharacter.
#pragma once

#include <cstdint>
#include <functional>

#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/mathematics/vectors.h"
#include "fbxkit/scene/transform_limits.h"

namespace fbxkit {

class FbxCharacter;
class FbxNode;

/// The links that code asks for; the others go by their numbers only.
enum FbxCharacterLinkId : std::int32_t {
    kHipsLink = 0,
    kReferenceLink = 67,
    kLeftFloorContactLink = 68,
    kRightFloorContactLink = 69,
    kLeftHandFloorContactLink = 96,
    kRightHandFloorContactLink = 97,
    kCharacterLinkCount = 241,
};

/// What a character knows of one of its links.
struct FbxCharacterLinkEntry {
    /// Whether the link means nothing: it has neither a node nor the name of one in a template.
    bool IsEmpty() const { return !node && templateName.IsEmpty(); }

    FbxNode* node = nullptr;
    FbxUtf8String templateName = {};
    FbxVec3 translationOffset = {};
    FbxVec3 rotationOffset = {};
    FbxVec3 scalingOffset = {1, 1, 1};
    FbxVec3 parentRotationOffset = {};

    /// Whether the rotation order and the two rotations below, the axes that the limits are about, are known.
    bool hasRotationSpace = false;
    std::int32_t rotationOrder = 0;
    FbxVec3 preRotation = {};
    FbxVec3 postRotation = {};
    FbxTransformLimits rotationLimits = {};
    double axisLength = 1;
};

/// A place in a character that refers to a node. The node lists these places, so that characters don't keep
/// pointing at it when it ends.
struct FbxNodeCharacterLink {
    enum Kind : std::int32_t {
        kCharacterLink = 0,
        kControlSetLink = 1,
        kControlSetEffector = 2,
        kControlSetAuxEffector = 3,
    };

    FbxCharacter* character = nullptr;
    std::int32_t kind = kCharacterLink;
    std::int32_t id = 0;
    std::int32_t subId = 0;  // only used by the last kind

    bool operator==(const FbxNodeCharacterLink&) const = default;
};

/// Makes a place refer to another node, or to none, and keeps the lists of both nodes right.
void FbxSetLinkedNode(FbxNode*& place, FbxNode* node, const FbxNodeCharacterLink& link);

}  // namespace fbxkit

template <>
struct std::hash<fbxkit::FbxNodeCharacterLink> {
    std::size_t operator()(const fbxkit::FbxNodeCharacterLink& link) const {
        const auto place = static_cast<std::size_t>((link.kind * 1024 + link.id) * 16 + link.subId);
        return std::hash<const void*>()(link.character) * 31 + place;
    }
};
