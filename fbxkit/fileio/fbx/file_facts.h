/// What an FBX file tells before its content is read.
#pragma once

namespace fbxkit {

class FbxFieldFile;
class FbxIOSettings;
class FbxKitManager;
class FbxResultStatus;
struct FbxFileFacts;

/// Reads the axes, the unit and the time mode of the first section into the facts.
void ReadAxesAndUnit(FbxFieldFile& file, FbxKitManager& manager, FbxResultStatus& status,
                     FbxFileFacts& facts);
/// Reads into the facts how many objects of each type the first section has.
void ReadContentCounts(FbxFieldFile& file, FbxFileFacts& facts);

/// Reads the takes of the selected section into the facts, and what else there is to choose from into the
/// settings.
void ReadOptionsOfFile(FbxFieldFile& file, FbxIOSettings& settings, FbxFileFacts& facts);

/// Reads the list of takes in the current block into the facts, and the current take into the settings.
void ReadTakeRecords(FbxFieldFile& file, FbxIOSettings& settings, FbxFileFacts& facts);

}  // namespace fbxkit
