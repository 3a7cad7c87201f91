#include "fbxkit/registration/kit.h"

#include "fbxkit/deformation/cache_file.h"
#include "fbxkit/fileio/alembic/channels.h"
#include "fbxkit/fileio/format_registry.h"
#include "fbxkit/manager/io_settings_defaults.h"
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

void FbxFillIOSettings(FbxKitManager& manager, FbxIOSettings& settings) {
    FbxFillSharedIOSettings(settings);
    manager.GetFormatRegistry().FillReaderIOSettings(settings);
    manager.GetFormatRegistry().FillWriterIOSettings(settings);
}

std::unique_ptr<FbxKitManager> FbxCreateKitManager(void (*fillIOSettings)(FbxKitManager&, FbxIOSettings&)) {
    static const Vector<FbxOwnershipRule> ownership = ResolveOwnership(FbxGetLibraryClasses());
    std::unique_ptr<FbxKitManager> manager = FbxKitManager::Create({
        .classes = FbxGetLibraryClasses(),
        .ownership = ownership,
        .fillIOSettings = fillIOSettings,
    });
    FbxRegisterBuiltInFormats(manager->GetFormatRegistry());
    manager->GetService<FbxCacheFormats>().openAlembic = [](FbxKitManager& owner,
                                                            std::string_view path) -> Owned<FbxCacheFile> {
        return FbxAlembicCacheFile::Open(owner, path);
    };
    return manager;
}

}  // namespace fbxkit
