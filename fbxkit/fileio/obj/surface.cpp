#include "fbxkit/fileio/obj/surface.h"

#include "fbxkit/fileio/obj/statements.h"
#include "fbxkit/foundation/numbers.h"
#include "fbxkit/geometry/nurbs.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/surface_lambert.h"

namespace fbxkit {

void FbxObjSurface::ReadParameters(std::string_view text) {
    const std::string_view direction = FbxObjNextWord(text);
    if (!direction.starts_with('u') && !direction.starts_with('v')) return;
    Vector<double>& knots = direction.starts_with('u') ? uKnots : vKnots;
    double knot = 0;
    for (std::string_view word = FbxObjNextWord(text); !word.empty(); word = FbxObjNextWord(text)) {
        FbxObjReadNumbers(word, {&knot, 1});  // what is no number repeats the last one
        knots.push_back(knot);
    }
}

/// U of the file becomes V of the surface, and the reverse.
FbxNurbs* FbxObjSurface::BuildNurbs(FbxNode& node, const FbxObjLook& look) {
    if (form.basis != FbxObjSurfaceForm::Basis::kBSpline || !form.isRational) return nullptr;
    const std::int64_t uCount = std::ssize(vKnots) - form.vDegree - 1;
    const std::int64_t vCount = std::ssize(uKnots) - form.uDegree - 1;
    const std::int64_t pointCount = std::ssize(controlPoints);
    if (uCount <= 0 || vCount <= 0 || uCount > pointCount || vCount > pointCount) return nullptr;
    if (uCount * vCount != pointCount) return nullptr;

    FbxNurbs* const nurbs = FbxNurbs::Create(node.GetManager(), "");
    nurbs->SetOrder(form.vDegree + 1, form.uDegree + 1);
    nurbs->InitControlPoints(static_cast<int>(uCount), FbxNurbsDirection::kOpen, static_cast<int>(vCount),
                             FbxNurbsDirection::kOpen);
    nurbs->SetStep(3, 3);
    nurbs->u.knots = vKnots;
    nurbs->v.knots = uKnots;
    for (std::int64_t i = 0; i < pointCount; ++i)
        nurbs->GetControlPoints()[i / vCount + uCount * (i % vCount)] = controlPoints[i];
    if (!nurbs->IsValid()) {
        nurbs->Destroy();
        return nullptr;
    }
    nurbs->AddMaterialToLayer(look.material, 0, &node);
    if (look.texture) {
        look.texture->SetSwapUV(true);
        nurbs->AddTextureToLayer(look.texture, 0, FbxLayerElement::kDiffuse);
    }
    return nurbs;
}

}  // namespace fbxkit
