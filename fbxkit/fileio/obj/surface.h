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

/// A free-form surface: control points, and knots in two directions.
struct FbxObjSurface {
    FbxObjSurfaceForm form;
    Vector<FbxVec4> controlPoints = {};  // those along u lie together
    Vector<double> uKnots = {};
    Vector<double> vKnots = {};

    /// Takes the knots of a "parm" statement.
    void ReadParameters(std::string_view text);
    /// Makes the surface and gives the node its material. Null for all but rational B-splines, and where
    /// control points, knots and degrees do not fit together.
    FbxNurbs* BuildNurbs(FbxNode& node, const FbxObjLook& look);
};

}  // namespace fbxkit
