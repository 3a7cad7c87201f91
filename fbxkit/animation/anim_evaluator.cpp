#include "fbxkit/animation/anim_evaluator.h"

#include "fbxkit/scene/node.h"

namespace fbxkit {

void FbxAnimEvaluator::InvalidatePropertyEntry(const FbxNode& node) {
    node.InvalidateTransform();
}

}  // namespace fbxkit
