// Selecting a section, and the check that it is whole.
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>

#include "fbxkit/fileio/fbx/fields/engine.h"

namespace fbxkit {

namespace {

constexpr FbxFieldFileId kIdentitySource = {0x58, 0xAB, 0xA9, 0xF0, 0x6C, 0xA2, 0xD8, 0x3F,
                                            0x4D, 0x47, 0x49, 0xA3, 0xB4, 0xB2, 0xE7, 0x3D};
constexpr FbxFieldFileId kCodeTable = {0xE2, 0x4F, 0x7B, 0x5F, 0xCD, 0xE4, 0xC8, 0x6D,
                                       0xDB, 0xD8, 0xFB, 0xD7, 0x40, 0x58, 0xC6, 0x78};

FbxFieldFileId Mix(FbxFieldFileId id, const FbxFieldFileId& key) {
    std::uint8_t previous = 64;
    for (std::size_t i = 0; i < id.size(); ++i) {
        id[i] = static_cast<std::uint8_t>(id[i] ^ previous ^ key[i]);
        previous = id[i];
    }
    return id;
}

// The digits of the creation time in another order.
FbxFieldFileId MakeTimeKey(const char* creationTime) {
    int year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0, millisecond = 0;
    std::sscanf(creationTime, "%9d-%9d-%9d %9d:%9d:%9d:%9d", &year, &month, &day, &hour, &minute, &second,
                &millisecond);
    const auto capped = [](int value, int least, int most) {
        return std::clamp(std::abs(value), least, most);
    };
    char text[17];
    std::snprintf(text, sizeof text, "%02d%02d%02d%02d%02d%04d%02d", capped(second, 0, 59),
                  capped(month, 1, 12), capped(hour, 0, 23), capped(day, 1, 31),
                  capped(millisecond / 10, 0, 99), capped(year, 0, 9999), capped(minute, 0, 59));
    FbxFieldFileId key;
    std::memcpy(key.data(), text, key.size());
    return key;
}

}  // namespace

FbxFieldFileId FbxMakeFileId(const char* creationTime) {
    return Mix(kIdentitySource, MakeTimeKey(creationTime));
}

FbxFieldFileId FbxMakeSectionCode(const FbxFieldFileId& fileId, const char* creationTime) {
    return Mix(Mix(fileId, kCodeTable), MakeTimeKey(creationTime));
}

// --- Selecting -------------------------------------------------------------------

bool FbxFieldEngine::SelectSection(int index) {
    if (section >= 0) return false;
    if (index < 0 || index >= static_cast<int>(sections.size())) {
        status.SetCode(kStatusFailure);
        return false;
    }
    if (index != parsedSection) {
        parsedSection = -1;
        arena.ReleaseTo({});
        const std::int64_t begin = sections[static_cast<std::size_t>(index)].begin;
        if (!Enter({begin, stream.GetSize()}) || (source.isBinary && !VerifyFileId())) {
            CloseSection();
            return FailAsCorrupted();
        }
        parsedSection = index;
    }
    depth = 0;
    section = index;
    if (source.isBinary) ReadPasswordToken();
    return true;
}

void FbxFieldEngine::CloseSection() {
    if (writer) FinishWriting();
    while (depth > 0) Leave();
    if (depth == 0) {
        // The fields of the top level stay for the next time.
        levels.front().scope->Rewind();
        arena.ReleaseTo(levels.front().after);
        depth = -1;
    }
    section = -1;
    hasPassword = false;
    passwordToken.Clear();
}

bool FbxFieldEngine::VerifyFileId() {
    FbxFieldFileId fileId = {};
    bool hasId = false;
    if (file.OpenField("FileId") && file.ValueCount() != 0) {
        const std::span<const std::byte> bytes = file.NextBlob();
        hasId = bytes.size() == fileId.size();
        if (hasId) std::memcpy(fileId.data(), bytes.data(), fileId.size());
    } else if (file.OpenField("Source")) {
        const std::string_view text = file.NextString();
        std::memcpy(fileId.data(), text.data(), std::min(text.size(), fileId.size()));
        hasId = true;
    }
    const bool hasTime = file.OpenField("CreationTime");
    const char* const creationTime = hasTime ? file.NextString().data() : "";
    GetScope()->Rewind();

    FbxFieldFileId code;
    const std::size_t codeSize = stream.ReadAt(GetScope()->GetEnd(), code.data(), code.size());
    if (!hasId && !hasTime) return codeSize == 0 || GetScope()->GetEnd() < sections.back().begin;
    return hasId && hasTime && codeSize == code.size() && code == FbxMakeSectionCode(fileId, creationTime);
}

void FbxFieldEngine::ReadPasswordToken() {
    for (const char* name : {"NodeId", "Param2a"}) {
        if (!file.OpenField(name) || file.ValueCount() == 0) continue;
        passwordToken = file.NextString();
        hasPassword = true;
        break;
    }
    GetScope()->Rewind();
}

// --- Blocks ----------------------------------------------------------------------

bool FbxFieldEngine::Enter(FbxFieldRange range) {
    const std::size_t next = static_cast<std::size_t>(depth + 1);
    if (next == levels.size()) levels.push_back({MakeOwned<FbxFieldScope>(), {}, {}});
    Level& level = levels[next];
    level.before = arena.GetMark();
    if (!level.scope->Parse(source, range, GetScope())) {
        arena.ReleaseTo(level.before);
        return false;
    }
    level.after = arena.GetMark();
    ++depth;
    return true;
}

void FbxFieldEngine::Leave() {
    arena.ReleaseTo(levels[static_cast<std::size_t>(depth)].before);
    --depth;
}

void FbxFieldEngine::Close() {
    CloseSection();
    stream.Close();
    sections.clear();
    levels = Vector<Level>();
    parsedSection = -1;
    text.Clear();
    arena.Clear();

    source.isBinary = false;
    source.isBigEndian = false;
    isBodyEncrypted = false;
    version = kVersionOfNoFile;
    isVersion2000OrLater = false;
    timeDefinition = FbxGetTimeScaleFlag();
    SetPath("");
    embeddedFolder.Clear();
    extractedFiles.clear();
}

// --- The calls of the file -------------------------------------------------------

int FbxFieldFile::ExtraSectionCount() const {
    return std::max(static_cast<int>(engine->sections.size()) - 1, 0);
}

bool FbxFieldFile::SelectSection(int index) {
    return engine->SelectSection(index);
}

void FbxFieldFile::CloseSection() {
    engine->CloseSection();
}

int FbxFieldFile::GetSelectedSection() const {
    return engine->section;
}

int FbxFieldFile::CurrentSectionVersion() const {
    return SectionVersionAt(engine->section);
}

int FbxFieldFile::SectionVersionAt(int index) const {
    if (index < 0 || index >= static_cast<int>(engine->sections.size())) return 0;
    return engine->sections[static_cast<std::size_t>(index)].version;
}

}  // namespace fbxkit
