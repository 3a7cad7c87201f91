#include "fbxkit/fileio/fbx/fields/text.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <type_traits>

#include "fbxkit/fileio/fbx/fields/array_element.h"
#include "fbxkit/fileio/fbx/fields/stored_text.h"
#include "fbxkit/foundation/numbers.h"

namespace fbxkit {

namespace {

enum CharacterClass : std::uint8_t { kOther, kBlank, kComma, kColon, kLineEnd, kQuote, kBrace };

constexpr auto kClasses = [] {
    std::array<CharacterClass, 256> classes{};
    classes[' '] = classes['\t'] = classes['\v'] = classes['\f'] = kBlank;
    classes['\n'] = classes['\r'] = kLineEnd;
    classes[','] = kComma;
    classes[':'] = kColon;
    classes['"'] = kQuote;
    classes['{'] = classes['}'] = kBrace;
    return classes;
}();

CharacterClass ClassOf(char c) {
    return kClasses[static_cast<unsigned char>(c)];
}

std::size_t FindLineEnd(const char* text, std::size_t position, std::size_t limit) {
    while (position < limit && ClassOf(text[position]) != kLineEnd) ++position;
    return position;
}

bool IsStructure(char c) {
    return ClassOf(c) >= kLineEnd;
}

// Whether the piece is made of characters from '#' to 'z' alone, as long arrays are.
// Structure lies outside of that range. Without an exit the loop runs on vectors.
constexpr std::size_t kPiece = 256;
bool IsPlainPiece(const char* piece) {
    unsigned char others = 0;
    for (std::size_t i = 0; i < kPiece; ++i) {
        others |= static_cast<unsigned char>(piece[i] - '#') > 'z' - '#' ? 1 : 0;
    }
    return others == 0;
}

// The next line end, quote or brace. All of a large file passes through here.
std::size_t FindStructure(std::string_view text, std::size_t position) {
    // Most lines are too short for whole pieces.
    constexpr std::size_t kShortLine = 40;
    for (const std::size_t end = std::min(position + kShortLine, text.size()); position < end; ++position) {
        if (IsStructure(text[position])) return position;
    }
    while (position < text.size()) {
        const std::size_t end = std::min(position + kPiece, text.size());
        if (end - position < kPiece || !IsPlainPiece(text.data() + position)) {
            for (std::size_t at = position; at < end; ++at) {
                if (IsStructure(text[at])) return at;
            }
        }
        position = end;
    }
    return position;
}

}  // namespace

// --- Blocks ----------------------------------------------------------------------

bool FbxTextBlocks::Add(std::string_view piece) {
    const std::size_t begin = position;
    bool hasMarks = false;
    std::size_t at = 0;
    while (at < piece.size() && !isOver) {
        if (place == kLineStart) {
            if (ClassOf(piece[at]) == kBlank) {
                ++at;
            } else {
                place = piece[at] == ';' ? kComment : kLine;
            }
            continue;
        }
        at = place == kComment ? FindLineEnd(piece.data(), at, piece.size()) : FindStructure(piece, at);
        if (at == piece.size()) break;

        const char c = piece[at];
        hasMarks |= ClassOf(c) != kLineEnd;
        if (c == '"') {
            if (place == kQuoted) quoted.clear();
            place = place == kQuoted ? kLine : kQuoted;
        } else if (c == '{' || c == '}') {
            const Brace brace{begin + at, c == '{'};
            if (place == kQuoted) {
                quoted.push_back(brace);
            } else {
                TakeBrace(brace);
            }
        } else {
            TakeQuoted();
            place = kLineStart;
        }
        ++at;
    }
    if (!isOver) position = begin + piece.size();
    return hasMarks;
}

void FbxTextBlocks::Finish() {
    TakeQuoted();
    for (const std::size_t block : open) blocks[block].end = position;
}

// Braces behind a quote that the line doesn't close.
void FbxTextBlocks::TakeQuoted() {
    for (const Brace brace : quoted) TakeBrace(brace);
    quoted.clear();
}

void FbxTextBlocks::TakeBrace(Brace brace) {
    if (isOver) return;
    if (brace.opens) {
        open.push_back(blocks.size());
        blocks.push_back({brace.position, 0});
    } else if (!open.empty()) {
        blocks[open.back()].end = brace.position;
        open.pop_back();
    } else {
        position = brace.position;
        isOver = true;
    }
}

std::size_t FbxTextBlocks::FindEnd(std::size_t position) const {
    const auto found = std::lower_bound(blocks.begin(), blocks.end(), position,
                                        [](const Block& block, std::size_t at) { return block.begin < at; });
    return found != blocks.end() && found->begin == position ? found->end : position;
}

// --- Tokens ----------------------------------------------------------------------

FbxTextToken FbxTextScanner::Next() {
    SkipToToken();
    if (position >= limit) return {};
    if (text[position] == '{') {
        const std::size_t end = std::min(blocks->FindEnd(position), limit);
        if (end != position) {
            FbxTextToken token;
            token.kind = FbxTextToken::Block;
            token.begin = position + 1;
            token.end = end;
            position = end < limit ? end + 1 : end;
            return token;
        }
    }
    return TakeToken();
}

// Passes white space, separators that separate nothing, and comments.
void FbxTextScanner::SkipToToken() {
    bool atLineStart = position == 0 || ClassOf(text[position - 1]) == kLineEnd;
    for (; position < limit; ++position) {
        switch (ClassOf(text[position])) {
            case kLineEnd:
                atLineStart = true;
                break;
            case kBlank:
                break;
            case kComma:
            case kColon:
                atLineStart = false;
                break;
            default:
                if (text[position] != ';' || !atLineStart) return;
                position = FindLineEnd(text, position, limit) - 1;
        }
    }
}

// A name may hold spaces: what stands before a ':' on the same line is one name.
bool FbxTextScanner::FindNameEnd(std::size_t& end) {
    if (end < noNameBefore) return false;
    std::size_t at = end;
    while (at < limit) {
        const CharacterClass kind = ClassOf(text[at]);
        if (kind == kColon) {
            end = at;
            return true;
        }
        if (kind != kOther && kind != kBlank) break;
        ++at;
    }
    noNameBefore = at;
    return false;
}

FbxTextToken FbxTextScanner::TakeToken() {
    FbxTextToken token;
    token.kind = FbxTextToken::Value;
    const std::size_t start = position;
    std::size_t end = start;
    for (bool isInside = true; isInside && end < limit;) {
        switch (ClassOf(text[end])) {
            case kOther:
                ++end;
                break;
            case kQuote: {
                const std::size_t begin = end + 1;
                const void* const quote = std::memchr(text + begin, '"', limit - begin);
                end = quote ? static_cast<std::size_t>(static_cast<const char*>(quote) - text) : limit;
                token.isQuoted = true;
                token.text = {text + begin, end - begin};
                end += quote != nullptr;
                break;
            }
            case kBrace:
                if (text[end] == '{' && blocks->FindEnd(end) != end) {
                    isInside = false;
                } else {
                    ++end;
                }
                break;
            case kBlank:
                if (FindNameEnd(end)) token.kind = FbxTextToken::Name;
                isInside = false;
                break;
            case kColon:
                token.kind = FbxTextToken::Name;
                isInside = false;
                break;
            default:
                isInside = false;
        }
    }
    if (!token.isQuoted) {
        std::size_t last = end;
        while (last > start && ClassOf(text[last - 1]) == kBlank) --last;
        token.text = {text + start, last - start};
    }
    // The colon goes with its name, so that the position is where the values begin.
    position = end + (token.kind == FbxTextToken::Name);
    return token;
}

// --- Values ----------------------------------------------------------------------

std::size_t FbxUnescapeText(std::string_view text, char* target) {
    struct Entity {
        std::string_view name;
        char character;
    };
    constexpr Entity kEntities[] = {{"&quot;", '"'}, {"&lf;", '\n'}, {"&cr;", '\r'}};

    char* out = target;
    while (!text.empty()) {
        const std::size_t plain = std::min(text.find('&'), text.size());
        std::memcpy(out, text.data(), plain);
        out += plain;
        text.remove_prefix(plain);
        if (text.empty()) break;
        const auto* const entity = std::find_if(std::begin(kEntities), std::end(kEntities),
                                                [&](const Entity& e) { return text.starts_with(e.name); });
        const bool isKnown = entity != std::end(kEntities);
        *out++ = isKnown ? entity->character : '&';
        text.remove_prefix(isKnown ? entity->name.size() : 1);
    }
    return static_cast<std::size_t>(out - target);
}

namespace {

/// Reads the number that begins here and answers where it ends. Nearly all numbers of large arrays are plain
/// ones, which std::from_chars reads fastest; only what it refuses takes the longer way.
template <class T>
const char* ReadElement(const char* at, const char* end, T& element) {
    if constexpr (std::is_floating_point_v<T>) {
        T value;
        const auto [next, error] = std::from_chars(at, end, value);
        at = error == std::errc() ? next : FbxReadNumber({at, end}, value);
        element = FbxFlushTinyNumber(value);
    } else if constexpr (sizeof(T) == 8) {
        at = FbxReadNumber({at, end}, element);
    } else {
        std::uint32_t value;  // takes signed and unsigned numbers alike
        at = FbxReadNumber({at, end}, value);
        element = static_cast<T>(value);
    }
    return at;
}

// Takes the name of an array's only field from the start of its block.
bool TakeArrayName(std::string_view& piece) {
    const FbxTextBlocks noBlocks;
    FbxTextScanner scanner(piece, noBlocks, 0, piece.size());
    if (scanner.Next().kind != FbxTextToken::Name) return false;
    piece = scanner.GetRest();
    return true;
}

const char* FindCommentEnd(const char* at, const char* end) {
    return std::find_if(at, end, [](char c) { return ClassOf(c) == kLineEnd; });
}

template <class T>
bool ReadElements(FbxTextPieces pieces, T* elements, std::size_t count) {
    std::string_view piece = pieces.Next();
    if (!TakeArrayName(piece)) return false;
    for (std::size_t found = 0;;) {
        const bool isLast = pieces.GetRest() == 0;
        const char* at = piece.data();
        const char* const pieceEnd = at + piece.size();
        const char* end = pieceEnd;
        // A number may go on in the next piece.
        while (!isLast && end != at && ClassOf(end[-1]) == kOther) --end;

        for (;;) {
            while (at != end && ClassOf(*at) != kOther) {
                if (ClassOf(*at) == kColon || ClassOf(*at) == kBrace) return false;
                ++at;
            }
            if (at == end) break;
            if (*at == ';') {
                const char* const commentEnd = FindCommentEnd(at, end);
                if (commentEnd == end && !isLast) break;
                at = commentEnd;
                continue;
            }
            if (found == count) return false;

            at = ReadElement(at, end, elements[found]);
            ++found;
            while (at != end && ClassOf(*at) == kOther) ++at;
        }
        if (isLast) return found == count;
        piece = pieces.Next(static_cast<std::size_t>(pieceEnd - at));
        if (piece.empty()) return false;
    }
}

}  // namespace

bool FbxReadTextArray(FbxTextPieces block, char typeCode, void* elements, std::size_t count) {
    return FbxVisitElements(typeCode, elements,
                            [&](auto* first) { return ReadElements(block, first, count); });
}

// --- Lists of numbers --------------------------------------------------------------

namespace {

using Byte = unsigned char;

constexpr bool IsNumberEnd(Byte c) {
    return (c == ',') | (c < ' ');
}

/// Whether a piece of text is a plain list of numbers, and how many end in it. The loop has neither exits nor
/// branches, so that it runs on vectors.
struct NumberPiece {
    explicit NumberPiece(const char* piece) {
        Byte others = 0;
        Byte ends = 0;  // never more than every second character
        for (std::size_t i = 0; i < kPiece; ++i) {
            const Byte c = static_cast<Byte>(piece[i]);
            const Byte next = static_cast<Byte>(piece[i + 1]);
            const Byte isVisible = Byte(c > ' ') & Byte(c != ',');
            const Byte isOther = Byte(Byte(c - '+') > Byte('9' - '+')) & Byte((c | 0x20) != 'e');
            others |= isVisible & (isOther | Byte(next == ' ') | Byte(next == '\t'));
            ends = Byte(ends + (isVisible & IsNumberEnd(next)));
        }
        isList = others == 0;
        endCount = ends;
    }
    bool isList;  // nothing but numbers, each with a comma or a line end behind it
    std::size_t endCount;
};

bool IsInNumber(char c) {
    return (c >= '0' && c <= '9') || c == '-' || c == '.' || c == '+' || (c | 0x20) == 'e';
}

bool IsBetweenValues(char c) {
    return ClassOf(c) == kComma || ClassOf(c) == kLineEnd || ClassOf(c) == kBlank;
}

}  // namespace

std::size_t FbxTextScanner::SkipNumbers() {
    std::size_t found = 0;
    std::size_t at = position;
    for (; limit - at > kPiece; at += kPiece) {
        const NumberPiece piece(text + at);
        if (!piece.isList) break;
        found += piece.endCount;
    }
    if (at == position) return 0;
    // The last one may go on here.
    if (!IsNumberEnd(static_cast<Byte>(text[at]))) {
        while (!IsNumberEnd(static_cast<Byte>(text[at - 1])) && text[at - 1] != ' ') --at;
    }
    position = at;
    return found;
}

template <class T>
std::size_t FbxTextScanner::TakeNumbers(T* numbers, std::size_t count) {
    const char* const end = text + limit;
    for (std::size_t found = 0; found < count; ++found) {
        const char* at = text + position;
        while (at != end && IsBetweenValues(*at)) ++at;
        if (at == end || !IsInNumber(*at)) return found;
        at = ReadElement(at, end, numbers[found]);
        while (at != end && IsInNumber(*at)) ++at;  // what an integer leaves out
        // Behind a blank, it could still be part of a name.
        if (at == end || !IsBetweenValues(*at) || ClassOf(*at) == kBlank) return found;
        position = static_cast<std::size_t>(at - text);
    }
    return count;
}

template std::size_t FbxTextScanner::TakeNumbers(bool*, std::size_t);
template std::size_t FbxTextScanner::TakeNumbers(std::uint8_t*, std::size_t);
template std::size_t FbxTextScanner::TakeNumbers(std::int16_t*, std::size_t);
template std::size_t FbxTextScanner::TakeNumbers(std::int32_t*, std::size_t);
template std::size_t FbxTextScanner::TakeNumbers(std::int64_t*, std::size_t);
template std::size_t FbxTextScanner::TakeNumbers(float*, std::size_t);
template std::size_t FbxTextScanner::TakeNumbers(double*, std::size_t);

}  // namespace fbxkit
