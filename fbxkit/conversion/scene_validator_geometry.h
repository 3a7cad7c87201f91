// The part of the scene validator that looks at geometry and what deforms it.
#pragma once

#include <span>
#include <vector>

#include "fbxkit/conversion/scene_validator.h"
#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

class FbxGeometryBase;
class FbxLayerElement;
class FbxLine;
class FbxMesh;
class FbxNurbsCurve;
class FbxNurbsGeometry;
class FbxShape;
class FbxSkin;
struct FbxElementRule;

/// Collects the messages of the checks.
class FbxSceneFindings {
public:
    FbxSceneFindings(FbxResultStatus* status, std::vector<FbxUtf8String>* report)
        : status(status), report(report) {}
    void Add(const FbxUtf8String& message);
    /// Adds a message to the report only.
    void AddRemark(const FbxUtf8String& message);

private:
    FbxResultStatus* status;
    std::vector<FbxUtf8String>* report;
};

/// Whether all indices are from `first` to `last`.
bool FbxAreIndicesWithin(std::span<const std::int32_t> indices, std::int32_t first, std::int32_t last);

/// Checks one geometry after another. All checks answer true when they find nothing.
class FbxGeometryValidator {
public:
    FbxGeometryValidator(FbxSceneFindings& findings, std::uint32_t checks, bool repairs)
        : findings(findings), checks(checks), repairs(repairs) {}

    bool CheckGeometry(FbxGeometry& geometry);
    bool CheckShape(FbxShape& shape);

private:
    bool CheckElements(FbxGeometryBase& geometry);
    bool CheckElement(FbxGeometryBase& geometry, FbxLayerElement& element, const FbxElementRule& rule,
                      int number);
    bool CheckSkins(FbxGeometry& geometry);
    bool CheckSkin(const FbxGeometry& geometry, const FbxSkin& skin, int skinNumber);
    bool CheckMesh(const FbxMesh& mesh);
    bool CheckSurface(const FbxNurbsGeometry& surface);
    bool CheckCurve(const FbxNurbsCurve& curve);
    bool CheckLine(const FbxLine& line);
    bool Report(const FbxGeometryBase& geometry, std::string_view text);

    FbxSceneFindings& findings;
    std::uint32_t checks;
    bool repairs;
    /// Elements, skins and clusters can be in many places.
    HashSet<const void*> checked;
};

}  // namespace fbxkit
