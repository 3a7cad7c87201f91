#include "fbxkit/shading/layered_texture.h"

namespace fbxkit {

void FbxLayeredTexture::Construct(FbxObject* prototype) {
    FbxTexture::Construct(prototype);
    if (const FbxLayeredTexture* texture = prototype ? prototype->As<FbxLayeredTexture>() : nullptr) {
        inputs = texture->inputs;
    }
}

FbxObject& FbxLayeredTexture::Copy(const FbxObject& other) {
    if (!IsCopyableFrom(other)) return *this;
    FbxTexture::Copy(other);
    inputs = static_cast<const FbxLayeredTexture&>(other).inputs;
    return *this;
}

bool FbxLayeredTexture::SetTextureAlpha(int index, double alpha) {
    Input* input = GetInput(index);
    if (!input || !(alpha >= 0 && alpha <= 1)) return false;
    input->alpha = alpha;
    return true;
}

}  // namespace fbxkit
