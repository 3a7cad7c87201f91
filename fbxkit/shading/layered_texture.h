#pragma once

#include "fbxkit/shading/texture.h"

namespace fbxkit {

/// Several textures, its sources, on top of each other.
class FbxLayeredTexture : public FbxTexture {
    FBX_OBJECT_CLASS(FbxLayeredTexture, FbxTexture)
public:
    /// How a texture is mixed in: input i belongs to the i-th one. Files give the inputs before the textures
    /// are connected, and not always as many.
    struct Input {
        std::int32_t blendMode = 0;
        double alpha = 0;
    };
    /// New ones are zero.
    void ResizeInputs(int count) { inputs.resize(static_cast<std::size_t>(count)); }
    int GetInputCount() const { return static_cast<int>(inputs.size()); }
    /// Null where there is none.
    Input* GetInput(int index) { return const_cast<Input*>(std::as_const(*this).GetInput(index)); }
    const Input* GetInput(int index) const {
        return index >= 0 && index < GetInputCount() ? &inputs[static_cast<std::size_t>(index)] : nullptr;
    }
    /// False, and no change, for an alpha outside 0 to 1 or a missing input.
    bool SetTextureAlpha(int index, double alpha);

    FbxObject& Copy(const FbxObject& other) override;

protected:
    void Construct(FbxObject* prototype) override;

private:
    Vector<Input> inputs;
};

/// A texture that an application computes. What it needs is in the properties that the file gave it.
class FbxProceduralTexture : public FbxTexture {
    FBX_OBJECT_CLASS(FbxProceduralTexture, FbxTexture)
};

}  // namespace fbxkit
