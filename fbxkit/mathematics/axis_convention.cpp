#include "fbxkit/mathematics/axis_convention.h"

namespace fbxkit {

FbxAxisConvention::FbxAxisConvention(int presetIndex) {
    if (presetIndex >= 0 && presetIndex < static_cast<int>(FbxAxisConventionPresets.size())) {
        *this = FbxAxisConventionPresets[static_cast<size_t>(presetIndex)];
    }
}

bool FbxAxisConvention::ParseAxisLetters(std::string_view text, FbxAxisConvention& target) {
    if (text.size() != 3) return false;
    int axes[3], signs[3];
    for (size_t i = 0; i < 3; ++i) {
        const size_t code = std::string_view("xyzXYZ").find(text[i]);
        if (code == std::string_view::npos) return false;
        axes[i] = static_cast<int>(code % 3);
        signs[i] = code < 3 ? 1 : -1;
    }
    FbxAxisConvention parsed;
    parsed.coordAxis = axes[0];
    parsed.upAxis = axes[1];
    parsed.frontAxis = axes[2];
    if (!parsed.HasDistinctAxes()) return false;

    // The letters look away from the viewer and the convention's front towards him, so the handedness is the
    // opposite of the letters' own. The front takes the sign with which a right-handed frame has a positive
    // coordinate axis and a left-handed one a negative.
    const int permutation = PermutationSign(parsed.upAxis, parsed.frontAxis);
    parsed.upSign = signs[1];
    parsed.frontSign = signs[1] * permutation;
    parsed.coordSign = -signs[0] * signs[1] * signs[2] * permutation;
    target = parsed;
    return true;
}

int FbxAxisConvention::GetUpVector(int& sign) const {
    sign = upSign;
    return upAxis + 1;
}

int FbxAxisConvention::GetFrontParity(int& sign) const {
    sign = frontSign;
    return frontAxis == 0 || (frontAxis == 1 && upAxis == 0) ? 1 : 2;
}

int FbxAxisConvention::GetHandedness() const {
    return coordSign * upSign * frontSign * PermutationSign(upAxis, frontAxis) == 1 ? 0 : 1;
}

FbxTransformMatrix FbxAxisConvention::GetAxisMatrix() const {
    FbxTransformMatrix matrix({}, {}, {}, {0, 0, 0, 1});
    matrix.rows[0][coordAxis] = coordSign;
    matrix.rows[1][upAxis] = upSign;
    matrix.rows[2][frontAxis] = frontSign;
    return matrix;
}

FbxMatrix4 FbxAxisConvention::GetConversionMatrix(const FbxAxisConvention& source) const {
    const FbxAxisConvention from = source.HasDistinctAxes() ? source : FbxAxisConvention();
    const FbxAxisConvention to = HasDistinctAxes() ? *this : FbxAxisConvention();
    FbxTransformMatrix matrix({}, {}, {}, {0, 0, 0, 1});
    matrix.rows[from.coordAxis][to.coordAxis] = from.coordSign * to.coordSign;
    matrix.rows[from.upAxis][to.upAxis] = from.upSign * to.upSign;
    matrix.rows[from.frontAxis][to.frontAxis] = from.frontSign * to.frontSign;
    return matrix;
}

}  // namespace fbxkit
