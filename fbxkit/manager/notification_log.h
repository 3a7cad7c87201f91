#pragma once

#include <functional>
#include <span>
#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/manager/log_sink.h"

namespace fbxkit {

class FbxKitManager;

/// One kind of problem, with the things that have it.
struct FbxNotificationEntry {
    enum Kind : int { kError = 1, kWarning = 2, kInformation = 4, kAnyKind = 7 };

    int kind = kError;
    FbxUtf8String name;
    FbxUtf8String description;
    Vector<FbxUtf8String> details = {};
    /// Whether the entry is never output: true until it has something to tell.
    bool isMuted = true;
};

/// Collects what readers and checks want to tell the user: problems in a file that didn't keep it from being
/// read.
///
///     FbxNotificationLog& log = FbxNotificationLog::Create(manager);     // before the import
///     ...
///     using Log = FbxNotificationLog;                                    // after the import
///     for (const auto& entry : log.Select(FbxNotificationEntry::kAnyKind, Log::Source::kEntries))
///
/// Without a log nothing is collected. Readers call FbxNotifyUser, or ask
/// FbxKitManager::GetNotificationLog().
class FbxNotificationLog {
public:
    /// The manager's log, made when there is none. With a file name, the messages of the manager's sink list
    /// also go into a file in the folder, behind the description.
    static FbxNotificationLog& Create(FbxKitManager& manager, std::string_view fileName = {},
                                      std::string_view description = {}, std::string_view folder = {});
    static void Destroy(FbxKitManager& manager);

    explicit FbxNotificationLog(FbxLogSinkList& sinks);
    ~FbxNotificationLog();
    FbxNotificationLog(const FbxNotificationLog&) = delete;
    FbxNotificationLog& operator=(const FbxNotificationLog&) = delete;

    // Collecting.

    /// The entries that every log has. Others get ids of their own.
    enum EntryId : int {
        kNoBindPose = 0,
        kBindPoseWithoutRoot = 1,
        kBindPoseLacksParents = 2,
        kBindPoseLacksLinks = 3,
        kBindPoseLacksLinkParents = 4,
        kBindPoseMismatch = 5,
        kMediaNotEmbedded = 6,
        kFileProblems = 7,
    };
    /// Adds an entry and answers its id. One that is there already keeps what it says.
    int AddEntry(int id, std::string_view name, std::string_view description, int kind);
    /// Adds a reference to an entry, with a text if there is one; a text that the entry has already isn't
    /// stored again. Answers the index of the reference, or -1 when there is no such entry.
    int AddDetail(int id, std::string_view text = {});

    // What was collected.

    int GetEntryCount() const { return static_cast<int>(records.size()); }
    const FbxNotificationEntry* GetEntry(int id) const;
    const FbxNotificationEntry* GetEntryAt(int index) const;

    /// One mention of an entry, made by a call of AddDetail.
    struct Reference {
        const FbxNotificationEntry* entry;
        int detail;  // -1 for the whole entry
    };
    std::span<const Reference> GetReferences() const { return references; }

    // Output: to the device, to the text of the log and to the manager's log sinks.

    /// A function that shows a detail of an entry, or the whole entry for -1, and answers whether it could.
    using Device = std::function<bool(const FbxNotificationEntry& entry, int detail)>;
    void SetDevice(Device newDevice) { device = std::move(newDevice); }
    const FbxUtf8String& GetText() const { return text; }

    enum class Source { kEntries, kDetails };
    enum class Target { kEverywhere, kDeviceOnly };
    /// Outputs all entries or all references, or the one at the index. False when the device couldn't show
    /// everything.
    bool Output(Source source, int index = -1, Target target = Target::kEverywhere);
    bool OutputById(int id, Source source, Target target = Target::kEverywhere);
    /// Outputs entries that Select has answered, with all their details. False when the device could show
    /// none of them.
    bool Output(std::span<const FbxNotificationEntry> selected, Target target = Target::kEverywhere);
    bool OutputText(std::string_view name, std::string_view description, int kind,
                    Target target = Target::kEverywhere);

    /// Copies of the entries of these kinds that aren't muted. For references, one copy each with its own
    /// detail.
    Vector<FbxNotificationEntry> Select(int kinds, Source source) const;

private:
    struct Record {
        int id;
        FbxNotificationEntry entry;
        HashSet<FbxUtf8String> knownDetails;
    };
    Record* FindRecord(int id) const;
    Vector<Reference> Choose(Source source) const;
    bool Show(const FbxNotificationEntry& entry, int detail, Target target);
    void Write(const FbxNotificationEntry& entry, int detail);

    FbxLogSinkList& sinks;
    FbxLogFileSink fileSink;
    Device device;
    FbxUtf8String text;
    Vector<Owned<Record>> records;
    Vector<Reference> references;
};

/// Tells the user of a problem in the file that is being read.
void FbxNotifyUser(FbxKitManager& manager, std::string_view text);

}  // namespace fbxkit
