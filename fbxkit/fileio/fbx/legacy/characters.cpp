#include "fbxkit/fileio/fbx/legacy/engine.h"
#include "fbxkit/fileio/fbx/legacy/object_readers.h"
#include "fbxkit/fileio/fbx/objects/character_fields.h"
#include "fbxkit/rigging/character.h"

namespace fbxkit {

bool ReadCharacter(FbxLegacyReadEngine& engine, FbxCharacter& character) {
    character.SetVersion(0);
    engine.ReadObjectProperties(character);
    character.FindProperty("Characterize").Set(engine.file.ReadBoolField("CHARACTERIZE"));
    ReadCharacterFields(engine.file, character);
    return true;
}

}  // namespace fbxkit
