#pragma once

namespace fbxkit {

class FbxFieldFile;
class KFCurve;

/// Replaces what a curve has by the default value, the keys and the extrapolation in the current block. A
/// block without a default value has no curve: then nothing changes, and the answer is false.
bool ReadLegacyCurve(FbxFieldFile& file, KFCurve& curve, bool withKeys = true);

}  // namespace fbxkit
