// Texts that show the inside of a 3DS file to whoever looks for a fault in it.
#pragma once

#include <span>
#include <string_view>

#include "fbxkit/fileio/studio3ds/motion_records.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

/// Answers the name under which the format knows a chunk; "UNKNOWN_CHUNK" for others.
std::string_view Fbx3dsChunkName(Fbx3dsTag tag);
/// What stands before the lines of a chunk that is so many levels deep. From level 14 on all look alike.
std::string_view Fbx3dsIndent(int level);

// Each of these appends lines to a text.

/// Appends the tag and the size of a chunk of which nothing has been read yet.
void Fbx3dsDumpChunkHeader(FbxUtf8String& text, const Fbx3dsChunk& chunk, int level);
/// Appends the frame of a key and those of its numbers that the file has.
void Fbx3dsDumpKeyHeader(FbxUtf8String& text, const Fbx3dsKeyHeader& key, int level);
/// Appends for each node its number, its name and the number of its parent.
void Fbx3dsDumpHierarchyIds(FbxUtf8String& text, std::span<const Fbx3dsMotion> motions);
/// Appends the names of the nodes, each below its parent.
void Fbx3dsDumpHierarchyTree(FbxUtf8String& text, std::span<const Fbx3dsMotion> motions);

}  // namespace fbxkit
