#pragma once

namespace fbxkit {

class FbxLegacyReadEngine;

/// Connects objects and properties as the "Connections" section lists them, by the full names of the objects.
/// Connections whose ends aren't there are left out.
void ReadConnections(FbxLegacyReadEngine& engine);

/// Connects clusters with their joints, for clusters in the block of a geometry: these only name the joints.
/// Call it once all models are read.
void ConnectJoints(FbxLegacyReadEngine& engine);

}  // namespace fbxkit
