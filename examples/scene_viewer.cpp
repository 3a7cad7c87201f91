#include <cstdio>

// The example host: it loads a scene file and shows what is in it.

int main(int argumentCount, char** arguments) {
    if (argumentCount != 2) {
        std::fprintf(stderr, "usage: scene_viewer FILE\n");
        return 2;
    }
    std::fprintf(stderr, "scene_viewer can't load %s: the library has no loader yet.\n", arguments[1]);
    return 1;
}
