// Where nodes are: the evaluator's transforms against products written out step by step.
#include <gtest/gtest.h>

#include <random>

#include "fbxkit/animation/anim_evaluator.h"
#include "fbxkit/mathematics/matrix4.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/node.h"

namespace fbxkit {
namespace {

// Points are rows: in a chain, the first matrix acts first.
FbxMatrix4 Chain(std::initializer_list<FbxMatrix4> matrices) {
    FbxMatrix4 product;
    for (const FbxMatrix4& matrix : matrices) product = matrix.Product(product);
    return product;
}
FbxMatrix4 Translation(const FbxVec4& t) {
    return {t, {}, {1, 1, 1, 0}};
}
FbxMatrix4 Rotation(const FbxVec4& angles) {
    return {{}, angles, {1, 1, 1, 0}};
}
FbxMatrix4 Scaling(const FbxVec4& s) {
    return {{}, {}, s};
}
FbxMatrix4 WithoutTranslation(FbxMatrix4 matrix) {
    matrix.rows[3] = {0, 0, 0, 1};
    return matrix;
}
FbxVec4 Read(const FbxPropertyT<FbxVec3>& property) {
    return property.Get();
}

/// The node's transform within its parent, from its properties alone. RotationActive is on.
FbxMatrix4 LocalTransform(const FbxNode& node) {
    const auto inverse = [](const FbxMatrix4& matrix) { return matrix.Inverse(); };
    const FbxMatrix4 rotationPivot = Translation(Read(node.RotationPivot()));
    const FbxMatrix4 scalingPivot = Translation(Read(node.ScalingPivot()));
    const FbxRotationOrderValue order(node.RotationOrder().Get());
    return Chain({inverse(scalingPivot), Scaling(Read(node.LclScaling())), scalingPivot,
                  Translation(Read(node.ScalingOffset())), inverse(rotationPivot),
                  inverse(Rotation(Read(node.PostRotation()))),
                  order.AnglesToMatrix(Read(node.LclRotation())), Rotation(Read(node.PreRotation())),
                  rotationPivot, Translation(Read(node.RotationOffset())),
                  Translation(Read(node.LclTranslation()))});
}

FbxMatrix4 GlobalTransform(const FbxNode& node) {
    const FbxMatrix4 local = LocalTransform(node);
    const FbxNode* parent = node.GetParentNode();
    if (!parent) return local;
    const FbxMatrix4 above = GlobalTransform(*parent);
    FbxMatrix4 global = Chain({local, above});
    const FbxVec4 position = global.rows[3];

    const FbxMatrix4 scaling = Scaling(Read(node.LclScaling()));
    const FbxMatrix4 rotation = Chain({scaling.Inverse(), WithoutTranslation(local)});
    const FbxMatrix4 linearAbove = WithoutTranslation(above);
    if (node.GetInheritType() == kInheritRrSs) {
        const auto& rows = above.rows;
        const FbxTransformMatrix affine(rows[0], rows[1], rows[2], rows[3]);
        const FbxMatrix4 rotationAbove = Rotation(affine.GetRotationEuler());
        const FbxMatrix4 scalingAbove = Chain({linearAbove, rotationAbove.Inverse()});
        global = Chain({scaling, scalingAbove, rotation, rotationAbove});
    } else if (node.GetInheritType() == kInheritRrs) {
        global = Chain({scaling, rotation, Scaling(Read(parent->LclScaling())).Inverse(), linearAbove});
    }
    global.rows[3] = position;
    return global;
}

void ExpectNear(const FbxMatrix4& actual, const FbxMatrix4& expected) {
    for (int row = 0; row < 4; ++row) {
        for (int column = 0; column < 4; ++column) {
            const double value = expected.rows[row][column];
            EXPECT_NEAR(actual.rows[row][column], value, 1e-9 * std::max(1.0, std::fabs(value)))
                << row << ", " << column;
        }
    }
}

class NodeTransforms : public testing::Test {
protected:
    FbxNode* Node(FbxNode* parent = nullptr) {
        FbxNode* node = FbxNode::Create(manager.get(), "node");
        if (parent) parent->AddChildNode(node);
        return node;
    }
    static double X(const FbxNode* node) { return node->ComputeGlobalTransformAt().rows[3].x; }

    std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
};

TEST_F(NodeTransforms, MatchTheProductOfTheirParts) {
    std::mt19937 random(11);
    const auto number = [&](double from, double to) {
        return std::uniform_real_distribution<double>(from, to)(random);
    };
    const auto vector = [&](double from, double to) {
        return FbxVec3{number(from, to), number(from, to), number(from, to)};
    };
    for (int tree = 0; tree < 100; ++tree) {
        FbxNode* node = nullptr;
        for (int depth = 0; depth < 5; ++depth) {
            node = Node(node);
            node->LclTranslation().Set(vector(-10, 10));
            node->LclRotation().Set(vector(-180, 180));
            // Evaluation has a shorter way for nodes whose parents scale all axes alike.
            const double uniform = number(0.5, 2);
            node->LclScaling().Set(tree % 2 ? vector(0.5, 2) : FbxVec3{uniform, uniform, uniform});
            for (FbxPropertyT<FbxVec3> pivot : {node->RotationOffset(), node->RotationPivot(),
                                                node->ScalingOffset(), node->ScalingPivot()}) {
                if (number(0, 1) < 0.5) pivot.Set(vector(-5, 5));
            }
            if (number(0, 1) < 0.5) node->PreRotation().Set(vector(-90, 90));
            if (number(0, 1) < 0.5) node->PostRotation().Set(vector(-90, 90));
            node->RotationOrder().Set(static_cast<int>(number(0, 6)));
            node->InheritType().Set(static_cast<int>(number(0, 3)));
            node->RotationActive().Set(true);
            node->UpdateTransformDataFromProperties();
        }
        const FbxMatrix4 global = node->ComputeGlobalTransformAt();
        ExpectNear(global, GlobalTransform(*node));
        const FbxMatrix4 local = node->ComputeLocalTransformAt();
        ExpectNear(Chain({local, node->GetParentNode()->ComputeGlobalTransformAt()}), global);
    }
}

TEST_F(NodeTransforms, ParentsScalingReachesTheChildUnlessItsTypeSaysSo) {
    FbxNode* parent = Node();
    parent->LclScaling().Set({2, 2, 2});
    FbxNode* child = Node(parent);
    child->LclTranslation().Set({1, 0, 0});
    // An unknown type in a file counts as the first one.
    for (const auto& [type, scale] : {std::pair(0, 2), {1, 2}, {2, 1}, {99, 2}}) {
        child->SetInheritType(type);
        EXPECT_DOUBLE_EQ(child->ComputeGlobalTransformAt().rows[0].x, scale) << type;
        EXPECT_DOUBLE_EQ(X(child), 2) << type;
    }
}

// Scenes in kilometres or miles scale their nodes to nearly nothing.
TEST_F(NodeTransforms, SurviveTinyScalings) {
    FbxNode* parent = Node();
    parent->LclScaling().Set({1e-6, 1e-6, 1e-6});
    FbxNode* child = Node(parent);
    child->LclTranslation().Set({3, 0, 0});
    child->SetInheritType(kInheritRrs);
    EXPECT_NEAR(child->ComputeGlobalTransformAt().rows[0].x, 1, 1e-9);
    EXPECT_NEAR(child->ComputeLocalTransformAt().rows[3].x, 3, 1e-9);
}

TEST_F(NodeTransforms, RotationSpaceCountsWhileRotationIsActive) {
    FbxNode* node = Node();
    node->SetPreRotationVector(kSourcePivotSet, {0, 0, 90, 0});
    EXPECT_TRUE(node->ComputeGlobalTransformAt().IsIdentity(1e-12));
    node->SetRotationActiveFlag(true);
    EXPECT_NEAR(node->ComputeGlobalTransformAt().rows[0].y, 1, 1e-12);
    node->SetRotationSpaceForLimitOnly(kSourcePivotSet, true);
    EXPECT_TRUE(node->ComputeGlobalTransformAt().IsIdentity(1e-12));
}

TEST_F(NodeTransforms, StayWithinLimits) {
    FbxNode* node = Node();
    node->LclTranslation().Set({5, 5, 5});
    node->LclRotation().Set({0, 0, 80});
    node->TranslationMax().Set({1, 1, 1});
    node->TranslationMaxEnabled(0).Set(true);
    node->RotationMax().Set({10, 10, 10});
    node->RotationMaxEnabled(2).Set(true);
    node->UpdateTransformDataFromProperties();
    EXPECT_EQ(X(node), 5);

    node->TranslationActive().Set(true);
    node->RotationActive().Set(true);
    node->UpdateTransformDataFromProperties();
    EXPECT_EQ(X(node), 1);
    EXPECT_EQ(node->GetLocalTranslationAt().y, 5);
    EXPECT_NEAR(node->GetLocalRotationAt().z, 10, 1e-9);

    // The post-rotation takes 60 of the 80 degrees: the limit of 10 is for the other 20.
    node->RotationSpaceForLimitOnly().Set(true);
    node->PostRotation().Set({0, 0, -60});
    node->UpdateTransformDataFromProperties();
    EXPECT_NEAR(node->GetLocalRotationAt().z, 70, 1e-9);
}

TEST_F(NodeTransforms, FollowEveryChangeAbove) {
    FbxNode* root = Node();
    FbxNode* parent = Node(root);
    FbxNode* child = Node(parent);
    child->LclTranslation().Set({1, 0, 0});
    EXPECT_EQ(X(child), 1);
    root->LclTranslation().Set({10, 0, 0});
    EXPECT_EQ(X(child), 11);
    parent->SetRotationOffsetVector(kSourcePivotSet, {100, 0, 0, 0});
    EXPECT_EQ(X(child), 111);
    FbxTransformLimits limits;
    limits.SetMax({5, 0, 0});
    limits.SetMaxEnabled(true, false, false);
    root->SetLimits(kTranslationKind, limits);
    root->TranslationActive().Set(true);
    EXPECT_EQ(X(child), 106);

    FbxNode* other = Node();
    other->LclTranslation().Set({1000, 0, 0});
    other->AddChildNode(parent);
    EXPECT_EQ(X(child), 1101);
    other->Destroy();
    EXPECT_EQ(X(child), 101);
}

TEST_F(NodeTransforms, EvaluateDeepAndRingShapedTrees) {
    FbxNode* top = Node();
    top->LclTranslation().Set({1, 0, 0});
    FbxNode* bottom = top;
    for (int depth = 1; depth < 100'000; ++depth) {
        bottom = Node(bottom);
        bottom->LclTranslation().Set({1, 0, 0});
    }
    EXPECT_EQ(X(bottom), 100'000);
    top->LclTranslation().Set({2, 0, 0});
    EXPECT_EQ(X(bottom), 100'001);

    FbxNode* a = Node();
    FbxNode* b = Node(a);
    b->ConnectSrcObject(a);
    a->LclTranslation().Set({1, 0, 0});
    b->LclTranslation().Set({1, 0, 0});
    EXPECT_EQ(X(a), 2);  // below b, which is then taken as the top
    b->LclTranslation().Set({5, 0, 0});
    EXPECT_EQ(X(a), 6);
}

TEST_F(NodeTransforms, DestinationPivotsCountWhenAskedFor) {
    FbxNode* node = Node();
    node->SetRotationOffsetVector(kSourcePivotSet, {1, 0, 0, 0});
    node->SetRotationOffsetVector(kDestinationPivotSet, {2, 0, 0, 0});
    EXPECT_EQ(X(node), 1);
    const auto x = [&](bool force) {
        return node->ComputeGlobalTransformAt(FbxTimeInfinite, kDestinationPivotSet, false, force).rows[3].x;
    };
    EXPECT_EQ(x(false), 1);  // the last result still holds
    EXPECT_EQ(x(true), 2);
    node->InvalidateTransform();
    EXPECT_EQ(X(node), 1);
}

}  // namespace
}  // namespace fbxkit
