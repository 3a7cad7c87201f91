#include "fbxkit/foundation/file_content.h"

#include "fbxkit/foundation/file.h"

namespace fbxkit {

bool FbxReadFileContent(std::string_view path, Vector<char>& content) {
    content.clear();
    FbxFile file;
    if (!file.OpenPath(path, kFileRead)) return false;
    content.resize(static_cast<std::size_t>(file.GetSize()));
    content.resize(static_cast<std::size_t>(file.Read(content.data(), std::ssize(content))));
    return true;
}

std::string_view FbxWithoutByteOrderMark(std::string_view text) {
    constexpr std::string_view kMark = "\xEF\xBB\xBF";
    return text.starts_with(kMark) ? text.substr(kMark.size()) : text;
}

}  // namespace fbxkit
