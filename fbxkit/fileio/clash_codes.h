// Codes in the names of files. A file wants names that differ and have only some characters; codes make them
// so, and readers take them off again.
#pragma once

#include <cstdint>
#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

class FbxObjectName;
class FbxScene;

/// The name that an object had before it was exported. Exporters number objects whose names clash
/// ("Box_ncl1_2", "Box(2)"), and add a code to names that differ in case only.
FbxUtf8String FbxStripClashCodes(std::string_view name);
bool FbxHasClashCodes(std::string_view name);

/// The name with a number that tells it from others: "Box_ncl1_2".
FbxUtf8String FbxEncodeDuplicateName(std::string_view name, std::int64_t number);
/// Writes a name that differs from another one in case only as the other name and a code: "box" beside "Box"
/// becomes "Box_ncl2_ul1". False, and no change, when they differ in more than case, not at all, or behind
/// the 64th letter.
bool FbxEncodeCaseDifference(FbxUtf8String& name, std::string_view other);

/// The characters that a kind of file takes in names besides ASCII letters and digits.
struct FbxNameCharacters {
    std::string_view permitted = {};
    bool startsWithLetter = false;  // or with one of the permitted characters
    bool codesBytes = false;        // each byte has a code of its own; otherwise each UTF-16 unit
};
/// The name with codes for all characters that a file doesn't take: "a b" becomes "aFBXCHR00020b", or
/// "aFBXASC032b" by bytes.
FbxUtf8String FbxEncodeNameCharacters(std::string_view name, const FbxNameCharacters& characters);
/// The name with its characters in the place of their codes. Names with codes for bytes have none for
/// characters.
FbxUtf8String FbxDecodeNameCharacters(std::string_view name);

/// Makes names differ, as files need them: of equal names the first stays, and the next ones get numbers.
class FbxNameEncoder {
public:
    /// Takes the text before the last separator in a name as its name space.
    explicit FbxNameEncoder(char separator = ':') : separator(separator) {}

    /// Adds a number to a name that was there before, and to "Scene" in any letter case, which files reserve,
    /// unless `keepsScene`. Answers whether the name was changed.
    bool EncodeName(FbxObjectName& name, bool keepsScene = false);
    /// Encodes the names of all objects that files refer to by name: first those of the nodes, then
    /// attributes, poses, settings, materials, textures, videos, deformers and constraints. Shapes keep their
    /// names. Answers whether a name was changed.
    bool EncodeScene(const FbxScene& scene);
    void Clear() { counts.clear(); }

private:
    template <class T>
    bool EncodeObjects(const FbxScene& scene);

    char separator;
    HashMap<FbxUtf8String, std::int64_t> counts;  // how often each name came again
};

}  // namespace fbxkit
