#pragma once

#include <map>
#include <set>

#include "fbxkit/object/property_ref.h"

namespace fbxkit {

/// Makes the connections that a file lists, and answers fast which there are. Looking through the connections
/// of a property takes long where both ends have very many, and a file can name one connection again and
/// again.
class FbxConnector {
public:
    /// Whether the source is connected to the destination.
    bool IsConnected(const FbxPropertyRef& source, const FbxPropertyRef& destination);
    /// Connects the source to the destination. An attribute becomes the default of a node that has none.
    void Connect(const FbxPropertyRef& source, FbxPropertyRef destination);

private:
    std::map<FbxPropertyRef, std::set<FbxPropertyRef>> sourcesOfCrowded;
};

}  // namespace fbxkit
