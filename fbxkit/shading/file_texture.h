#pragma once

#include "fbxkit/shading/texture.h"

namespace fbxkit {

/// An image file on a surface.
///
/// The first video connected to the texture describes the same file: texture and video, and all other
/// textures of the video, go by one name.
class FbxFileTexture : public FbxTexture {
    FBX_OBJECT_CLASS(FbxFileTexture, FbxTexture)
public:
    // Names are kept as they are given. An empty one changes nothing and answers false.

    bool SetFileName(FbxTextView name);
    const FbxUtf8String& GetFileName() const { return names.file; }
    /// As seen from the document.
    bool SetRelativeFileName(FbxTextView name);
    const FbxUtf8String& GetRelativeFileName() const { return names.relativeFile; }

    /// The name of the video.
    void SetMediaName(FbxTextView name) { names.media = name; }
    const FbxUtf8String& GetMediaName() const { return names.media; }

    /// Whether two textures can stand for each other: they look the same, and their names differ in no more
    /// than a number at the end.
    bool IsEqualTo(const FbxFileTexture& other) const;

    FbxObject& Copy(const FbxObject& other) override;

    enum PropertyId { kUseMaterial = FbxTexture::kPropertyEnd, kPropertyEnd };
    /// Whether the colours of the material tint the image.
    FbxPropertyT<bool> UseMaterial() const { return Property<bool>(kUseMaterial); }

protected:
    void Construct(FbxObject* prototype) override;
    void ConstructProperties(FbxPropertyTable& table) override;

private:
    friend class FbxVideo;
    struct Names {
        FbxUtf8String file;
        FbxUtf8String relativeFile;
        FbxUtf8String media;
    };
    Names names;
};

}  // namespace fbxkit
