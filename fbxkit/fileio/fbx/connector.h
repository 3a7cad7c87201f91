#pragma once

#include <map>
#include <set>

#include "fbxkit/object/property_ref.h"

namespace fbxkit {

/// Whether a word names what a connection joins: "OO" two objects, "OP" an object and a property, "PO" and
/// "PP" likewise. The source comes first. "D" is another letter for an object as destination, "E" stands for
/// the document as source.
bool FbxIsConnectionKind(std::string_view word);

/// Makes the connections that a file lists. Looking through the connections of a property takes long where
/// both ends have very many, and a file can name one connection again and again.
class FbxConnector {
public:
    /// Connects the source to the destination, unless they are connected already. Only where the order counts
    /// do they get as many connections as the file names: a node can use a material for several of its
    /// numbers, and a layered texture a texture in several layers. An attribute becomes the default of a node
    /// that has none. Nothing happens when one of the two is invalid.
    void Connect(const FbxPropertyRef& source, FbxPropertyRef destination);

private:
    bool IsConnected(const FbxPropertyRef& source, const FbxPropertyRef& destination);

    std::map<FbxPropertyRef, std::set<FbxPropertyRef>> sourcesOfCrowded;
};

}  // namespace fbxkit
