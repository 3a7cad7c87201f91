#include "fbxkit/object/event.h"

#include <mutex>

#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

int FbxEventRecord::GetTypeIdForName(std::string_view name) {
    static std::mutex mutex;
    static HashMap<FbxUtf8String, int> ids;
    constexpr int kFirstId = 2;
    const std::scoped_lock lock(mutex);
    return ids.emplace(name, kFirstId + static_cast<int>(ids.size())).first->second;
}

void FbxEventHandlerList::Send(const FbxEventRecord& event) const {
    const int type = event.GetTypeId();
    const std::size_t count = handlers.size();
    for (std::size_t i = 0; i < count; ++i) {
        if (handlers[i]->GetEventTypeId() == type) handlers[i]->Handle(event);
    }
}

}  // namespace fbxkit
