#include "fbxkit/manager/notification_log.h"

#include <algorithm>

#include "fbxkit/foundation/folder.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/manager/manager.h"

namespace fbxkit {
namespace {

using Entry = FbxNotificationEntry;
using Log = FbxNotificationLog;

struct StandardEntry {
    int id;
    const char* name;
    const char* description;
    int kind;
};

constexpr StandardEntry kStandardEntries[] = {
    {Log::kNoBindPose, "BindPose - Invalid BindPose", "This object is not a BindPose.", Entry::kError},
    {Log::kBindPoseWithoutRoot, "BindPose - Invalid Argument", "The pRoot pointer is NULL.", Entry::kError},
    {Log::kBindPoseLacksParents, "BindPose - Incomplete BindPose [nodes parents]",
     "The following parent and/or ancestor node(s) is/are not part of the BindPose definition.",
     Entry::kWarning},
    {Log::kBindPoseLacksLinks, "BindPose - Incomplete BindPose [link nodes]",
     "The following Link node(s) is/are not part of the BindPose definition.", Entry::kWarning},
    {Log::kBindPoseLacksLinkParents, "BindPose - Incomplete BindPose [link nodes parents]",
     "The following parent and/or ancestor node of the Link(s) is/are not part of the BindPose definition.",
     Entry::kWarning},
    {Log::kBindPoseMismatch, "BindPose - Mismatched Matrices",
     "The relative matrix of the following link(s) do not match the one stored in the BindPose definition.",
     Entry::kWarning},
    {Log::kFileProblems, "Reading or writing file.",
     "While reading or writing a file the following notifications have been raised.", Entry::kWarning},
    {Log::kMediaNotEmbedded, "Embed Media:",
     "The following texture(s) will not be embedded in your scene, as the plug-in cannot locate them:",
     Entry::kWarning},
};

struct Severity {
    int kind;
    const char* label;
    FbxLogKind logKind;
};
constexpr Severity kSeverities[] = {
    {Entry::kError, "[ERROR  ] ", FbxLogKind::kError},
    {Entry::kWarning, "[WARNING] ", FbxLogKind::kWarning},
    {Entry::kInformation, "[INFO   ] ", FbxLogKind::kInfo},
};

const Severity& SeverityOf(int kind) {
    for (const Severity& severity : kSeverities) {
        if (kind & severity.kind) return severity;
    }
    return kSeverities[0];
}

/// The detail at an index, or all details for -1.
std::span<const FbxUtf8String> DetailsAt(const Entry& entry, int index) {
    const std::span<const FbxUtf8String> all = entry.details;
    return index < 0 ? all : all.subspan(index, 1);
}

}  // namespace

// Life

Log& FbxNotificationLog::Create(FbxKitManager& manager, std::string_view fileName,
                                std::string_view description, std::string_view folder) {
    if (FbxNotificationLog* existing = manager.GetNotificationLog()) return *existing;
    auto log = MakeOwned<FbxNotificationLog>(manager.GetLogSinkList());
    if (!fileName.empty()) {
        const FbxUtf8String parent = folder.empty() ? FbxGetTempFolder() : FbxUtf8String(folder);
        const FbxUtf8String path = FbxPathClean(FbxUtf8StringConcat(parent, '/', fileName));
        FbxFolderCreate(FbxPathGetFolder(path));
        log->fileSink.Open(path, false);
        log->sinks.Add(log->fileSink);
        log->sinks.Send(FbxLogMsg(FbxLogKind::kInfo, description));
    }
    manager.SetNotificationLog(std::move(log));
    return *manager.GetNotificationLog();
}

void FbxNotificationLog::Destroy(FbxKitManager& manager) {
    manager.SetNotificationLog(nullptr);
}

FbxNotificationLog::FbxNotificationLog(FbxLogSinkList& sinks) : sinks(sinks) {
    for (const StandardEntry& entry : kStandardEntries) {
        AddEntry(entry.id, entry.name, entry.description, entry.kind);
    }
}

FbxNotificationLog::~FbxNotificationLog() {
    sinks.Remove(fileSink);
}

// Collecting

Log::Record* FbxNotificationLog::FindRecord(int id) const {
    const auto found = std::ranges::find(records, id, [](const auto& record) { return record->id; });
    return found == records.end() ? nullptr : found->get();
}

int FbxNotificationLog::AddEntry(int id, std::string_view name, std::string_view description, int kind) {
    if (!FindRecord(id)) {
        records.push_back(MakeOwned<Record>());
        records.back()->id = id;
        records.back()->entry = {.kind = kind, .name = name, .description = description};
    }
    return id;
}

int FbxNotificationLog::AddDetail(int id, std::string_view detail) {
    Record* record = id < 0 ? nullptr : FindRecord(id);
    if (!record) return -1;
    record->entry.isMuted = false;
    const bool isNew = !detail.empty() && record->knownDetails.insert(detail).second;
    if (isNew) record->entry.details.emplace_back(detail);
    references.push_back({&record->entry, isNew ? static_cast<int>(record->entry.details.size()) - 1 : -1});
    return static_cast<int>(references.size()) - 1;
}

const Entry* FbxNotificationLog::GetEntry(int id) const {
    const Record* record = FindRecord(id);
    return record ? &record->entry : nullptr;
}

const Entry* FbxNotificationLog::GetEntryAt(int index) const {
    return index >= 0 && index < GetEntryCount() ? &records[index]->entry : nullptr;
}

Vector<Entry> FbxNotificationLog::Select(int kinds, Source source) const {
    Vector<Entry> selected;
    for (const auto& [entry, detail] : Choose(source)) {
        if (entry->isMuted || !(entry->kind & kinds)) continue;
        selected.push_back(
            {.kind = entry->kind, .name = entry->name, .description = entry->description, .isMuted = false});
        if (source == Source::kDetails && detail == -1) continue;
        const std::span<const FbxUtf8String> details = DetailsAt(*entry, detail);
        selected.back().details.assign(details.begin(), details.end());
    }
    return selected;
}

// Output

Vector<Log::Reference> FbxNotificationLog::Choose(Source source) const {
    if (source == Source::kDetails) return references;
    Vector<Reference> entries;
    for (const auto& record : records) entries.push_back({&record->entry, -1});
    return entries;
}

bool FbxNotificationLog::Output(Source source, int index, Target target) {
    Vector<Reference> chosen = Choose(source);
    if (index != -1) {
        if (index < 0 || index >= std::ssize(chosen)) return false;
        chosen = {chosen[index]};
    }
    bool isShown = true;
    for (const auto& [entry, detail] : chosen) isShown &= Show(*entry, detail, target);
    return isShown;
}

bool FbxNotificationLog::OutputById(int id, Source source, Target target) {
    const Entry* wanted = GetEntry(id);
    if (!wanted) return false;
    if (source == Source::kEntries) return Show(*wanted, -1, target);
    bool isShown = false;
    for (const auto& [entry, detail] : references) {
        if (entry == wanted) isShown = Show(*entry, detail, Target::kDeviceOnly);
    }
    if (target == Target::kEverywhere) Write(*wanted, -1);
    return isShown;
}

bool FbxNotificationLog::Output(std::span<const Entry> selected, Target target) {
    bool isAnyShown = false;
    for (const Entry& entry : selected) isAnyShown |= Show(entry, -1, target);
    return isAnyShown;
}

bool FbxNotificationLog::OutputText(std::string_view name, std::string_view description, int kind,
                                    Target target) {
    return Show({.kind = kind, .name = name, .description = description, .isMuted = false}, -1, target);
}

bool FbxNotificationLog::Show(const Entry& entry, int detail, Target target) {
    if (entry.isMuted) return true;
    const bool isShown = !device || device(entry, detail);
    if (target == Target::kEverywhere) Write(entry, detail);
    return isShown;
}

void FbxNotificationLog::Write(const Entry& entry, int detail) {
    if (entry.isMuted) return;
    const Severity& severity = SeverityOf(entry.kind);
    FbxUtf8String line = FbxUtf8StringConcat(severity.label, entry.name, " - ", entry.description);
    for (const FbxUtf8String& one : DetailsAt(entry, detail)) line.Append(' ').Append(one);
    text += line;
    sinks.Send(FbxLogMsg(severity.logKind, line));
}

void FbxNotifyUser(FbxKitManager& manager, std::string_view text) {
    if (FbxNotificationLog* log = manager.GetNotificationLog()) log->AddDetail(Log::kFileProblems, text);
}

}  // namespace fbxkit
