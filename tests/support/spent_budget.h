#pragma once

#include <memory>

#include "fbxkit/manager/io_settings.h"
#include "fbxkit/manager/load_budget.h"
#include "fbxkit/manager/manager.h"
#include "tests/support/loaded_scene.h"

namespace fbxkit::test {

/// Settings for a load that has spent its budget but for so many bytes:
///
///     const LoadedScene loaded(path, LeavingBudget(1000));
inline LoadedScene::Settings LeavingBudget(std::int64_t size) {
    return [size, load = std::shared_ptr<FbxLoadBudget::Scope>()](FbxIOSettings& settings) mutable {
        constexpr std::int64_t kFileSize =
            1'000'000;  // larger than that of the file, which then adds nothing
        FbxKitManager& manager = *settings.GetManager();
        load = std::make_shared<FbxLoadBudget::Scope>(manager, kFileSize);
        manager.GetService<FbxLoadBudget>().Spend(
            FbxLoadBudget::kReserve + FbxLoadBudget::kPerFileByte * kFileSize - size, "");
    };
}

}  // namespace fbxkit::test
