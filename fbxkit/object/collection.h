#pragma once

#include "fbxkit/object/object.h"

namespace fbxkit {

/// An object whose members are the objects connected to it as sources: the base of documents, selections,
/// layers and the like.
class FbxCollection : public FbxObject {
    FBX_OBJECT_CLASS(FbxCollection, FbxObject)

public:
    virtual bool ConnectSourceMember(FbxObject* object) { return ConnectSrcObject(object); }
    virtual bool DisconnectSourceMember(FbxObject* object) { return DisconnectSrcObject(object); }
    virtual bool IsMember(const FbxObject* object) const { return IsConnectedSrcObject(object); }
    /// Disconnects all members and destroys none. False when one refused.
    virtual bool Clear() { return RootProperty().DisconnectAllSrcObjects(); }
    virtual void SetTagFlagOfMembers(bool on);
};

}  // namespace fbxkit
