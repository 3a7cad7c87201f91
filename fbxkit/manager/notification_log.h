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
    /// Until it has something to tell. A muted entry is never output.
    bool isMuted = true;
};

/// Collects what readers and checks want to tell the user: problems that a file has
/// and that didn't keep it from being read.
///
/// A manager has a log only when its host makes one before the import; until then
/// nothing is collected. Readers call FbxNotifyUser, or ask FbxKitManager::GetNotificationLog().
class FbxNotificationLog {
public:
    /// Answers the manager's log and makes it when there is none. With a file name, the messages of the
    /// manager's sink list also go into a file in the folder, behind the description.
    static FbxNotificationLog& Create(FbxKitManager& manager, std::string_view fileName = {},
                                      std::string_view description = {}, std::string_view folder = {});
    static void Destroy(FbxKitManager& manager);

    explicit FbxNotificationLog(FbxLogSinkList& sinks);
    ~FbxNotificationLog();
    FbxNotificationLog(const FbxNotificationLog&) = delete;
    FbxNotificationLog& operator=(const FbxNotificationLog&) = delete;

    // Collecting.

    /// Entries that every log has. Others get ids of their own.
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
    /// An entry that is there keeps what it says. Answers the id.
    int AddEntry(int id, std::string_view name, std::string_view description, int kind);
    /// A text that the entry has already isn't added again. Answers the index of the reference that was made,
    /// or -1 when there is no such entry.
    int AddDetail(int id, std::string_view text = {});

    // What was collected.

    int GetEntryCount() const { return static_cast<int>(records.size()); }
    const FbxNotificationEntry* GetEntry(int id) const;
    const FbxNotificationEntry* GetEntryAt(int index) const;

    /// One for each call of AddDetail, in order.
    struct Reference {
        const FbxNotificationEntry* entry;
        int detail;  // -1 for the whole entry
    };
    std::span<const Reference> GetReferences() const { return references; }

    // Output: to the device, to the text of the log and to the manager's log sinks.

    /// Shows a detail of an entry, or all of it for -1, and answers whether it could.
    using Device = std::function<bool(const FbxNotificationEntry& entry, int detail)>;
    void SetDevice(Device newDevice) { device = std::move(newDevice); }
    const FbxUtf8String& GetText() const { return text; }

    enum class Source { kEntries, kDetails };
    enum class Target { kEverywhere, kDeviceOnly };
    /// All entries or all references, or the one at the index. Answers whether the device showed everything.
    bool Output(Source source, int index = -1, Target target = Target::kEverywhere);
    bool OutputById(int id, Source source, Target target = Target::kEverywhere);
    bool OutputText(std::string_view name, std::string_view description, int kind,
                    Target target = Target::kEverywhere);

    /// Copies of what isn't muted and of one of the kinds; of references, each with its own detail.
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
