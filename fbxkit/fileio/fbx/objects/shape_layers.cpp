#include "fbxkit/fileio/fbx/objects/shape_layers.h"

#include <algorithm>
#include <numeric>
#include <utility>

#include "fbxkit/geometry/shape.h"

namespace fbxkit {
namespace {

FbxVec4 AddColors(const FbxVec4& a, const FbxVec4& b) {
    const auto add = [](double x, double y) { return std::clamp(x + y, 0.0, 1.0); };
    return {add(a.x, b.x), add(a.y, b.y), add(a.z, b.z), add(a.w, b.w)};
}

/// What the value of a shape becomes where the shape changes nothing.
enum class Unchanged { kBaseValue, kZero };

/// Gives an element a value for each value of the base element. `add` puts a change on a base value.
template <class Element, class Add>
void ExpandElement(const Element& base, Element& element, bool isAbsolute, Unchanged unchanged, Add add) {
    using Value = typename Element::Value;
    const FbxLayerArray<Value>& baseValues = base.RequireDirectArray();
    const FbxLayerArray<Value>& changes = element.RequireDirectArray();
    const bool isBaseIndexed = base.referenceMode == FbxReferenceMode::kIndexToDirect;
    const int count = isBaseIndexed ? base.indexArray.GetCount() : baseValues.GetCount();
    if (element.indexArray.GetCount() != count) return;

    FbxLayerArray<Value> values;
    values.Resize(count);
    for (int i = 0; i < count; ++i) {
        const Value baseValue = baseValues.Get(isBaseIndexed ? base.indexArray.Get(i) : i);
        const auto change = static_cast<std::uint32_t>(element.indexArray.Get(i));
        Value& value = values[static_cast<std::size_t>(i)];
        if (change < changes.size()) {
            value = isAbsolute ? changes[change] : add(changes[change], baseValue);
        } else if (unchanged == Unchanged::kBaseValue) {
            value = baseValue;
        }
    }
    element.RequireDirectArray() = std::move(values);
    element.mappingMode = base.mappingMode;
    element.referenceMode = base.referenceMode;
    if (isBaseIndexed) {
        std::iota(element.indexArray.begin(), element.indexArray.end(), 0);
    } else {
        element.indexArray.Clear();
    }
}

template <class Element>
Vector<Element*> FindElements(const FbxLayerContainer& geometry, int kind) {
    Vector<Element*> elements;
    for (int i = 0; i < geometry.GetLayerCount(); ++i) {
        if (FbxLayerElement* const element = geometry.GetLayer(i)->GetElementOfKind(kind))
            elements.push_back(static_cast<Element*>(element));
    }
    return elements;
}

template <class Element, class Add>
void ExpandElements(const FbxGeometryBase& base, FbxShape& shape, int kind, Unchanged unchanged, Add add) {
    const Vector<Element*> baseElements = FindElements<Element>(base, kind);
    const Vector<Element*> elements = FindElements<Element>(shape, kind);
    HashSet<const Element*> expanded;  // several layers can have the same element
    for (std::size_t i = 0; i < std::min(elements.size(), baseElements.size()); ++i) {
        Element& element = *elements[i];
        if (element.referenceMode != FbxReferenceMode::kIndexToDirect || !expanded.insert(&element).second)
            continue;
        ExpandElement(*baseElements[i], element, shape.IsAbsoluteMode(), unchanged, add);
    }
}

}  // namespace

void ExpandShapeLayers(const FbxGeometryBase& base, FbxShape& shape) {
    using enum FbxLayerElement::Kind;
    constexpr auto kAdd = [](const auto& a, const auto& b) { return a.Sum(b); };
    ExpandElements<FbxLayerElementNormal>(base, shape, kNormal, Unchanged::kBaseValue, kAdd);
    ExpandElements<FbxLayerElementBinormal>(base, shape, kBinormal, Unchanged::kBaseValue, kAdd);
    ExpandElements<FbxLayerElementTangent>(base, shape, kTangent, Unchanged::kBaseValue, kAdd);
    ExpandElements<FbxLayerElementVertexColor>(base, shape, kVertexColor, Unchanged::kZero, AddColors);
    ExpandElements<FbxLayerElementUV>(base, shape, kUV, Unchanged::kBaseValue, kAdd);
}

}  // namespace fbxkit
