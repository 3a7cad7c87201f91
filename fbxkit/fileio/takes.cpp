#include "fbxkit/fileio/takes.h"

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/scene/scene.h"

namespace fbxkit {

FbxTake FbxCreateTake(FbxScene& scene, std::string_view name, std::string_view layerName) {
    const FbxTake take{FbxAnimStack::CreateInContainer(&scene, name),
                       FbxAnimLayer::CreateInContainer(&scene, layerName)};
    take.stack->ConnectSourceMember(take.layer);
    return take;
}

void FbxStoreTake(FbxScene& scene, std::string_view name, const FbxTimeRange& span) {
    FbxTakeRecord record;
    record.name = name;
    record.localTimeSpan = record.referenceTimeSpan = span;
    scene.ActiveAnimStackName().Set(name);
    scene.StoreTakeRecord(record);
}

}  // namespace fbxkit
