#pragma once

#include "fbxkit/fileio/collada/context.h"

namespace fbxkit {

struct FbxFileFacts;

/// Fills a scene with the visual scene that a Collada document chooses, and with the document's settings.
class FbxColladaSceneBuilder {
public:
    /// The root is that of the document, which has to outlive the builder. The path is that of the file,
    /// and `onlyStill` as in kImportOnlyStillOption.
    FbxColladaSceneBuilder(FbxScene& scene, _xmlNode* root, std::string_view path, const FbxFileFacts& facts,
                           bool onlyStill);
    /// Throws FbxReadError for another kind of document. What is damaged is left out.
    void BuildScene();
    /// What the scene lacks of what the document shows, as a text for the user; "" when nothing is missing.
    const FbxUtf8String& GetMissingContent() const { return context.GetMissingContent(); }

private:
    void CheckVersion() const;
    void StoreSettings() const;
    void ImportVisualScene();

    FbxColladaContext context;
    const FbxFileFacts& facts;
};

}  // namespace fbxkit
