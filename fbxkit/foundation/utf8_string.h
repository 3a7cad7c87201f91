#pragma once

#include <compare>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <initializer_list>
#include <string_view>
#include <utility>

namespace fbxkit {

template <class T>
concept FbxViewable =
    std::convertible_to<const T&, std::string_view> && !std::convertible_to<const T&, const char*>;

/// A text parameter: a std::string_view that also takes a null `const char*`, as the empty text.
class FbxTextView : public std::string_view {
public:
    constexpr FbxTextView() = default;
    constexpr FbxTextView(const char* text)
        : std::string_view(text ? std::string_view(text) : std::string_view()) {}
    constexpr FbxTextView(const char* text, std::size_t length) : std::string_view(text, text ? length : 0) {}
    template <FbxViewable T>
    constexpr FbxTextView(const T& text) : std::string_view(text) {}
};

class FbxUtf8String;

/// The types that are taken as texts: string views, literals, std::string, null pointers.
template <class T>
concept FbxTextLike = !std::same_as<T, FbxUtf8String> && std::constructible_from<FbxTextView, const T&>;

/// The types that are written as numbers: integers, but neither characters nor bool.
template <class T>
concept FbxInteger = std::integral<T> && !std::same_as<T, char> && !std::same_as<T, bool>;

/// One piece of a longer text: a text, a character or an integer in decimal digits.
class FbxTextPiece {
public:
    FbxTextPiece(const FbxUtf8String& text);
    template <FbxTextLike T>
    FbxTextPiece(const T& text) : view(FbxTextView(text)) {}
    template <std::same_as<char> T>
    FbxTextPiece(T character) : view(digits, 1) {
        digits[0] = character;
    }
    template <FbxInteger T>
    FbxTextPiece(T number) : view(FormatInteger(number)) {}

    FbxTextPiece(const FbxTextPiece&) = delete;
    FbxTextPiece& operator=(const FbxTextPiece&) = delete;

    operator std::string_view() const { return view; }

private:
    template <class T>
    std::string_view FormatInteger(T number) {
        if constexpr (std::unsigned_integral<T>)
            return FormatUnsigned(number);
        else
            return FormatSigned(number);
    }
    std::string_view FormatSigned(std::int64_t number);
    std::string_view FormatUnsigned(std::uint64_t number);

    char digits[20];
    std::string_view view;
};

/// The text type of the library: names, paths, messages, values from files.
///
/// Text is UTF-8 by convention and never checked; lengths and positions count bytes. A text ends before its
/// first NUL byte. The object is one pointer, an empty string owns no memory, and appending grows the buffer
/// in steps. Texts passed in may lie inside the string that they change.
class FbxUtf8String {
public:
    FbxUtf8String() noexcept = default;
    FbxUtf8String(const FbxUtf8String& other) { SetBytes(other.View()); }
    FbxUtf8String(FbxUtf8String&& other) noexcept : block(std::exchange(other.block, EmptyBlock())) {}
    template <FbxTextLike T>
    FbxUtf8String(const T& text) {
        Assign(FbxTextView(text));
    }
    FbxUtf8String(const char* bytes, std::size_t length) { Assign(FbxTextView(bytes, length)); }
    FbxUtf8String(char fill, std::size_t count);
    /// A number in decimal digits.
    template <FbxInteger T>
    explicit FbxUtf8String(T number) {
        Assign(std::string_view(FbxTextPiece(number)));
    }
    /// A number with six digits behind the point.
    template <std::floating_point T>
    explicit FbxUtf8String(T number) {
        AssignReal(number);
    }
    ~FbxUtf8String() {
        if (block != EmptyBlock()) ReleaseBlock(block);
    }

    FbxUtf8String& operator=(const FbxUtf8String& other) { return SetBytes(other.View()); }
    FbxUtf8String& operator=(FbxUtf8String&& other) noexcept {
        FbxUtf8String(std::move(other)).SwapBuffers(*this);
        return *this;
    }
    template <FbxTextLike T>
    FbxUtf8String& operator=(const T& text) {
        return Assign(FbxTextView(text));
    }

    // Reading

    const char* GetText() const { return block->text; }
    /// The bytes of the text, to be changed in place within its length. Truncate() shortens the text.
    char* GetText() { return block->text; }
    std::size_t GetLength() const { return block->length; }
    bool IsEmpty() const { return block->length == 0; }
    std::string_view View() const { return {block->text, block->length}; }
    operator std::string_view() const { return View(); }
    /// The byte at an index; 0 outside the text.
    char CharAt(std::int64_t index) const { return IsInside(index) ? block->text[index] : '\0'; }
    /// The text from an index on; "" outside the text.
    const char* TextFrom(std::int64_t index) const { return IsInside(index) ? block->text + index : ""; }

    // Changing

    FbxUtf8String& Assign(FbxTextView text);
    template <std::same_as<char> T>
    FbxUtf8String& Assign(T character) {
        return Assign(std::string_view(&character, 1));
    }
    template <std::floating_point T>
    FbxUtf8String& Assign(T number) {
        return AssignReal(number);
    }
    /// Takes at most `bound` bytes of a text. Only a shorter text needs a terminator.
    FbxUtf8String& AssignBounded(const char* text, std::size_t bound);
    FbxUtf8String& Append(const FbxTextPiece& piece) { return AppendBytes(piece); }
    template <std::same_as<char> T>
    FbxUtf8String& Append(T character) {
        if (character == '\0' || block->length == block->capacity) return AppendBytes({&character, 1});
        block->text[block->length] = character;
        SetLength(block->length + 1);
        return *this;
    }
    FbxUtf8String& AppendBounded(const char* text, std::size_t bound);
    template <std::convertible_to<FbxTextPiece> T>
    FbxUtf8String& operator+=(const T& piece) {
        return Append(piece);
    }
    /// Cuts the text to at most this length and keeps the buffer.
    FbxUtf8String& Truncate(std::size_t length);
    /// Empties the string and gives its memory back.
    FbxUtf8String& Clear() noexcept;
    /// Makes room for a text of this length, so that appending up to it moves nothing.
    void Reserve(std::size_t length);
    void SwapBuffers(FbxUtf8String& other) noexcept { std::swap(block, other.block); }

    /// Replaces the first occurrence at or after the position, and moves the position behind the replacement.
    /// An empty pattern inserts. False when the pattern isn't found.
    bool ReplaceFirst(FbxTextView pattern, FbxTextView replacement, std::size_t& position);
    /// Replaces every occurrence, except in what was just inserted. False when the pattern isn't found.
    bool ReplaceAll(FbxTextView pattern, FbxTextView replacement);

    // Parts of the text. Counts beyond the end are cut; a count above 2^31 - 1 gives the empty string.

    FbxUtf8String Substring(std::size_t start) const;
    FbxUtf8String Substring(std::size_t start, std::size_t count) const;
    FbxUtf8String Head(std::size_t count) const;
    FbxUtf8String Tail(std::size_t count) const;
    FbxUtf8String ToUpper() const;  // ASCII letters only
    FbxUtf8String ToLower() const;
    /// The text without white space, or without the given character, at its ends. Mode 0 trims the right end,
    /// 1 the left one, any other both.
    FbxUtf8String Trim(int mode = 2, char character = '\0') const;

    // Searching: a byte index, or -1. A start beyond the end counts as the end.

    std::int32_t FindChar(char character, std::size_t start = 0) const;
    std::int32_t Find(FbxTextView pattern, std::size_t start = 0) const;
    std::int32_t FindLastChar(char character) const;
    std::int32_t FindAnyOf(FbxTextView set, std::size_t start = 0) const;

    // Tokens are the runs of bytes between delimiters, never empty. Loops over all tokens use FbxNextToken().

    std::int32_t CountTokens(FbxTextView delimiters) const;
    FbxUtf8String GetToken(std::int32_t index, FbxTextView delimiters) const;

    // Comparing by unsigned bytes

    /// -1, 0 or 1 as this text stands before the other, equals it or stands behind it in the order of
    /// unsigned bytes.
    int Compare(FbxTextView other) const;
    /// Negative, 0 or positive as this text stands before the other, equals it or stands behind it; ASCII
    /// letters match in either case.
    int CompareNoCase(FbxTextView other) const;

    friend bool operator==(const FbxUtf8String& a, const FbxUtf8String& b) { return a.View() == b.View(); }
    friend std::strong_ordering operator<=>(const FbxUtf8String& a, const FbxUtf8String& b) {
        return a.Compare(b) <=> 0;
    }
    template <FbxTextLike T>
    friend bool operator==(const FbxUtf8String& a, const T& b) {
        return a.View() == std::string_view(FbxTextView(b));
    }
    template <FbxTextLike T>
    friend std::strong_ordering operator<=>(const FbxUtf8String& a, const T& b) {
        return a.Compare(FbxTextView(b)) <=> 0;
    }

private:
    struct Block {
        std::uint32_t length;
        std::uint32_t capacity;
        char text[1];  // goes on to capacity + 1 bytes
    };
    static constexpr Block kEmptyBlock{};

    // Shared by all empty strings. Its capacity of 0 keeps every operation from writing to it.
    static Block* EmptyBlock() noexcept { return const_cast<Block*>(&kEmptyBlock); }
    static void ReleaseBlock(Block* block) noexcept;

    bool IsInside(std::int64_t index) const { return index >= 0 && index < std::int64_t{block->length}; }
    FbxUtf8String& SetBytes(std::string_view text);
    FbxUtf8String& AppendBytes(std::string_view text);
    void SetLength(std::size_t length) {
        block->length = static_cast<std::uint32_t>(length);
        block->text[length] = '\0';
    }
    FbxUtf8String Slice(std::size_t start, std::size_t count) const;
    FbxUtf8String& AssignReal(double number);

    Block* block = EmptyBlock();
};

inline FbxTextPiece::FbxTextPiece(const FbxUtf8String& text) : view(text.View()) {}

FbxUtf8String FbxJoinTexts(std::initializer_list<std::string_view> texts);

/// Joins texts, characters and integers with one allocation: FbxUtf8StringConcat(folder, '/', name, 7).
template <std::convertible_to<FbxTextPiece>... Pieces>
FbxUtf8String FbxUtf8StringConcat(const Pieces&... pieces) {
    return FbxJoinTexts({std::string_view(FbxTextPiece(pieces))...});
}

template <std::convertible_to<FbxTextPiece> T>
FbxUtf8String operator+(const FbxUtf8String& text, const T& piece) {
    return FbxUtf8StringConcat(text, piece);
}
template <std::convertible_to<FbxTextPiece> T>
FbxUtf8String operator+(FbxUtf8String&& text, const T& piece) {
    return std::move(text.Append(piece));
}
template <FbxTextLike T>
FbxUtf8String operator+(const T& piece, const FbxUtf8String& text) {
    return FbxUtf8StringConcat(piece, text);
}

/// Appends a number with zeros in front up to the width.
void FbxAppendPadded(FbxUtf8String& text, std::int64_t number, std::size_t width);

/// Takes the next token off the start of `rest`: the next run of bytes that are no delimiters. Empty when
/// there is none left.
std::string_view FbxNextToken(std::string_view& rest, std::string_view delimiters);

/// Negative, 0 or positive as `a` stands before `b`, equals it or stands behind it; ASCII letters match in
/// either case.
int FbxCompareNoCase(std::string_view a, std::string_view b);
bool FbxEqualNoCase(std::string_view a, std::string_view b);

constexpr char FbxToLower(char c) {
    return c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c;
}
constexpr char FbxToUpper(char c) {
    return c >= 'a' && c <= 'z' ? static_cast<char>(c - ('a' - 'A')) : c;
}
constexpr bool FbxIsSpace(char c) {
    return c == ' ' || (c >= '\t' && c <= '\r');
}
constexpr void FbxTrimStart(std::string_view& text) {
    while (!text.empty() && FbxIsSpace(text.front())) text.remove_prefix(1);
}
constexpr void FbxTrimEnd(std::string_view& text) {
    while (!text.empty() && FbxIsSpace(text.back())) text.remove_suffix(1);
}

// UTF-16 for file-system calls. The caller gives the result back with
// FbxRelease; it is null for a null text. Broken sequences become U+FFFD.
// The count and the size tell how large the buffer is, not how long the text.

void FbxUtf8ToWide(const char* text, char16_t*& wide, std::size_t* count = nullptr);
void FbxWideToUtf8(const char16_t* wide, char*& text, std::size_t* size = nullptr);

/// The UTF-8 form of a NUL-terminated text with 32 bits for each character. Two surrogates, which some
/// programs write for a character, count as that one; what is no character becomes U+FFFD.
FbxUtf8String FbxWideToUtf8(const char32_t* wide);

}  // namespace fbxkit
