// NURBS, patches and lines. Nothing is allocated for the dimensions that a file claims: they have to fit the
// arrays that are there.

#include <algorithm>
#include <cmath>

#include "fbxkit/fileio/fbx/fields/keywords.h"
#include "fbxkit/fileio/fbx/objects/inner_deformers.h"
#include "fbxkit/fileio/fbx/objects/layer_elements.h"
#include "fbxkit/fileio/fbx/objects/object_readers.h"
#include "fbxkit/fileio/fbx/read_engine.h"
#include "fbxkit/geometry/line.h"
#include "fbxkit/geometry/nurbs.h"
#include "fbxkit/geometry/patch.h"
#include "fbxkit/geometry/trim_nurbs_surface.h"

namespace fbxkit {
namespace {

struct Pair {
    std::int32_t u = 0;
    std::int32_t v = 0;
};

bool ReadPair(FbxFieldFile& file, std::string_view name, Pair& pair) {
    if (!file.OpenField(name)) return false;
    pair.u = file.NextInt();
    pair.v = file.NextInt();
    file.CloseField();
    return true;
}

/// Reads how finely a surface is to be shown.
template <class Surface>
void ReadDisplay(FbxFieldFile& file, Surface& surface) {
    if (file.OpenField("SurfaceDisplay")) {
        surface.SetSurfaceDisplayMode(file.NextInt());
        const int uStep = file.NextInt();
        surface.SetStep(uStep, file.NextInt());
        file.CloseField();
    }
    if (Pair step; ReadPair(file, "Step", step)) surface.SetStep(step.u, step.v);
}

bool Fail(FbxReadEngine& engine, const char* message) {
    engine.status.SetCodeFormatted(kStatusFailure, "%s", message);
    return false;
}

bool HasValidWeights(std::span<const FbxVec4> points) {
    constexpr double kSmallestWeight = 0.00001;
    return std::ranges::all_of(
        points, [](const FbxVec4& point) { return point.w > kSmallestWeight && std::isfinite(point.w); });
}

/// Replaces `values` by the array in a field. False, with the message, when the array has not `count` values.
/// A missing field changes nothing.
template <class T>
bool ReadSizedArray(FbxReadEngine& engine, std::string_view field, Vector<T>& values, int count,
                    const char* message, bool canHaveMore = false) {
    Vector<T> read;
    if (!engine.file.ReadArrayField(field, read)) return true;
    if (canHaveMore && std::ssize(read) > count && count >= 0) read.resize(static_cast<std::size_t>(count));
    if (std::ssize(read) != count) return Fail(engine, message);
    values = std::move(read);
    return true;
}

/// How a curve goes on behind its last control point: a FbxNurbsDirection::Type, or -1 for other words.
std::int32_t ParseForm(std::string_view word) {
    constexpr std::string_view kForms[] = {"Periodic", "Closed", "Open"};
    return FindKeyword(kForms, word);
}

// NURBS surfaces

/// What differs between the two classes of NURBS surfaces, and from version to version: fields, rules and
/// messages.
struct SurfaceFormat {
    const char* orderField;
    std::int32_t typeWithoutForm = FbxNurbsDirection::kPeriodic;
    /// The first "NurbVersion" with closed surfaces. In earlier ones "Closed" was another word for
    /// "Periodic".
    int firstVersionWithClosed = 0;
    bool canHaveMoreKnots = false;  // than the surface needs
    const char* unknownTypeU;
    const char* unknownTypeV;
    const char* badPoints;
    const char* badWeight;
    const char* badKnotsU;
    const char* badKnotsV;
    const char* badMultiplicityU = nullptr;
    const char* badMultiplicityV = nullptr;
};
constexpr SurfaceFormat kNurbsFormat = {
    .orderField = "NurbOrder",
    .firstVersionWithClosed = 101,
    .unknownTypeU = "[Nurbs] Unknown U Type",
    .unknownTypeV = "[Nurb] Unknown V Type",
    .badPoints = "[Nurbs] Bad number of elements in array (ControlPoints)",
    .badWeight = "[Nurbs] Invalid ControlPoint Weight component value",
    .badKnotsU = "[Nurbs] Bad number of elements in array (U Knot)",
    .badKnotsV = "[Nurbs] Bad number of elements in array (V Knots)",
    .badMultiplicityU = "[Nurbs] Bad number of elements in array (Multiplicity U)",
    .badMultiplicityV = "[Nurbs] Bad number of elements in array (Multiplicity V)",
};
constexpr SurfaceFormat kV6NurbsFormat = {
    .orderField = "NurbOrder",
    .canHaveMoreKnots = true,
    .unknownTypeU = "[Nurbs] Unknown U Type",
    .unknownTypeV = "[Nurbs] Unknown V Type",
    .badPoints = "[Nurbs] Unknown ControlPoints Type",
    .badWeight = "[Nurbs] Invalid ControlPoint Weight component value",
    .badKnotsU = "[Nurbs] Bad number of elements in array (U Knot)",
    .badKnotsV = "[Nurbs] Bad number of elements in array (V Knot)",
    .badMultiplicityU = "[Nurbs] Bad number of elements in array (Multiplicity U)",
    .badMultiplicityV = "[Nurbs] Bad number of elements in array (Multiplicity V)",
};
constexpr SurfaceFormat kV5NurbsFormat = {
    .orderField = "NurbOrder",
    .firstVersionWithClosed = 101,
    .unknownTypeU = "Type of nurb unknown",
    .unknownTypeV = "Type of nurb unknown",
    .badPoints = "Control point definition error (wrong number of data)",
    .badWeight = "Weight must be greater than 0 (invalid data)",
    .badKnotsU = "U knot vector definition error (wrong number of data)",
    .badKnotsV = "V knot vector definition error (wrong number of data)",
    .badMultiplicityU = "Multiplicity U definition error (wrong number of data)",
    .badMultiplicityV = "Multiplicity V definition error (wrong number of data)",
};
constexpr SurfaceFormat kNurbsSurfaceFormat = {
    .orderField = "NurbsSurfaceOrder",
    .typeWithoutForm = FbxNurbsDirection::kOpen,
    .unknownTypeU = "[NurbsSurface] Unknown U Type",
    .unknownTypeV = "[NurbsSurface] Unknown V Type",
    .badPoints = "[NurbsSurface] Bad number of elements in array (ControlPoints)",
    .badWeight = "[NurbsSurface] Invalid ControlPoint Weight component value",
    .badKnotsU = "[NurbsSurface] Bad number of elements in array (U Knot)",
    .badKnotsV = "[NurbsSurface] Bad number of elements in array (V Knot)",
};

const SurfaceFormat& GetNurbsFormat(int fileVersion) {
    if (fileVersion >= 7000) return kNurbsFormat;
    return fileVersion >= 6000 ? kV6NurbsFormat : kV5NurbsFormat;
}

bool ReadForms(FbxReadEngine& engine, const SurfaceFormat& format, Pair& types) {
    types = {format.typeWithoutForm, format.typeWithoutForm};
    if (!engine.file.OpenField("Form")) return true;
    types.u = ParseForm(engine.file.NextString());
    types.v = ParseForm(engine.file.NextString());
    engine.file.CloseField();
    if (types.u < 0) return Fail(engine, format.unknownTypeU);
    return types.v >= 0 || Fail(engine, format.unknownTypeV);
}

template <class Surface>
bool ReadSurfacePoints(FbxReadEngine& engine, const SurfaceFormat& format, Surface& surface,
                       const Pair& types) {
    Pair counts;
    ReadPair(engine.file, "Dimensions", counts);
    FbxLayerArray<FbxVec4> points;
    engine.file.ReadArrayField("Points", points);
    const std::int64_t pointCount = std::int64_t{counts.u} * counts.v;
    if (counts.u < 0 || pointCount != points.GetCount()) return Fail(engine, format.badPoints);
    if (!HasValidWeights(points)) return Fail(engine, format.badWeight);
    if (!engine.SpendCorners(pointCount, "curved surfaces")) return false;
    if (points.IsEmpty()) counts = {};
    surface.InitControlPoints(counts.u, types.u, counts.v, types.v);
    surface.GetControlPointArray() = std::move(points);
    return true;
}

template <class Surface>
bool ReadSurface(FbxReadEngine& engine, const SurfaceFormat& format, Surface& surface, Pair types) {
    Pair order;
    if (ReadPair(engine.file, format.orderField, order)) surface.SetOrder(order.u, order.v);
    ReadDisplay(engine.file, surface);
    return ReadSurfacePoints(engine, format, surface, types) &&
           ReadSizedArray(engine, "KnotVectorU", surface.u.knots, surface.u.GetKnotCount(), format.badKnotsU,
                          format.canHaveMoreKnots) &&
           ReadSizedArray(engine, "KnotVectorV", surface.v.knots, surface.v.GetKnotCount(), format.badKnotsV,
                          format.canHaveMoreKnots);
}

/// Reads the layer elements and deformers that all surfaces have besides their shape.
void ReadAttachments(FbxReadEngine& engine, FbxGeometry& surface) {
    ReadLayerElements(engine, surface);
    ReadInnerDeformers(engine, surface);
}

// Patches

std::int32_t ParsePatchType(std::string_view word) {
    // In the order of the types.
    constexpr std::string_view kTypes[] = {"Bezier", "BezierQuadric", "Cardinal", "BSpline"};
    const std::int32_t type = FindKeyword(kTypes, word);
    if (type < 0) return FbxPatchDirection::kLinear;
    return type;
}

/// Reads the control points of a patch. Points that the file lacks lie at the origin. False when it lacks so
/// many that the dimensions can't be right.
bool ReadPatchPoints(FbxReadEngine& engine, FbxPatch& patch) {
    constexpr std::int64_t kMostMissingPoints = 4096;
    FbxFieldFile& file = engine.file;
    Pair types = {FbxPatchDirection::kLinear, FbxPatchDirection::kLinear};
    if (file.OpenField("PatchType")) {
        types.u = ParsePatchType(file.NextString());
        types.v = ParsePatchType(file.NextString());
        file.CloseField();
    }
    Pair counts;
    ReadPair(file, "Dimensions", counts);
    FbxLayerArray<FbxVec4> points;
    file.ReadPointsField("Points", points);
    const std::int64_t count = std::int64_t{counts.u} * counts.v;
    if (counts.u < 0 || counts.v < 0 || count > points.GetCount() + kMostMissingPoints) return false;
    if (!engine.SpendCorners(count, "patches")) return false;

    patch.InitControlPoints(counts.u, types.u, counts.v, types.v);
    points.Resize(count);
    for (FbxVec4& point : points) point.w = 1;
    patch.GetControlPointArray() = std::move(points);
    return true;
}

/// Reads a field with two flags and hands them to `set`. A missing field changes nothing.
template <class Set>
void ReadFlags(FbxFieldFile& file, std::string_view field, Set set) {
    if (!file.OpenField(field)) return;
    const bool first = file.NextBool();
    set(first, file.NextBool());
    file.CloseField();
}

}  // namespace

bool ReadNurbs(FbxReadEngine& engine, FbxNurbs& nurbs) {
    engine.ReadObjectProperties(nurbs);
    return ReadNurbsFields(engine, nurbs);
}

bool ReadNurbsFields(FbxReadEngine& engine, FbxNurbs& nurbs) {
    const SurfaceFormat& format = GetNurbsFormat(engine.file.GetVersionNumber());
    Pair types;
    if (!ReadForms(engine, format, types)) return false;
    if (engine.file.ReadIntField("NurbVersion") < format.firstVersionWithClosed) {
        for (std::int32_t* type : {&types.u, &types.v}) {
            if (*type == FbxNurbsDirection::kClosed) *type = FbxNurbsDirection::kPeriodic;
        }
    }
    const bool isRead = ReadSurface(engine, format, nurbs, types) &&
                        ReadSizedArray(engine, "MultiplicityU", nurbs.u.multiplicities, nurbs.u.count,
                                       format.badMultiplicityU) &&
                        ReadSizedArray(engine, "MultiplicityV", nurbs.v.multiplicities, nurbs.v.count,
                                       format.badMultiplicityV);
    if (!isRead) return false;
    ReadAttachments(engine, nurbs);
    return !engine.options.isStrict || nurbs.IsValid();
}

bool ReadNurbsSurface(FbxReadEngine& engine, FbxNurbsSurface& surface) {
    engine.ReadObjectProperties(surface);
    Pair types;
    if (!ReadForms(engine, kNurbsSurfaceFormat, types)) return false;
    if (!ReadSurface(engine, kNurbsSurfaceFormat, surface, types)) return false;
    surface.SetFlipNormals(engine.file.ReadBoolField("FlipNormals", surface.GetFlipNormals()));
    ReadAttachments(engine, surface);
    return !engine.options.isStrict || surface.IsValid();
}

bool ReadNurbsCurve(FbxReadEngine& engine, FbxNurbsCurve& curve) {
    FbxFieldFile& file = engine.file;
    engine.ReadObjectProperties(curve);
    curve.order = file.ReadIntField("Order", curve.order);
    curve.dimension = file.ReadIntField("Dimension", curve.dimension);
    curve.isRational = file.ReadBoolField("Rational", curve.isRational);
    std::int32_t type = FbxNurbsCurve::kUnset;
    if (file.FieldCount("Form") != 0) {
        const std::int32_t form = ParseForm(file.ReadStringField("Form"));
        if (form < 0) return Fail(engine, "[NurbsCurve] Unknown Type");
        type = FbxNurbsDirection::kOpen - form;  // curves number them the other way round
    }

    const std::span<const double> values = file.ReadArrayField<double>("Points");
    if (values.size() % 4 != 0) {
        return Fail(engine, "[NurbsCurve] Bad number of elements in array (ControlPoints)");
    }
    curve.InitControlPoints(static_cast<int>(values.size() / 4), type);
    const std::span<FbxVec4> points = curve.GetControlPoints();
    for (std::size_t i = 0; i < points.size(); ++i) points[i] = FbxVec4(values.subspan(i * 4).first<4>());
    if (!HasValidWeights(points)) {
        return Fail(engine, "[NurbsCurve] Invalid ControlPoint Weight component value");
    }
    return ReadSizedArray(engine, "KnotVector", curve.knots, curve.GetKnotCount(),
                          "[NurbsCurve] Bad number of elements in array (KnotVector)") &&
           (!engine.options.isStrict || curve.IsValid());
}

/// Reads whether normals are flipped, and the layer elements; connections bring the trimmed surface and its
/// boundaries. False for a block without the flag.
bool ReadTrimNurbsSurface(FbxReadEngine& engine, FbxTrimNurbsSurface& surface) {
    engine.ReadObjectProperties(surface);
    if (engine.file.FieldCount("FlipNormals") == 0) return false;
    surface.SetFlipNormals(engine.file.ReadBoolField("FlipNormals"));
    ReadLayerElements(engine, surface);
    return true;
}

bool ReadPatch(FbxReadEngine& engine, FbxPatch& patch) {
    engine.ReadObjectProperties(patch);
    return ReadPatchFields(engine, patch);
}

bool ReadPatchFields(FbxReadEngine& engine, FbxPatch& patch) {
    FbxFieldFile& file = engine.file;
    if (!ReadPatchPoints(engine, patch)) return false;
    ReadDisplay(file, patch);
    ReadFlags(file, "Closed", [&](bool u, bool v) { patch.SetClosed(u, v); });
    ReadFlags(file, "UCapped", [&](bool atStart, bool atEnd) { patch.SetUCapped(atStart, atEnd); });
    ReadFlags(file, "VCapped", [&](bool atStart, bool atEnd) { patch.SetVCapped(atStart, atEnd); });
    ReadAttachments(engine, patch);
    return true;
}

bool ReadLine(FbxReadEngine& engine, FbxLine& line) {
    FbxFieldFile& file = engine.file;
    engine.ReadObjectProperties(line);
    const std::span<const double> values = file.ReadArrayField<double>("Points");
    if (values.size() % 3 != 0) {
        return Fail(engine, "[Line] Bad number of elements in array (ControlPoints)");
    }
    line.InitControlPoints(static_cast<int>(values.size() / 3));
    const double* next = values.data();
    for (FbxVec4& point : line.GetControlPoints()) {
        point = {next[0], next[1], next[2], 0};
        next += 3;
    }

    // The last index of each line is stored as its complement.
    const std::span<const std::int32_t> indices = file.ReadArrayField<std::int32_t>("PointsIndex");
    line.ResizeIndexArray(static_cast<int>(indices.size()));
    bool areValid = true;
    for (int i = 0; i < line.GetIndexArraySize(); ++i) {
        const std::int32_t index = indices[static_cast<std::size_t>(i)];
        if (index < 0) line.AddSegmentEnd(i);
        areValid &= line.SetPointIndex(index < 0 ? ~index : index, i);
    }
    if (!areValid && engine.options.isStrict) {
        engine.status.SetCodeFormatted(
            kStatusIndexOutOfRange,
            "[Line] Bad value in array (IndexArray) would cause an out of bounds access");
    }
    return true;
}

}  // namespace fbxkit
