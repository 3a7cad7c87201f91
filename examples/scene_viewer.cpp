// The example host: it loads a scene file and shows what is in it.
#include <meshloom.h>
#include <unistd.h>

#include <chrono>
#include <cmath>
#include <cstdio>
#include <string>
#include <utility>
#include <vector>

namespace {

constexpr int kListedNodes = 500;
constexpr std::size_t kWidestIndent = 90;

void ShowProgress(float progress) {
    constexpr int kWidth = 40;
    const int done = static_cast<int>(progress * kWidth);
    std::fprintf(stderr, "\r[%s%s] %3.0f %%", std::string(done, '#').c_str(),
                 std::string(kWidth - done, ' ').c_str(), progress * 100);
    if (progress == 1) std::fputs("\r\033[K", stderr);
}

/// Files may hold anything, also what moves the cursor of a terminal.
std::string Printable(const char* text) {
    std::string result = text;
    for (char& character : result) {
        if (static_cast<unsigned char>(character) < ' ' || character == 0x7F) character = '?';
    }
    return result;
}

int CountTriangles(const FbxMemoryNode& node) {
    int count = 0;
    for (int i = 0; i < node.indexGroupCount; ++i) count += node.indexGroups[i].triangleCount;
    return count;
}

/// Materials have no names. Here they go by their place in the list.
std::string DescribeMaterials(const FbxMemoryScene& scene, const FbxMemoryNode& node) {
    std::string text;
    for (int i = 0; i < node.indexGroupCount; ++i) {
        for (int m = 0; m < scene.materialCount; ++m) {
            if (scene.materials[m].id == node.indexGroups[i].materialId) text += " #" + std::to_string(m + 1);
        }
    }
    return text;
}

void ShowNode(const FbxMemoryScene& scene, const FbxMemoryNode& node, const std::string& indent) {
    if (node.vertexCount == 0) {
        std::printf("%s%s\n", indent.c_str(), node.name[0] ? Printable(node.name).c_str() : "(no mesh)");
        return;
    }
    std::printf("%-36s %8d vertices %8d triangles %s\n", (indent + Printable(node.name)).c_str(),
                node.vertexCount, CountTriangles(node), DescribeMaterials(scene, node).c_str());
}

/// Trees can be deeper than the stack of a thread, so this one is walked without recursion.
void ShowNodes(const FbxMemoryScene& scene) {
    struct Line {
        const FbxMemoryNode* node;
        std::string indent;
        bool isLast;
    };
    std::vector<Line> lines;  // the next one last
    const auto addChildren = [&](const FbxMemoryNode* const* children, int count, const std::string& indent) {
        for (int i = count - 1; i >= 0; --i) lines.push_back({children[i], indent, i == count - 1});
    };
    std::printf("%s\n", Printable(scene.name).c_str());
    addChildren(scene.children, scene.childCount, "");

    int nodes = 0, meshes = 0;
    long long vertices = 0, triangles = 0;
    while (!lines.empty()) {
        const auto [node, indent, isLast] = std::move(lines.back());
        lines.pop_back();
        if (++nodes <= kListedNodes) ShowNode(scene, *node, indent + (isLast ? "`- " : "|- "));
        meshes += node->vertexCount > 0;
        vertices += node->vertexCount;
        triangles += CountTriangles(*node);
        const bool isDeep = indent.size() > kWidestIndent;
        addChildren(node->children, node->childCount, isDeep ? indent : indent + (isLast ? "   " : "|  "));
    }
    if (nodes > kListedNodes) std::printf("... and %d more\n", nodes - kListedNodes);
    std::printf("\n%d nodes, %d with a mesh: %lld vertices, %lld triangles\n", nodes, meshes, vertices,
                triangles);
}

void ShowChannel(const char* name, const FbxMemoryMaterialChannel& channel) {
    const double* colour = channel.colour;
    if (colour[0] == 0 && colour[1] == 0 && colour[2] == 0 && !channel.texture[0]) return;
    std::printf("   %-12s %.2f %.2f %.2f  %s\n", name, colour[0], colour[1], colour[2],
                Printable(channel.texture).c_str());
}

void ShowMaterials(const FbxMemoryScene& scene) {
    for (int i = 0; i < scene.materialCount; ++i) {
        const FbxMemoryMaterial& material = scene.materials[i];
        std::printf("\nMaterial #%d", i + 1);
        if (material.shininess != 0) std::printf(", shininess %g", material.shininess);
        std::printf("\n");
        ShowChannel("emissive", material.emissive);
        ShowChannel("ambient", material.ambient);
        ShowChannel("diffuse", material.diffuse);
        ShowChannel("specular", material.specular);
        ShowChannel("transparent", material.transparent);
    }
}

/// To the millimetre; adding zero makes -0 plain.
void ShowPoint(const char* label, const double (&point)[3]) {
    const auto rounded = [](double value) { return std::round(value * 1000) / 1000 + 0.0; };
    std::printf("%s (%g, %g, %g)", label, rounded(point[0]), rounded(point[1]), rounded(point[2]));
}

}  // namespace

int main(int argumentCount, char** arguments) {
    if (argumentCount != 2) {
        std::fprintf(stderr, "usage: scene_viewer FILE\n");
        return 2;
    }
    FbxIOSetting settings;
    if (isatty(STDERR_FILENO)) settings.progress = ShowProgress;

    FbxMemoryScene* scene = nullptr;
    const auto start = std::chrono::steady_clock::now();
    const bool isSound = loadFbxMemory(arguments[1], &scene, &settings);
    const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
    if (!scene || (!isSound && scene->childCount == 0)) {
        std::fprintf(stderr, "scene_viewer can't load %s. %s\n", arguments[1], settings.message);
        freeFbxMemory(&scene);
        return 1;
    }

    ShowNodes(*scene);
    ShowMaterials(*scene);
    ShowPoint("\nBox from", scene->boxMinimum);
    ShowPoint(" to", scene->boxMaximum);
    std::printf(" metres\n");
    std::printf("Loaded in %.1f ms\n", time.count());
    if (!isSound) std::printf("The file has faults, so parts may be missing. %s\n", settings.message);
    freeFbxMemory(&scene);
}
