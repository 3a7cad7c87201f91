#include "fbxkit/mathematics/matrix4.h"

#include <utility>

namespace fbxkit {

void FbxMatrix4::SetLookAt(const FbxVec4& eye, const FbxVec4& target, const FbxVec4& up) {
    SetLookAtDirection(eye, eye.Difference(target), up);
}

void FbxMatrix4::SetLookAtDirection(const FbxVec4& eye, const FbxVec4& direction, const FbxVec4& up) {
    FbxVec4 z = direction;
    z.Normalize3();
    FbxVec4 x = up.Cross3(z);
    x.Normalize3();
    const FbxVec4 y = z.Cross3(x);
    *this = {x.x,          y.x,          z.x,          0,  //
             x.y,          y.y,          z.y,          0,  //
             x.z,          y.z,          z.z,          0,  //
             -x.Dot3(eye), -y.Dot3(eye), -z.Dot3(eye), 1};
}

FbxMatrix4 FbxMatrix4::Inverse() const {
    // Row operations that turn the copy into a diagonal turn the identity into the inverse.
    FbxMatrix4 left = *this, right;
    for (int column = 0; column < 4; ++column) {
        int pivot = column;
        for (int row = column + 1; row < 4; ++row) {
            if (std::fabs(left.rows[row][column]) > std::fabs(left.rows[pivot][column])) pivot = row;
        }
        if (left.rows[pivot][column] == 0) return {};
        std::swap(left.rows[pivot], left.rows[column]);
        std::swap(right.rows[pivot], right.rows[column]);
        for (int row = 0; row < 4; ++row) {
            if (row == column) continue;
            const double factor = left.rows[row][column] / left.rows[column][column];
            left.rows[row].SubtractInPlace(left.rows[column].Scaled(factor));
            right.rows[row].SubtractInPlace(right.rows[column].Scaled(factor));
        }
    }
    for (int row = 0; row < 4; ++row) right.rows[row].DivideInPlace(left.rows[row][row]);
    return right;
}

FbxMatrix4 FbxMatrix4::Transposed() const {
    return ToTransform().Transposed();
}

int FbxMatrix4::CompareWithin(const FbxMatrix4& other, double tolerance) const {
    return CompareDoublesWithin({AsDoubles(), 16}, {other.AsDoubles(), 16}, tolerance);
}

}  // namespace fbxkit
