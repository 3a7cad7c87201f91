#include "fbxkit/conversion/scene_validator_geometry.h"

#include <limits>

#include "fbxkit/deformation/cluster.h"
#include "fbxkit/deformation/skin.h"
#include "fbxkit/foundation/result_status.h"
#include "fbxkit/geometry/line.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/geometry/nurbs.h"
#include "fbxkit/geometry/shape.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/shading/surface_material.h"

namespace fbxkit {

/// How elements of a kind may refer to their values.
struct FbxElementRule {
    enum References { kAny, kOnlyDirect, kOnlyIndexed };

    int kind;
    const char* name;
    const char* label;
    References references = kAny;
};

namespace {

constexpr std::int32_t kNoLimit = std::numeric_limits<std::int32_t>::max();
constexpr std::size_t kLongestLabel = 500;
constexpr const char* kBadIndices = "Bad value in index array";

// clang-format off
constexpr FbxElementRule kElementRules[] = {
    {FbxLayerElement::kMaterial, "material", "LayerElementMaterial", FbxElementRule::kOnlyIndexed},
    {FbxLayerElement::kNormal, "normals", "LayerElementNormal"},
    {FbxLayerElement::kVertexColor, "vertex color", "LayerElementVertexColor"},
    {FbxLayerElement::kUV, "uv", "LayerElementUV"},
    {FbxLayerElement::kTangent, "tangent", "LayerElementTangent"},
    {FbxLayerElement::kBinormal, "binormal", "LayerElementBinormal"},
    {FbxLayerElement::kVisibility, "visibility", "LayerElementVisibility"},
    {FbxLayerElement::kSmoothing, "smoothing", "LayerElementSmoothing", FbxElementRule::kOnlyDirect},
    {FbxLayerElement::kVertexCrease, "vertexcrease", "LayerElementVertexCrease", FbxElementRule::kOnlyDirect},
    {FbxLayerElement::kEdgeCrease, "edgecrease", "LayerElementEdgeCrease", FbxElementRule::kOnlyDirect},
    {FbxLayerElement::kHole, "hole", "LayerElementHole", FbxElementRule::kOnlyDirect},
    {FbxLayerElement::kPolygonGroup, "polygongroup", "LayerElementPolygonGroup"},
};
// clang-format on

/// The name of a kind of geometry in messages; null for kinds that aren't checked.
const char* GetKindName(FbxNodeAttributeType type) {
    switch (type) {
        case FbxNodeAttributeType::kMesh:
            return "Mesh(";
        case FbxNodeAttributeType::kNurbs:
            return "Nurbs(";
        case FbxNodeAttributeType::kNurbsSurface:
            return "NurbsSurface(";
        case FbxNodeAttributeType::kNurbsCurve:
            return "NurbsCurve(";
        case FbxNodeAttributeType::kPatch:
            return "Patch(";
        case FbxNodeAttributeType::kLine:
            return "Line(";
        case FbxNodeAttributeType::kShape:
            return "Shape(";
        default:
            return nullptr;
    }
}

/// The start of a message: "Mesh(Cube) ". Long names are cut, since files can have many findings.
FbxUtf8String DescribeGeometry(const FbxGeometryBase& geometry) {
    FbxUtf8String label = geometry.GetName();
    if (label.IsEmpty() && geometry.GetNode()) {
        label = geometry.GetNode()->GetName();
        const int users = geometry.GetNodeCount();
        if (users > 1) label = FbxUtf8StringConcat(label, " (", users, ") references");
    }
    return FbxUtf8StringConcat(GetKindName(geometry.GetAttributeType()), label.Head(kLongestLabel), ") ");
}

/// Whether an enumeration has one of its numbers, from 0 to the last. Files can hold any other.
template <class Enumeration>
bool IsNumberUpTo(Enumeration value, std::uint32_t last) {
    return static_cast<std::uint32_t>(value) <= last;
}

int CountNodeMaterials(const FbxGeometryBase& geometry) {
    const FbxNode* node = geometry.GetNode();
    return node ? node->GetMaterialCount() : 0;
}

/// The number of values that an element must have, or that its indices can name; 0 when that isn't known.
int CountExpectedValues(const FbxGeometryBase& geometry, const FbxLayerElement& element,
                        const FbxElementRule& rule) {
    if (element.referenceMode == FbxReferenceMode::kIndexToDirect)
        return element.directArray ? element.directArray->GetCount() : 0;
    if (rule.kind == FbxLayerElement::kMaterial) return CountNodeMaterials(geometry);
    const bool isDirect = element.referenceMode == FbxReferenceMode::kDirect;
    if (rule.kind == FbxLayerElement::kPolygonGroup && !isDirect) return 0;  // groups have any numbers
    return FbxGeometryComponentCount(&geometry, element.mappingMode);
}

/// The problem of an element; "" when there is none.
FbxUtf8String FindProblem(const FbxGeometryBase& geometry, const FbxLayerElement& element,
                          const FbxElementRule& rule) {
    const bool isDirect = element.referenceMode == FbxReferenceMode::kDirect;
    if (!isDirect && rule.references == FbxElementRule::kOnlyDirect) return "Reference mode is not eDirect.";
    if (isDirect && rule.references == FbxElementRule::kOnlyIndexed) {
        return "Reference mode is not eIndexToDirect.";
    }
    const int expected = CountExpectedValues(geometry, element, rule);
    if (isDirect) {
        const int count = element.directArray ? element.directArray->GetCount() : 0;
        if (count == 0 || count >= expected) return {};
        return FbxUtf8StringConcat("Reference mode is eDirect but ", rule.name,
                                   " number of elements in the DirectArray (", count,
                                   ") is less than expected (", expected, ").");
    }
    if (!IsNumberUpTo(element.referenceMode, 2)) return {};
    // What follows polygons can lack a value.
    using enum FbxMappingMode;
    const bool mayLackValues = element.mappingMode == kByPolygonVertex || element.mappingMode == kByPolygon ||
                               element.mappingMode == kByEdge;
    const std::int32_t last = expected > 0 ? expected - 1 : kNoLimit;
    return FbxAreIndicesWithin(element.indexArray, mayLackValues ? -1 : 0, last) ? "" : kBadIndices;
}

/// The problems of a cluster. Whether its control points exist isn't checked: who uses them has to test that.
std::vector<FbxUtf8String> FindClusterProblems(const FbxCluster& cluster) {
    std::vector<FbxUtf8String> problems;
    const auto mode = static_cast<std::int32_t>(cluster.GetMode());
    if (!IsNumberUpTo(mode, 2)) problems.push_back(FbxUtf8StringConcat("Invalid LinkMode (", mode, ")"));
    if (cluster.GetAssociateModel() && cluster.GetMode() != FbxClusterMode::kAdditive) {
        problems.push_back(
            FbxUtf8StringConcat("AssociatedModel not expected for the current LinkMode (", mode, ")"));
    }
    if (!FbxAreIndicesWithin(cluster.GetIndexes(), 0, kNoLimit)) problems.emplace_back(kBadIndices);
    return problems;
}

}  // namespace

// Findings

void FbxSceneFindings::Add(const FbxUtf8String& message) {
    if (status) status->SetCodeFormatted(kStatusSceneCheckFailed, "%s", message.GetText());
    AddRemark(message);
}

void FbxSceneFindings::AddRemark(const FbxUtf8String& message) {
    if (report) report->push_back(message);
}

/// Looks at all indices in any case, which is faster than stopping at the first bad one.
bool FbxAreIndicesWithin(std::span<const std::int32_t> indices, std::int32_t first, std::int32_t last) {
    bool areWithin = true;
    for (const std::int32_t index : indices) areWithin &= (index >= first) & (index <= last);
    return areWithin;
}

// Geometry

/// Adds a message about the geometry and answers false, the result of a check that found something.
bool FbxGeometryValidator::Report(const FbxGeometryBase& geometry, std::string_view text) {
    findings.Add(DescribeGeometry(geometry) + text);
    return false;
}

bool FbxGeometryValidator::CheckGeometry(FbxGeometry& geometry) {
    if (!GetKindName(geometry.GetAttributeType())) return true;
    bool isSound = !(checks & kCheckLayerElements) || CheckElements(geometry);
    if (checks & kCheckSkins) isSound &= CheckSkins(geometry);
    switch (geometry.GetAttributeType()) {
        case FbxNodeAttributeType::kMesh:
            return CheckMesh(static_cast<const FbxMesh&>(geometry)) && isSound;
        case FbxNodeAttributeType::kLine:
            return CheckLine(static_cast<const FbxLine&>(geometry)) && isSound;
        case FbxNodeAttributeType::kNurbs:
        case FbxNodeAttributeType::kNurbsSurface:
            isSound &= CheckSurface(static_cast<const FbxNurbsGeometry&>(geometry));
            break;
        case FbxNodeAttributeType::kNurbsCurve:
            isSound &= CheckCurve(static_cast<const FbxNurbsCurve&>(geometry));
            break;
        default:
            break;
    }
    return isSound || Report(geometry, " contains unexpected data values");
}

bool FbxGeometryValidator::CheckMesh(const FbxMesh& mesh) {
    const bool isChecked = (checks & kCheckPolygonVertices) != 0;
    return !isChecked || mesh.HasValidCorners() ||
           Report(mesh, "[PolygonVertices]: Bad value in index array");
}

bool FbxGeometryValidator::CheckSurface(const FbxNurbsGeometry& surface) {
    bool isSound = surface.IsValid();
    if (!IsNumberUpTo(surface.surfaceDisplayMode, 4)) {
        isSound =
            Report(surface, FbxUtf8StringConcat("Invalid surface mode(", surface.surfaceDisplayMode, ")"));
    }
    for (const auto& [direction, name] : {std::pair(&surface.u, 'U'), {&surface.v, 'V'}}) {
        if (IsNumberUpTo(direction->type, 2)) continue;
        isSound =
            Report(surface, FbxUtf8StringConcat("Invalid NURBS ", name, " type (", direction->type, ")"));
    }
    return isSound;
}

bool FbxGeometryValidator::CheckCurve(const FbxNurbsCurve& curve) {
    const bool hasType = IsNumberUpTo(curve.type, 2) ||
                         Report(curve, FbxUtf8StringConcat("Invalid NURBS  type (", curve.type, ")"));
    return hasType && curve.IsValid();
}

bool FbxGeometryValidator::CheckLine(const FbxLine& line) {
    const auto check = [&](std::span<const std::int32_t> indices, int count, std::string_view text) {
        return FbxAreIndicesWithin(indices, 0, count - 1) || Report(line, text);
    };
    const bool hasPoints =
        check(line.GetIndexArray(), line.GetControlPointsCount(), "[PointIndex]: Bad value in index array");
    return check(line.GetEndPointArray(), line.GetIndexArraySize(),
                 "[EndPointIndex]: Bad value in index array") &&
           hasPoints;
}

bool FbxGeometryValidator::CheckShape(FbxShape& shape) {
    const FbxGeometry* base = shape.GetBaseGeometry();
    const int pointCount = base ? base->GetControlPointsCount() : 0;
    const bool hasPoints = FbxAreIndicesWithin(shape.GetControlPointIndices(), 0, pointCount - 1) ||
                           Report(shape, "[EndPointIndex]: Bad value in index array");
    return CheckElements(shape) && hasPoints;
}

// Layer elements

bool FbxGeometryValidator::CheckElements(FbxGeometryBase& geometry) {
    bool isSound = true;
    for (const FbxElementRule& rule : kElementRules) {
        if (rule.kind == FbxLayerElement::kPolygonGroup && !geometry.Is<FbxMesh>()) continue;
        const bool isUV = rule.kind == FbxLayerElement::kUV;
        const int first = isUV ? FbxLayerElement::kFirstChannel : rule.kind;
        const int last = isUV ? FbxLayerElement::kLastChannel : rule.kind;
        int number = 0;
        for (int i = 0; const FbxElementLayer* layer = geometry.GetLayer(i); ++i) {
            for (int kind = first; kind <= last; ++kind) {
                FbxLayerElement* element = layer->GetElementOfKind(kind, isUV);
                if (!element) continue;
                const bool isNew = geometry.GetLayerCount() == 1 || checked.insert(element).second;
                if (isNew) isSound &= CheckElement(geometry, *element, rule, number);
                ++number;
            }
        }
    }
    return isSound;
}

bool FbxGeometryValidator::CheckElement(FbxGeometryBase& geometry, FbxLayerElement& element,
                                        const FbxElementRule& rule, int number) {
    const auto report = [&](const FbxUtf8String& problem) {
        return Report(geometry, FbxUtf8StringConcat("[", rule.label, "(", number, ")]: ", problem));
    };
    if (!IsNumberUpTo(element.mappingMode, 5)) {
        report(FbxUtf8StringConcat("Invalid mapping mode(", static_cast<int>(element.mappingMode), ")"));
    }
    if (element.mappingMode == FbxMappingMode::kNone) return true;
    if (!IsNumberUpTo(element.referenceMode, 2)) {
        report(FbxUtf8StringConcat("Invalid reference mode(", static_cast<int>(element.referenceMode), ")"));
    }
    const FbxUtf8String problem = FindProblem(geometry, element, rule);
    if (problem.IsEmpty()) return true;
    if (!repairs) return report(problem);
    element.Clear();
    report(problem + " LayerElement has been emptied because of unexpected bad data.");
    return true;
}

// Skins

bool FbxGeometryValidator::CheckSkins(FbxGeometry& geometry) {
    bool areSound = true;
    int number = 0;
    for (FbxSkin* skin : geometry.GetSrcObjects<FbxSkin>()) {
        if (checked.insert(skin).second && !CheckSkin(geometry, *skin, number)) {
            areSound = false;
            if (repairs) skin->Destroy();
        }
        ++number;
    }
    return areSound;
}

bool FbxGeometryValidator::CheckSkin(const FbxGeometry& geometry, const FbxSkin& skin, int skinNumber) {
    const auto type = static_cast<std::int32_t>(skin.GetSkinningType());
    bool isSound = IsNumberUpTo(type, 3);
    if (!isSound) {
        Report(geometry, FbxUtf8StringConcat("[Skin(", skinNumber, ") Unknown Type (", type, ")]: "));
    }
    if (!(checks & kCheckClusters)) return isSound;
    int number = 0;
    for (const FbxCluster* cluster : skin.GetSrcObjects<FbxCluster>()) {
        if (checked.insert(cluster).second) {
            for (const FbxUtf8String& problem : FindClusterProblems(*cluster)) {
                isSound = Report(geometry, FbxUtf8StringConcat("[Skin(", skinNumber, ") Cluster(", number,
                                                               ")]: ", problem));
            }
        }
        ++number;
    }
    return isSound;
}

}  // namespace fbxkit
