#include "fbxkit/foundation/utf8_string.h"

#include <algorithm>
#include <charconv>
#include <cstring>
#include <iterator>
#include <limits>
#include <string>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/code_points.h"

namespace fbxkit {
namespace {

constexpr std::size_t kMaxLength = std::numeric_limits<std::int32_t>::max() - 1;

std::string_view BeforeNul(std::string_view text) {
    const void* nul = text.empty() ? nullptr : std::memchr(text.data(), '\0', text.size());
    return nul ? text.substr(0, static_cast<const char*>(nul) - text.data()) : text;
}

std::string_view Bounded(const char* text, std::size_t bound) {
    return text ? std::string_view(text, strnlen(text, bound)) : std::string_view();
}

std::int32_t AsIndex(std::size_t position) {
    return position == std::string_view::npos ? -1 : static_cast<std::int32_t>(position);
}

/// Whether the text lies in the buffer that begins at `begin`; the terminator belongs to it.
bool LiesIn(std::string_view text, const char* begin, std::size_t length) {
    const std::less_equal<const char*> notAfter;
    return notAfter(begin, text.data()) && notAfter(text.data(), begin + length);
}

template <class Convert>
FbxUtf8String Converted(FbxUtf8String text, Convert convert) {
    char* begin = text.GetText();
    std::transform(begin, begin + text.GetLength(), begin, convert);
    return text;
}

}  // namespace

std::string_view FbxTextPiece::FormatSigned(std::int64_t number) {
    return {digits, static_cast<std::size_t>(std::to_chars(digits, std::end(digits), number).ptr - digits)};
}

std::string_view FbxTextPiece::FormatUnsigned(std::uint64_t number) {
    return {digits, static_cast<std::size_t>(std::to_chars(digits, std::end(digits), number).ptr - digits)};
}

// The buffer

FbxUtf8String::FbxUtf8String(char fill, std::size_t count) {
    if (fill == '\0' || count == 0 || count > kMaxLength) return;
    Reserve(count);
    std::memset(block->text, fill, count);
    SetLength(count);
}

void FbxUtf8String::Reserve(std::size_t length) {
    if (length <= block->capacity) return;
    if (length > kMaxLength) throw std::bad_alloc();
    // Heaps hand out multiples of 16 bytes less 8 of their own; use all of such a block.
    constexpr std::size_t kFrame = offsetof(Block, text) + 1;
    const std::size_t size = ((length + kFrame + 7) & ~std::size_t{15}) + 8;
    const bool isNew = block == EmptyBlock();
    block = static_cast<Block*>(FbxReallocate(isNew ? nullptr : block, size));
    block->capacity = static_cast<std::uint32_t>(size - kFrame);
    if (isNew) SetLength(0);
}

void FbxUtf8String::ReleaseBlock(Block* block) noexcept {
    FbxRelease(block);
}

FbxUtf8String& FbxUtf8String::SetBytes(std::string_view text) {
    if (text.size() > block->capacity) {
        FbxUtf8String fresh;  // copying the old text into a larger buffer would be wasted
        fresh.Reserve(text.size());
        SwapBuffers(fresh);
        std::memcpy(block->text, text.data(), text.size());
        SetLength(text.size());
    } else if (block->capacity != 0) {
        if (!text.empty()) std::memmove(block->text, text.data(), text.size());
        SetLength(text.size());
    }
    return *this;
}

// Changing

FbxUtf8String& FbxUtf8String::Assign(FbxTextView text) {
    return SetBytes(BeforeNul(text));
}

FbxUtf8String& FbxUtf8String::AssignBounded(const char* text, std::size_t bound) {
    return SetBytes(Bounded(text, bound));
}

FbxUtf8String& FbxUtf8String::AppendBounded(const char* text, std::size_t bound) {
    return AppendBytes(Bounded(text, bound));
}

FbxUtf8String& FbxUtf8String::AssignReal(double number) {
    char digits[std::numeric_limits<double>::max_exponent10 + 10];  // sign, 309 digits, point, 6 digits
    const auto end = std::to_chars(digits, std::end(digits), number, std::chars_format::fixed, 6).ptr;
    return Assign(FbxTextView(digits, end - digits));
}

FbxUtf8String& FbxUtf8String::AppendBytes(std::string_view text) {
    const std::string_view added = BeforeNul(text);
    if (added.empty()) return *this;
    const std::size_t length = block->length;
    const char* source = added.data();
    if (length + added.size() > block->capacity) {
        const bool isOwn = LiesIn(added, block->text, length);
        const std::size_t offset = isOwn ? source - block->text : 0;
        Reserve(std::max(length + added.size(), std::min(length + length / 2, kMaxLength)));
        if (isOwn) source = block->text + offset;
    }
    std::memcpy(block->text + length, source, added.size());
    SetLength(length + added.size());
    return *this;
}

FbxUtf8String& FbxUtf8String::Truncate(std::size_t length) {
    if (length < block->length) SetLength(length);
    return *this;
}

FbxUtf8String& FbxUtf8String::Clear() noexcept {
    FbxUtf8String().SwapBuffers(*this);
    return *this;
}

bool FbxUtf8String::ReplaceFirst(FbxTextView pattern, FbxTextView replacement, std::size_t& position) {
    const std::string_view text = View();
    const std::size_t match = text.find(pattern, std::min(position, text.size()));
    if (match == std::string_view::npos) return false;
    const std::string_view inserted = BeforeNul(replacement);
    const std::size_t end = match + inserted.size();
    *this = FbxJoinTexts({text.substr(0, match), inserted, text.substr(match + pattern.size())});
    position = end;
    return true;
}

bool FbxUtf8String::ReplaceAll(FbxTextView pattern, FbxTextView replacement) {
    if (pattern.empty()) return false;
    const std::string_view text = View();
    std::size_t match = text.find(pattern);
    if (match == std::string_view::npos) return false;

    FbxUtf8String result;
    result.Reserve(text.size());
    std::size_t done = 0;
    for (; match != std::string_view::npos; match = text.find(pattern, done)) {
        result.Append(text.substr(done, match - done)).Append(replacement);
        done = match + pattern.size();
    }
    result.Append(text.substr(done));
    SwapBuffers(result);
    return true;
}

// Parts of the text

FbxUtf8String FbxUtf8String::Slice(std::size_t start, std::size_t count) const {
    FbxUtf8String result;
    // Larger counts are negative numbers of callers that subtracted too much.
    if (start <= block->length && count <= std::numeric_limits<std::int32_t>::max()) {
        result.SetBytes(View().substr(start, count));
    }
    return result;
}

FbxUtf8String FbxUtf8String::Substring(std::size_t start) const {
    return Slice(start, block->length);
}
FbxUtf8String FbxUtf8String::Substring(std::size_t start, std::size_t count) const {
    return Slice(start, count);
}
FbxUtf8String FbxUtf8String::Head(std::size_t count) const {
    return Slice(0, count);
}
FbxUtf8String FbxUtf8String::Tail(std::size_t count) const {
    return Slice(block->length - std::min<std::size_t>(count, block->length), count);
}

FbxUtf8String FbxUtf8String::ToUpper() const {
    return Converted(*this, FbxToUpper);
}
FbxUtf8String FbxUtf8String::ToLower() const {
    return Converted(*this, FbxToLower);
}

FbxUtf8String FbxUtf8String::Trim(int mode, char character) const {
    const auto isTrimmed = [character](char c) { return character ? c == character : FbxIsSpace(c); };
    std::string_view text = View();
    if (mode != 0) {
        while (!text.empty() && isTrimmed(text.front())) text.remove_prefix(1);
    }
    if (mode != 1) {
        while (!text.empty() && isTrimmed(text.back())) text.remove_suffix(1);
    }
    return text;
}

// Searching. The terminator can be found too, as the C library does.

std::int32_t FbxUtf8String::FindChar(char character, std::size_t start) const {
    const std::string_view all(block->text, GetLength() + 1);
    return AsIndex(all.find(character, std::min(start, GetLength())));
}

std::int32_t FbxUtf8String::Find(FbxTextView pattern, std::size_t start) const {
    if (!pattern.data()) return 0;
    return AsIndex(View().find(pattern, std::min(start, GetLength())));
}

std::int32_t FbxUtf8String::FindLastChar(char character) const {
    return AsIndex(std::string_view(block->text, GetLength() + 1).rfind(character));
}

std::int32_t FbxUtf8String::FindAnyOf(FbxTextView set, std::size_t start) const {
    return AsIndex(View().find_first_of(set, start));
}

std::int32_t FbxUtf8String::CountTokens(FbxTextView delimiters) const {
    std::int32_t count = 0;
    std::string_view rest = View();
    while (!FbxNextToken(rest, delimiters).empty()) ++count;
    return count;
}

FbxUtf8String FbxUtf8String::GetToken(std::int32_t index, FbxTextView delimiters) const {
    if (index < 0) return {};
    std::string_view rest = View();
    std::string_view token = FbxNextToken(rest, delimiters);
    for (; index > 0 && !token.empty(); --index) token = FbxNextToken(rest, delimiters);
    return token;
}

int FbxUtf8String::Compare(FbxTextView other) const {
    const int order = View().compare(other);
    return (order > 0) - (order < 0);
}

int FbxUtf8String::CompareNoCase(FbxTextView other) const {
    return FbxCompareNoCase(*this, other);
}

// Free functions

FbxUtf8String FbxJoinTexts(std::initializer_list<std::string_view> texts) {
    std::size_t length = 0;
    for (const std::string_view text : texts) length += text.size();
    FbxUtf8String result;
    result.Reserve(length);
    for (const std::string_view text : texts) result.Append(text);
    return result;
}

void FbxAppendPadded(FbxUtf8String& text, std::int64_t number, std::size_t width) {
    const FbxTextPiece digits(number);
    for (std::size_t length = std::string_view(digits).size(); length < width; ++length) text.Append('0');
    text.Append(digits);
}

std::string_view FbxNextToken(std::string_view& rest, std::string_view delimiters) {
    const std::size_t begin = std::min(rest.find_first_not_of(delimiters), rest.size());
    const std::size_t end = std::min(rest.find_first_of(delimiters, begin), rest.size());
    const std::string_view token = rest.substr(begin, end - begin);
    rest.remove_prefix(end);
    return token;
}

int FbxCompareNoCase(std::string_view a, std::string_view b) {
    const std::size_t common = std::min(a.size(), b.size());
    std::size_t i = 0;
    // Names that are compared mostly begin alike: skip what is the same to the bit.
    for (std::uint64_t left, right; i + sizeof left <= common; i += sizeof left) {
        std::memcpy(&left, a.data() + i, sizeof left);
        std::memcpy(&right, b.data() + i, sizeof right);
        if (left != right) break;
    }
    for (; i < common; ++i) {
        if (a[i] == b[i]) continue;
        const int order =
            static_cast<unsigned char>(FbxToLower(a[i])) - static_cast<unsigned char>(FbxToLower(b[i]));
        if (order != 0) return order;
    }
    return (a.size() > b.size()) - (a.size() < b.size());
}

bool FbxEqualNoCase(std::string_view a, std::string_view b) {
    return a.size() == b.size() && FbxCompareNoCase(a, b) == 0;
}

// UTF-16

namespace {

constexpr char32_t kReplacement = 0xFFFD;

char32_t TakeCodePoint(const char*& text) {
    const char32_t code = FbxTakeCodePoint(text);
    return code == kFbxNoCodePoint ? kReplacement : code;
}

/// Takes one code point off a NUL-terminated text of char16_t or char32_t.
template <class Unit>
char32_t TakeCodePoint(const Unit*& wide) {
    const char32_t unit = *wide++;
    if (unit > 0x10FFFF) return kReplacement;
    if (unit < 0xD800 || unit > 0xDFFF) return unit;
    const bool isPair = unit < 0xDC00 && *wide >= 0xDC00 && *wide <= 0xDFFF;
    return isPair ? 0x10000 + ((unit - 0xD800) << 10) + (*wide++ - 0xDC00) : kReplacement;
}

char16_t* PutCodePoint(char16_t* out, char32_t code) {
    if (code >= 0x10000) {
        *out++ = static_cast<char16_t>(0xD7C0 + (code >> 10));
        code = 0xDC00 + (code & 0x3FF);
    }
    *out++ = static_cast<char16_t>(code);
    return out;
}

char* PutCodePoint(char* out, char32_t code) {
    return FbxPutCodePoint(out, code);
}

template <class From, class To>
void Transcode(const From* text, To* out) {
    while (*text) out = PutCodePoint(out, TakeCodePoint(text));
    *out = 0;
}

}  // namespace

void FbxUtf8ToWide(const char* text, char16_t*& wide, std::size_t* count) {
    wide = nullptr;
    if (!text) return;
    const std::size_t units = std::strlen(text) + 1;
    if (count) *count = units;
    wide = static_cast<char16_t*>(FbxAllocateZeroed(units, sizeof(char16_t)));
    Transcode(text, wide);
}

void FbxWideToUtf8(const char16_t* wide, char*& text, std::size_t* size) {
    text = nullptr;
    if (!wide) return;
    const std::size_t bytes = FbxCheckedArraySize(std::char_traits<char16_t>::length(wide) + 1, 8);
    if (size) *size = bytes;
    text = static_cast<char*>(FbxAllocate(bytes));
    Transcode(wide, text);
}

FbxUtf8String FbxWideToUtf8(const char32_t* wide) {
    FbxUtf8String text;
    while (*wide) {
        char bytes[4];
        const char* const end = FbxPutCodePoint(bytes, TakeCodePoint(wide));
        text.Append(std::string_view(bytes, end));
    }
    return text;
}

}  // namespace fbxkit
