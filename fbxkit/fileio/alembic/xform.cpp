#include "fbxkit/fileio/alembic/xform.h"

#include <algorithm>

#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_filters.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/fileio/alembic/objects.h"
#include "fbxkit/fileio/sampled_curves.h"
#include "fbxkit/mathematics/rotation_order.h"
#include "fbxkit/scene/node.h"

namespace fbxkit {
namespace {

enum Operation { kScale, kTranslate, kRotate, kMatrix, kRotateX, kRotateY, kRotateZ };
constexpr std::size_t kNumberCounts[] = {3, 3, 4, 16, 1, 1, 1};

FbxTransformMatrix MakeMatrix(std::size_t operation, const double* numbers) {
    const FbxVec4 vector(numbers[0], kNumberCounts[operation] > 1 ? numbers[1] : 0,
                         kNumberCounts[operation] > 1 ? numbers[2] : 0, 0);
    const FbxVec4 none(0, 0, 0, 0);
    FbxTransformMatrix matrix;
    switch (operation) {
        case kScale:
            matrix.Compose(none, none, vector);
            break;
        case kTranslate:
            matrix.SetTranslationOnly(vector);
            break;
        case kRotate: {
            FbxVec4 axis = vector;
            axis.Normalize3();
            matrix.SetRotationPartQuat(FbxQuat(axis, numbers[3]));
            break;
        }
        case kMatrix:
            std::copy_n(numbers, 16, matrix.AsDoubles());
            break;
        default: {
            FbxVec4 angles = none;
            angles[static_cast<int>(operation) - kRotateX] = numbers[0];
            matrix.SetRotationPartEuler(angles);
        }
    }
    return matrix;
}

/// How a property of a node moves. The property has the value of one sample already.
struct Track {
    FbxPropertyRef property;
    FbxVectorSamples samples = {};

    bool IsMoving(int axis) const {
        const std::span<const float> values = samples.GetAxis(axis);
        return std::ranges::any_of(values, [&](float value) { return value != values[0]; });
    }
    void Store(std::span<const std::int64_t> times, FbxAnimLayer& layer) const;
};

void Track::Store(std::span<const std::int64_t> times, FbxAnimLayer& layer) const {
    if (!IsMoving(0) && !IsMoving(1) && !IsMoving(2)) return;
    FbxAnimCurveNode* const curveNode = FbxAnimateProperty(property, layer);
    for (int axis = 0; axis < 3; ++axis) {
        if (IsMoving(axis))
            FbxSetCurveKeys(*curveNode->GetCurve(axis), times, samples.GetAxis(axis),
                            kKeyCubic | kKeyTangentDefaultAuto);
    }
    FbxConstantKeyReducerFilter().ApplyToCurveNode(curveNode);
    if (curveNode->IsAnimated()) return;
    for (FbxAnimCurve* curve : curveNode->CollectCurves()) curve->Destroy();
    curveNode->Destroy();
}

}  // namespace

FbxAlembicXform::FbxAlembicXform(FbxOgawaArchive& archive, const FbxOgawaCompound& properties)
    : archive(archive), values(properties.Find(".vals")), inherits(properties.Find(".inherits")) {
    const FbxOgawaProperty* const property = properties.Find(".ops");
    if (!values || !property) return;
    operations = archive.ReadSample<std::uint8_t>(*property, 0);
    for (std::uint8_t& operation : operations) {
        operation >>= 4;  // the rest tells which pivot it belongs to, and the like
        if (operation >= std::size(kNumberCounts)) throw FbxReadError("A transform has an unknown operation");
    }
}

bool FbxAlembicXform::MovesWithParent() const {
    if (!inherits || inherits->type != FbxOgawaType::kBool || inherits->sampleCount == 0) return true;
    const Vector<std::byte> sample = archive.ReadSampleAt<std::byte>(*inherits, 0);
    return sample.empty() || sample[0] != std::byte(0);
}

/// The last operation comes first to the points.
FbxTransformMatrix FbxAlembicXform::ReadMatrix(std::uint64_t sample) const {
    FbxTransformMatrix matrix;
    const Vector<double> numbers = archive.ReadSample<double>(*values, sample);
    std::size_t used = 0;
    for (const std::uint8_t operation : operations) {
        const std::size_t count = kNumberCounts[operation];
        if (count > numbers.size() - used) throw FbxReadError("A transform lacks values");
        matrix.MultiplyInPlace(MakeMatrix(operation, numbers.data() + used));
        used += count;
    }
    return matrix;
}

FbxTransformMatrix FbxAlembicXform::GetMatrixAt(double time) const {
    if (operations.empty()) return {};
    return ReadMatrix(values->timeSampling->FindNearestSample(time, values->sampleCount));
}

void FbxAlembicXform::Place(FbxNode& node, double time) const {
    if (operations.empty()) return;
    const FbxTransformMatrix matrix = GetMatrixAt(time);
    node.LclTranslation().Set(FbxToVec3(matrix.GetTranslation()));
    node.LclRotation().Set(FbxToVec3(matrix.GetRotationEuler()));
    node.LclScaling().Set(FbxToVec3(matrix.GetScaling()));
}

void FbxAlembicXform::Animate(FbxNode& node, FbxAnimLayer& layer) const {
    if (operations.empty() || values->IsConstant()) return;
    constexpr std::uint64_t kKeysSize = 150;
    Track translation{node.LclTranslation()}, rotation{node.LclRotation()}, scaling{node.LclScaling()};
    Vector<std::int64_t> times;
    FbxVec4 angles(0, 0, 0, 0);
    for (std::uint64_t sample = values->firstChange - 1; sample <= values->lastChange; ++sample) {
        archive.Spend(kKeysSize);
        const FbxTransformMatrix matrix = ReadMatrix(sample);
        const std::int64_t time = FbxTimeValue::FromSeconds(values->timeSampling->GetTime(sample)).GetTicks();
        if (!times.empty() && time <= times.back()) continue;
        times.push_back(time);
        translation.samples.Add(matrix.GetTranslation());
        const FbxVec4 previous = angles;
        angles = matrix.GetRotationEuler();
        if (times.size() > 1) FbxUnrollEulerXYZ(angles, previous);
        rotation.samples.Add(angles);
        scaling.samples.Add(matrix.GetScaling());
    }
    for (const Track* track : {&translation, &rotation, &scaling}) track->Store(times, layer);
}

FbxTransformMatrix FbxAlembicGetWorldMatrix(FbxOgawaArchive& archive, std::span<const std::int32_t> path,
                                            double time) {
    FbxTransformMatrix world;
    for (const std::int32_t index : path) {
        const FbxOgawaObject& object = archive.GetObjects()[index];
        if (FbxAlembicFindSchema(object) != FbxAlembicSchema::kXform) continue;
        const FbxOgawaCompound properties = archive.ReadProperties(object);
        const FbxOgawaCompound content = archive.ReadCompound(properties.Find(".xform"));
        const FbxAlembicXform xform(archive, content);
        if (!xform.MovesWithParent()) world = {};
        world.MultiplyInPlace(xform.GetMatrixAt(time));
    }
    return world;
}

}  // namespace fbxkit
