/// Parts of a character that FBX 5 keeps in other places than later versions, but in the same words. The
/// reader of whole characters is in object_readers.h.
#pragma once

#include <functional>

namespace fbxkit {

class FbxCharacter;
class FbxFieldFile;
struct FbxCharacterLinkEntry;

/// Reads from the current block whether the transform of a character is locked, and whether its nodes can't
/// be picked.
void ReadCharacterLocks(FbxFieldFile& file, FbxCharacter& character);

/// Whose links a block has.
enum class FbxLinkBlocks { kCharacter, kFbx5Character, kControlSet };

/// Calls `read` for each link of a character in the current block, with the number of the link, while the
/// link's own block is the current one. Files give a link by its name, or by its place in its group.
void ForEachCharacterLink(FbxFieldFile& file, FbxLinkBlocks blocks,
                          const std::function<void(int linkId)>& read);

/// Reads a link from its own block, without the node that it is for.
void ReadCharacterLink(FbxFieldFile& file, FbxCharacterLinkEntry& link);

}  // namespace fbxkit
