#pragma once

namespace fbxkit {

class FbxScene;

/// Tells each vertex cache deformer whether its channel holds positions, normals or something else. The files
/// of the caches say so; an unreadable one changes nothing.
void FindCacheChannelTypes(FbxScene& scene);

}  // namespace fbxkit
