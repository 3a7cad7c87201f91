#include "fbxkit/object/selection_node.h"

namespace fbxkit {

bool FbxSelectionNode::ConnectNotify(const FbxConnectEvent& event) {
    const bool lostItsObject = event.type == FbxConnectEvent::kAfterDisconnect &&
                               event.direction == FbxConnectEvent::kCalledOnSource && event.source.IsRoot() &&
                               event.destination == RootProperty();
    if (lostItsObject) {
        FbxObject* set = RootProperty().DstObjectAt(GetContext().GetKnownClasses().selectionSet, 0);
        if (set) DisconnectDstObject(set);
    }
    return FbxObject::ConnectNotify(event);
}

}  // namespace fbxkit
