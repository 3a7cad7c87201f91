// The example host: it loads a scene file and shows what is in it.
#include <meshloom.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <string>
#include <unordered_map>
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

/// Replaces control characters: a text from a file could move the cursor of the terminal.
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

/// The places of materials in the scene's list, from 1 on, by the ids of the materials.
using MaterialNumbers = std::unordered_map<std::int32_t, int>;

/// Names the materials of a node by their places in the scene's list: they have no names of their own.
std::string DescribeMaterials(const MaterialNumbers& numbers, const FbxMemoryNode& node) {
    std::string text;
    for (int i = 0; i < node.indexGroupCount; ++i) {
        const auto found = numbers.find(node.indexGroups[i].materialId);
        if (found != numbers.end()) text += " #" + std::to_string(found->second);
    }
    return text;
}

/// One node of the tree, in a list where parents stand before their children. The first line is the scene.
struct Line {
    const FbxMemoryNode* node;
    std::size_t parent;
    bool leadsToMesh = false;  // as do all that are shown
    bool isLast = false;       // of the shown children of its parent
    std::string indent = "";   // of its children
};

/// Trees can be deeper than the stack of a thread, so this one is walked without recursion.
std::vector<Line> ListNodes(const FbxMemoryScene& scene) {
    std::vector<Line> lines{{nullptr, 0}};
    std::vector<Line> open;  // the next one last
    const auto addChildren = [&](const FbxMemoryNode* const* children, int count) {
        for (int i = count - 1; i >= 0; --i) open.push_back({children[i], lines.size() - 1});
    };
    addChildren(scene.children, scene.childCount);
    while (!open.empty()) {
        lines.push_back(open.back());
        open.pop_back();
        addChildren(lines.back().node->children, lines.back().node->childCount);
    }

    for (std::size_t i = lines.size() - 1; i > 0; --i) {
        Line &line = lines[i], &parent = lines[line.parent];
        line.leadsToMesh |= line.node->vertexCount > 0;
        line.isLast = line.leadsToMesh && !parent.leadsToMesh;
        parent.leadsToMesh |= line.leadsToMesh;
    }
    return lines;
}

void ShowNode(const MaterialNumbers& numbers, const FbxMemoryNode& node, const std::string& indent) {
    if (node.vertexCount == 0) {
        std::printf("%s%s\n", indent.c_str(), node.name[0] ? Printable(node.name).c_str() : "(no mesh)");
        return;
    }
    std::printf("%-36s %8d vertices %8d triangles %s\n", (indent + Printable(node.name)).c_str(),
                node.vertexCount, CountTriangles(node), DescribeMaterials(numbers, node).c_str());
}

/// Branches without a mesh are only counted.
void ShowNodes(const FbxMemoryScene& scene) {
    std::printf("%s\n", Printable(scene.name).c_str());
    MaterialNumbers numbers;
    for (int i = 0; i < scene.materialCount; ++i) numbers.emplace(scene.materials[i].id, i + 1);
    std::vector<Line> lines = ListNodes(scene);
    int shown = 0, meshes = 0;
    long long vertices = 0, triangles = 0;
    for (std::size_t i = 1; i < lines.size(); ++i) {
        Line& line = lines[i];
        if (!line.leadsToMesh) continue;
        const std::string& indent = lines[line.parent].indent;
        if (++shown <= kListedNodes) ShowNode(numbers, *line.node, indent + (line.isLast ? "`- " : "|- "));
        line.indent = indent.size() > kWidestIndent ? indent : indent + (line.isLast ? "   " : "|  ");
        meshes += line.node->vertexCount > 0;
        vertices += line.node->vertexCount;
        triangles += CountTriangles(*line.node);
    }
    if (shown > kListedNodes) std::printf("... and %d more\n", shown - kListedNodes);
    std::printf("\n%zu nodes, %d with a mesh: %lld vertices, %lld triangles\n", lines.size() - 1, meshes,
                vertices, triangles);
}

void ShowChannel(const char* name, const FbxMemoryMaterialChannel& channel) {
    const double* colour = channel.colour;
    if (colour[0] == 0 && colour[1] == 0 && colour[2] == 0 && !channel.texture[0]) return;
    const bool isMissing = channel.texture[0] && access(channel.texture, F_OK) != 0;
    std::printf("   %-12s %.2f %.2f %.2f  %s%s\n", name, colour[0], colour[1], colour[2],
                Printable(channel.texture).c_str(), isMissing ? " (missing)" : "");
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

/// Shows the box with four digits for its longest side.
void ShowBox(const FbxMemoryScene& scene) {
    double longest = 0;
    for (int i = 0; i < 3; ++i) longest = std::max(longest, scene.boxMaximum[i] - scene.boxMinimum[i]);
    if (!(longest > 0)) return;
    const double step = std::pow(10, std::floor(std::log10(longest)) - 3);
    const auto show = [&](const char* label, const double* point) {
        const auto rounded = [&](double value) { return std::round(value / step) * step + 0.0; };  // -0 is 0
        std::printf("%s (%g, %g, %g)", label, rounded(point[0]), rounded(point[1]), rounded(point[2]));
    };
    show("\nBox from", scene.boxMinimum);
    show(" to", scene.boxMaximum);
    std::printf(" metres, Z up\n");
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
    ShowBox(*scene);
    std::printf("Loaded in %.1f ms\n", time.count());
    if (!isSound) std::printf("The file has faults, so parts may be missing. %s\n", settings.message);
    freeFbxMemory(&scene);
}
