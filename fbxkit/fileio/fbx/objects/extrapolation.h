#pragma once

namespace fbxkit {

class FbxFieldFile;
class KFCurve;

/// Reads from the current block how a curve goes on before its first and behind its last key. A side that the
/// block doesn't mention keeps the value of its outermost key.
void ReadExtrapolation(FbxFieldFile& file, KFCurve& curve);

}  // namespace fbxkit
