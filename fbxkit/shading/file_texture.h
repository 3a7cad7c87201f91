#pragma once

#include "fbxkit/shading/texture.h"

namespace fbxkit {

/// An image file on a surface.
///
///     texture->SetFileName("/shots/maps/wood.png");
///     material->DiffuseColor().ConnectSrcObject(texture);
///
/// A video (video.h) connected to the texture describes the same file. Setting the file name of one of them
/// also sets that of the other; a video tells all its textures.
class FbxFileTexture : public FbxTexture {
    FBX_OBJECT_CLASS(FbxFileTexture, FbxTexture)
public:
    // The path of the file, kept as it is given. An empty one changes nothing and answers false.

    bool SetFileName(FbxTextView name);
    const FbxUtf8String& GetFileName() const { return names.file; }
    /// The path as seen from the folder of the document.
    bool SetRelativeFileName(FbxTextView name);
    const FbxUtf8String& GetRelativeFileName() const { return names.relativeFile; }

    /// The name of the video as the scene file states it. Nothing follows it here.
    void SetMediaName(FbxTextView name) { names.media = name; }
    const FbxUtf8String& GetMediaName() const { return names.media; }

    /// Whether two textures can stand for each other: they have the same file and settings, and their names
    /// differ in no more than a number at the end.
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
