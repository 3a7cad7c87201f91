#include "fbxkit/fileio/fbx/fields/stored_text.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace fbxkit {

namespace {
#ifdef FUZZING_BUILD_MODE_UNSAFE_FOR_PRODUCTION
constexpr std::size_t kPiece = 16;  // the files of a fuzzer are small
#else
// Small enough to stay in the processor's cache, from the file to the numbers.
constexpr std::size_t kPiece = 128 * 1024;
#endif
}  // namespace

void FbxStoredText::Clear() {
    memory.reset();
    size = 0;
    blocks.Clear();
    gaps = Vector<Gap>();
    buffer = Vector<char>();
}

bool FbxStoredText::Load(std::int64_t begin, std::int64_t end) {
    Clear();
    offset = begin;
    size = static_cast<std::size_t>(end - begin);
    // Zeros on request cost nothing while nobody looks at them.
    memory.reset(static_cast<char*>(FbxAllocateZeroed(std::max<std::size_t>(size, 1), 1)));

    bool isInArray = false;
    for (std::size_t position = 0; position < size && !blocks.IsTopLevelOver(); position += kPiece) {
        const std::size_t count = std::min(kPiece, size - position);
        char* const place = memory.get() + position;
        if (isInArray) buffer.resize(kPiece);
        char* const piece = isInArray ? buffer.data() : place;
        if (!Read(position, piece, count)) return false;

        const bool hasMarks = blocks.Add({piece, count});
        if (piece != place) {
            if (hasMarks) {
                std::memcpy(place, piece, count);
            } else {
                AddGap(position, position + count);
            }
        }
        isInArray = !hasMarks;
    }
    blocks.Finish();
    return true;
}

// --- Gaps ------------------------------------------------------------------------

void FbxStoredText::AddGap(std::size_t begin, std::size_t end) {
    if (!gaps.empty() && gaps.back().end == begin) {
        gaps.back().end = end;
    } else {
        gaps.push_back({begin, end, blocks.GetInnermostBegin()});
    }
}

Vector<FbxStoredText::Gap>::iterator FbxStoredText::FindGap(std::size_t position) {
    return std::upper_bound(gaps.begin(), gaps.end(), position,
                            [](std::size_t at, const Gap& gap) { return at < gap.end; });
}

template <class Condition>
bool FbxStoredText::FillWhere(std::size_t begin, std::size_t end, Condition condition) {
    for (auto gap = FindGap(begin); gap != gaps.end() && gap->begin < end; ++gap) {
        if (gap->isFilled || !condition(*gap)) continue;
        if (!Read(gap->begin, memory.get() + gap->begin, gap->end - gap->begin)) return false;
        gap->isFilled = true;
    }
    return true;
}

bool FbxStoredText::FillBlock(std::size_t begin, std::size_t end) {
    return FillWhere(begin, end, [begin](const Gap& gap) { return gap.block == begin; });
}

bool FbxStoredText::Fill(std::size_t begin, std::size_t end) {
    return FillWhere(begin, end, [](const Gap&) { return true; });
}

// --- Pieces ----------------------------------------------------------------------

std::string_view FbxTextPieces::Next(std::size_t unread) {
    if (position == end) return {};
    if (length == 0) {
        const auto gap = text->FindGap(position);
        if (gap == text->gaps.end() || gap->begin >= end) {
            const std::size_t begin = std::exchange(position, end);
            return text->GetText().substr(begin, end - begin);
        }
    }

    Vector<char>& buffer = text->buffer;
    const std::size_t count = std::min(std::max(kPiece, unread), end - position);
    const std::size_t kept = length - unread;
    if (buffer.size() < unread + count) buffer.resize(unread + count);
    std::memmove(buffer.data(), buffer.data() + kept, unread);
    if (!text->Read(position, buffer.data() + unread, count)) return {};
    position += count;
    length = unread + count;
    return {buffer.data(), length};
}

}  // namespace fbxkit
