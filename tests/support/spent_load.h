#pragma once

#include "fbxkit/manager/load_budget.h"
#include "fbxkit/manager/manager.h"

namespace fbxkit::test {

/// While it lives, a load that can afford only a few more megabytes.
class SpentLoad {
public:
    explicit SpentLoad(FbxKitManager& manager, int megabytesLeft = 0)
        : reserve(CountReserve(manager)), scope(manager) {
        manager.GetService<FbxLoadBudget>().Spend(reserve - std::int64_t{1'000'000} * megabytesLeft, "");
    }

private:
    static std::int64_t CountReserve(FbxKitManager& manager) {
        const FbxLoadBudget::Scope scope(manager);
        std::int64_t count = 0;
        for (std::int64_t bytes = std::int64_t{1} << 40; bytes > 0; bytes /= 2)
            if (manager.GetService<FbxLoadBudget>().Spend(bytes, "")) count += bytes;
        return count;
    }

    std::int64_t reserve;
    FbxLoadBudget::Scope scope;
};

}  // namespace fbxkit::test
