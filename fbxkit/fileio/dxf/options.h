#pragma once

#include "fbxkit/manager/io_option.h"

namespace fbxkit {

class FbxIOSettings;

/// The options of DXF files.
namespace dxf_options {

inline constexpr FbxOptionPath kFormatGroup("Import|AdvOptGrp", "Dxf");
inline constexpr FbxOptionPath kWeldVertices(kFormatGroup, "WeldVertices");
inline constexpr FbxOptionPath kObjectDerivation(kFormatGroup, "ObjectDerivation");
inline constexpr FbxOptionPath kReferenceNode(kFormatGroup, "ReferenceNode");

}  // namespace dxf_options

/// Adds the options to new settings.
void FbxFillDxfReaderSettings(FbxIOSettings& settings);

}  // namespace fbxkit
