#include "fbxkit/foundation/text_lines.h"

#include <algorithm>

#include "fbxkit/foundation/file_content.h"

namespace fbxkit {

FbxTextLines::FbxTextLines(std::string_view text)
    : text(FbxWithoutByteOrderMark(text)),
      lineFeed(this->text.find('\n')),
      carriageReturn(this->text.find('\r')) {}

bool FbxTextLines::Next(std::string_view& line) {
    if (start == text.size()) return false;
    const std::size_t end = std::min(std::min(lineFeed, carriageReturn), text.size());
    line = text.substr(start, end - start);
    start = std::min(end + 1, text.size());
    if (end == carriageReturn) {
        const std::string_view rest = text.substr(start);
        if (rest.starts_with("\r\n")) start += 2;  // CR CR LF, of a program that translated CR LF once more
        if (rest.starts_with('\n')) start += 1;
        carriageReturn = text.find('\r', start);
    }
    if (lineFeed < start) lineFeed = text.find('\n', start);
    return true;
}

}  // namespace fbxkit
