#include "fbxkit/manager/load_budget.h"

#include <algorithm>

#include "fbxkit/manager/manager.h"

namespace fbxkit {

FbxLoadBudget::Scope::Scope(FbxKitManager& manager, std::int64_t fileSize)
    : budget(manager.GetService<FbxLoadBudget>()) {
    if (budget.depth++ == 0) {
        budget.left = kReserve;
        budget.missing = nullptr;
        budget.largestFile = 0;
    }
    const std::int64_t growth = std::max<std::int64_t>(fileSize - budget.largestFile, 0);
    budget.left += kPerFileByte * growth;
    budget.largestFile += growth;
}

bool FbxLoadBudget::Spend(std::int64_t bytes, const char* content) {
    std::int64_t before = left;
    while (bytes <= before) {
        if (left.compare_exchange_weak(before, before - bytes)) return true;
    }
    ReportMissing(content);
    return false;
}

void FbxLoadBudget::ReportMissing(const char* content) {
    const char* nothing = nullptr;
    missing.compare_exchange_strong(nothing, content);
}

FbxUtf8String FbxLoadBudget::GetMissingContent() const {
    const char* const content = missing;
    return content ? FbxUtf8StringConcat("The scene is too large: ", content, " are missing")
                   : FbxUtf8String();
}

}  // namespace fbxkit
