#include "fbxkit/fileio/fbx/legacy/version5_characters.h"

#include "fbxkit/fileio/fbx/legacy/engine.h"
#include "fbxkit/fileio/fbx/objects/characters.h"
#include "fbxkit/rigging/character.h"
#include "fbxkit/rigging/control_set_plug.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {
namespace {

/// The node that the current block is about, or null.
FbxNode* ReadModelReference(FbxLegacyReadEngine& engine) {
    const std::string_view name = FbxObject::StripTypePrefix(engine.file.ReadStringField("MODEL"));
    return engine.FindObject<FbxNode>(FbxUtf8StringConcat("Model::", name));
}

// Settings of the solver

void SetValue(const FbxCharacterLegacyParameter& parameter, double value) {
    FbxPropertyRef property = parameter.value;
    switch (property.GetTypeCode()) {
        case FbxTypeCode::kBool:
            property.Set(value > 0);
            break;
        case FbxTypeCode::kVector: {
            FbxVec4 vector = property.Get<FbxVec3>();
            vector[parameter.component] = value;
            property.Set(FbxToVec3(vector));
            break;
        }
        default:
            property.Set(value);
            break;
    }
}

void ReadParameter(FbxFieldFile& file, const FbxCharacter& character) {
    FbxCharacterLegacyParameter parameter = character.FindLegacyParameter(file.ReadStringField("NAME"));
    if (parameter.value.IsValid()) {
        SetValue(parameter, file.ReadDoubleField("VALUE0", file.ReadDoubleField("VALUE")));
        const double minimum = file.ReadDoubleField("MIN");
        parameter.value.SetLimits(minimum, file.ReadDoubleField("MAX"));
    }
    const int mode = file.ReadIntField("MODE");
    if (parameter.mode.GetTypeCode() == FbxTypeCode::kBool) {
        parameter.mode.Set(mode == 1);
    } else {
        parameter.mode.Set(mode);
    }
}

// Control rigs

void ReadEffector(FbxLegacyReadEngine& engine, FbxCharacterControlSet& controls) {
    FbxFieldFile& file = engine.file;
    const int id = FbxCharacterControlSet::GetEffectorIdByName(file.ReadStringField("NAME"));
    FbxCharacterEffector effector;
    if (const FbxCharacterEffector* known = controls.GetEffector(id)) effector = *known;
    effector.node = ReadModelReference(engine);
    if (!effector.node) return;
    const auto readFlag = [&](const char* name, bool& flag) { flag = file.ReadIntField(name, flag) != 0; };
    readFlag("SHOW", effector.show);
    readFlag("TACTIVE", effector.translationActive);
    readFlag("RACTIVE", effector.rotationActive);
    readFlag("CANDIDATE_TACTIVE", effector.candidateTranslationActive);
    readFlag("CANDIDATE_RACTIVE", effector.candidateRotationActive);
    controls.SetEffector(id, effector);
}

void ReadAuxEffector(FbxLegacyReadEngine& engine, FbxCharacterControlSet& controls) {
    const int id = FbxCharacterControlSet::GetEffectorIdByName(engine.file.ReadStringField("NAME"));
    if (FbxNode* node = ReadModelReference(engine)) controls.SetEffectorAux(id, node, 1);
}

void ReadControlSet(FbxLegacyReadEngine& engine, FbxCharacterControlSet& controls) {
    FbxFieldFile& file = engine.file;
    controls.SetType(file.ReadIntField("TYPE", controls.GetType()));
    controls.SetLockXForm(file.ReadIntField("LOCK_XFORM") != 0);
    controls.SetLockPick(file.ReadIntField("LOCK_PICK") != 0);
    ForEachCharacterLink(file, FbxLinkBlocks::kControlSet, [&](int linkId) {
        FbxNode* const node = ReadModelReference(engine);
        const FbxUtf8String templateName = file.ReadStringField("NAME");
        if (node || !templateName.IsEmpty()) controls.SetLink(linkId, {node, templateName});
    });
    if (const FbxFieldBlock block(file, "EFFECTOR"); block) {
        file.ForEachBlock("LINK", [&] { ReadEffector(engine, controls); });
    }
    if (const FbxFieldBlock block(file, "EFFECTOR_AUX1"); block) {
        file.ForEachBlock("LINK", [&] { ReadAuxEffector(engine, controls); });
    }
}

// Characters

/// What a character takes its movement from. The index counts the characters of the file from 0.
struct Input {
    FbxCharacter* character;
    FbxCharacterInputType type;
    int characterIndex;
};

Input ReadCharacterBlock(FbxLegacyReadEngine& engine, FbxCharacter& character) {
    FbxFieldFile& file = engine.file;
    character.SetVersion(0);
    character.FindProperty("Characterize").Set(file.ReadBoolField("CHARACTERIZE"));
    ReadCharacterLocks(file, character);
    ForEachCharacterLink(file, FbxLinkBlocks::kFbx5Character, [&](int linkId) {
        FbxCharacterLinkEntry link;
        link.node = ReadModelReference(engine);
        ReadCharacterLink(file, link);
        character.AssignLink(linkId, link);
    });
    if (const FbxFieldBlock block(file, "FILTERSET"); block) {
        file.ForEachBlock("PARAM", [&] { ReadParameter(file, character); });
    }
    for (const char* name : {"CONTROLSET", "MB_CONTROLSET"}) {
        const FbxFieldBlock block(file, name);
        if (!block) continue;
        ReadControlSet(engine, character.GetControlSet());
        break;
    }
    const auto noInput = static_cast<int>(FbxCharacterInputType::kNone);
    return {&character, static_cast<FbxCharacterInputType>(file.ReadIntField("INPUTOUTPUTTYPE", noInput)),
            file.ReadIntField("CHARACTERINDEX", -1)};
}

void ConnectInput(FbxScene& scene, const Input& input) {
    FbxCharacter& character = *input.character;
    FbxControlSetPlug* plug = nullptr;
    if (character.GetControlSet().GetType() != 0) {
        plug = FbxControlSetPlug::CreateInContainer(&scene, character.GetNameAsString() + "_Ctrl");
        character.GetControlSet().ToPlug(*plug);
    }
    if (input.type == FbxCharacterInputType::kCharacter) {
        character.SetInput(input.type, scene.GetCharacterAt(input.characterIndex));
    } else {
        character.SetInput(input.type, plug);
    }
}

}  // namespace

void ReadFbx5Characters(FbxLegacyReadEngine& engine) {
    Vector<Input> inputs;
    int unnamedCount = 0;
    engine.file.ForEachBlock("CHARACTER", [&] {
        FbxUtf8String name = "Character";
        if (engine.file.FieldCount("CONSTRAINT") != 0) {
            name = FbxObject::StripTypePrefix(engine.file.ReadStringField("CONSTRAINT"));
        } else if (unnamedCount++ > 0) {
            name += unnamedCount - 1;
        }
        inputs.push_back(ReadCharacterBlock(engine, *FbxCharacter::CreateInContainer(engine.scene, name)));
    });
    for (const Input& input : inputs) ConnectInput(*engine.scene, input);
}

}  // namespace fbxkit
