#pragma once

#include <array>

namespace fbxkit {

class FbxUtf8String;

/// A unit of length: how many centimetres one unit measures.
struct FbxUnitScale {
    double scaleFactor = 1;
    double multiplier = 1;

    constexpr FbxUnitScale() = default;
    constexpr FbxUnitScale(double newScaleFactor, double newMultiplier)
        : scaleFactor(newScaleFactor), multiplier(newMultiplier) {}

    static const FbxUnitScale Millimeter, Centimeter, Decimeter, Meter, Kilometer;
    static const FbxUnitScale Inch, Foot, Yard, Mile;
    /// All units of length with a name, from the smallest metric one to the mile: the order in which a user
    /// chooses.
    static const std::array<FbxUnitScale, 9> PredefinedUnits;

    constexpr double GetScaleFactor() const { return scaleFactor; }
    constexpr double GetMultiplier() const { return multiplier; }

    /// Whether both fields of the units differ by at most 1e-6.
    bool IsEqual(const FbxUnitScale& other) const;
    bool IsNotEqual(const FbxUnitScale& other) const { return !IsEqual(other); }

    /// The factor that turns a length in the source unit into one in the target unit. A source unit of no
    /// size counts as a tiny one.
    static double ComputeFactor(const FbxUnitScale& source, const FbxUnitScale& target);
    double GetConversionFactorTo(const FbxUnitScale& target) const { return ComputeFactor(*this, target); }
    double GetConversionFactorFrom(const FbxUnitScale& source) const { return ComputeFactor(source, *this); }

    /// The name of the unit, "in" or "inch"; "custom unit" when it equals no predefined one.
    FbxUtf8String GetUnitName(bool abbreviated) const;
    /// The name of the unit in the plural, "Inches"; "Custom unit" when it equals no predefined one.
    FbxUtf8String GetUnitLongName() const;
};

inline constexpr FbxUnitScale FbxUnitScale::Millimeter{0.1, 1};
inline constexpr FbxUnitScale FbxUnitScale::Centimeter{1, 1};
inline constexpr FbxUnitScale FbxUnitScale::Decimeter{10, 1};
inline constexpr FbxUnitScale FbxUnitScale::Meter{100, 1};
inline constexpr FbxUnitScale FbxUnitScale::Kilometer{100000, 1};
inline constexpr FbxUnitScale FbxUnitScale::Inch{2.54, 1};
inline constexpr FbxUnitScale FbxUnitScale::Foot{30.48, 1};
inline constexpr FbxUnitScale FbxUnitScale::Yard{91.44, 1};
inline constexpr FbxUnitScale FbxUnitScale::Mile{160934.4, 1};
inline constexpr std::array<FbxUnitScale, 9> FbxUnitScale::PredefinedUnits = {
    Millimeter, Centimeter, Decimeter, Meter, Kilometer, Inch, Foot, Yard, Mile};

}  // namespace fbxkit
