#pragma once

#include "fbxkit/scene/media_clip.h"

namespace fbxkit {

/// An image or film file. The video is a source of the textures that show it; setting its path also sets
/// theirs.
class FbxVideo : public FbxMediaClip {
    FBX_OBJECT_CLASS(FbxVideo, FbxMediaClip)
public:
    bool SetPath(FbxTextView path) override;
    bool SetRelativePath(FbxTextView path) override;

    /// Whether a renderer is to make smaller copies of the image for distant surfaces.
    void SetUseMipMap(bool on) { useMipMap = on; }
    bool GetUseMipMap() const { return useMipMap; }

    void Reset() override;
    FbxObject& Copy(const FbxObject& other) override;

protected:
    void Construct(FbxObject* prototype) override;

private:
    bool useMipMap = false;
};

}  // namespace fbxkit
