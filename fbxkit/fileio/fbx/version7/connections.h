#pragma once

namespace fbxkit {

class FbxV7ReadEngine;

/// Connects objects and properties as the "Connections" section lists them, by the ids of the objects.
/// Connections whose ends aren't there are left out.
void ReadConnections(FbxV7ReadEngine& engine);

}  // namespace fbxkit
