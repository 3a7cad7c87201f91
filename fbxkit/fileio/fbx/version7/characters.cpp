#include "fbxkit/fileio/fbx/objects/character_fields.h"
#include "fbxkit/fileio/fbx/version7/engine.h"
#include "fbxkit/fileio/fbx/version7/object_readers.h"
#include "fbxkit/rigging/character.h"

namespace fbxkit {

bool ReadCharacter(FbxV7ReadEngine& engine, FbxCharacter& character) {
    character.SetVersion(engine.file.ReadIntField("Version"));
    engine.ReadObjectProperties(character);
    ReadCharacterFields(engine.file, character);
    return true;
}

}  // namespace fbxkit
