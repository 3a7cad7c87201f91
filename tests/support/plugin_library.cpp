// What somebody who extends the library writes: two plug-ins, of which one never works, and a file format
// to read and to write.
#include <memory>

#include "fbxkit/fileio/format_registry.h"
#include "fbxkit/manager/plugin.h"
#include "tests/support/plugin_counts.h"

namespace {

class HairPlugin final : public fbxkit::FbxPlugin {
public:
    using FbxPlugin::FbxPlugin;
    bool OnInitialize() override {
        ++GetCounts().started;
        return true;
    }
    bool OnTerminate() override {
        ++GetCounts().ended;
        return true;
    }

private:
    fbxkit::test::PluginCounts& GetCounts() const {
        return *static_cast<fbxkit::test::PluginCounts*>(GetData().userValue);
    }
};

class BrokenPlugin final : public fbxkit::FbxPlugin {
public:
    using FbxPlugin::FbxPlugin;
    bool OnInitialize() override { return false; }
    bool OnTerminate() override { return false; }
};

}  // namespace

extern "C" {

void FBXPluginRegistration(fbxkit::FbxPluginModule& module, void* library) {
    using fbxkit::FbxPluginDefinition;
    module.AddPlugin(std::make_unique<BrokenPlugin>(FbxPluginDefinition{"Broken", "1.0"}, library));
    module.AddPlugin(std::make_unique<HairPlugin>(FbxPluginDefinition{"Hair", "2.1"}, library));
}

fbxkit::Owned<fbxkit::FbxFormatReader> CreateReader(fbxkit::FbxImporter&) {
    return nullptr;
}

const void* GetInfoReader(fbxkit::FbxFormatInfoKind kind, int) {
    static const char* const extensions[] = {"hair", "fur", nullptr};
    static const char* const descriptions[] = {"Hair (*.hair)", "Fur (*.fur)", nullptr};
    static const char* const versions[] = {"1.0", "2.0", nullptr};
    switch (kind) {
        case fbxkit::FbxFormatInfoKind::kExtensions:
            return extensions;
        case fbxkit::FbxFormatInfoKind::kDescriptions:
            return descriptions;
        case fbxkit::FbxFormatInfoKind::kVersions:
            return versions;
        default:
            return nullptr;
    }
}

/// Writes only fur.
fbxkit::Owned<fbxkit::FbxFormatWriter> CreateWriter(fbxkit::FbxIOBase&, int variant) {
    return variant == 1 ? fbxkit::MakeOwned<fbxkit::FbxFormatWriter>() : nullptr;
}

const void* GetInfoWriter(fbxkit::FbxFormatInfoKind kind, int extension) {
    return GetInfoReader(kind, extension);
}
}
