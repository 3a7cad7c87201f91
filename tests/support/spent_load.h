#pragma once

#include <memory>

#include "fbxkit/manager/io_settings.h"
#include "fbxkit/manager/load_budget.h"
#include "fbxkit/manager/manager.h"

namespace fbxkit::test {

/// While it lives, a load that can afford only so many more bytes.
class SpentLoad {
public:
    explicit SpentLoad(FbxKitManager& manager, std::int64_t bytesLeft = 0) : scope(manager, kFileSize) {
        manager.GetService<FbxLoadBudget>().Spend(FbxLoadBudget::GetLimit(kFileSize) - bytesLeft, "");
    }

private:
    static constexpr std::int64_t kFileSize =
        1'000'000;  // larger than any file to come, which then adds nothing

    FbxLoadBudget::Scope scope;
};

/// The same for the load of a file:
///
///     const LoadedScene loaded(path, LeavingBudget(1000));
inline auto LeavingBudget(std::int64_t size) {
    return [size, load = std::shared_ptr<SpentLoad>()](FbxIOSettings& settings) mutable {
        load = std::make_shared<SpentLoad>(*settings.GetManager(), size);
    };
}

}  // namespace fbxkit::test
