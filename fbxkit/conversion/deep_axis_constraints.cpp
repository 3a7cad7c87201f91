// Constraints and characters in other axes.

#include "fbxkit/conversion/axis_rewriter.h"
#include "fbxkit/conversion/deep_axis_conversion.h"
#include "fbxkit/rigging/channel_constraints.h"
#include "fbxkit/rigging/character.h"
#include "fbxkit/rigging/constraint_aim.h"
#include "fbxkit/rigging/constraint_parent.h"
#include "fbxkit/rigging/constraint_single_chain_ik.h"

namespace fbxkit {
namespace {

void Rewrite(const FbxChannelConstraint& constraint, FbxAxisRewriter& rewriter) {
    const FbxConstraintType type = constraint.GetConstraintType();
    if (type == FbxConstraintType::kRotation) {
        rewriter.RewriteRotation(constraint.Offset());
    } else {
        const bool isPosition = type == FbxConstraintType::kPosition;
        rewriter.Rewrite(constraint.Offset(), isPosition ? rewriter.GetMap() : rewriter.GetMagnitudeMap());
    }
    rewriter.RewriteSwitches({{constraint.Affect(0), constraint.Affect(1), constraint.Affect(2)}});
}

void Rewrite(const FbxConstraintParent& constraint, FbxAxisRewriter& rewriter) {
    for (int i = 0; const FbxObject* parent = constraint.GetConstraintSource(i); ++i) {
        rewriter.Rewrite(constraint.GetTranslationOffsetProperty(*parent), rewriter.GetMap());
        rewriter.RewriteRotation(constraint.GetRotationOffsetProperty(*parent));
    }
    using Constraint = FbxConstraintParent;
    for (const auto affect :
         {&Constraint::AffectTranslation, &Constraint::AffectRotation, &Constraint::AffectScaling}) {
        rewriter.RewriteSwitches(
            {{(constraint.*affect)(0), (constraint.*affect)(1), (constraint.*affect)(2)}});
    }
}

void Rewrite(const FbxConstraintAim& constraint, FbxAxisRewriter& rewriter) {
    rewriter.RewriteRotation(constraint.RotationOffset());
    for (const auto& vector : {constraint.WorldUpVector(), constraint.UpVector(), constraint.AimVector()}) {
        rewriter.Rewrite(vector, rewriter.GetMap());
    }
    rewriter.RewriteSwitches({{constraint.Affect(0), constraint.Affect(1), constraint.Affect(2)}});
}

void Rewrite(FbxCharacterLinkEntry& link, const FbxAxisRewriter& rewriter) {
    link.translationOffset = rewriter.GetMap().Apply(link.translationOffset);
    link.rotationOffset = rewriter.ApplyToRotation(link.rotationOffset);
    link.scalingOffset = rewriter.GetMagnitudeMap().Apply(link.scalingOffset);
    link.parentRotationOffset = rewriter.ApplyToRotation(link.parentRotationOffset);
    const std::int32_t oldOrder = link.rotationOrder;
    link.rotationOrder = rewriter.ApplyToRotationOrder(oldOrder);
    link.preRotation = rewriter.ApplyToRotation(link.preRotation, oldOrder, link.rotationOrder);
    link.postRotation = rewriter.ApplyToRotation(link.postRotation, oldOrder, link.rotationOrder);
    link.rotationLimits = rewriter.GetAngleMap().Apply(link.rotationLimits);
}

void Rewrite(FbxCharacter& character, FbxAxisRewriter& rewriter) {
    for (const char* name : {"HipsTOffset", "ChestTOffset"}) {
        rewriter.Rewrite(FbxPropertyT<FbxVec3>(character.FindProperty(name)), rewriter.GetMap());
    }
    for (int id = 0; id < kCharacterLinkCount; ++id) {
        const FbxCharacterLinkEntry* link = character.GetLink(id);
        if (!link) continue;
        FbxCharacterLinkEntry rewritten = *link;
        Rewrite(rewritten, rewriter);
        character.AssignLink(id, rewritten);
    }
}

}  // namespace

void FbxRewriteConstraintAxes(FbxConstraint& constraint, FbxAxisRewriter& rewriter) {
    switch (constraint.GetConstraintType()) {
        case FbxConstraintType::kPosition:
        case FbxConstraintType::kRotation:
        case FbxConstraintType::kScale:
            return Rewrite(static_cast<FbxChannelConstraint&>(constraint), rewriter);
        case FbxConstraintType::kParent:
            return Rewrite(static_cast<FbxConstraintParent&>(constraint), rewriter);
        case FbxConstraintType::kAim:
            return Rewrite(static_cast<FbxConstraintAim&>(constraint), rewriter);
        case FbxConstraintType::kSingleChainIK:
            return rewriter.Rewrite(static_cast<FbxConstraintSingleChainIK&>(constraint).PoleVector(),
                                    rewriter.GetMap());
        case FbxConstraintType::kCharacter:
            return Rewrite(static_cast<FbxCharacter&>(constraint), rewriter);
        default:
            return;
    }
}

}  // namespace fbxkit
