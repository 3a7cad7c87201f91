#pragma once

#include <cstdint>
#include <vector>

namespace fbxkit {

class FbxGeometry;
class FbxResultStatus;
class FbxScene;
class FbxUtf8String;

/// The checks of a scene, as bits of a mask.
enum FbxSceneCheck : std::uint32_t {
    kCheckNodeCycles = 0x1,
    kCheckAnimStacks = 0x2,  // this and the next also check the global settings
    kCheckAnimCurves = 0x4,
    kCheckPolygonVertices = 0x8,
    kCheckLayerElements = 0xfff0,
    kCheckSkins = 0x10000,
    kCheckClusters = 0x20000,  // of skins
    kCheckShapes = 0x40000,
    kCheckSelectionNodes = 0x80000,

    /// Any of these bits looks at all geometry, also at the numbers of NURBS and lines.
    kCheckGeometry = 0x7fff8,
    /// Everything that users of a scene have to rely on.
    kCheckLoadedScene = 0x7fffe,
    /// What readers mend before they hand a scene out.
    kCheckReadScene = 0xf0000,
};

/// Looks for data that a file may have got wrong and the rest of the system can't use.
///
///     FbxResultStatus status;
///     if (!FbxSceneValidator(scene, &status).Validate(kCheckLoadedScene)) Show(status.GetMessage());
///
/// Every finding is a message. The status gets code kStatusSceneCheckFailed with the last one, the report all
/// of them. Both are optional.
class FbxSceneValidator {
public:
    explicit FbxSceneValidator(FbxScene* scene, FbxResultStatus* status = nullptr,
                               std::vector<FbxUtf8String>* report = nullptr)
        : scene(scene), status(status), report(report) {}

    /// Checks the scene; true when nothing was found. With `repairs`, layer elements with findings are
    /// emptied, which then count as none, and bad skins are destroyed.
    bool Validate(std::uint32_t checks, bool repairs = false);
    /// Checks one geometry, which may be outside of the scene. False for null.
    bool CheckGeometryIndices(FbxGeometry* geometry, std::uint32_t checks);

private:
    FbxScene* scene;
    FbxResultStatus* status;
    std::vector<FbxUtf8String>* report;
};

}  // namespace fbxkit
