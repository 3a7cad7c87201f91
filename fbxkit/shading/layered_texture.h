#pragma once

#include "fbxkit/shading/texture.h"

namespace fbxkit {

/// Several textures on top of each other. They are its sources, the lowest first.
class FbxLayeredTexture : public FbxTexture {
    FBX_OBJECT_CLASS(FbxLayeredTexture, FbxTexture)
public:
    /// How a texture is mixed with those below it. Input i belongs to texture i. Files state the inputs
    /// before the textures are connected, and not always as many.
    struct Input {
        std::int32_t blendMode = 0;
        double alpha = 0;
    };
    /// Changes the number of inputs. New ones have blend mode 0 and alpha 0.
    void ResizeInputs(int count) { inputs.resize(count); }
    int GetInputCount() const { return static_cast<int>(inputs.size()); }
    /// Null when there is no input of that index.
    Input* GetInput(int index) { return const_cast<Input*>(std::as_const(*this).GetInput(index)); }
    const Input* GetInput(int index) const {
        return index >= 0 && index < GetInputCount() ? &inputs[index] : nullptr;
    }
    /// Sets the alpha of an input. False, and no change, for an alpha outside 0 to 1 or when there is no such
    /// input.
    bool SetTextureAlpha(int index, double alpha);

    FbxObject& Copy(const FbxObject& other) override;

protected:
    void Construct(FbxObject* prototype) override;

private:
    Vector<Input> inputs;
};

/// A texture that an application computes from properties. All of these come from the file.
class FbxProceduralTexture : public FbxTexture {
    FBX_OBJECT_CLASS(FbxProceduralTexture, FbxTexture)
};

}  // namespace fbxkit
