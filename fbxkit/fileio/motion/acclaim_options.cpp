#include "fbxkit/fileio/motion/acclaim_options.h"

#include "fbxkit/manager/io_settings.h"

namespace fbxkit {
namespace {

template <class Options, class Visit>
void ForEachOption(Options& options, const FbxSkeletonFormatOptions& paths, const Visit& visit) {
    visit(paths.referenceNode, options.hasReferenceNode);
    visit(paths.dummyNodes, options.hasDummyNodes);
    visit(paths.limits, options.pose.hasLimits);
    visit(paths.translationInOffset, options.pose.translationInOffset);
    visit(paths.rotationInPrerotation, options.pose.rotationInPrerotation);
}

}  // namespace

void FbxAcclaimOptions::Read(const FbxIOSettings& settings, const FbxSkeletonFormatOptions& paths) {
    ForEachOption(*this, paths,
                  [&](std::string_view path, bool& value) { value = settings.ReadBool(path, value); });
}

void FbxAcclaimOptions::Write(FbxIOSettings& settings, const FbxSkeletonFormatOptions& paths) const {
    ForEachOption(*this, paths, [&](std::string_view path, bool value) { settings.WriteBool(path, value); });
}

}  // namespace fbxkit
