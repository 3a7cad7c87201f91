#include "fbxkit/foundation/unit_scale.h"

#include <cmath>
#include <cstddef>

#include "fbxkit/foundation/utf8_string.h"

namespace fbxkit {

namespace {

struct UnitNames {
    const char* abbreviated;
    const char* full;
    const char* plural;
};

// One line for each of the predefined units, then the one for all others.
constexpr UnitNames kUnitNames[] = {
    {"mm", "millimeter", "Millimeters"},
    {"cm", "centimeter", "Centimeters"},
    {"dm", "decimeter", "Decimeters"},
    {"m", "meter", "Meters"},
    {"km", "kilometer", "Kilometers"},
    {"in", "inch", "Inches"},
    {"ft", "foot", "Feet"},
    {"yd", "yard", "Yards"},
    {"mi", "mile", "Miles"},
    {"custom unit", "custom unit", "Custom unit"},
};
static_assert(std::size(kUnitNames) == FbxUnitScale::PredefinedUnits.size() + 1);

const UnitNames& NamesOf(const FbxUnitScale& unit) {
    size_t i = 0;
    while (i < FbxUnitScale::PredefinedUnits.size() && unit.IsNotEqual(FbxUnitScale::PredefinedUnits[i])) ++i;
    return kUnitNames[i];
}

}  // namespace

bool FbxUnitScale::IsEqual(const FbxUnitScale& other) const {
    constexpr double tolerance = 1e-6;
    return std::fabs(scaleFactor - other.scaleFactor) <= tolerance &&
           std::fabs(multiplier - other.multiplier) <= tolerance;
}

double FbxUnitScale::ComputeFactor(const FbxUnitScale& source, const FbxUnitScale& target) {
    constexpr double smallest = 0x1p-52;
    double size = source.scaleFactor;
    if (std::fabs(size) <= smallest) size = size > 0 ? smallest : -smallest;
    return size / target.scaleFactor;
}

FbxUtf8String FbxUnitScale::GetUnitName(bool abbreviated) const {
    const UnitNames& names = NamesOf(*this);
    return FbxUtf8String(abbreviated ? names.abbreviated : names.full);
}

FbxUtf8String FbxUnitScale::GetUnitLongName() const {
    return FbxUtf8String(NamesOf(*this).plural);
}

}  // namespace fbxkit
