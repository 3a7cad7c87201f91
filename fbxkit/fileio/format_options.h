#pragma once

namespace fbxkit {

class FbxIOSettings;

// What each format adds to new settings, for the format's row in registration/formats.cpp. Formats that
// aren't here have no options.

void FbxFillFbxReaderSettings(FbxIOSettings& settings);
void FbxFillDxfReaderSettings(FbxIOSettings& settings);
void FbxFillObjReaderSettings(FbxIOSettings& settings);
void FbxFill3dsReaderSettings(FbxIOSettings& settings);
void FbxFillBvhReaderSettings(FbxIOSettings& settings);
void FbxFillHtrReaderSettings(FbxIOSettings& settings);
void FbxFillTrcReaderSettings(FbxIOSettings& settings);
void FbxFillAsfReaderSettings(FbxIOSettings& settings);
void FbxFillAmcReaderSettings(FbxIOSettings& settings);
/// What all formats of motion capture share, and all that C3D, AOA and MCD have.
void FbxFillMotionReaderSettings(FbxIOSettings& settings);

}  // namespace fbxkit
