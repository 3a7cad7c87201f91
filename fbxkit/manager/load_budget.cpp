#include "fbxkit/manager/load_budget.h"

#include "fbxkit/manager/manager.h"

namespace fbxkit {

FbxLoadBudget::Scope::Scope(FbxKitManager& manager, std::int64_t fileSize)
    : budget(manager.GetService<FbxLoadBudget>()) {
    if (budget.depth++ == 0) {
        budget.left = kReserve;
        budget.usualTime = kUnlimited;
        budget.missing = nullptr;
        budget.largestFile = 0;
    }
    if (fileSize <= budget.largestFile) return;
    budget.left += GetLimit(fileSize) - GetLimit(budget.largestFile);
    budget.largestFile = fileSize;
    budget.usualTime = kUsualTimePerFileByte * fileSize;
}

bool FbxLoadBudget::Spend(std::int64_t bytes, const char* content) {
    if (Take(left, bytes)) return true;
    ReportMissing(content);
    return false;
}

bool FbxLoadBudget::Take(std::atomic<std::int64_t>& store, std::int64_t amount) {
    std::int64_t before = store;
    while (amount <= before) {
        if (store.compare_exchange_weak(before, before - amount)) return true;
    }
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
