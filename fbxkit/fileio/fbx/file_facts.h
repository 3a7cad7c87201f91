/// What there is to know of an FBX file before its content is read.
#pragma once

namespace fbxkit {

class FbxFieldFile;
class FbxIOSettings;
class FbxKitManager;
class FbxResultStatus;
struct FbxFileFacts;

void ReadAxesAndUnit(FbxFieldFile& file, FbxKitManager& manager, FbxResultStatus& status,
                     FbxFileFacts& facts);
void ReadContentCounts(FbxFieldFile& file, FbxFileFacts& facts);

/// Finds the takes and what else the settings offer to choose from, in the selected section.
void ReadOptionsOfFile(FbxFieldFile& file, FbxIOSettings& settings, FbxFileFacts& facts);

/// The part of it that is about takes, in the current block.
void ReadTakeRecords(FbxFieldFile& file, FbxIOSettings& settings, FbxFileFacts& facts);

}  // namespace fbxkit
