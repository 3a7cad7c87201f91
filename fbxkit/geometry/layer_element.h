#pragma once

#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/geometry/layer_data_array.h"
#include "fbxkit/object/object_handle.h"
#include "fbxkit/object/value_type.h"

namespace fbxkit {

class FbxLayerContainer;
class FbxObject;

/// The part of a geometry that each value of an element belongs to.
enum class FbxMappingMode : std::int32_t {
    kNone = 0,
    kByControlPoint = 1,
    kByPolygonVertex = 2,  // each corner of each polygon
    kByPolygon = 3,
    kByEdge = 4,
    kAllSame = 5,
};

/// How an element stores its values. With kDirect, value i is in the direct array at i. With kIndexToDirect,
/// it is in the direct array at the position that the index array has at i. With kIndex, only the index array
/// counts, and its numbers mean something outside the element.
enum class FbxReferenceMode : std::int32_t { kDirect = 0, kIndex = 1, kIndexToDirect = 2 };

/// Normals, colours, material indices or the like of a geometry.
///
///     FbxLayerElementNormal* normals = mesh->CreateNormalElement();
///     normals->RequireDirectArray().Assign(values);  // one for each polygon vertex
///
/// The container owns its elements; the layers of the container say what each element is used for.
class FbxLayerElement {
public:
    /// The kinds of data for which a layer can have an element. From kFirstChannel to kLastChannel they are
    /// texture channels, each of which has an element for textures and one for texture coordinates. kUV means
    /// the texture coordinates of kDiffuse.
    enum Kind : int {
        kNormal = 1,
        kBinormal,
        kTangent,
        kMaterial,
        kPolygonGroup,
        kUV,
        kVertexColor,
        kSmoothing,
        kVertexCrease,
        kEdgeCrease,
        kHole,
        kUserData,
        kVisibility,
        kDiffuse,
        kDiffuseFactor,
        kEmissive,
        kEmissiveFactor,
        kAmbient,
        kAmbientFactor,
        kSpecular,
        kSpecularFactor,
        kShininess,
        kNormalMap,
        kBump,
        kTransparent,
        kTransparencyFactor,
        kReflection,
        kReflectionFactor,
        kDisplacement,
        kVectorDisplacement,

        kFirstChannel = kDiffuse,
        kLastChannel = kVectorDisplacement,
    };

    virtual ~FbxLayerElement() = default;
    FbxLayerElement(const FbxLayerElement&) = delete;
    FbxLayerElement& operator=(const FbxLayerElement&) = delete;

    FbxMappingMode mappingMode = FbxMappingMode::kNone;
    FbxReferenceMode referenceMode = FbxReferenceMode::kDirect;
    FbxUtf8String name;
    FbxLayerDataArray* directArray;  // the element's own values; null when somebody took them away
    FbxLayerArray<std::int32_t> indexArray;

    /// The direct array. Throws std::runtime_error when it was taken away.
    FbxLayerDataArray& RequireDirectArray() const;
    /// Empties both arrays. False when one is missing or locked.
    virtual bool Clear();

    /// Fits an element by polygon vertex or by polygon to new polygons; others stay as they are. Polygon
    /// vertex i gets the value that polygon vertex formerCorners[i] had, polygon i the one that polygon
    /// formerPolygons[i] had. Where there was none, the value is zero.
    void RemapForTriangles(std::span<const std::int32_t> formerCorners,
                           std::span<const std::int32_t> formerPolygons);

    /// The container that owns the element; null for one that was made without.
    FbxLayerContainer* GetOwner() const { return owner; }
    /// Hands the element over to another container. The layers that use it keep it; null changes no owner.
    ///
    /// The direct array of a material element also becomes the list of materials of the new owner's node
    /// number `instance`; with null, it stops being one.
    virtual void SetOwner(FbxLayerContainer* newOwner, int instance = 0);
    /// Takes the element out of all layers of its owner and destroys it.
    void Release();

protected:
    explicit FbxLayerElement(FbxLayerDataArray& values) : directArray(&values) {}
    static FbxLayerElement* Register(FbxLayerContainer* owner, Owned<FbxLayerElement> element,
                                     std::string_view name);
    void CopyArrays(const FbxLayerElement& other);

private:
    friend class FbxLayerContainer;
    virtual Owned<FbxLayerElement> MakeSameClass() const = 0;
    /// Copies everything but the name from an element of the same class.
    virtual void CopyContent(const FbxLayerElement& other) { CopyArrays(other); }

    FbxLayerContainer* owner = nullptr;
};

/// The base of all element classes: an element with values of one type.
template <class Element, class ValueType>
class FbxLayerElementOf : public FbxLayerElement {
public:
    using Value = ValueType;

    /// Makes an element that belongs to a container but is in no layer yet. Null without a container.
    static Element* Create(FbxLayerContainer* owner, std::string_view name) {
        return owner ? static_cast<Element*>(Register(owner, MakeOwned<Element>(), name)) : nullptr;
    }
    /// Makes an element that no container owns, for intermediate results.
    FbxLayerElementOf() : FbxLayerElement(values) {}

    FbxLayerArray<Value>& RequireDirectArray() const {
        return static_cast<FbxLayerArray<Value>&>(FbxLayerElement::RequireDirectArray());
    }
    /// Copies the modes of another element, and those of its arrays that these modes use.
    void CopyFrom(const Element& other) { CopyArrays(other); }

private:
    Owned<FbxLayerElement> MakeSameClass() const override { return MakeOwned<Element>(); }

    FbxLayerArray<Value> values;
};

class FbxLayerElementNormal final : public FbxLayerElementOf<FbxLayerElementNormal, FbxVec4> {};
class FbxLayerElementBinormal final : public FbxLayerElementOf<FbxLayerElementBinormal, FbxVec4> {};
class FbxLayerElementTangent final : public FbxLayerElementOf<FbxLayerElementTangent, FbxVec4> {};
class FbxLayerElementPolygonGroup final
    : public FbxLayerElementOf<FbxLayerElementPolygonGroup, std::int32_t> {};
class FbxLayerElementUV final : public FbxLayerElementOf<FbxLayerElementUV, FbxVec2> {};
/// Red, green, blue and alpha.
class FbxLayerElementVertexColor final : public FbxLayerElementOf<FbxLayerElementVertexColor, FbxVec4> {};
/// Where the surface is smooth. Mapped by edge, a value says whether it is smooth across the edge. Mapped by
/// polygon, a value has a bit for each smoothing group of the polygon.
class FbxLayerElementSmoothing final : public FbxLayerElementOf<FbxLayerElementSmoothing, std::int32_t> {};
/// How sharp vertices or edges stay when the surface is subdivided.
class FbxLayerElementCrease final : public FbxLayerElementOf<FbxLayerElementCrease, double> {};
class FbxLayerElementHole final : public FbxLayerElementOf<FbxLayerElementHole, bool> {};
class FbxLayerElementVisibility final : public FbxLayerElementOf<FbxLayerElementVisibility, bool> {};

/// The materials of polygons. An index is a position in the list of materials of the node that uses the
/// geometry (FbxNode::GetMaterial), or -1 for none. Mapped kAllSame, one index counts for all polygons. The
/// direct array may be empty.
class FbxLayerElementMaterial final : public FbxLayerElementOf<FbxLayerElementMaterial, FbxObjectHandle> {
public:
    void SetOwner(FbxLayerContainer* newOwner, int instance = 0) override;

private:
    bool mirrorsNode = false;  // the direct array holds the node's materials
};

/// The textures of a channel, for files that give them to the geometry and not to its materials.
class FbxLayerElementTexture final : public FbxLayerElementOf<FbxLayerElementTexture, FbxObjectHandle> {
public:
    FbxLayerElementTexture() { referenceMode = FbxReferenceMode::kIndexToDirect; }

    std::int32_t blendMode = 0;  // 0 to 31
    double alpha = 1.0;

private:
    void CopyContent(const FbxLayerElement& other) override;
};

/// A table of values that an application keeps with its geometry. The direct array holds the columns.
class FbxLayerElementUserData final : public FbxLayerElementOf<FbxLayerElementUserData, FbxLayerDataArray*> {
public:
    using FbxLayerElementOf::Create;  // without columns
    /// Makes an element with an empty column for each type. Columns beyond the last name have none.
    static FbxLayerElementUserData* Create(FbxLayerContainer* owner, std::string_view name, int id,
                                           std::span<const FbxValueType> types,
                                           std::span<const FbxUtf8String> names);

    int GetId() const { return id; }
    int GetColumnCount() const { return static_cast<int>(columns.size()); }
    // A column by its index. Null, or an empty type or name, when there is none.

    FbxLayerDataArray* GetColumn(int column) const;
    FbxValueType GetColumnType(int column) const;
    const char* GetColumnName(int column) const;
    /// Gives all columns the same number of values. New ones are zero.
    void ResizeColumns(int count);

    /// Removes the values of all columns. The columns stay.
    bool Clear() override;
    /// Replaces the columns by copies of another element's.
    void CopyFrom(const FbxLayerElementUserData& other) { CopyContent(other); }
    /// Removes the value at an index from each column of bools, integers, floats or doubles; other columns
    /// stay as they are. Answers the number of all columns.
    int RemoveFromAllDirectArrays(int index);

private:
    struct Column {
        FbxValueType type;
        FbxUtf8String name;
        Owned<FbxLayerDataArray> values;
    };
    void AddColumn(FbxValueType type, std::string_view columnName);
    void CopyContent(const FbxLayerElement& other) override;

    int id = 0;
    Vector<Column> columns;
};

/// The values of an element for the corners of a mesh. Use it to visit many corners: it looks at the modes of
/// the element only once.
///
///     const FbxCornerValues normals(mesh->GetNormalElement());
///     const FbxVec4* normal = normals.Find(controlPoint, polygonVertex, polygon);
template <class Value>
class FbxCornerValues {
public:
    /// There are no values for null, nor for an element that maps otherwise than by control point, polygon
    /// vertex or polygon, or whose reference mode is kIndex.
    template <class Element>
    explicit FbxCornerValues(const Element* element) {
        using enum FbxMappingMode;
        if (!element || element->referenceMode == FbxReferenceMode::kIndex) return;
        mapping = element->mappingMode;
        if (mapping != kByControlPoint && mapping != kByPolygonVertex && mapping != kByPolygon) return;
        values = std::span<const Value>(element->RequireDirectArray());
        isIndexed = element->referenceMode == FbxReferenceMode::kIndexToDirect;
        if (isIndexed) indices = std::span<const std::int32_t>(element->indexArray);
    }

    bool IsEmpty() const { return values.empty(); }
    /// The value for a corner, which is named by its control point, its polygon vertex and its polygon. Null
    /// when there is none, or when an index leads out of the element's arrays.
    const Value* Find(int controlPoint, int polygonVertex, int polygon) const {
        using enum FbxMappingMode;
        // A negative position becomes one beyond every array.
        auto position = static_cast<std::uint32_t>(mapping == kByPolygonVertex  ? polygonVertex
                                                   : mapping == kByControlPoint ? controlPoint
                                                                                : polygon);
        if (isIndexed) {
            if (position >= indices.size()) return nullptr;
            position = static_cast<std::uint32_t>(indices[position]);
        }
        return position < values.size() ? &values[position] : nullptr;
    }

private:
    std::span<const Value> values;
    std::span<const std::int32_t> indices;
    FbxMappingMode mapping = FbxMappingMode::kNone;
    bool isIndexed = false;
};

template <class Element>
FbxCornerValues(const Element*) -> FbxCornerValues<typename Element::Value>;

}  // namespace fbxkit
