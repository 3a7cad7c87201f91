#include "fbxkit/fileio/motion/acclaim_options.h"

#include "fbxkit/manager/io_settings.h"

namespace fbxkit {
namespace {

template <class Options, class Visit>
void ForEachOption(Options& options, std::string_view group, const Visit& visit) {
    const auto visitOne = [&](std::string_view name, auto& value) {
        visit(FbxUtf8StringConcat(group, name), value);
    };
    visitOne("MotionCreateReferenceNode", options.hasReferenceNode);
    visitOne("MotionDummyNodes", options.hasDummyNodes);
    visitOne("MotionLimits", options.pose.hasLimits);
    visitOne("MotionBaseTInOffset", options.pose.translationInOffset);
    visitOne("MotionBaseRInPrerotation", options.pose.rotationInPrerotation);
}

}  // namespace

void FbxAcclaimOptions::Read(const FbxIOSettings& settings, std::string_view group) {
    ForEachOption(*this, group,
                  [&](const FbxUtf8String& path, bool& value) { value = settings.ReadBool(path, value); });
}

void FbxAcclaimOptions::Write(FbxIOSettings& settings, std::string_view group) const {
    ForEachOption(*this, group,
                  [&](const FbxUtf8String& path, bool value) { settings.WriteBool(path, value); });
}

}  // namespace fbxkit
