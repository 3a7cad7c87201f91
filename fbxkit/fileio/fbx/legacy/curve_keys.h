#pragma once

namespace fbxkit {

class FbxFieldFile;
class KFCurve;

/// Replaces a curve by the default value, the keys and the extrapolation in the current block. Without
/// `withKeys` only the default value is read. False for a block without a default value, which has no curve;
/// nothing changes then.
bool ReadLegacyCurve(FbxFieldFile& file, KFCurve& curve, bool withKeys = true);

}  // namespace fbxkit
