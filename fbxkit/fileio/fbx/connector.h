#pragma once

#include <map>
#include <set>

#include "fbxkit/object/property_ref.h"

namespace fbxkit {

/// Makes the connections that a file lists, and knows which there are. Where both ends have very many,
/// looking for one takes long, and a file can name the same one again and again.
class FbxConnector {
public:
    bool IsConnected(const FbxPropertyRef& source, const FbxPropertyRef& destination);
    void Connect(const FbxPropertyRef& source, FbxPropertyRef destination);

private:
    std::map<FbxPropertyRef, std::set<FbxPropertyRef>> sourcesOfCrowded;
};

}  // namespace fbxkit
