#pragma once

#include <cstddef>
#include <string_view>

namespace fbxkit {

/// Walks through the lines of a text, whichever system wrote it: a line ends in LF, in CR LF or, as in very
/// old files, in CR alone. A byte order mark before the first line is passed over. A copy goes on from the
/// same line, so it can serve as a place to return to.
class FbxTextLines {
public:
    explicit FbxTextLines(std::string_view text = {});

    /// Takes the next line, without its end. False behind the last one.
    bool Next(std::string_view& line);
    /// The length of the lines to come, in bytes.
    std::size_t GetBytesLeft() const { return text.size() - start; }

private:
    std::string_view text;
    std::size_t start = 0;  // of the next line
    // Where the next LF and the next CR are. Most texts have only one of the two: looking for the other at
    // each line would take as long as the whole text.
    std::size_t lineFeed = 0;
    std::size_t carriageReturn = 0;
};

}  // namespace fbxkit
