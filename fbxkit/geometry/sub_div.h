#pragma once

#include "fbxkit/geometry/geometry.h"

namespace fbxkit {

class FbxMesh;

/// A surface that is a mesh at several levels of subdivision. The meshes belong to their manager and can end
/// before this object: compare the pointers, but never follow them.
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

    // The meshes of the first and of the last level.

    void SetBaseMesh(FbxMesh* mesh) { levels.baseMesh = mesh; }
    const FbxMesh* GetBaseMesh() const { return levels.baseMesh; }
    void SetFinestMesh(FbxMesh* mesh) { levels.finestMesh = mesh; }
    const FbxMesh* GetFinestMesh() const { return levels.finestMesh; }

protected:
    void CopyContent(const FbxLayerContainer& other) override;

private:
    struct Levels {
        std::int32_t count = 0;
        std::int32_t firstMode = 0;
        std::int32_t secondMode = 0;
        std::int32_t current = 0;
        std::int32_t smoothness = 0;
        FbxMesh* baseMesh = nullptr;
        FbxMesh* finestMesh = nullptr;
    };
    Levels levels;
};

}  // namespace fbxkit
