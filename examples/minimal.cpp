// The smallest host: names and sizes of what stands at the top of a scene.
#include <meshloom.h>

#include <cstdio>

int main(int argumentCount, char** arguments) {
    FbxIOSetting settings;
    FbxMemoryScene* scene = nullptr;
    if (!loadFbxMemory(argumentCount > 1 ? arguments[1] : "", &scene, &settings)) std::puts(settings.message);
    for (int i = 0; scene && i < scene->childCount; ++i) {
        std::printf("%s: %d vertices\n", scene->children[i]->name, scene->children[i]->vertexCount);
    }
    freeFbxMemory(&scene);
}
