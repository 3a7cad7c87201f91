#pragma once

#include <map>
#include <set>

#include "fbxkit/object/property_ref.h"

namespace fbxkit {

/// Whether a word names what a connection joins: "OO" two objects, "OP" an object and a property, "PO" and
/// "PP" likewise. The source comes first. "D" is another letter for an object as destination, "E" stands for
/// the document as source.
bool FbxIsConnectionKind(std::string_view word);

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
