#pragma once

#include <cstdint>
#include <string_view>

#include "fbxkit/fileio/obj/material_libraries.h"
#include "fbxkit/foundation/dyn_array.h"
#include "fbxkit/mathematics/vectors.h"

namespace fbxkit {

class FbxNode;
class FbxNurbs;

/// What the statements "cstype" and "deg" say about the surfaces behind them.
struct FbxObjSurfaceForm {
    enum class Basis { kNone, kBSpline, kOther };

    Basis basis = Basis::kNone;
    bool isRational = false;
    std::int32_t uDegree = 0;
    std::int32_t vDegree = 0;
};

/// A free-form surface.
struct FbxObjSurface {
    FbxObjSurfaceForm form;
    Vector<FbxVec4> controlPoints = {};  // those along u lie together
    Vector<double> uKnots = {};
    Vector<double> vKnots = {};

    /// Takes the knots of a "parm" statement.
    void ReadParameters(std::string_view text);
    /// Only rational B-splines can be built; the answer is null for others, and where control points, knots
    /// and degrees don't fit together. The node gets the material.
    FbxNurbs* BuildNurbs(FbxNode& node, const FbxObjLook& look);
};

}  // namespace fbxkit
