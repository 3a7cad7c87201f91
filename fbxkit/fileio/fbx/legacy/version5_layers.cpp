#include "fbxkit/fileio/fbx/legacy/version5_layers.h"

#include <algorithm>
#include <numeric>

#include "fbxkit/documents/document.h"
#include "fbxkit/fileio/fbx/legacy/engine.h"
#include "fbxkit/fileio/fbx/legacy/version5_shading.h"
#include "fbxkit/geometry/mesh.h"
#include "fbxkit/shading/file_texture.h"
#include "fbxkit/shading/surface_phong.h"

namespace fbxkit {
namespace {

using enum FbxMappingMode;
using Element = FbxLayerElement;
using Objects = Vector<FbxObject*>;

/// Which of the two names of a field the current block uses.
const char* FindField(const FbxFieldFile& file, const char* name, const char* otherName) {
    return file.FieldCount(name) != 0 ? name : otherName;
}

// Elements of the first layer, which only meshes have

void ReadNormals(FbxFieldFile& file, FbxMesh& mesh) {
    FbxLayerArray<FbxVec4> normals;
    if (!file.ReadPointsField("Normals", normals)) return;
    mesh.InitNormals(normals.GetCount());
    *mesh.GetNormalsDirectArray() = std::move(normals);
}

void ReadPolygonGroups(FbxFieldFile& file, FbxMesh& mesh) {
    Vector<std::int32_t> groups;
    file.ReadArrayField("PolygonGroup", groups);
    const int polygonCount = mesh.CountPolygons();
    const bool fits = std::ssize(groups) == polygonCount;
    for (int i = 0; i < polygonCount; ++i) {
        mesh.SetPolygonGroup(i, fits ? groups[static_cast<std::size_t>(i)] : 0);
    }
    if (!fits || groups.empty()) return;
    auto& element = mesh.RequireLayer(0).RequireElement<FbxLayerElementPolygonGroup>(Element::kPolygonGroup);
    element.mappingMode = kByPolygon;
    element.referenceMode = FbxReferenceMode::kIndex;
    element.indexArray.Assign(groups);
}

void ReadVertexColors(FbxFieldFile& file, FbxMesh& mesh) {
    const FbxFieldBlock block(file, "VertexColorInfo");
    if (!block) return;
    auto& element = mesh.RequireLayer(0).RequireElement<FbxLayerElementVertexColor>(Element::kVertexColor);
    const std::string_view mapping = file.ReadStringField("MappingInformationType");
    file.ReadArrayField("Colors", element.RequireDirectArray());
    file.ReadArrayField("ColorIndex", element.indexArray);
    element.mappingMode = mapping == "ByVertice"         ? kByControlPoint
                          : mapping == "ByPolygonVertex" ? kByPolygonVertex
                                                         : kNone;
    const bool isIndexed = !element.indexArray.IsEmpty();
    element.referenceMode = isIndexed ? FbxReferenceMode::kIndexToDirect : FbxReferenceMode::kDirect;
    const int colorCount = element.RequireDirectArray().GetCount();
    const int count = isIndexed ? element.indexArray.GetCount() : colorCount;
    const bool fits = element.mappingMode != kNone && colorCount != 0 &&
                      count == FbxGeometryComponentCount(&mesh, element.mappingMode);
    if (!fits) element.Clear();
}

void ReadMaterialIndices(FbxFieldFile& file, FbxMesh& mesh) {
    const std::string_view assignation = file.ReadStringField("MaterialAssignation");
    if (assignation == "ByVertice") mesh.InitMaterialIndices(kByControlPoint);
    if (assignation == "ByPolygon") mesh.InitMaterialIndices(kByPolygon);
    if (assignation == "AllSame") mesh.InitMaterialIndices(kAllSame);
    if (auto* const indices = mesh.GetMaterialIndices()) file.ReadArrayField("Materials", *indices);
}

FbxMappingMode ReadUVMapping(FbxFieldFile& file) {
    const bool isOldest = file.FieldCount("UVType") != 0 || file.FieldCount("TextureType") != 0;
    if (file.FieldCount("MappingInformationType") == 0 && !isOldest) return kAllSame;
    const std::string_view mapping = file.ReadStringField("MappingInformationType");
    if (mapping == "ByVertice") return kByControlPoint;
    if (mapping == "ByPolygon") return kByPolygonVertex;
    if (!mapping.empty()) return kAllSame;
    const int type = file.ReadIntField("UVType");
    if (type == 1) return kByPolygonVertex;
    return type == 2 || file.ReadStringField("TextureType") == "ByFace" ? kByPolygon : kByPolygonVertex;
}

void ReadTextureIndices(FbxFieldFile& file, FbxMesh& mesh) {
    const bool isByPolygon = file.ReadStringField("TextureMode") == "ByPolygon";
    mesh.InitTextureIndices(isByPolygon ? kByPolygon : kAllSame, Element::kDiffuse);
    file.ReadArrayField("TextureId", mesh.GetLayer(0)->GetChannelTextures(Element::kDiffuse)->indexArray);
}

void ReadUVs(FbxFieldFile& file, FbxMesh& mesh) {
    const FbxFieldBlock block(file, "GeometryUVInfo");  // in some files; others have the fields right here
    const char* const coordinates = FindField(file, "TextureUV", "TexturePUV");
    if (file.FieldCount(coordinates) == 0) return;  // an empty element would hide those of further layers
    mesh.InitTextureUV(ReadUVMapping(file), Element::kDiffuse);
    FbxLayerElementUV& element = *mesh.GetLayer(0)->GetChannelUVs(Element::kDiffuse);
    FbxLayerArray<FbxVec2>& uvs = element.RequireDirectArray();
    file.ReadArrayField(coordinates, uvs);
    if (element.mappingMode != kByPolygonVertex) {
        uvs.Resize(mesh.GetControlPointsCount());
        return;
    }
    const char* const indices = FindField(file, "TextureVertexIndex", "TextureUVVerticeIndex");
    if (!file.ReadArrayField(indices, element.indexArray)) {
        element.indexArray.Resize(uvs.GetCount());
        std::iota(element.indexArray.begin(), element.indexArray.end(), 0);
    }
}

// Further layers, each with a texture

class TextureInfoReader {
public:
    TextureInfoReader(FbxFieldFile& file, FbxGeometry& geometry, const Objects& textures)
        : file(file),
          isMesh(geometry.Is<FbxMesh>()),
          textures(textures),
          layer(geometry.RequireLayer(geometry.CreateLayer())) {}

    void Read() {
        ReadTextures();
        ReadUVs();
    }

private:
    void ReadTextures() {
        constexpr int kModulate = 2;
        auto& element = layer.RequireElement<FbxLayerElementTexture>(Element::kDiffuse);
        const int mode = file.ReadIntField("TextureMode");
        element.mappingMode = mode == 2 ? kAllSame : mode == 6 && isMesh ? kByPolygon : kNone;
        element.referenceMode = FbxReferenceMode::kIndexToDirect;
        element.blendMode = file.ReadIntField("TextureBlendMode", kModulate);

        Vector<std::int32_t> ids;
        file.ReadArrayField("TextureId", ids);
        if (element.mappingMode != kByPolygon) ids.resize(1);
        HashMap<std::int32_t, std::int32_t> positions;  // in the element, which has each texture once
        FbxLayerArray<FbxObjectHandle>& named = element.RequireDirectArray();
        for (std::int32_t& id : ids) {
            if (static_cast<std::uint32_t>(id) >= textures.size()) {
                id = -1;
                continue;
            }
            const auto [position, isNew] = positions.try_emplace(id, named.GetCount());
            if (isNew) named.Append(textures[static_cast<std::size_t>(id)]);
            id = position->second;
        }
        element.indexArray.Assign(ids);
    }

    void ReadUVs() {
        const int mode = file.ReadIntField("UVMode");
        if (mode == 0) return;
        auto& element = layer.RequireElement<FbxLayerElementUV>(Element::kUV);
        const bool isByCorner = (mode == 7 || mode == 8) && isMesh;
        element.mappingMode = mode == 3 || mode == 4 ? kByControlPoint
                              : isByCorner           ? kByPolygonVertex
                                                     : kNone;
        if (element.mappingMode == kNone) return;
        FbxLayerArray<FbxVec2>& uvs = element.RequireDirectArray();
        file.ReadArrayField("UV", uvs);
        if (mode == 3 || mode == 7) return;
        element.referenceMode = FbxReferenceMode::kIndexToDirect;
        file.ReadArrayField("UVId", element.indexArray);
        for (std::int32_t& index : element.indexArray) {
            if (static_cast<std::uint32_t>(index) >= uvs.size()) index = 0;
        }
    }

    FbxFieldFile& file;
    const bool isMesh;
    const Objects& textures;
    FbxElementLayer& layer;
};

// Materials and textures

template <class T, void (*read)(FbxLegacyReadEngine&, T&)>
Objects ReadObjects(FbxLegacyReadEngine& engine, std::string_view field) {
    Objects objects;
    engine.file.ForEachField(field, [&] {
        T* const object = T::CreateInContainer(&engine.document, "");
        read(engine, *object);
        objects.push_back(object);
    });
    return objects;
}

/// Puts materials or textures into the element of a kind. The first one covers the whole surface, until
/// indices say something else.
template <class T>
void SetObjects(FbxGeometry& geometry, int kind, const Objects& objects) {
    if (objects.empty()) return;
    T& element = geometry.RequireLayer(0).RequireElement<T>(kind);
    element.mappingMode = kAllSame;
    element.referenceMode = FbxReferenceMode::kDirect;
    element.RequireDirectArray().Assign(objects);
}

}  // namespace

void ReadFbx5Layers(FbxLegacyReadEngine& engine, FbxGeometry& geometry) {
    constexpr int kFirstVersionWithSeparateLayers = 124;
    FbxFieldFile& file = engine.file;
    Objects textures;
    if (engine.options.materials) {
        SetObjects<FbxLayerElementMaterial>(
            geometry, Element::kMaterial,
            ReadObjects<FbxSurfacePhong, ReadFbx5InnerMaterial>(engine, "Material"));
    }
    if (engine.options.textures) {
        textures = ReadObjects<FbxFileTexture, ReadFbx5InnerTexture>(engine, "Texture");
    }
    const bool hasLayers = file.FieldCount("GeometryLayer") != 0;
    file.ForEachBlock("GeometryLayer", [&] {
        if (const FbxFieldBlock info(file, "LayerTextureInfo"); info) {
            TextureInfoReader(file, geometry, textures).Read();
        }
    });

    auto* const mesh = geometry.As<FbxMesh>();
    if (!mesh) return;
    if (engine.options.normals) ReadNormals(file, *mesh);
    ReadPolygonGroups(file, *mesh);
    ReadVertexColors(file, *mesh);
    ReadMaterialIndices(file, *mesh);
    ReadUVs(file, *mesh);
    if (textures.empty()) return;
    const bool isInFirstLayerToo = file.ReadIntField("GeometryVersion") < kFirstVersionWithSeparateLayers &&
                                   file.FieldCount("TextureId") != 0;
    if (!hasLayers || isInFirstLayerToo) {
        SetObjects<FbxLayerElementTexture>(geometry, Element::kDiffuse, textures);
        ReadTextureIndices(file, *mesh);
    }
}

}  // namespace fbxkit
