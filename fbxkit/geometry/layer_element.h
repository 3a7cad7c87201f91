#pragma once

#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/geometry/layer_data_array.h"
#include "fbxkit/object/value_type.h"

namespace fbxkit {

class FbxLayerContainer;
class FbxObject;

/// What an element has one value for.
enum class FbxMappingMode : std::int32_t {
    kNone = 0,
    kByControlPoint = 1,
    kByPolygonVertex = 2,  // each corner of each polygon
    kByPolygon = 3,
    kByEdge = 4,
    kAllSame = 5,
};

/// Where value i is: in the direct array at i, or there at what the index array has at i. With kIndex only
/// the indices count; they mean something outside the element.
enum class FbxReferenceMode : std::int32_t { kDirect = 0, kIndex = 1, kIndexToDirect = 2 };

/// Normals, colours, material indices and the like of a geometry, made by the Create of its class. The
/// container owns the element; the layers of the container say what it is used for.
class FbxLayerElement {
public:
    /// What a layer has an element for. From kFirstChannel on these are the channels of textures: a layer has
    /// a texture element and a UV element for each. kUV is the UV element of the diffuse channel.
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
    FbxLayerDataArray* directArray;  // the element's own, unless somebody took it away
    FbxLayerArray<std::int32_t> indexArray;

    /// Throws std::runtime_error for an element without direct array.
    FbxLayerDataArray& RequireDirectArray() const;
    /// Empties both arrays. False when one is missing or locked.
    virtual bool Clear();

    /// Fits the element to new polygons: new corner i gets what polygon vertex formerCorners[i] had, new
    /// polygon i what formerPolygons[i] had, and zero when that was nothing. An element that is mapped
    /// otherwise or empty stays as it is.
    void RemapForTriangles(std::span<const std::int32_t> formerCorners,
                           std::span<const std::int32_t> formerPolygons);

    FbxLayerContainer* GetOwner() const { return owner; }
    /// Hands the element over to another container; layers keep it. Null leaves it where it is. A material
    /// element also follows the materials of the owner's node number `instance`, and none without an owner.
    virtual void SetOwner(FbxLayerContainer* newOwner, int instance = 0);
    /// Takes the element out of all layers of its owner and ends it.
    void Release();

protected:
    explicit FbxLayerElement(FbxLayerDataArray& values) : directArray(&values) {}
    static FbxLayerElement* Register(FbxLayerContainer* owner, Owned<FbxLayerElement> element,
                                     std::string_view name);
    void CopyArrays(const FbxLayerElement& other);

private:
    friend class FbxLayerContainer;
    virtual Owned<FbxLayerElement> MakeSameClass() const = 0;
    /// Everything but the name. The other is of the same class.
    virtual void CopyContent(const FbxLayerElement& other) { CopyArrays(other); }

    FbxLayerContainer* owner = nullptr;
};

/// What an element class gets from the type of its values.
template <class Element, class ValueType>
class FbxLayerElementOf : public FbxLayerElement {
public:
    using Value = ValueType;

    /// Null without an owner.
    static Element* Create(FbxLayerContainer* owner, std::string_view name) {
        return owner ? static_cast<Element*>(Register(owner, MakeOwned<Element>(), name)) : nullptr;
    }
    /// An element that no container owns, for work in between.
    FbxLayerElementOf() : FbxLayerElement(values) {}

    FbxLayerArray<Value>& RequireDirectArray() const {
        return static_cast<FbxLayerArray<Value>&>(FbxLayerElement::RequireDirectArray());
    }
    /// Takes the modes, and the arrays that count in them.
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
/// By edge: whether the surface is smooth across it. By polygon: its smoothing groups, a bit for each.
class FbxLayerElementSmoothing final : public FbxLayerElementOf<FbxLayerElementSmoothing, std::int32_t> {};
/// Of vertices and of edges.
class FbxLayerElementCrease final : public FbxLayerElementOf<FbxLayerElementCrease, double> {};
class FbxLayerElementHole final : public FbxLayerElementOf<FbxLayerElementHole, bool> {};
class FbxLayerElementVisibility final : public FbxLayerElementOf<FbxLayerElementVisibility, bool> {};

/// Which material a polygon has. An index is a position in the list of materials of the node that uses the
/// geometry, or -1; an all-same element has one for all polygons. The direct array may be empty.
class FbxLayerElementMaterial final : public FbxLayerElementOf<FbxLayerElementMaterial, FbxObject*> {
public:
    void SetOwner(FbxLayerContainer* newOwner, int instance = 0) override;

private:
    bool mirrorsNode = false;  // the direct array holds the node's materials
};

/// The textures of a channel, for files that give them to the geometry and not to its materials.
class FbxLayerElementTexture final : public FbxLayerElementOf<FbxLayerElementTexture, FbxObject*> {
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
    /// With a column for each type. Names that are missing are empty.
    static FbxLayerElementUserData* Create(FbxLayerContainer* owner, std::string_view name, int id,
                                           std::span<const FbxValueType> types,
                                           std::span<const FbxUtf8String> names);

    int GetId() const { return id; }
    int GetColumnCount() const { return static_cast<int>(columns.size()); }
    /// Null, or empty, where there is no column.
    FbxLayerDataArray* GetColumn(int column) const;
    FbxValueType GetColumnType(int column) const;
    const char* GetColumnName(int column) const;
    /// All columns to one length.
    void ResizeColumns(int count);

    /// Empties the columns; they stay.
    bool Clear() override;
    /// Takes the other's columns, with copies of their values.
    void CopyFrom(const FbxLayerElementUserData& other) { CopyContent(other); }
    /// Removes a row. Only columns of bools, integers, floats and doubles lose it. Answers the number of
    /// columns.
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

/// What an element says about the corners of a mesh: the way to visit them all, since the modes are looked at
/// only once. Elements by control point, by polygon vertex and by polygon have values for corners.
template <class Value>
class FbxCornerValues {
public:
    /// Without values for a null element and for other modes.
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
    /// Null where the element has none, also when an index leads out of its arrays.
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
