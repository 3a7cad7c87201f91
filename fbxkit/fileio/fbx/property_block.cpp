#include "fbxkit/fileio/fbx/property_block.h"

#include <algorithm>
#include <utility>

#include "fbxkit/fileio/fbx/fields/binary_data.h"
#include "fbxkit/fileio/fbx/fields/file.h"
#include "fbxkit/scene/node.h"
#include "fbxkit/scene/node_attribute.h"

namespace fbxkit {
namespace {

// Two groups of four flag bits tell which members of a value are locked, and which are muted.
constexpr int kLockShift = 7;
constexpr int kMuteShift = 11;
constexpr std::uint32_t kAllMembers = 0xf;

constexpr std::size_t kLongestName = 1022;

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

FbxValueType FindType(std::string_view dataTypeName, std::string_view typeName) {
    const FbxValueType type = FbxFindValueTypeByName(dataTypeName);
    return type.IsValid() ? type : FbxFindValueTypeByName(typeName);
}

FbxPropertyRef Create(FbxPropertyRef parent, std::string_view name, FbxValueType type) {
    FbxPropertyRef property = parent.CreateChild(name, type);
    property.ModifyFlag(FbxPropertyFlag::kAddedByReader, true);
    return property;
}

/// The property with this path, which is made when it isn't there. Invalid when its parent isn't there
/// either.
FbxPropertyRef FindOrCreate(FbxObject& object, std::string_view path, FbxValueType type) {
    const FbxPropertyRef root = object.RootProperty();
    const FbxPropertyRef property = root.FindHierarchical(path);
    if (property.IsValid()) return property;
    const std::size_t separator = path.rfind('|');
    if (separator == path.npos) return Create(root, path, type);
    const FbxPropertyRef parent = root.FindHierarchical(path.substr(0, separator));
    return parent.IsValid() ? Create(parent, path.substr(separator + 1), type) : FbxPropertyRef();
}

/// The property of a light or another object with this path, which files before version 7 can know by an
/// older name. Invalid when it isn't there.
FbxPropertyRef FindByAnyName(const FbxObject& object, std::string_view path) {
    constexpr std::pair<std::string_view, const char*> kNewNames[] = {{"HotSpot", "InnerAngle"},
                                                                      {"Cone angle", "OuterAngle"},
                                                                      {"AspectW", "AspectWidth"},
                                                                      {"AspectH", "AspectHeight"}};
    const FbxPropertyRef property = object.FindPropertyHierarchical(path);
    if (property.IsValid()) return property;
    for (const auto& [oldName, name] : kNewNames) {
        if (path == oldName) return object.FindProperty(name);
    }
    return {};
}

/// The property that a list of version 6 means by a path: one of the object or, in the list of a node, of the
/// node's attribute. A property whose parent isn't there is made with the whole path as its name.
FbxPropertyRef FindOrCreateLegacy(FbxObject& object, std::string_view path, FbxValueType type,
                                  bool isOfAttribute) {
    const FbxNode* const node = object.As<FbxNode>();
    FbxNodeAttribute* const attribute = node ? node->GetNodeAttribute() : nullptr;
    FbxObject& owner = attribute && isOfAttribute ? *attribute : object;
    FbxPropertyRef property = FindByAnyName(owner, path);
    if (!property.IsValid() && attribute && !isOfAttribute) property = FindByAnyName(*attribute, path);
    if (!property.IsValid()) property = FindOrCreate(owner, path, type);
    return property.IsValid() ? property : Create(owner.RootProperty(), path, type);
}

bool HasValue(FbxValueType type) {
    return type != kEventType && type != kActionType && type != kCompoundType;
}

}  // namespace

FbxPropertyRef FbxFindLegacyProperty(const FbxObject& object, std::string_view name) {
    const FbxPropertyRef property = object.FindProperty(name);
    if (property.IsValid()) return property;
    const FbxNode* const node = object.As<FbxNode>();
    return FindByAnyName(node && node->GetNodeAttribute() ? *node->GetNodeAttribute() : object, name);
}

bool FbxPropertyBlockReader::Read(FbxObject& object, bool hasAttribute) {
    for (const std::string_view name : {"Properties70", "Properties60"}) {
        if (!file.OpenField(name)) continue;
        if (const FbxFieldBlock block(file); block) {
            const bool hasDataTypes = name == "Properties70";
            file.ForEachField("P", [&] { ReadProperty(object); });
            file.ForEachField("Property", [&] { ReadLegacyProperty(object, hasAttribute, hasDataTypes); });
        }
        file.CloseField();
        return true;
    }
    constexpr int kFirstVersionWithLists = 6000;
    return file.GetVersionNumber() < kFirstVersionWithLists && ReadFields(object);
}

/// Reads the properties of version 5, which are fields of their own. Only those that the object has are read.
bool FbxPropertyBlockReader::ReadFields(FbxObject& object) {
    constexpr int kFirstVersion = 100;
    const FbxFieldBlock block(file, "Properties");
    if (!block) return false;
    if (file.ReadIntField("Version") < kFirstVersion) return true;
    file.RewindScope();
    while (file.OpenNextField()) {
        const FbxPropertyRef property = FbxFindLegacyProperty(object, file.FieldName());
        if (property.IsValid()) ReadValue(property);
        file.CloseField();
    }
    return true;
}

void FbxPropertyBlockReader::ReadProperty(FbxObject& object) {
    const std::string_view name = file.NextString().substr(0, kLongestName);
    const std::string_view typeName = file.NextString();
    const std::string_view dataTypeName = file.NextString();
    const FbxValueType type = FindType(dataTypeName, typeName);
    const std::uint32_t flags = ParseFlags(file.NextString());
    if (!type.IsValid()) return;

    const FbxPropertyRef property = FindOrCreate(object, name, type);
    if (property.IsValid()) ReadContent(property, type, flags);
}

void FbxPropertyBlockReader::ReadLegacyProperty(FbxObject& object, bool hasAttribute, bool hasDataType) {
    const std::string_view name = file.NextString().substr(0, kLongestName);
    const std::string_view typeName = file.NextString();
    const FbxValueType type = FindType(hasDataType ? file.NextString() : typeName, typeName);
    const std::string_view letters = file.NextString();
    const bool isOfAttribute = letters.find('N') != letters.npos;
    if (!type.IsValid() || (isOfAttribute && !hasAttribute)) return;

    const FbxPropertyRef property = FindOrCreateLegacy(object, name, type, isOfAttribute);
    if (property.IsValid()) ReadContent(property, type, ParseFlags(letters));
}

void FbxPropertyBlockReader::ReadContent(FbxPropertyRef property, FbxValueType type, std::uint32_t flags) {
    SetFlags(property, flags);
    if (HasValue(type)) ReadValue(property);
    if (flags & FbxPropertyFlag::kUserDefined) ReadDescription(property);
}

void FbxPropertyBlockReader::ReadValue(FbxPropertyRef property) {
    switch (property.GetTypeCode()) {
        using enum FbxTypeCode;
        case kByte:
            property.Set(file.NextByte());
            break;
        case kUByte:
            property.Set(file.NextUByte());
            break;
        case kShort:
            property.Set(file.NextShort());
            break;
        case kUShort:
            property.Set(file.NextUShort());
            break;
        case kUInteger:
            property.Set(file.NextUInt());
            break;
        case kLongLong:
            property.Set(file.NextInt64());
            break;
        case kULongLong:
            property.Set(file.NextUInt64());
            break;
        case kHalfFloat:
            property.Set(FbxHalfValue(file.NextFloat()));
            break;
        case kBool:
            property.Set(file.NextBool());
            break;
        case kEnum:
        case kStringList:
        case kInteger:
            property.Set(file.NextInt());
            break;
        case kFloat:
            property.Set(file.NextFloat());
            break;
        case kNumber:
            property.Set(file.NextDouble());
            break;
        case kVector2:
        case kVector:
        case kVector4:
        case kMatrix: {
            double numbers[16] = {};
            const FbxTypeCode code = property.GetTypeCode();
            file.NextDoubles({numbers, static_cast<std::size_t>(FbxValueTypeComponentCount(code))});
            property.SetValue(numbers, code);
            break;
        }
        case kText:
            property.Set(file.NextString());
            break;
        case kTime:
            property.Set(file.NextTime());
            break;
        case kBlob:
            ReadBlob(property);
            break;
        case kDistance: {
            const float amount = file.NextFloat();
            property.Set(FbxDistanceValue(amount, file.NextString().data()));
            break;
        }
        case kDateTime: {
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
    constexpr bool kMayBeShort = true;
    if (DecodeBinaryData(file, status, append, kMayBeShort)) {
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
        case kByte:
        case kUByte:
        case kShort:
        case kUShort:
        case kUInteger:
        case kLongLong:
        case kInteger: {
            const std::int64_t minimum = file.NextInt64();
            setLimits(minimum, file.NextInt64());
            break;
        }
        case kULongLong: {
            const std::uint64_t minimum = file.NextUInt64();
            setLimits(minimum, file.NextUInt64());
            break;
        }
        case kHalfFloat:
        case kBool:
        case kFloat:
        case kNumber: {
            const double minimum = file.NextDouble();
            setLimits(minimum, file.NextDouble());
            break;
        }
        case kEnum:
        case kStringList:
            ReadEnumNames(property);
            break;
        default:
            break;
    }
}

void FbxPropertyBlockReader::ReadEnumNames(FbxPropertyRef property) {
    const bool hasUnnamed = file.GetVersionNumber() < 7000;
    int index = 0;
    std::string_view names = file.NextString();
    while (!names.empty()) {
        const std::string_view name = names.substr(0, names.find('~'));
        names.remove_prefix(std::min(name.size() + 1, names.size()));
        if (name.empty() && !hasUnnamed) continue;
        // A property that came with the template of the class has them already.
        const char* known = property.GetEnumValue(index++);
        if (!known || name != known) property.AddEnumValue(name);
    }
}

}  // namespace fbxkit
