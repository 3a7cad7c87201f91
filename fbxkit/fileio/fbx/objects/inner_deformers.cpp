#include "fbxkit/fileio/fbx/objects/inner_deformers.h"

#include <algorithm>

#include "fbxkit/deformation/blend_shape.h"
#include "fbxkit/deformation/blend_shape_channel.h"
#include "fbxkit/deformation/cluster.h"
#include "fbxkit/deformation/skin.h"
#include "fbxkit/documents/document.h"
#include "fbxkit/fileio/fbx/objects/cluster_fields.h"
#include "fbxkit/fileio/fbx/read_engine.h"
#include "fbxkit/geometry/geometry.h"
#include "fbxkit/geometry/shape.h"

namespace fbxkit {
namespace {

// Skins

void ReadCluster(FbxFieldFile& file, FbxCluster& cluster) {
    cluster.SetLinkName(file.NextString());
    const FbxFieldBlock block(file);
    if (!block) return;
    ReadClusterFields(file, cluster);
    constexpr int kFirstVersionWithFullNames = 6000;
    if (file.GetVersionNumber() < kFirstVersionWithFullNames) {
        cluster.SetLinkName(FbxObject::StripTypePrefix(cluster.GetLinkName()));
        cluster.SetAssociateModelName(FbxObject::StripTypePrefix(cluster.GetAssociateModelName()));
    }
    Vector<std::int32_t> indices = file.ReadListField<std::int32_t>("Indexes");
    cluster.SetIndexesAndWeights(std::move(indices), file.ReadListField<double>("Weights"));
}

FbxSkin& RequireSkin(FbxReadEngine& engine, FbxGeometry& geometry) {
    if (FbxDeformer* const skin = geometry.GetDeformer(0, FbxDeformerType::kSkin))
        return static_cast<FbxSkin&>(*skin);
    FbxSkin* const skin = FbxSkin::CreateInContainer(&engine.document, "");
    geometry.AddDeformer(skin);
    return *skin;
}

void ReadSkin(FbxReadEngine& engine, FbxGeometry& geometry) {
    engine.file.ForEachField("Link", [&] {
        FbxCluster* const cluster = FbxCluster::CreateInContainer(&engine.document, "");
        ReadCluster(engine.file, *cluster);
        RequireSkin(engine, geometry).AddCluster(cluster);
    });
}

// Blend shapes

/// Gives each point of the shape a normal. Those that the file lacks are zero.
void ReadShapeNormals(FbxReadEngine& engine, FbxShape& shape) {
    shape.InitNormals();
    if (!engine.options.normals) return;
    FbxLayerArray<FbxVec4>& normals = *shape.GetNormalsDirectArray();
    engine.file.ReadPointsField("Normals", normals);
    normals.Resize(shape.GetControlPointsCount());
}

void ReadShape(FbxReadEngine& engine, FbxShape& shape, const FbxGeometry& geometry) {
    FbxFieldFile& file = engine.file;
    const FbxFieldBlock block(file);
    if (!block) return;
    Vector<std::int32_t> indices;
    file.ReadArrayField("Indexes", indices);
    const int count = static_cast<int>(indices.size());
    // They stay, since the shape's other arrays go by their order; who uses them passes the bad ones over.
    const auto pointCount = static_cast<std::uint32_t>(geometry.GetControlPointsCount());
    if (std::ranges::any_of(
            indices, [=](std::int32_t index) { return static_cast<std::uint32_t>(index) >= pointCount; })) {
        engine.status.SetCodeFormatted(kStatusIndexOutOfRange,
                                       "Bad value in array (Shape) would cause an out of bounds access");
    }
    shape.SetControlPointIndices(std::move(indices));

    FbxLayerArray<FbxVec4>& points = shape.GetControlPointArray();
    file.ReadPointsField("Vertices", points);
    if (points.GetCount() > count) {
        engine.status.SetCodeFormatted(kStatusInvalidParameter,
                                       "[Shape] Bad number of elements in array (Control Points)");
    }
    shape.SetControlPointCount(count);
    ReadShapeNormals(engine, shape);
}

/// Shapes are called "BlendShape.Channel", or just "Channel".
struct ShapeName {
    explicit ShapeName(std::string_view name) {
        const std::size_t dot = name.rfind('.');
        channel = dot == name.npos ? name : name.substr(dot + 1);
        if (dot != name.npos) blendShape = name.substr(0, dot);
    }
    std::string_view blendShape;
    std::string_view channel;
};

void ReadBlendShape(FbxReadEngine& engine, FbxGeometry& geometry) {
    FbxFieldFile& file = engine.file;
    FbxBlendShape* blendShape = nullptr;
    file.ForEachField("Shape", [&] {
        const std::string_view name = FbxObject::StripTypePrefix(file.NextString());
        const ShapeName parts(name);
        if (!blendShape) {
            blendShape = FbxBlendShape::CreateInContainer(&engine.document, parts.blendShape);
            geometry.AddDeformer(blendShape);
        }
        FbxShape* const shape = FbxShape::CreateInContainer(&engine.document, name);
        ReadShape(engine, *shape, geometry);
        auto* const channel = FbxBlendShapeChannel::CreateInContainer(&engine.document, parts.channel);
        blendShape->AddChannel(channel);
        channel->AddTargetShape(shape);
    });
}

}  // namespace

void ReadInnerDeformers(FbxReadEngine& engine, FbxGeometry& geometry) {
    if (engine.options.links) ReadSkin(engine, geometry);
    if (engine.options.shapes) ReadBlendShape(engine, geometry);
}

}  // namespace fbxkit
