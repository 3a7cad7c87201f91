/// What FBX files of all versions say of characters in the same words.
#pragma once

#include <functional>

namespace fbxkit {

class FbxCharacter;
class FbxFieldFile;
struct FbxCharacterLinkEntry;

/// What may be changed, and the links, from the block of a character of FBX 6 or 7. The nodes of the links
/// come with the connections.
void ReadCharacterFields(FbxFieldFile& file, FbxCharacter& character);

// Its parts, which FBX 5 has in other places, too.

void ReadCharacterLocks(FbxFieldFile& file, FbxCharacter& character);

/// Whose links a block has.
enum class FbxLinkBlocks { kCharacter, kFbx5Character, kControlSet };

/// Finds the links in the current block, each by its name or by its place in its group, and calls `read` with
/// the number of the link while the link's own block is the current one.
void ForEachCharacterLink(FbxFieldFile& file, FbxLinkBlocks blocks,
                          const std::function<void(int linkId)>& read);

/// Everything but the node, from the link's own block.
void ReadCharacterLink(FbxFieldFile& file, FbxCharacterLinkEntry& link);

}  // namespace fbxkit
