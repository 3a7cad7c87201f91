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
    /// A number as files state it.
    void SetFogMode(std::int32_t mode) { fogMode = mode; }
    std::int32_t GetFogMode() const { return fogMode; }
    void SetFogDensity(double density) { fogDensity = density; }
    double GetFogDensity() const { return fogDensity; }
    /// Kept between 0 and the end.
    void SetFogStart(double start);
    double GetFogStart() const { return fogStart; }
    /// Kept behind the start.
    void SetFogEnd(double end);
    double GetFogEnd() const { return fogEnd; }

    void SetShadowEnable(bool on) { shadowEnable = on; }
    bool GetShadowEnable() const { return shadowEnable; }
    /// Kept between 0 and 300.
    void SetShadowIntensity(double intensity);
    double GetShadowIntensity() const { return shadowIntensity; }

    int GetShadowPlaneCount() const { return shadowPlanes.ItemCount(); }
    /// For reading and changing it; null outside the list. Adding planes moves them.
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
