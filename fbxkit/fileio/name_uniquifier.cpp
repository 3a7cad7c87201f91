#include "fbxkit/fileio/name_uniquifier.h"

namespace fbxkit {

bool FbxNameUniquifier::MakeUnique(FbxObjectName& name) {
    const auto [known, isNew] = counts.try_emplace(name.GetNameAsString(), 0);
    if (isNew) return false;
    name.SetName(FbxUtf8StringConcat(known->first, ++known->second));
    return true;
}

}  // namespace fbxkit
