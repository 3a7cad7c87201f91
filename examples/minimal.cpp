// The smallest host: prints the names and sizes of the nodes at the top of a scene.
#include <meshloom.h>

#include <cstdio>

int main(int argumentCount, char** arguments) {
    if (argumentCount != 2) {
        std::puts("usage: minimal FILE");
        return 2;
    }
    FbxIOSetting settings;
    FbxMemoryScene* scene = nullptr;
    if (!loadFbxMemory(arguments[1], &scene, &settings)) std::puts(settings.message);
    for (int i = 0; scene && i < scene->childCount; ++i) {
        std::printf("%s: %d vertices\n", scene->children[i]->name, scene->children[i]->vertexCount);
    }
    freeFbxMemory(&scene);
}
