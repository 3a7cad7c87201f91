#pragma once

#include <algorithm>
#include <atomic>
#include <cstdint>
#include <limits>

#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

class FbxKitManager;

/// What a load may cost beyond what its file holds.
///
/// Honest scenes are small files that unfold: components, instances, blocks, shared meshes, packed text. So a
/// file may cost a gigabyte or five seconds however small it is, and more the larger it is; only a load that
/// would exhaust the host ends. Whoever makes something that doesn't lie in the file, or lies there once and
/// is made many times, asks first:
///
///     FbxLoadBudget& budget = manager.GetService<FbxLoadBudget>();
///     if (!budget.Spend(kNodeSize, "copies of blocks")) return;  // the user learns what is missing
///
/// What was refused is missing whole, and never shown in another form. Several threads may spend at once.
class FbxLoadBudget {
public:
    // What a load may take, in bytes: so much with every file, and more for each byte of it.
    static constexpr std::int64_t kReserve = std::int64_t{1} << 30;
    static constexpr std::int64_t kPerFileByte = 10;
    /// Large files can be nothing but small things, such as groups of one polygon. They may take so much for
    /// each byte, without the reserve.
    static constexpr std::int64_t kPerByteOfSmallThings = 55;

    static constexpr std::int64_t GetLimit(std::int64_t fileSize) {
        return std::max(kReserve + kPerFileByte * fileSize, kPerByteOfSmallThings * fileSize);
    }

    /// A load, or a step of one: the outermost that lives begins with a new budget.
    class Scope {
    public:
        /// The size of the file that is read, in bytes. Of several files in one load, the largest counts.
        explicit Scope(FbxKitManager& manager, std::int64_t fileSize = 0);
        ~Scope() { --budget.depth; }
        Scope(const Scope&) = delete;
        Scope& operator=(const Scope&) = delete;

    private:
        FbxLoadBudget& budget;
    };

    /// Takes memory, roughly what the thing has in the scene and in the image. False when the load can't
    /// afford it; smaller things may still be had. The content, a literal in the plural, names for the user
    /// what is then missing.
    bool Spend(std::int64_t bytes, const char* content);
    /// Takes work without memory in the same way.
    bool SpendTime(std::int64_t nanoseconds, const char* content) {
        return Spend(nanoseconds / kNanosecondsPerByte, content);
    }
    /// Takes work that honest files ask for piece by piece, such as for each polygon. It is free as long as a
    /// file of this size can hold so many pieces: packed or shared, a few can come up millions of times.
    bool SpendUsualTime(std::int64_t nanoseconds, const char* content) {
        return Take(usualTime, nanoseconds) || SpendTime(nanoseconds, content);
    }

    /// The bytes that can still be spent, for what can also be made smaller.
    std::int64_t GetLeft() const { return left; }
    /// Says that something is missing which was refused for another reason than its price.
    void ReportMissing(const char* content);

    /// Tells the user that the scene is too large, and what is missing first of all; "" when nothing is.
    FbxUtf8String GetMissingContent() const;

private:
    static constexpr std::int64_t kNanosecondsPerByte = 5;  // what it takes to make and fill memory
    static constexpr std::int64_t kUsualTimePerFileByte = 1000;
    static constexpr std::int64_t kUnlimited = std::numeric_limits<std::int64_t>::max();

    static bool Take(std::atomic<std::int64_t>& store, std::int64_t amount);

    std::atomic<std::int64_t> left = kReserve;
    std::atomic<std::int64_t> usualTime = kUnlimited;  // nanoseconds; without a file there is no bound
    std::atomic<const char*> missing = nullptr;
    std::int64_t largestFile = 0;
    int depth = 0;
};

}  // namespace fbxkit
