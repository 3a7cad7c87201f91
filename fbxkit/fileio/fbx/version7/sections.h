/// The sections of an FBX 7 file, in the order in which they are read. Each finds its own field; one that
/// isn't there is empty. Where a function answers false, the read has failed.
#pragma once

#include <span>

#include "fbxkit/fileio/fbx/sections.h"

namespace fbxkit {

class FbxV7ReadEngine;
struct FbxTakeRecord;

/// Names the document that is being read and makes those within it.
bool ReadDocuments(FbxV7ReadEngine& engine);

/// Makes all objects, one type after the other: first those of these types.
bool ReadObjects(FbxV7ReadEngine& engine, Vector<FbxUtf8String> types,
                 const FbxReaderNameRecordList& references);

void ReadConnections(FbxV7ReadEngine& engine);

/// Gives the document those of the records that are selected and that the file has.
void ReadTakes(FbxV7ReadEngine& engine, std::span<const FbxTakeRecord> records);

/// Writes media files to disk and lets the objects that use them know where they are.
bool ReadEmbeddedFiles(FbxV7ReadEngine& engine);

}  // namespace fbxkit
