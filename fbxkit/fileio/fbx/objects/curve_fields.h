#pragma once

namespace fbxkit {

class FbxFieldFile;
class KFCurve;

/// How a curve goes on beyond its keys, by the current block of the file.
void ReadExtrapolation(FbxFieldFile& file, KFCurve& curve);

}  // namespace fbxkit
