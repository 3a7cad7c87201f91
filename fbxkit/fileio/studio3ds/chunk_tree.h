#pragma once

#include <vector>

#include "fbxkit/fileio/studio3ds/chunk.h"

namespace fbxkit {

/// A chunk of a 3DS file with those inside it, for whoever looks for single chunks or puts together new ones:
///
///     Fbx3dsChunkNode top;
///     top.Read(Fbx3dsChunk(file));
///     if (const Fbx3dsChunkNode* scale = top.Find(Fbx3dsTag::MASTER_SCALE))
///         const float value = Fbx3dsChunk(scale->chunk).Read<float>();
struct Fbx3dsChunkNode {
    /// With its values, which are in the bytes of the file, still to be read.
    Fbx3dsChunk chunk;
    std::vector<Fbx3dsChunkNode> children;

    /// Takes a chunk and all chunks in it. False when one of these is damaged; the tree then ends there.
    bool Read(const Fbx3dsChunk& newChunk);

    /// Answers the first chunk with the tag: this one, or one somewhere in it. Null for none.
    const Fbx3dsChunkNode* Find(Fbx3dsTag tag) const;
    /// Answers the first child with the tag, from the given place on. Null for none.
    const Fbx3dsChunkNode* FindChild(Fbx3dsTag tag, std::size_t start = 0) const;

    /// Adds a child where the format wants a chunk of this kind, behind others of its kind. Answers the
    /// child, which stays valid until the next change.
    Fbx3dsChunkNode& AddChild(Fbx3dsChunkNode child);
    /// Answers the first child with the tag without its content, or else a new one.
    Fbx3dsChunkNode& ReplaceOrAddChild(Fbx3dsTag tag);

    /// Answers the sum of all 16-bit words of the chunk, its header included: whether two chunks differ.
    std::uint32_t GetWordSum() const;
};

/// Looks for damage in a chunk. Answers the chunks on the way to it, from this one to the innermost that
/// can't be read to its end; none for a sound chunk.
std::vector<Fbx3dsChunk> Fbx3dsFindDamage(const Fbx3dsChunk& chunk);

}  // namespace fbxkit
