// The keys of a curve and how they are stored.
#include "fbxkit/animation/kf_curve.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <numeric>

namespace fbxkit {

FbxExtrapolation FbxExtrapolation::FromFile(char letter, std::int32_t repetitions) {
    constexpr std::string_view kLetters = "CRMKA";
    const std::size_t position = kLetters.find(letter);
    const int number = position == kLetters.npos ? 1 : static_cast<int>(position) + 1;
    return {static_cast<FbxExtrapolationMode>(number), std::max(repetitions, 0)};
}

// All keys

bool KFCurve::SetKeys(const FbxKeyArrays& arrays) {
    KeyClear();
    const std::size_t count = arrays.times.size();
    if (count == 0) return true;
    if (arrays.values.size() != count || count > std::numeric_limits<int>::max()) return false;
    if (!SetAttributes(arrays)) return false;
    values.assign(arrays.values.begin(), arrays.values.end());
    times.assign(arrays.times.begin(), arrays.times.end());
    if (arrays.timesAreFileTicks)
        std::transform(times.begin(), times.end(), times.begin(), FbxTimeLegacyToTicks);
    return true;
}

bool KFCurve::SetAttributes(const FbxKeyArrays& arrays) {
    const std::size_t keyCount = arrays.times.size(), runCount = arrays.attributeRuns.size();
    if (arrays.attributeFlags.size() != runCount || arrays.attributeData.size() != runCount * 4) return false;
    std::size_t served = 0, usedRuns = 0;
    for (const std::int32_t length : arrays.attributeRuns) {
        if (length < 0 || static_cast<std::size_t>(length) > keyCount - served) return false;
        served += length;
        usedRuns += length > 0;
    }
    if (served != keyCount) return false;

    const bool needsIndices = usedRuns > 1 && usedRuns < keyCount;
    attributes.reserve(usedRuns);
    if (needsIndices) attributeOf.reserve(keyCount);
    for (std::size_t run = 0; run < runCount; ++run) {
        const auto length = static_cast<std::size_t>(arrays.attributeRuns[run]);
        if (length == 0) continue;
        if (needsIndices) {
            attributeOf.insert(attributeOf.end(), length, static_cast<std::uint32_t>(attributes.size()));
        }
        Attribute& attribute = attributes.emplace_back();
        attribute.flags = static_cast<std::uint32_t>(arrays.attributeFlags[run]);
        std::memcpy(attribute.data.data(), &arrays.attributeData[run * 4], sizeof attribute.data);
    }
    return true;
}

void KFCurve::CopyFrom(const KFCurve& source, bool withKeys) {
    defaultValue = source.defaultValue;
    color = source.color;
    before = source.before;
    after = source.after;
    if (!withKeys) return;
    times = source.times;
    values = source.values;
    attributes = source.attributes;
    attributeOf = source.attributeOf;
    isOutOfOrder = source.isOutOfOrder;
}

// Attributes

void KFCurve::UnshareAttributes() {
    if (attributes.size() == times.size()) return;
    Vector<Attribute> own;
    own.reserve(times.size());
    for (int i = 0; i < KeyGetCount(); ++i) own.push_back(AttributeOf(i));
    attributes.swap(own);
    Vector<std::uint32_t>().swap(attributeOf);
}

void KFCurve::SetAttribute(int index, const Attribute& attribute) {
    if (AttributeOf(index) == attribute) return;
    UnshareAttributes();
    attributes[index] = attribute;
}

// One key

FbxAnimCurveKeyRecord KFCurve::KeyGet(int index) const {
    FbxAnimCurveKeyRecord key;
    if (!HasKey(index)) return key;
    key.SetTime(KeyGetTime(index));
    key.SetValue(KeyGetValue(index));
    key.SetFlags(AttributeOf(index).flags);
    key.SetDataWords(AttributeOf(index).data);
    return key;
}

void KFCurve::KeySet(int index, const FbxAnimCurveKeyRecord& key) {
    if (index < 0) return;
    if (index >= KeyGetCount()) KeyResize(index + 1);
    values[index] = key.GetValue();
    SetAttribute(index, {key.GetFlags(), key.GetDataWords()});
    KeySetTime(index, key.GetTime());
}

bool KFCurve::KeySetFromCurve(int index, const KFCurve& source, int sourceIndex) {
    if (index < 0 || !source.HasKey(sourceIndex)) return false;
    const std::int64_t time = source.times[sourceIndex];
    const int before = std::min(index, KeyGetCount()) - 1;
    if ((HasKey(before) && time < times[before]) || (HasKey(index + 1) && time > times[index + 1]))
        return false;
    KeySet(index, source.KeyGet(sourceIndex));
    return true;
}

void KFCurve::KeySetTime(int index, FbxTimeValue time) {
    if (!HasKey(index)) return;
    const std::int64_t ticks = times[index] = time.GetTicks();
    isOutOfOrder |=
        (HasKey(index - 1) && times[index - 1] > ticks) || (HasKey(index + 1) && times[index + 1] < ticks);
}

template <class Edit>
void KFCurve::EditKey(int index, Edit edit) {
    if (!HasKey(index)) return;
    FbxAnimCurveKeyRecord key = KeyGet(index);
    edit(key);
    SetAttribute(index, {key.GetFlags(), key.GetDataWords()});
}

void KFCurve::KeySetInterpolation(int index, std::uint32_t interpolation) {
    EditKey(index, [&](FbxAnimCurveKeyRecord& key) { key.SetInterpolation(interpolation); });
}

void KFCurve::KeyWriteConstantMode(int index, std::uint32_t mode) {
    EditKey(index, [&](FbxAnimCurveKeyRecord& key) { key.SetConstantMode(mode); });
}

void KFCurve::KeySetDataFloat(int index, int data, float number) {
    EditKey(index, [&](FbxAnimCurveKeyRecord& key) { key.SetDataFloat(data, number); });
}

void KFCurve::ScaleKeyTangents(int index, float factor) {
    if (factor == 1 || !HasUserTangents(FlagsOf(index))) return;
    UnshareAttributes();
    ScaleSlopes(attributes[index], factor);
}

void KFCurve::ScaleSlopes(Attribute& attribute, float factor) {
    if (!HasUserTangents(attribute.flags)) return;
    for (const int slope : {kKeyRightSlope, kKeyNextLeftSlope}) {
        std::uint32_t& word = attribute.data[slope];
        word = std::bit_cast<std::uint32_t>(std::bit_cast<float>(word) * factor);
    }
}

void KFCurve::KeySetAll(int index, FbxTimeValue time, float value, const FbxKeyTangents& tangents) {
    const auto orDefault = [](float number, float otherwise) {
        return std::isnan(number) ? otherwise : number;
    };
    const bool isAutomatic = tangents.interpolation == kKeyCubic && (tangents.mode & kKeyTangentAuto);

    FbxAnimCurveKeyRecord key = KeyGet(index);
    key.SetTime(time);
    key.SetValue(value);
    key.SetInterpolation(tangents.interpolation);
    key.SetTangentMode(tangents.mode | (isAutomatic ? std::uint32_t{kKeyTangentTimeIndependent} : 0));
    key.SetTangentVisibility(0);
    key.SetTangentWeightMode(tangents.weighted);
    key.SetDataFloat(kKeyRightSlope, tangents.rightSlope);
    key.SetDataFloat(kKeyNextLeftSlope, tangents.nextLeftSlope);
    key.SetDataFloat(kKeyRightWeight, orDefault(tangents.rightWeight, 1.0f / 3));
    key.SetDataFloat(kKeyNextLeftWeight, orDefault(tangents.nextLeftWeight, 1.0f / 3));
    key.SetDataFloat(kKeyRightVelocity, orDefault(tangents.rightVelocity, 0));
    key.SetDataFloat(kKeyNextLeftVelocity, orDefault(tangents.nextLeftVelocity, 0));
    KeySet(index, key);
}

void KFCurve::KeySetTCB(int index, FbxTimeValue time, float value, float tension, float continuity,
                        float bias) {
    FbxAnimCurveKeyRecord key = KeyGet(index);
    key.SetTCB(time, value, tension, continuity, bias);
    KeySet(index, key);
}

// Adding and removing

void KFCurve::InsertKey(int index, std::int64_t time, float value, const Attribute& attribute) {
    if (attributes.size() != 1 || attributes[0] != attribute) {
        UnshareAttributes();
        attributes.insert(attributes.begin() + index, attribute);
    }
    times.insert(times.begin() + index, time);
    values.insert(values.begin() + index, value);
}

int KFCurve::KeyAdd(FbxTimeValue time, int* hint) {
    FbxAnimCurveKeyRecord key;
    key.SetTime(time);
    const int existing = FindExactKey(time.GetTicks(), hint);
    return existing >= 0 ? existing : KeyAdd(key, hint);
}

int KFCurve::KeyAdd(const FbxAnimCurveKeyRecord& key, int* hint) {
    const std::int64_t time = key.GetTime().GetTicks();
    int index = FindKey(time, hint);
    if (HasKey(index) && times[index] == time) {
        KeySet(index, key);
    } else {
        InsertKey(++index, time, key.GetValue(), {key.GetFlags(), key.GetDataWords()});
    }
    return index;
}

int KFCurve::AppendKey(FbxTimeValue time, float value) {
    const int index = KeyGetCount();
    if (index > 0 && time < KeyGetTime(index - 1)) return -1;
    InsertKey(index, time.GetTicks(), value, {});
    return index;
}

void KFCurve::KeyRemoveRange(int first, int last) {
    first = std::max(first, 0);
    last = std::min(last, KeyGetCount() - 1);
    if (first > last) return;
    const auto remove = [&](auto& items) { items.erase(items.begin() + first, items.begin() + last + 1); };
    if (attributes.size() > 1) {
        UnshareAttributes();
        remove(attributes);
    }
    remove(times);
    remove(values);
    if (times.empty()) attributes.clear();
}

void KFCurve::KeepKeys(std::span<const int> indices) {
    const auto keep = [&](auto& items) {
        std::size_t count = 0;
        for (const int index : indices) items[count++] = items[index];
        items.resize(count);
    };
    if (attributes.size() > 1) {
        UnshareAttributes();
        keep(attributes);
    }
    keep(times);
    keep(values);
    if (times.empty()) attributes.clear();
}

void KFCurve::KeyClear() {
    times.clear();
    values.clear();
    attributes.clear();
    attributeOf.clear();
}

void KFCurve::KeyResize(int count) {
    const int oldCount = KeyGetCount();
    if (count < oldCount) return KeyRemoveRange(count, oldCount - 1);
    if (count == oldCount) return;
    if (oldCount == 0) {
        attributes.resize(1);
    } else if (attributes.size() != 1 || attributes[0] != Attribute()) {
        UnshareAttributes();
        attributes.resize(count);
    }
    times.resize(count);
    values.resize(count);
}

void KFCurve::ReserveKeys(int count) {
    if (count <= KeyGetCount()) return;
    times.reserve(count);
    values.reserve(count);
}

// Order

void KFCurve::KeyModifyEnd() {
    if (openEdits == 0 || --openEdits > 0) return;
    if (isOutOfOrder) SortKeys();
}

void KFCurve::SortKeys() {
    isOutOfOrder = false;
    if (std::is_sorted(times.begin(), times.end())) return;
    Vector<std::uint32_t> order(times.size());
    std::iota(order.begin(), order.end(), 0u);
    std::stable_sort(order.begin(), order.end(),
                     [&](std::uint32_t a, std::uint32_t b) { return times[a] < times[b]; });
    const auto rearrange = [&](auto& items) {
        auto sorted = items;
        for (std::size_t i = 0; i < order.size(); ++i) sorted[i] = items[order[i]];
        items.swap(sorted);
    };
    if (attributes.size() > 1) {
        UnshareAttributes();
        rearrange(attributes);
    }
    rearrange(times);
    rearrange(values);
}

}  // namespace fbxkit
