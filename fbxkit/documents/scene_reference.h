#pragma once

#include "fbxkit/object/object.h"

namespace fbxkit {

/// Says that a part of the scene comes from another scene file, perhaps with simpler proxies to show in its
/// place.
class FbxSceneReference : public FbxObject {
    FBX_OBJECT_CLASS(FbxSceneReference, FbxObject)
public:
    enum PropertyId {
        kReferenceFilePath = FbxObject::kPropertyEnd,
        kReferenceNameSpace,
        kReferenceNodeName,
        kReferenceDepth,
        kIsLoaded,
        kIsLocked,
        kIsOriginalProxy,
        kIsActiveProxy,
        kProxyManagerName,
        kProxyTag,
        kPropertyEnd
    };
    /// The path of the other scene file.
    FbxPropertyT<FbxUtf8String> ReferenceFilePath() const {
        return Property<FbxUtf8String>(kReferenceFilePath);
    }
    /// The name space that the names of referenced objects begin with.
    FbxPropertyT<FbxUtf8String> ReferenceNameSpace() const {
        return Property<FbxUtf8String>(kReferenceNameSpace);
    }
    /// The name of the node below which the referenced content hangs.
    FbxPropertyT<FbxUtf8String> ReferenceNodeName() const {
        return Property<FbxUtf8String>(kReferenceNodeName);
    }
    FbxPropertyT<std::int32_t> ReferenceDepth() const { return Property<std::int32_t>(kReferenceDepth); }
    FbxPropertyT<bool> IsLoaded() const { return Property<bool>(kIsLoaded); }
    FbxPropertyT<bool> IsLocked() const { return Property<bool>(kIsLocked); }

    FbxPropertyT<bool> IsOriginalProxy() const { return Property<bool>(kIsOriginalProxy); }
    FbxPropertyT<bool> IsActiveProxy() const { return Property<bool>(kIsActiveProxy); }
    FbxPropertyT<FbxUtf8String> ProxyManagerName() const {
        return Property<FbxUtf8String>(kProxyManagerName);
    }
    FbxPropertyT<FbxUtf8String> ProxyTag() const { return Property<FbxUtf8String>(kProxyTag); }

protected:
    void ConstructProperties(FbxPropertyTable& table) override;
};

}  // namespace fbxkit
