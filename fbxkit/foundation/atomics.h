#pragma once

#include <atomic>
#include <cstdint>

namespace fbxkit {

inline void FbxAtomicIncrement(std::int64_t* counter) {
    std::atomic_ref(*counter).fetch_add(1);
}
inline void FbxAtomicDecrement(std::int64_t* counter) {
    std::atomic_ref(*counter).fetch_sub(1);
}
/// Sets the flag to 1 and answers its former value.
inline std::int64_t FbxAtomicExchangeOne(std::int64_t* flag) {
    return std::atomic_ref(*flag).exchange(1);
}
/// Lets the thread sleep. With 0 milliseconds it gives up the rest of its time slice.
void FbxSleep(int milliseconds);

/// A lock for a few instructions: whoever waits for it spins.
class FbxSpinLock {
public:
    void Lock() {
        while (FbxAtomicExchangeOne(&held) != 0) FbxSleep(0);
    }
    void Unlock() { std::atomic_ref(held).store(0); }

private:
    alignas(std::atomic_ref<std::int64_t>::required_alignment) std::int64_t held = 0;
};

}  // namespace fbxkit
