#pragma once

#include "fbxkit/geometry/mesh.h"
#include "fbxkit/object/object_handle.h"

namespace fbxkit {

/// A surface that is a mesh at several levels of subdivision.
class FbxSubDiv : public FbxGeometry {
    FBX_OBJECT_CLASS(FbxSubDiv, FbxGeometry)
public:
    FbxNodeAttributeType GetAttributeType() const override { return FbxNodeAttributeType::kSubDiv; }

    /// Sets the number of levels, and two modes of subdivision: numbers that only applications understand.
    /// When the number changes, the finest mesh has to be set again.
    void SetLevelCount(int count, int firstMode, int secondMode);
    int GetLevelCount() const { return levels.count; }
    void SetCurrentLevel(int level) { levels.current = level; }
    int GetCurrentLevel() const { return levels.current; }
    void SetSmoothness(int smoothness) { levels.smoothness = smoothness; }
    int GetSmoothness() const { return levels.smoothness; }

    // The meshes of the first and of the last level; null once they have ended.

    void SetBaseMesh(FbxMesh* mesh) { levels.baseMesh = mesh; }
    const FbxMesh* GetBaseMesh() const { return ToMesh(levels.baseMesh); }
    void SetFinestMesh(FbxMesh* mesh) { levels.finestMesh = mesh; }
    const FbxMesh* GetFinestMesh() const { return ToMesh(levels.finestMesh); }

protected:
    void CopyContent(const FbxLayerContainer& other) override;

private:
    struct Levels {
        std::int32_t count = 0;
        std::int32_t firstMode = 0;
        std::int32_t secondMode = 0;
        std::int32_t current = 0;
        std::int32_t smoothness = 0;
        FbxObjectHandle baseMesh;
        FbxObjectHandle finestMesh;
    };
    static const FbxMesh* ToMesh(const FbxObject* object) { return static_cast<const FbxMesh*>(object); }

    Levels levels;
};

}  // namespace fbxkit
