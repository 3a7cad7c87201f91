#include "fbxkit/foundation/file_content.h"

#include <algorithm>

#include "fbxkit/foundation/file.h"

namespace fbxkit {

bool FbxReadFileContent(std::string_view path, Vector<char>& content) {
    constexpr std::int64_t kSmallestRead = 64 * 1024;
    content.clear();
    FbxFile file;
    if (!file.OpenPath(path, kFileRead)) return false;
    // Files that the system makes up have no size, so the end is where nothing more comes.
    const std::int64_t size = file.GetSize();
    std::int64_t wanted = size > 0 ? size + 1 : kSmallestRead;
    for (std::size_t length = 0;; wanted = std::max(std::ssize(content), kSmallestRead)) {
        content.resize(length + static_cast<std::size_t>(wanted));
        const std::int64_t count = std::max<std::int64_t>(file.Read(content.data() + length, wanted), 0);
        length += static_cast<std::size_t>(count);
        if (count == wanted) continue;
        content.resize(length);
        return true;
    }
}

std::string_view FbxWithoutByteOrderMark(std::string_view text) {
    constexpr std::string_view kMark = "\xEF\xBB\xBF";
    return text.starts_with(kMark) ? text.substr(kMark.size()) : text;
}

}  // namespace fbxkit
