// A host in C: loads the crate of the examples and looks at what it got.
#include <meshloom.h>
#include <stdio.h>
#include <string.h>

int main(int argumentCount, char** arguments) {
    struct FbxIOSetting settings = {
        .axes = kFbxYUp, .unit = kFbxCentimetres, .materials = 1, .textures = 1, .animation = 1};
    struct FbxMemoryScene* scene = NULL;
    if (argumentCount != 2 || !loadFbxMemory(arguments[1], &scene, &settings)) {
        puts(settings.message);
        return 1;
    }
    bool isWhole = scene->childCount == 1 && scene->children[0]->childCount == 1 && scene->materialCount == 3;
    if (isWhole) {
        const struct FbxMemoryNode* crate = scene->children[0]->children[0];
        isWhole = strcmp(crate->name, "Crate") == 0 && crate->indexGroupCount == 2 &&
                  crate->indexGroups[0].triangleCount + crate->indexGroups[1].triangleCount == 12 &&
                  crate->vertices[crate->vertexCount - 1].colour[3] == 1;
    }
    freeFbxMemory(&scene);
    return isWhole && !scene ? 0 : 1;
}
