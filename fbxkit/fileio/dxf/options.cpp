#include "fbxkit/fileio/dxf/options.h"

#include "fbxkit/manager/io_settings.h"

namespace fbxkit {
namespace {

using enum FbxIOOption::Flag;
using namespace dxf_options;

constexpr const char* kDerivations[] = {"By layer", "By entity", "By block"};
// clang-format off
constexpr FbxIOOption kOptions[] = {
    FbxIOGroup(0, kFormatGroup.GetName(), "Dxf", kHidden),
    {1, kWeldVertices.GetName(), kBoolType, "Weld Vertices", true},
    {1, kObjectDerivation.GetName(), kEnumType, "Object Derivation", 0, 0, kDerivations},
    {1, kReferenceNode.GetName(), kBoolType, "Reference Node", true},
};
// clang-format on

}  // namespace

void FbxFillDxfReaderSettings(FbxIOSettings& settings) {
    settings.AddOptions("Import|AdvOptGrp", kOptions);
}

}  // namespace fbxkit
