#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <type_traits>

#include "fbxkit/object/value_type.h"

namespace fbxkit {

/// The flag bits of a property. The settings tree adds bits of its own above 0x4000.
struct FbxPropertyFlag {
    enum : std::uint32_t {
        kFromClass = 0x1,      // the object's class defines it
        kAnimatable = 0x2,     // may get an animation curve node; "A" in files
        kAnimated = 0x4,       // has one; "+" in files
        kAddedByReader = 0x8,  // the file had it, the object did not
        kUserDefined = 0x10,   // "U" in files
        kHidden = 0x20,        // "H" in files
        kNotSaved = 0x40,
        kAll = 0x7fffff,
    };
};

/// The default of a property in a schema: a number, a vector or a text.
struct FbxPropertyDefault {
    enum class Form : std::uint8_t { kNone, kInteger, kReal, kVector, kText };

    constexpr FbxPropertyDefault() = default;
    constexpr FbxPropertyDefault(bool value) : form(Form::kInteger), integer(value) {}
    constexpr FbxPropertyDefault(int value) : form(Form::kInteger), integer(value) {}
    constexpr FbxPropertyDefault(long long value) : form(Form::kInteger), integer(value) {}
    constexpr FbxPropertyDefault(double value) : form(Form::kReal), vector{value, 0, 0, 0} {}
    constexpr FbxPropertyDefault(double x, double y, double z = 0, double w = 0)
        : form(Form::kVector), vector{x, y, z, w} {}
    constexpr FbxPropertyDefault(const char* value) : form(Form::kText), text(value) {}
    template <class Enum, class = std::enable_if_t<std::is_enum_v<Enum>>>
    constexpr FbxPropertyDefault(Enum value)
        : form(Form::kInteger), integer(static_cast<std::int64_t>(value)) {}

    Form form = Form::kNone;  // none: the zero value of the property's type
    std::int64_t integer = 0;
    double vector[4] = {0, 0, 0, 0};
    const char* text = nullptr;
};

/// One property that a class gives to all its objects.
///
/// A class lists its properties in a constexpr array in the order of its ids
/// (see the example in object.h). The ids go on where those of the parent class
/// end, so a property has the same id in every object of every class that
/// inherits it, and objects reach their own properties without looking for names.
struct FbxPropertyDefinition {
    int id;
    const char* name;
    FbxValueType type;
    FbxPropertyDefault value = {};
    std::uint32_t flags = 0;  // in addition to FbxPropertyFlag::kFromClass
    std::span<const char* const> enumNames = {};
    int parent = 0;
    const char* label = nullptr;
    std::optional<double> minimum = {};
    std::optional<double> maximum = {};
};

/// All rows of a class's table, checked while compiling: an id without its row, or rows in another order than
/// the ids, are errors.
template <class Class>
struct FbxClassSchema {
    template <std::size_t kCount>
    consteval FbxClassSchema(const FbxPropertyDefinition (&table)[kCount]) : rows(table) {
        int id = Class::ParentClass::kPropertyEnd;
        for (const FbxPropertyDefinition& row : rows) {
            if (row.id != id++) throw "The row of a property is missing, or not in the order of the ids";
        }
        if (id != Class::kPropertyEnd) throw "The last properties have no rows";
    }

    std::span<const FbxPropertyDefinition> rows;
};

}  // namespace fbxkit
