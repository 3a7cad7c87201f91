#include "fbxkit/fileio/fbx/fields/password.h"

namespace fbxkit {

FbxUtf8String FbxUnscramblePassword(std::string_view token) {
    constexpr char kFirstMask = 0x2A;
    constexpr std::string_view kKey = "Mesh7";  // part of the format, not a secret
    FbxUtf8String password;
    char previous = kFirstMask;
    for (std::size_t i = 0; i < token.size(); ++i) {
        const char key = i == 0 ? '\0' : kKey[i % kKey.size()];
        const char character = static_cast<char>(token[i] ^ previous ^ key);
        if (character != '\0') password += character;
        previous = token[i];
    }
    return token.empty() ? FbxUtf8String(kFirstMask, 1) : password;
}

}  // namespace fbxkit
