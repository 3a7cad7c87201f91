#include "fbxkit/geometry/layer_element.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "fbxkit/geometry/layer_container.h"

namespace fbxkit {

FbxLayerElement* FbxLayerElement::Register(FbxLayerContainer* owner, Owned<FbxLayerElement> element,
                                           std::string_view name) {
    element->owner = owner;
    element->name = name;
    owner->elements.push_back(std::move(element));
    return owner->elements.back().get();
}

FbxLayerDataArray& FbxLayerElement::RequireDirectArray() const {
    if (!directArray) throw std::runtime_error("FbxLayerElementArrayTemplate - mDirectArray is NULL");
    return *directArray;
}

bool FbxLayerElement::Clear() {
    const bool isDirectClear = directArray && directArray->Clear();
    return indexArray.Clear() && isDirectClear;
}

void FbxLayerElement::CopyArrays(const FbxLayerElement& other) {
    mappingMode = other.mappingMode;
    referenceMode = other.referenceMode;
    const bool isDirect = referenceMode == FbxReferenceMode::kDirect;
    if (referenceMode != FbxReferenceMode::kIndex) RequireDirectArray() = other.RequireDirectArray();
    if (!isDirect) indexArray = other.indexArray;
}

void FbxLayerElement::RemapForTriangles(std::span<const std::int32_t> formerCorners,
                                        std::span<const std::int32_t> formerPolygons) {
    const bool isByCorner = mappingMode == FbxMappingMode::kByPolygonVertex;
    if (!isByCorner && mappingMode != FbxMappingMode::kByPolygon) return;
    const bool isDirect = referenceMode == FbxReferenceMode::kDirect;
    FbxLayerDataArray& array = isDirect ? RequireDirectArray() : indexArray;
    if (!array.IsEmpty()) array.Gather(isByCorner ? formerCorners : formerPolygons);
}

void FbxLayerElement::SetOwner(FbxLayerContainer* newOwner, int) {
    if (!newOwner || !owner || newOwner == owner) return;
    newOwner->elements.push_back(owner->TakeElement(*this));
    owner = newOwner;
}

void FbxLayerElement::Release() {
    if (!owner) return;
    for (const auto& layer : owner->layers)
        std::erase_if(layer->filledSlots, [this](const auto& filled) { return filled.element == this; });
    owner->TakeElement(*this);
}

// Textures

void FbxLayerElementTexture::CopyContent(const FbxLayerElement& other) {
    CopyArrays(other);
    const auto& texture = static_cast<const FbxLayerElementTexture&>(other);
    blendMode = texture.blendMode;
    alpha = texture.alpha;
}

// User data

FbxLayerElementUserData* FbxLayerElementUserData::Create(FbxLayerContainer* owner, std::string_view name,
                                                         int id, std::span<const FbxValueType> types,
                                                         std::span<const FbxUtf8String> names) {
    FbxLayerElementUserData* element = FbxLayerElementOf::Create(owner, name);
    if (!element) return nullptr;
    element->id = id;
    for (std::size_t i = 0; i < types.size(); ++i) {
        element->AddColumn(types[i], i < names.size() ? std::string_view(names[i]) : std::string_view());
    }
    return element;
}

void FbxLayerElementUserData::AddColumn(FbxValueType type, std::string_view columnName) {
    columns.push_back({type, columnName, MakeOwned<FbxLayerDataArray>(type.GetTypeCode())});
    RequireDirectArray().Append(columns.back().values.get());
}

FbxLayerDataArray* FbxLayerElementUserData::GetColumn(int column) const {
    return RequireDirectArray().Get(column);
}

FbxValueType FbxLayerElementUserData::GetColumnType(int column) const {
    return column >= 0 && column < GetColumnCount() ? columns[column].type : FbxValueType();
}

const char* FbxLayerElementUserData::GetColumnName(int column) const {
    return column >= 0 && column < GetColumnCount() ? columns[column].name.GetText() : "";
}

void FbxLayerElementUserData::ResizeColumns(int count) {
    for (const Column& column : columns) column.values->Resize(count);
}

bool FbxLayerElementUserData::Clear() {
    ResizeColumns(0);
    return indexArray.Clear();
}

int FbxLayerElementUserData::RemoveFromAllDirectArrays(int index) {
    const std::span<FbxLayerDataArray* const> arrays = RequireDirectArray();
    for (FbxLayerDataArray* values : arrays) {
        switch (values->GetTypeCode()) {
            case FbxTypeCode::kBool:
            case FbxTypeCode::kInteger:
            case FbxTypeCode::kFloat:
            case FbxTypeCode::kNumber: {
                std::uint64_t removed;
                values->RemoveAt(index, &removed);
                break;
            }
            default:
                break;
        }
    }
    return static_cast<int>(arrays.size());
}

void FbxLayerElementUserData::CopyContent(const FbxLayerElement& other) {
    if (&other == this) return;
    const auto& userData = static_cast<const FbxLayerElementUserData&>(other);
    columns.clear();
    RequireDirectArray().Clear();
    mappingMode = other.mappingMode;
    referenceMode = other.referenceMode;
    indexArray = other.indexArray;
    id = userData.id;
    for (const Column& column : userData.columns) {
        AddColumn(column.type, column.name);
        *columns.back().values = *column.values;
    }
}

}  // namespace fbxkit
