#include "fbxkit/fileio/fbx/objects/extrapolation.h"

#include "fbxkit/animation/kf_curve.h"
#include "fbxkit/fileio/fbx/fields/file.h"

namespace fbxkit {
namespace {

FbxExtrapolation ReadSide(FbxFieldFile& file, std::string_view name) {
    const FbxFieldBlock block(file, name);
    if (!block) return {};
    const char mode = file.ReadCharField("Type");
    return FbxExtrapolation::FromFile(mode, file.ReadIntField("Repetition", -1));
}

}  // namespace

void ReadExtrapolation(FbxFieldFile& file, KFCurve& curve) {
    curve.SetPreExtrapolation(ReadSide(file, "Pre-Extrapolation"));
    curve.SetPostExtrapolation(ReadSide(file, "Post-Extrapolation"));
}

}  // namespace fbxkit
