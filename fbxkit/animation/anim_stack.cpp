#include "fbxkit/animation/anim_stack.h"

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/object/take_record.h"

namespace fbxkit {
namespace {

/// Gathers curves in the order in which they are first met.
class CurveCollection {
public:
    void AddCurvesOf(const FbxAnimCurveNode& node) {
        for (FbxAnimCurve* curve : node.CollectCurves()) {
            if (known.insert(curve).second) curves.push_back(curve);
        }
    }
    std::vector<FbxAnimCurve*> curves;

private:
    HashSet<const FbxAnimCurve*> known;
};

}  // namespace

void FbxAnimStack::ConstructProperties(FbxPropertyTable& table) {
    static constexpr FbxPropertyDefinition kProperties[] = {
        {.id = kDescription, .name = "Description", .type = kKStringType},
        {.id = kLocalStart, .name = "LocalStart", .type = kTimeType},
        {.id = kLocalStop, .name = "LocalStop", .type = kTimeType},
        {.id = kReferenceStart, .name = "ReferenceStart", .type = kTimeType},
        {.id = kReferenceStop, .name = "ReferenceStop", .type = kTimeType},
    };
    FbxCollection::ConstructProperties(table);
    table.DefineProperties<FbxAnimStack>(kProperties);
}

void FbxAnimStack::SetLocalTimeSpan(const FbxTimeRange& span) {
    LocalStart().Set(span.start);
    LocalStop().Set(span.stop);
}

void FbxAnimStack::SetReferenceTimeSpan(const FbxTimeRange& span) {
    ReferenceStart().Set(span.start);
    ReferenceStop().Set(span.stop);
}

void FbxAnimStack::ResetFromTakeRecord(const FbxTakeRecord& take) {
    Description().Set(take.comments);
    SetLocalTimeSpan(take.localTimeSpan);
    SetReferenceTimeSpan(take.referenceTimeSpan);
}

std::vector<FbxAnimCurve*> FbxAnimCollectStackCurves(const FbxAnimStack& stack) {
    CurveCollection collection;
    for (const FbxAnimLayer* layer : stack.GetSrcObjects<FbxAnimLayer>()) {
        for (const FbxAnimCurveNode* node : layer->GetSrcObjects<FbxAnimCurveNode>()) {
            collection.AddCurvesOf(*node);
        }
    }
    return std::move(collection.curves);
}

std::vector<FbxAnimCurve*> FbxAnimCollectObjectCurves(const FbxObject& object, const FbxAnimStack& stack) {
    // Few of an object's properties are animated.
    std::vector<FbxAnimCurveNode*> nodes;
    const FbxPropertyRef root = object.RootProperty();
    for (FbxPropertyRef property = root.GetFirstDescendent(); property.IsValid();
         property = root.GetNextDescendent(property)) {
        const auto driving = property.GetSrcObjects<FbxAnimCurveNode>();
        nodes.insert(nodes.end(), driving.begin(), driving.end());
    }
    CurveCollection collection;
    for (const FbxAnimLayer* layer : stack.GetSrcObjects<FbxAnimLayer>()) {
        for (const FbxAnimCurveNode* node : nodes) {
            if (node->IsConnectedDstObject(layer)) collection.AddCurvesOf(*node);
        }
    }
    return std::move(collection.curves);
}

}  // namespace fbxkit
