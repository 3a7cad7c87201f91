#include "fbxkit/foundation/atomics.h"

#include <chrono>
#include <thread>

namespace fbxkit {

void FbxSleep(int milliseconds) {
    if (milliseconds > 0) {
        std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
    } else {
        std::this_thread::yield();
    }
}

}  // namespace fbxkit
