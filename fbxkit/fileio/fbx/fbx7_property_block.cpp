#include "fbxkit/fileio/fbx/fbx7_property_block.h"

#include <algorithm>

#include "fbxkit/fileio/fbx/binary_data.h"
#include "fbxkit/fileio/fbx/field_file.h"

namespace fbxkit {
namespace {

/// Two groups of flag bits, one for each of these letters, hold what may be locked or muted.
constexpr int kLockShift = 7;
constexpr int kMuteShift = 11;
constexpr std::uint32_t kAllMembers = 0xf;

constexpr std::uint32_t kFlagsInFile = FbxPropertyFlag::kAnimatable | FbxPropertyFlag::kAnimated |
                                       FbxPropertyFlag::kUserDefined | FbxPropertyFlag::kHidden |
                                       kAllMembers << kLockShift | kAllMembers << kMuteShift;

std::uint32_t ParseMembers(char digit) {
    if (digit >= '1' && digit <= '9') return static_cast<std::uint32_t>(digit - '0');
    if (digit >= 'a' && digit <= 'e') return static_cast<std::uint32_t>(digit - 'a' + 10);
    return kAllMembers;
}

std::uint32_t ParseFlags(std::string_view letters) {
    std::uint32_t flags = 0;
    const auto setMembers = [&](std::size_t i, int shift) {
        const char digit = i + 1 < letters.size() ? letters[i + 1] : '\0';
        flags = (flags & ~(kAllMembers << shift)) | ParseMembers(digit) << shift;
    };
    for (std::size_t i = 0; i < letters.size(); ++i) {
        switch (letters[i]) {
            case 'A':
                flags |= FbxPropertyFlag::kAnimatable;
                break;
            case '+':
                flags |= FbxPropertyFlag::kAnimated;
                break;
            case 'U':
                flags |= FbxPropertyFlag::kUserDefined;
                break;
            case 'H':
                flags |= FbxPropertyFlag::kHidden;
                break;
            case 'L':
                setMembers(i, kLockShift);
                break;
            case 'M':
                setMembers(i, kMuteShift);
                break;
            default:
                break;
        }
    }
    return flags;
}

void SetFlags(FbxPropertyRef property, std::uint32_t flags) {
    property.TakeFlags(flags, (property.GetFlags() ^ flags) & kFlagsInFile);
}

/// Invalid when the property would belong below one that isn't there.
FbxPropertyRef FindOrCreate(FbxObject& object, std::string_view path, FbxValueType type) {
    const FbxPropertyRef root = object.RootProperty();
    FbxPropertyRef property = root.FindHierarchical(path);
    if (property.IsValid()) return property;
    const std::size_t separator = path.rfind('|');
    const bool isNested = separator != path.npos;
    FbxPropertyRef parent = isNested ? root.FindHierarchical(path.substr(0, separator)) : root;
    if (!parent.IsValid()) return {};
    property = parent.CreateChild(isNested ? path.substr(separator + 1) : path, type);
    property.ModifyFlag(FbxPropertyFlag::kAddedByReader, true);
    return property;
}

bool HasValue(FbxValueType type) {
    return type != kEventType && type != kActionType && type != kCompoundType;
}

}  // namespace

void FbxPropertyBlockReader::Read(FbxObject& object) {
    if (const FbxFieldBlock block(file, "Properties70"); block) {
        file.ForEachField("P", [&] { ReadProperty(object); });
    }
}

void FbxPropertyBlockReader::ReadProperty(FbxObject& object) {
    constexpr std::size_t kLongestName = 1022;
    const std::string_view name = file.NextString().substr(0, kLongestName);
    const std::string_view typeName = file.NextString();
    const std::string_view dataTypeName = file.NextString();
    FbxValueType type = FbxFindValueTypeByName(dataTypeName);
    if (!type.IsValid()) type = FbxFindValueTypeByName(typeName);
    const std::uint32_t flags = ParseFlags(file.NextString());
    if (!type.IsValid()) return;

    const FbxPropertyRef property = FindOrCreate(object, name, type);
    if (!property.IsValid()) return;
    SetFlags(property, flags);
    if (HasValue(type)) ReadValue(property);
    if (flags & FbxPropertyFlag::kUserDefined) ReadDescription(property);
}

void FbxPropertyBlockReader::ReadValue(FbxPropertyRef property) {
    switch (property.GetTypeCode()) {
        using enum FbxTypeCode;
        case Byte:
            property.Set(file.NextByte());
            break;
        case UByte:
            property.Set(file.NextUByte());
            break;
        case Short:
            property.Set(file.NextShort());
            break;
        case UShort:
            property.Set(file.NextUShort());
            break;
        case UInteger:
            property.Set(file.NextUInt());
            break;
        case LongLong:
            property.Set(file.NextInt64());
            break;
        case ULongLong:
            property.Set(file.NextUInt64());
            break;
        case HalfFloat:
            property.Set(FbxHalfValue(file.NextFloat()));
            break;
        case Bool:
            property.Set(file.NextBool());
            break;
        case Enum:
        case StringList:
        case Integer:
            property.Set(file.NextInt());
            break;
        case Float:
            property.Set(file.NextFloat());
            break;
        case Number:
            property.Set(file.NextDouble());
            break;
        case Vector2:
        case Vector:
        case Vector4:
        case Matrix: {
            double numbers[16] = {};
            const FbxTypeCode code = property.GetTypeCode();
            file.NextDoubles({numbers, static_cast<std::size_t>(FbxValueTypeComponentCount(code))});
            property.SetValue(numbers, code);
            break;
        }
        case Text:
            property.Set(file.NextString());
            break;
        case Time:
            property.Set(file.NextTime());
            break;
        case Blob:
            ReadBlob(property);
            break;
        case Distance: {
            const float amount = file.NextFloat();
            property.Set(FbxDistanceValue(amount, file.NextString().data()));
            break;
        }
        case DateTime: {
            FbxDateTimeValue time;
            if (time.FromText(file.NextString().data())) property.Set(time);
            break;
        }
        default:
            break;
    }
}

void FbxPropertyBlockReader::ReadBlob(FbxPropertyRef property) {
    Vector<std::byte> bytes;
    const auto append = [&](std::span<const std::byte> piece) {
        bytes.insert(bytes.end(), piece.begin(), piece.end());
        return true;
    };
    if (DecodeBinaryData(file, status, append)) {
        property.Set(FbxBlobValue(bytes.data(), static_cast<std::int32_t>(bytes.size())));
    }
}

// What the class of the object doesn't know about a property: limits, or the names of an enumeration.
void FbxPropertyBlockReader::ReadDescription(FbxPropertyRef property) {
    const auto setLimits = [&](auto minimum, auto maximum) {
        property.SetLimits(static_cast<double>(minimum), static_cast<double>(maximum));
    };
    switch (property.GetTypeCode()) {
        using enum FbxTypeCode;
        case Byte:
        case UByte:
        case Short:
        case UShort:
        case UInteger:
        case LongLong:
        case Integer: {
            const std::int64_t minimum = file.NextInt64();
            setLimits(minimum, file.NextInt64());
            break;
        }
        case ULongLong: {
            const std::uint64_t minimum = file.NextUInt64();
            setLimits(minimum, file.NextUInt64());
            break;
        }
        case HalfFloat:
        case Bool:
        case Float:
        case Number: {
            const double minimum = file.NextDouble();
            setLimits(minimum, file.NextDouble());
            break;
        }
        case Enum:
        case StringList:
            ReadEnumNames(property);
            break;
        default:
            break;
    }
}

void FbxPropertyBlockReader::ReadEnumNames(FbxPropertyRef property) {
    int index = 0;
    std::string_view names = file.NextString();
    for (std::string_view name; !(name = FbxNextToken(names, "~")).empty();) {
        // A property that came with the template of the class has them already.
        const char* known = property.GetEnumValue(index++);
        if (!known || name != known) property.AddEnumValue(name);
    }
}

}  // namespace fbxkit
