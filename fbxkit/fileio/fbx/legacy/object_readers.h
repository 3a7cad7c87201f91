/// The readers of the single kinds of objects of FBX 5 and 6; see engine.h.
#pragma once

namespace fbxkit {

class FbxLegacyReadEngine;

}  // namespace fbxkit
