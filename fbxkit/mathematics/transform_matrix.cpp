#include "fbxkit/mathematics/transform_matrix.h"

namespace fbxkit {

namespace {

// At or below these cosines of the second angle, the first and third turn about the same line.
constexpr double kGimbalThreshold = 0x1p-19;
constexpr double kOrderedGimbalThreshold = 0x1p-48;

int ValidOrder(int order) {
    return order < 0 || order > 5 ? 0 : order;
}

// Odd orders are the mirror image of even ones: the same formulas with every angle negated.
double AngleSign(int order) {
    return FbxEulerOrderParity(order) ? -1 : 1;
}

void WriteRotationBlock(FbxVec4 (&rows)[4], const FbxVec4& rotation, int order) {
    const auto [i, j, k] = FbxEulerOrderAxes[order];
    const double toRadians = AngleSign(order) * kRadiansPerDegree;
    const double s1 = std::sin(rotation.x * toRadians), c1 = std::cos(rotation.x * toRadians);
    const double s2 = std::sin(rotation.y * toRadians), c2 = std::cos(rotation.y * toRadians);
    const double s3 = std::sin(rotation.z * toRadians), c3 = std::cos(rotation.z * toRadians);
    rows[i][i] = c2 * c3;
    rows[i][j] = c2 * s3;
    rows[i][k] = -s2;
    rows[j][i] = s1 * s2 * c3 - c1 * s3;
    rows[j][j] = s1 * s2 * s3 + c1 * c3;
    rows[j][k] = s1 * c2;
    rows[k][i] = c1 * s2 * c3 + s1 * s3;
    rows[k][j] = c1 * s2 * s3 - s1 * c3;
    rows[k][k] = c1 * c2;
}

FbxVec4 ReadRotationBlock(const FbxVec4 (&rows)[4], int order, double gimbalThreshold) {
    const auto [i, j, k] = FbxEulerOrderAxes[order];
    const double cosine = std::sqrt(rows[i][i] * rows[i][i] + rows[i][j] * rows[i][j]);
    const double second = std::atan2(-rows[i][k], cosine);
    const FbxVec4 angles =
        cosine > gimbalThreshold
            ? FbxVec4(std::atan2(rows[j][k], rows[k][k]), second, std::atan2(rows[i][j], rows[i][i]), 0)
            : FbxVec4(std::atan2(-rows[k][j], rows[j][j]), second, 0, 0);
    return angles.Scaled(AngleSign(order) * kDegreesPerRadian);
}

// Builds the whole before the caller assigns it: the arguments may be rows of the caller.
FbxTransformMatrix ScaledAndMoved(FbxTransformMatrix rotation, const FbxVec4& scaling,
                                  const FbxVec4& translation) {
    rotation.rows[0].ScaleInPlace(scaling.x);
    rotation.rows[1].ScaleInPlace(scaling.y);
    rotation.rows[2].ScaleInPlace(scaling.z);
    rotation.SetTranslationOnly(translation);
    return rotation;
}

void SetBlockRow(FbxVec4& row, double x, double y, double z) {
    row = {x, y, z, row.w};
}

}  // namespace

FbxTransformMatrix FbxTransformMatrix::Transposed() const {
    const auto& [a, b, c, d] = rows;
    return {{a.x, b.x, c.x, d.x}, {a.y, b.y, c.y, d.y}, {a.z, b.z, c.z, d.z}, {a.w, b.w, c.w, d.w}};
}

FbxVec4 FbxTransformMatrix::GetScaling() const {
    const FbxVec4 lengths(rows[0].Length3(), rows[1].Length3(), rows[2].Length3(), 0);
    return HasNonNegativeDeterminant() ? lengths : FbxVec4(-lengths.x, -lengths.y, -lengths.z, 0);
}

FbxVec4 FbxTransformMatrix::GetRotationEuler() const {
    const FbxVec4 scaling = GetScaling();
    // Adding 0.0 turns -0.0 into 0.0, so that a half turn reads as 180 and not as -180 degrees.
    constexpr FbxVec4 positiveZero;
    FbxTransformMatrix rotation;
    for (int i = 0; i < 3; ++i) {
        rotation.rows[i] = scaling[i] == 0 ? FbxVec4() : rows[i].Divided(scaling[i]).Sum(positiveZero);
    }
    // An axis scaled to nothing has its direction from the two others.
    for (int i = 0; i < 3; ++i) {
        if (scaling[i] != 0) continue;
        rotation.rows[i] = rotation.rows[(i + 1) % 3].Cross3(rotation.rows[(i + 2) % 3]).Sum(positiveZero);
    }
    return rotation.RotationPartToEuler();
}

FbxQuat FbxTransformMatrix::GetRotationQuat() const {
    // By way of the angles, which leave out any shear.
    FbxTransformMatrix rotation;
    rotation.SetRotationPartEuler(GetRotationEuler());
    return rotation.RotationPartToQuat();
}

void FbxTransformMatrix::Compose(const FbxVec4& translation, const FbxVec4& rotation,
                                 const FbxVec4& scaling) {
    FbxTransformMatrix turned;
    turned.SetRotationPartEuler(rotation);
    *this = ScaledAndMoved(turned, scaling, translation);
}

void FbxTransformMatrix::ComposeQuat(const FbxVec4& translation, const FbxQuat& rotation,
                                     const FbxVec4& scaling) {
    FbxTransformMatrix turned;
    turned.SetRotationPartQuat(rotation);
    *this = ScaledAndMoved(turned, scaling, translation);
}

void FbxTransformMatrix::SetTranslationKeep(const FbxVec4& translation) {
    Compose(translation, GetRotationEuler(), GetScaling());
}

void FbxTransformMatrix::SetRotationEulerKeep(const FbxVec4& rotation) {
    Compose(GetTranslation(), rotation, GetScaling());
}

void FbxTransformMatrix::SetRotationQuatKeep(const FbxQuat& rotation) {
    ComposeQuat(GetTranslation(), rotation, GetScaling());
}

void FbxTransformMatrix::SetScalingKeep(const FbxVec4& scaling) {
    Compose(GetTranslation(), GetRotationEuler(), scaling);
}

void FbxTransformMatrix::SetRotationPartEuler(const FbxVec4& rotation) {
    WriteRotationBlock(rows, rotation, 0);
}

void FbxTransformMatrix::SetRotationPartQuat(const FbxQuat& rotation) {
    const auto [x, y, z, w] = rotation;
    const double squares = rotation.Dot(rotation);
    const double s = squares == 0 ? 0 : 2 / squares;
    SetBlockRow(rows[0], 1 - s * (y * y + z * z), s * (x * y + z * w), s * (x * z - y * w));
    SetBlockRow(rows[1], s * (x * y - z * w), 1 - s * (x * x + z * z), s * (y * z + x * w));
    SetBlockRow(rows[2], s * (x * z + y * w), s * (y * z - x * w), 1 - s * (x * x + y * y));
}

FbxVec4 FbxTransformMatrix::RotationPartToEuler() const {
    return ReadRotationBlock(rows, 0, kGimbalThreshold);
}

FbxQuat FbxTransformMatrix::RotationPartToQuat() const {
    const double trace = rows[0].x + rows[1].y + rows[2].z;
    if (trace > 0) {
        const double root = std::sqrt(trace + 1);
        const double factor = 0.5 / root;
        return {(rows[1].z - rows[2].y) * factor, (rows[2].x - rows[0].z) * factor,
                (rows[0].y - rows[1].x) * factor, root / 2};
    }
    // The largest diagonal element gives the component that is safe to divide by.
    int g = rows[1].y > rows[0].x ? 1 : 0;
    if (rows[2].z > rows[g][g]) g = 2;
    const int h = (g + 1) % 3, l = (h + 1) % 3;
    const double root = std::sqrt(rows[g][g] - rows[h][h] - rows[l][l] + 1);
    const double factor = 0.5 / root;
    FbxQuat result;
    *result.ComponentPointer(g) = root / 2;
    *result.ComponentPointer(h) = (rows[g][h] + rows[h][g]) * factor;
    *result.ComponentPointer(l) = (rows[g][l] + rows[l][g]) * factor;
    result.w = (rows[h][l] - rows[l][h]) * factor;
    return result;
}

void FbxTransformMatrix::SetRotationPartEulerOrdered(const FbxVec4& rotation, int order) {
    FbxTransformMatrix turned;
    WriteRotationBlock(turned.rows, rotation, ValidOrder(order));
    *this = turned;
}

FbxVec4 FbxTransformMatrix::RotationPartToEulerOrdered(int order) const {
    return ReadRotationBlock(rows, ValidOrder(order), kOrderedGimbalThreshold);
}

FbxTransformMatrix FbxTransformMatrix::InterpolateRotation(const FbxTransformMatrix& target,
                                                           double fraction) const {
    const FbxQuat from = GetRotationQuat();
    FbxQuat to = target.GetRotationQuat();
    // A quaternion and its negation are the same rotation; equal rotations must not look opposite.
    if (from.Dot(to) < 0) to = to.Negated();
    FbxTransformMatrix result;
    result.SetRotationPartQuat(from.Slerp(to, fraction));
    return result;
}

int FbxTransformMatrix::CompareWithin(const FbxTransformMatrix& other, double tolerance) const {
    return CompareDoublesWithin({AsDoubles(), 16}, {other.AsDoubles(), 16}, tolerance);
}

FbxTransformMatrix FbxInverseScaling(const FbxVec4& scaling) {
    const auto inverse = [](double factor) { return factor == 0 ? 1 : 1 / factor; };
    return {{inverse(scaling.x), 0, 0, 0},
            {0, inverse(scaling.y), 0, 0},
            {0, 0, inverse(scaling.z), 0},
            {0, 0, 0, 1}};
}

FbxVec4 FbxQuatToEulerDegrees(const FbxQuat& rotation) {
    FbxTransformMatrix matrix;
    matrix.SetRotationPartQuat(rotation);
    return matrix.RotationPartToEuler();
}

}  // namespace fbxkit
