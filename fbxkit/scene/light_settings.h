#pragma once

#include "fbxkit/foundation/dyn_array.h"
#include "fbxkit/foundation/value_kind.h"
#include "fbxkit/mathematics/vectors.h"

namespace fbxkit {

class FbxResultStatus;

/// A plane that shadows fall on.
struct FbxShadowPlane {
    bool enable = true;
    FbxVec4 origin;
    FbxVec4 normal{0, 1, 0, 0};
};

/// The light of a whole scene: ambient colour, fog and shadows.
class FbxGlobalLightSettings {
public:
    void SetAmbientColor(const FbxColorValue& color) { ambientColor = color; }
    const FbxColorValue& GetAmbientColor() const { return ambientColor; }

    void SetFogEnable(bool on) { fogEnable = on; }
    bool GetFogEnable() const { return fogEnable; }
    void SetFogColor(const FbxColorValue& color) { fogColor = color; }
    const FbxColorValue& GetFogColor() const { return fogColor; }
    /// How the fog gets denser with the distance: a number that only applications understand, taken over from
    /// the file.
    void SetFogMode(std::int32_t mode) { fogMode = mode; }
    std::int32_t GetFogMode() const { return fogMode; }
    void SetFogDensity(double density) { fogDensity = density; }
    double GetFogDensity() const { return fogDensity; }
    /// The distance at which the fog begins. Values below 0 or beyond the end of the fog are moved there.
    void SetFogStart(double start);
    double GetFogStart() const { return fogStart; }
    /// The distance at which the fog is densest. Values before its start are moved there.
    void SetFogEnd(double end);
    double GetFogEnd() const { return fogEnd; }

    void SetShadowEnable(bool on) { shadowEnable = on; }
    bool GetShadowEnable() const { return shadowEnable; }
    /// From 0 to 300; other values are moved to the nearer end.
    void SetShadowIntensity(double intensity);
    double GetShadowIntensity() const { return shadowIntensity; }

    int GetShadowPlaneCount() const { return shadowPlanes.ItemCount(); }
    /// A plane to read or change; null when there is none of that index. The pointer holds until another
    /// plane is added.
    FbxShadowPlane* GetShadowPlane(int index, FbxResultStatus* status = nullptr);
    void AddShadowPlane(const FbxShadowPlane& plane) { shadowPlanes.Append(plane); }
    void RemoveAllShadowPlanes() { shadowPlanes.Clear(); }

    void RestoreDefaultSettings() { *this = {}; }

private:
    FbxColorValue ambientColor{0.4, 0.4, 0.4, 0.0};
    bool fogEnable = false;
    FbxColorValue fogColor{1.0, 1.0, 1.0, 0.0};
    std::int32_t fogMode = 0;
    double fogStart = 0.3;
    double fogEnd = 1000.0;
    double fogDensity = 0.002;
    bool shadowEnable = false;
    double shadowIntensity = 0.0;
    FbxDynArray<FbxShadowPlane> shadowPlanes;
};

}  // namespace fbxkit
