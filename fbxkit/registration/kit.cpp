#include "fbxkit/registration/kit.h"

#include "fbxkit/deformation/cache_file.h"
#include "fbxkit/fileio/alembic/channels.h"
#include "fbxkit/fileio/format_registry.h"
#include "fbxkit/registration/classes.h"
#include "fbxkit/registration/formats.h"

namespace fbxkit {
namespace {

struct OwnershipRow {
    const char* owner;
    const char* source;
    const char* soleUser = "";
};

constexpr OwnershipRow kOwnership[] = {
    {"FbxScene", "FbxObject"},      {"FbxNode", "FbxNodeAttribute", "FbxNode"},
    {"FbxNode", "FbxConstraint"},   {"FbxNode", "FbxDeformer"},
    {"FbxGeometry", "FbxDeformer"}, {"FbxGeometry", "FbxGeometryWeightedMap"},
    {"FbxSkin", "FbxCluster"},
};

Vector<FbxOwnershipRule> ResolveOwnership(const FbxClassRegistry& classes) {
    Vector<FbxOwnershipRule> rules;
    for (const OwnershipRow& row : kOwnership) {
        rules.push_back({classes.FindByName(row.owner), classes.FindByName(row.source),
                         classes.FindByName(row.soleUser)});
    }
    return rules;
}

}  // namespace

std::unique_ptr<FbxKitManager> FbxCreateKitManager() {
    static const Vector<FbxOwnershipRule> ownership = ResolveOwnership(FbxGetLibraryClasses());
    std::unique_ptr<FbxKitManager> manager = FbxKitManager::Create({
        .classes = FbxGetLibraryClasses(),
        .ownership = ownership,
        .fillIOSettings =
            [](FbxKitManager& owner, FbxIOSettings& settings) {
                owner.GetFormatRegistry().FillReaderIOSettings(settings);
                owner.GetFormatRegistry().FillWriterIOSettings(settings);
            },
    });
    FbxRegisterBuiltInFormats(manager->GetFormatRegistry());
    manager->GetService<FbxCacheFormats>().openAlembic = [](std::string_view path) -> Owned<FbxCacheFile> {
        return FbxAlembicCacheFile::Open(path);
    };
    return manager;
}

}  // namespace fbxkit
