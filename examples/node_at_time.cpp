// A program on the scene model: prints where a node is at some time, in the axes and the unit of its file.
#include <cstdio>
#include <cstdlib>

#include "fbxkit/fileio/importer.h"
#include "fbxkit/registration/kit.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

using namespace fbxkit;

int main(int argumentCount, char** arguments) {
    if (argumentCount != 4) {
        std::puts("usage: node_at_time FILE NODE SECONDS");
        return 2;
    }
    const auto manager = FbxCreateKitManager();  // owns all that follows
    FbxScene* const scene = FbxScene::Create(manager.get(), "");
    FbxImporter* const importer = FbxImporter::Create(manager.get(), "");
    if (!importer->Initialize(arguments[1]) || !importer->Import(scene)) {
        std::puts(importer->GetStatus().GetMessage().GetText());
        return 1;
    }
    const FbxNode* const node = scene->GetRootNode()->FindChildNodeByName(arguments[2]);
    if (!node) {
        std::printf("There is no node \"%s\".\n", arguments[2]);
        return 1;
    }
    const FbxTimeValue time = FbxTimeValue::FromSeconds(std::atof(arguments[3]));
    const FbxTransformMatrix transform = node->ComputeGlobalTransformAt(time);
    const FbxVec4 place = transform.GetTranslation(), turn = transform.GetRotationEuler();
    std::printf("%s is at (%g, %g, %g), turned by (%g, %g, %g) degrees\n", node->GetName(), place.x, place.y,
                place.z, turn.x, turn.y, turn.z);
}
