#pragma once

#include "fbxkit/fileio/dxf/blocks.h"
#include "fbxkit/fileio/name_uniquifier.h"

namespace fbxkit {

class FbxIOSettings;
class FbxResultStatus;

/// Fills a scene with the surfaces of a drawing: a node for each layer, entity or block, as the option
/// "ObjectDerivation" wants it.
class FbxDxfSceneBuilder {
public:
    /// The text of the file has to outlive the builder. The status tells of meshes that had to be left out.
    FbxDxfSceneBuilder(FbxScene& scene, std::string_view text, const FbxIOSettings& settings,
                       FbxResultStatus& status);
    /// Throws FbxReadError.
    void BuildScene();
    /// A text for the user about surfaces that the scene lacks; "" when it has them all.
    FbxUtf8String GetMissingContent() const;

private:
    /// How entities become nodes: the values of the option.
    enum ObjectDerivation { kByLayer, kByEntity, kByBlock };

    // Sections and tables. False when the text ends before they do.

    bool ReadSections();
    bool ReadTables();
    void ReadLayers();
    bool ReadEntitySection();
    bool ReadEntities();
    bool ReadEntitiesByLayer();
    bool ReadBlockEntities();
    FbxNode* AddMeshNode(std::string_view name, const FbxDxfGeometry& geometry);
    void CreateReferenceNode();
    FbxDxfEntityReader::OnInsert InsertBlock() {
        return [this](const FbxDxfInsert& insert) { blocks.Insert(insert, *parent); };
    }

    FbxScene& scene;
    FbxNode* parent;  // of everything that the drawing shows
    bool hasReferenceNode;
    int derivation;
    bool weldsVertices;
    FbxDxfPairs pairs;
    FbxDxfLayerColors layerColors;
    FbxDxfEntityReader entities;
    FbxDxfEntityReader blockEntities;
    FbxDxfMeshBuilder meshes;
    FbxNameUniquifier names;
    FbxDxfBlocks blocks;
};

}  // namespace fbxkit
