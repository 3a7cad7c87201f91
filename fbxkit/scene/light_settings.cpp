#include "fbxkit/scene/light_settings.h"

#include <algorithm>

#include "fbxkit/foundation/result_status.h"

namespace fbxkit {

void FbxGlobalLightSettings::SetFogStart(double start) {
    fogStart = start > fogEnd ? fogEnd : start < 0.0 ? 0.0 : start;
}

void FbxGlobalLightSettings::SetFogEnd(double end) {
    fogEnd = end < fogStart ? fogStart : end;
}

void FbxGlobalLightSettings::SetShadowIntensity(double intensity) {
    shadowIntensity = std::clamp(intensity, 0.0, 300.0);
}

FbxShadowPlane* FbxGlobalLightSettings::GetShadowPlane(int index, FbxResultStatus* status) {
    const bool exists = index >= 0 && index < GetShadowPlaneCount();
    if (status) status->SetCode(exists ? kStatusSuccess : kStatusIndexOutOfRange);
    return exists ? &shadowPlanes[index] : nullptr;
}

}  // namespace fbxkit
