#include "fbxkit/fileio/name_uniquifier.h"

namespace fbxkit {

FbxUtf8String FbxNameUniquifier::MakeUnique(std::string_view name) {
    const auto [known, isNew] = counts.try_emplace(name.substr(0, kLongestName), 0);
    return isNew ? known->first : FbxUtf8StringConcat(known->first, ++known->second);
}

}  // namespace fbxkit
