#include "fbxkit/fileio/fbx/objects/characters.h"

#include "fbxkit/fileio/fbx/objects/object_readers.h"
#include "fbxkit/fileio/fbx/read_engine.h"
#include "fbxkit/rigging/character.h"

namespace fbxkit {
namespace {

struct LinkBlock {
    std::string_view name;
    int link;
};
constexpr LinkBlock kLinkBlocks[] = {
    {"REFERENCE", kReferenceLink},
    {"LEFT_FLOOR", kLeftFloorContactLink},
    {"RIGHT_FLOOR", kRightFloorContactLink},
    {"LEFT_HANDFLOOR", kLeftHandFloorContactLink},
    {"RIGHT_HANDFLOOR", kRightHandFloorContactLink},
};

struct GroupBlock {
    std::string_view name;
    int group;
};
constexpr GroupBlock kGroupBlocks[] = {
    {"BASE", 0},      {"AUXILIARY", 1},  {"SPINE", 2},    {"NECK", 9},
    {"ROLL", 3},      {"SPECIAL", 4},    {"LEFTHAND", 5}, {"RIGHTHAND", 6},
    {"LEFTFOOT", 10}, {"RIGHTFOOT", 11}, {"PROPS", 7},    {"GAMEMODEPARENT", 8},
};

// How many of the first rows apply.
struct BlockCounts {
    std::size_t links;
    std::size_t groups;
};
constexpr BlockCounts CountsOf(FbxLinkBlocks blocks) {
    switch (blocks) {
        case FbxLinkBlocks::kCharacter:
            return {5, 11};
        case FbxLinkBlocks::kFbx5Character:
            return {5, 12};
        case FbxLinkBlocks::kControlSet:
            return {1, 10};
    }
    return {};
}

/// Calls `read` for each link in the block of a group. The name of the first link tells how to find their
/// numbers: by name, or, when it is empty, by place in the group.
void ReadGroup(FbxFieldFile& file, int group, const std::function<void(int)>& read) {
    int place = 0;
    bool hasNames = false;
    file.ForEachField("LINK", [&] {
        const std::string_view name = FbxObject::StripTypePrefix(file.NextString());
        if (place == 0) hasNames = !name.empty();
        FbxCharacter::GroupMember link = {group, place++};
        if (hasNames) link = FbxCharacter::FindGroupMemberByName(name, group);
        const int linkId = FbxCharacter::GetGroupMemberId(link.group, link.member);
        if (linkId < 0) return;
        if (const FbxFieldBlock block(file); block) read(linkId);
    });
}

/// Reads X, Y and Z from three fields. `absent` stands for a missing one.
FbxVec3 ReadAxes(FbxFieldFile& file, const char* const (&names)[3], double absent) {
    const double x = file.ReadDoubleField(names[0], absent);
    const double y = file.ReadDoubleField(names[1], absent);
    return {x, y, file.ReadDoubleField(names[2], absent)};
}

void ReadRotationSpace(FbxFieldFile& file, FbxCharacterLinkEntry& link) {
    file.ReadDouble3Field("PRE", link.preRotation);
    file.ReadDouble3Field("POST", link.postRotation);
    link.axisLength = file.ReadDoubleField("AXISLEN");
    link.rotationOrder = file.ReadIntField("ORDER");
    FbxTransformLimits& limits = link.rotationLimits;
    constexpr const char* kMinimumFields[] = {"XMINENABLE", "YMINENABLE", "ZMINENABLE"};
    constexpr const char* kMaximumFields[] = {"XMAXENABLE", "YMAXENABLE", "ZMAXENABLE"};
    for (int axis = 0; axis < 3; ++axis) {
        limits.SetMinEnabled(axis, file.ReadIntField(kMinimumFields[axis]) != 0);
        limits.SetMaxEnabled(axis, file.ReadIntField(kMaximumFields[axis]) != 0);
    }
    FbxVec3 end;
    file.ReadDouble3Field("MIN", end);
    limits.SetMin(end);
    file.ReadDouble3Field("MAX", end);  // the same as the minimum when it is absent
    limits.SetMax(end);
}

}  // namespace

void ReadCharacterLocks(FbxFieldFile& file, FbxCharacter& character) {
    character.FindProperty("LockXForm").Set(file.ReadBoolField("LOCK_XFORM"));
    character.FindProperty("LockPick").Set(file.ReadBoolField("LOCK_PICK"));
}

bool ReadCharacter(FbxReadEngine& engine, FbxCharacter& character) {
    FbxFieldFile& file = engine.file;
    const bool isVersion7 = file.GetVersionNumber() >= 7000;
    character.SetVersion(isVersion7 ? file.ReadIntField("Version") : 0);
    engine.ReadObjectProperties(character);
    if (!isVersion7) character.FindProperty("Characterize").Set(file.ReadBoolField("CHARACTERIZE"));
    ReadCharacterLocks(file, character);
    ForEachCharacterLink(file, FbxLinkBlocks::kCharacter,
                         [&](int linkId) { ReadCharacterLink(file, *character.GetLinkRecord(linkId)); });
    return true;
}

void ForEachCharacterLink(FbxFieldFile& file, FbxLinkBlocks blocks, const std::function<void(int)>& read) {
    const BlockCounts counts = CountsOf(blocks);
    for (const LinkBlock& row : std::span(kLinkBlocks).first(counts.links)) {
        if (const FbxFieldBlock block(file, row.name); block) read(row.link);
    }
    for (const GroupBlock& row : std::span(kGroupBlocks).first(counts.groups)) {
        if (const FbxFieldBlock block(file, row.name); block) ReadGroup(file, row.group, read);
    }
}

void ReadCharacterLink(FbxFieldFile& file, FbxCharacterLinkEntry& link) {
    const std::string_view name = file.ReadStringField("NAME");
    if (!name.empty()) link.templateName = name;
    link.translationOffset = ReadAxes(file, {"TOFFSETX", "TOFFSETY", "TOFFSETZ"}, 0);
    link.rotationOffset = ReadAxes(file, {"ROFFSETX", "ROFFSETY", "ROFFSETZ"}, 0);
    link.scalingOffset = ReadAxes(file, {"SOFFSETX", "SOFFSETY", "SOFFSETZ"}, 1);
    link.parentRotationOffset = ReadAxes(file, {"PARENTROFFSETX", "PARENTROFFSETY", "PARENTROFFSETZ"}, 0);
    link.hasRotationSpace = file.FieldCount("ROTATIONSPACE") != 0;
    if (const FbxFieldBlock block(file, "ROTATIONSPACE"); block) ReadRotationSpace(file, link);
}

}  // namespace fbxkit
