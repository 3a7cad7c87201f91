#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/object/value_type.h"

namespace fbxkit {

/// What the value of a legacy curve node means, and which numbers make it up. All types are rows of one
/// constant table, so a type is a pointer to its row.
class FbxLegacyCurveNodeType {
public:
    enum class Kind : std::uint8_t { Number, Vector, Vector4, Time, Matrix, Color, ColorAndAlpha, UV, HSB };
    constexpr FbxLegacyCurveNodeType(FbxValueType valueType, Kind kind) : valueType(valueType), kind(kind) {}

    /// The type with exactly this name; null when there is none. "Trigger" is an older name of "Action".
    static const FbxLegacyCurveNodeType* Find(std::string_view name);
    /// All types in the order of their names.
    static std::span<const FbxLegacyCurveNodeType> GetRegistered();

    const char* GetName() const { return valueType.GetName(); }
    FbxValueType GetValueType() const { return valueType; }
    /// The plain type of the same layout, such as "Vector" for a colour.
    const FbxLegacyCurveNodeType& GetBaseType() const;
    /// The number of channels, each of which is a number; 0 for a time.
    int GetChannelCount() const;
    /// The name of a channel; null where channels have no names, "?" beyond the last one.
    const char* GetChannelName(int channel) const;

    // Values. Each is a row of numbers: one for each channel, or the seconds of a time.

    /// The size of a value in bytes.
    std::size_t GetValueSize() const;
    /// Writes the value that changes nothing, which is all zeros, also for a matrix. False when there is too
    /// little room.
    bool SetDefaultValue(std::span<double> value) const;

    // Values as text: "1.50", "{1.00,2.50,-3.00}". A time is a frame there.

    FbxUtf8String ToText(std::span<const double> value) const;
    /// Reads a text that ToText wrote. False when the text is no such value, or has more numbers than there
    /// is room for.
    bool FromText(std::string_view text, std::span<double> value) const;

private:
    FbxValueType valueType;
    Kind kind;
};

}  // namespace fbxkit
