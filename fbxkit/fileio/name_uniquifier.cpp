#include "fbxkit/fileio/name_uniquifier.h"

namespace fbxkit {

FbxUtf8String FbxNameUniquifier::MakeUnique(std::string_view name) {
    constexpr std::size_t kLongestName = 1000;  // thousands of objects can have the same one
    const auto [known, isNew] = counts.try_emplace(name.substr(0, kLongestName), 0);
    return isNew ? known->first : FbxUtf8StringConcat(known->first, ++known->second);
}

}  // namespace fbxkit
