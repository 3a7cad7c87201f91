#include "fbxkit/fileio/obj/options.h"

#include "fbxkit/manager/io_settings.h"

namespace fbxkit {
namespace {

using enum FbxIOOption::Flag;
using namespace obj_options;

// clang-format off
constexpr FbxIOOption kOptions[] = {
    FbxIOGroup(0, kFormatGroup.GetName(), "Obj"),
    {1, kReferenceNode.GetName(), kBoolType, "Reference Node", true},
};
// clang-format on

}  // namespace

void FbxFillObjReaderSettings(FbxIOSettings& settings) {
    settings.AddOptions(kImportFormatsOption, kOptions);
}

}  // namespace fbxkit
