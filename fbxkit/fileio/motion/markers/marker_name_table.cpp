#include "fbxkit/fileio/motion/markers/marker_name_table.h"

#include <algorithm>

#include "fbxkit/foundation/numbers.h"

namespace fbxkit {
namespace {

/// Answers where the number at the end of a name begins; the length of the name when there is none.
std::size_t FindNumber(std::string_view name) {
    constexpr std::size_t kMostDigits = 18;
    std::size_t begin = name.find_last_not_of("0123456789") + 1;
    // The digit of "mp4" is no number.
    const std::string_view base = name.substr(0, begin);
    const bool isExtension = base.ends_with(".sd") || base.ends_with(".mp") || base.ends_with(".mpg");
    if (isExtension && begin < name.size()) ++begin;
    return name.size() - begin > kMostDigits ? name.size() : begin;
}

}  // namespace

FbxUtf8String FbxMarkerNameTable::AddUnique(std::string_view text, std::int64_t key) {
    if (text.empty()) return {};
    return names.insert_or_assign(key, AddEntry(text, key)).first->second;
}

FbxUtf8String FbxMarkerNameTable::AddEntry(std::string_view text, std::int64_t key) {
    const FbxUtf8String trimmed = FbxUtf8String(text).Trim(2, ' ');
    const std::string_view name = trimmed.IsEmpty() ? "Default" : std::string_view(trimmed);

    const std::size_t numberBegin = FindNumber(name);
    const bool hasNumber = numberBegin < name.size();
    std::int64_t number = hasNumber ? FbxNumberFromText<std::int64_t>(name.substr(numberBegin)) + 1 : 1;
    const auto [entry, isNew] = entries.try_emplace(name, Entry{key, number});
    if (isNew) return name;

    const FbxUtf8String base = FbxUtf8StringConcat(name.substr(0, numberBegin), hasNumber ? "" : " ");
    // All names on the way learn where it ends, so that many equal names take no longer than others.
    Vector<std::int64_t*> passed;
    for (std::int64_t* next = &entry->second.nextNumber;;) {
        passed.push_back(next);
        number = std::max(number, *next);
        const FbxUtf8String candidate = FbxUtf8StringConcat(base, number);
        const auto [taken, isFree] = entries.try_emplace(candidate, Entry{key, ++number});
        if (isFree) {
            for (std::int64_t* each : passed) *each = number;
            return candidate;
        }
        next = &taken->second.nextNumber;
    }
}

std::string_view FbxMarkerNameTable::FindName(std::int64_t key) const {
    const auto found = names.find(key);
    return found == names.end() ? std::string_view() : std::string_view(found->second);
}

const std::int64_t* FbxMarkerNameTable::FindKey(std::string_view name) const {
    const auto found = entries.find(name);
    return found == entries.end() ? nullptr : &found->second.key;
}

bool FbxMarkerNameTable::Remove(std::string_view name) {
    const auto found = entries.find(name);
    if (found == entries.end()) return false;
    if (FindName(found->second.key) == name) names.erase(found->second.key);
    entries.erase(found);
    // The name may be the next free one after any other.
    for (auto& [other, entry] : entries) entry.nextNumber = 0;
    return true;
}

void FbxMarkerNameTable::Clear() {
    entries.clear();
    names.clear();
}

}  // namespace fbxkit
