#include <memory>
#include <span>

#include "benchmarks/packed_array.h"
#include "benchmarks/ratio.h"
#include "benchmarks/terrain.h"
#include "fbxkit/fileio/fbx/fields/array.h"
#include "fbxkit/geometry/mesh.h"
#include "tests/support/loaded_scene.h"

namespace fbxkit::bench {
namespace {

/// From a file in memory to a scene, against inflating the arrays of the file and nothing else, in the same
/// way.
void LoadAMeshOfAMillionQuads(benchmark::State& state) {
    const auto terrain = std::make_unique<Terrain>();
    const std::vector<std::byte> file = test::WriteFbxFile(
        test::SceneFields({test::SceneObject("Geometry", 1, "Ground", "Mesh", terrain->ToFields())}));
    const PackedArray arrays[] = {PackedArray(terrain->vertices), PackedArray(terrain->corners),
                                  PackedArray(terrain->normals), PackedArray(terrain->uvs),
                                  PackedArray(terrain->uvIndices)};

    const auto kit = FbxCreateKitManager();
    const auto load = [&] {
        Owned<FbxMemoryStream> stream = MakeOwned<FbxMemoryStream>();
        stream->Open(file);
        FbxImporter* importer = FbxImporter::Create(kit.get(), "");
        FbxScene* scene = FbxScene::Create(kit.get(), "");
        const bool isRead =
            importer->InitializeFromFileObject(std::move(stream), &importer->GetIOSettings()) &&
            importer->Import(scene);
        const FbxMesh* mesh = scene->FindSrcObject<FbxMesh>("Ground");
        if (!isRead || !mesh || !importer->GetStatus().IsSuccess() || mesh->CountPolygons() != 1'000'000)
            state.SkipWithError("the file doesn't read");
        scene->Destroy();
        importer->Destroy();
    };
    const auto inflate = [&] {
        FbxInflater inflater;
        std::vector<std::unique_ptr<std::byte[]>> inflated;
        for (const PackedArray& array : arrays) {
            inflated.push_back(std::make_unique_for_overwrite<std::byte[]>(array.size));
            if (!inflater.Inflate(array.packed, inflated.back().get(), array.size))
                state.SkipWithError("an array doesn't inflate");
        }
    };
    MeasureRatio(state, load, inflate);
}

BENCHMARK(LoadAMeshOfAMillionQuads)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace fbxkit::bench
