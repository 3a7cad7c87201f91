#include "fbxkit/fileio/fbx/objects/element_reader.h"

#include <algorithm>

#include "fbxkit/geometry/mesh.h"

namespace fbxkit {
namespace {

FbxMappingMode MapMappingMode(std::string_view keyword) {
    // In the order of the modes, which begin with "none".
    constexpr std::string_view kKeywords[] = {"ByVertice", "ByPolygonVertex", "ByPolygon", "ByEdge",
                                              "AllSame"};
    if (keyword == "ByVertex") keyword = "ByVertice";  // some exporters correct the spelling
    const auto found = std::ranges::find(kKeywords, keyword);
    if (found == std::end(kKeywords)) return FbxMappingMode::kNone;
    return static_cast<FbxMappingMode>(found - std::begin(kKeywords) + 1);
}

FbxReferenceMode MapReferenceMode(std::string_view keyword) {
    if (keyword == "Index") return FbxReferenceMode::kIndex;
    return keyword == "IndexToDirect" ? FbxReferenceMode::kIndexToDirect : FbxReferenceMode::kDirect;
}

bool HasIndices(const FbxLayerElement& element, const FbxElementFormat& format) {
    if (!format.indices.name) return false;
    switch (format.indexed) {
        case FbxElementFormat::kWhenIndexToDirect:
            return element.referenceMode == FbxReferenceMode::kIndexToDirect;
        case FbxElementFormat::kWhenIndexed:
            return element.referenceMode != FbxReferenceMode::kDirect;
        case FbxElementFormat::kAlways:
            break;
    }
    return true;
}

/// Whether all indices are at least `lowest` and below `end`.
bool AreWithin(std::span<const std::int32_t> indices, std::int32_t lowest, std::int64_t end) {
    // Counted from the lowest on, those before it become the largest numbers.
    const auto first = static_cast<std::uint32_t>(lowest);
    const auto width = static_cast<std::uint32_t>(end - lowest);
    bool areWithin = true;
    for (const std::int32_t index : indices) areWithin &= static_cast<std::uint32_t>(index) - first < width;
    return areWithin;
}

/// Edges without a face stand behind all faces, as polygons with two corners.
FbxElementReader::Faces CountFaces(const FbxMesh* mesh) {
    int count = mesh ? mesh->CountPolygons() : 0;
    while (count > 0 && mesh->PolygonSizeAt(count - 1) == 2) --count;
    if (count == 0 || count == mesh->CountPolygons()) return {};
    return {count, mesh->GetPolygonVertexStart(count)};
}

}  // namespace

FbxElementReader::FbxElementReader(FbxReadEngine& engine, FbxLayerContainer& geometry)
    : file(engine.file),
      geometry(geometry),
      engine(engine),
      topology(geometry.As<FbxGeometry>()),
      faces(CountFaces(geometry.As<FbxMesh>())) {}

int FbxElementReader::ReadHead(FbxLayerElement& element, const FbxElementFormat& format) {
    constexpr int kFirstNamedVersion = 101;
    unreadableArrayCount = file.CountUnreadableArrays();
    const int version = file.ReadIntField("Version");
    if (version >= kFirstNamedVersion || format.isPlain) {
        element.name = FbxObject::StripTypePrefix(file.ReadStringField("Name"));
    }
    element.mappingMode = MapMappingMode(file.ReadStringField("MappingInformationType"));
    if (!format.isPlain) {
        element.referenceMode = MapReferenceMode(file.ReadStringField("ReferenceInformationType"));
        // Indices lead to the values if there are any, whatever the file calls it.
        if (format.values.name && element.referenceMode == FbxReferenceMode::kIndex)
            element.referenceMode = FbxReferenceMode::kIndexToDirect;
    }
    return version;
}

bool FbxElementReader::CheckValueCount(FbxLayerElement& element, const FbxElementFormat& format) {
    // Indices choose among any number of values.
    if (element.referenceMode == FbxReferenceMode::kIndexToDirect) return true;
    if (Complete(*element.directArray, element.mappingMode)) return true;
    ReportCount(format.values);
    Drop(element, format.values);
    return false;
}

void FbxElementReader::ReadWeights(FbxLayerArray<FbxVec4>& values, const FbxElementFormat& format) {
    if (!format.weights.name || !file.OpenField(format.weights.name)) return;
    const std::span<const double> weights = file.NextDoubleArray();
    if (weights.size() != values.size()) ReportCount(format.weights);
    const std::size_t count = std::min(weights.size(), values.size());
    for (std::size_t i = 0; i < count; ++i) values[i].w = weights[i];
    file.CloseField();
}

void FbxElementReader::ReadIndices(FbxLayerElement& element, const FbxElementFormat& format, int valueCount) {
    using enum FbxMappingMode;
    if (!HasIndices(element, format)) return;
    if (!file.ReadArrayField(format.indices.name, element.indexArray)) return;
    // Numbers without values lead into a list elsewhere, such as a node's materials.
    if (!format.values.name && element.referenceMode == FbxReferenceMode::kDirect)
        element.referenceMode = FbxReferenceMode::kIndexToDirect;
    if (!engine.options.isStrict || format.isUnchecked) return;

    const FbxMappingMode mapping = element.mappingMode;
    const bool isCountRight = Complete(element.indexArray, mapping);
    if (!isCountRight) ReportCount(format.indices);

    // -1 stands for no value. Targets of blend shapes have it where they change nothing.
    const bool canLack =
        !topology || mapping == kByPolygonVertex || mapping == kByPolygon || mapping == kByEdge;
    // A kind without values has numbers that lead into no array.
    constexpr std::int64_t kNoEnd = std::int64_t{1} << 31;
    const bool areWithin =
        AreWithin(element.indexArray, canLack ? -1 : 0, format.values.name ? valueCount : kNoEnd);
    if (!areWithin) {
        engine.status.SetCodeFormatted(
            kStatusIndexOutOfRange,
            "[LayerElement] Bad value in array (%s) would cause an out of bounds access",
            format.indices.label);
    }
    if (!isCountRight || !areWithin) Drop(element, format.indices);
}

/// Gives an array zeros for the edges without a face, for which some exporters write nothing. False when the
/// array lacks anything else that its mapping asks for.
bool FbxElementReader::Complete(FbxLayerDataArray& array, FbxMappingMode mapping) {
    if (IsRightCount(array.GetCount(), mapping)) return true;
    const bool hasAllFaces =
        faces.count > 0 &&
        ((mapping == FbxMappingMode::kByPolygon && array.GetCount() == faces.count) ||
         (mapping == FbxMappingMode::kByPolygonVertex && array.GetCount() == faces.cornerCount));
    if (!hasAllFaces) return false;
    const std::int64_t count = FbxGeometryComponentCount(topology, mapping);
    const std::int64_t missing = count - array.GetCount();
    return engine.budget.Spend(missing * FbxValueTypeByteSize(array.GetTypeCode()), "values of polygons") &&
           array.Resize(count);
}

/// Empties an element. The host is told, unless the file itself has an empty one, as exporters write it for
/// surfaces without such values, or it belongs to the target of a blend shape, which isn't seen.
void FbxElementReader::Drop(FbxLayerElement& element, const FbxElementFormat::Array& array) {
    const bool wasEmpty = element.directArray->IsEmpty() && element.indexArray.IsEmpty() &&
                          file.CountUnreadableArrays() == unreadableArrayCount;
    element.Clear();
    if (!topology || wasEmpty) return;
    engine.ReportDamage(
        geometry, FbxUtf8StringConcat("lacks its \"", array.label, "\" values: they don't fit the polygons"));
}

void FbxElementReader::ReportCount(const FbxElementFormat::Array& array) {
    engine.status.SetCodeFormatted(kStatusInvalidParameter,
                                   "[LayerElement] Bad number of elements in array (%s)", array.label);
}

}  // namespace fbxkit
