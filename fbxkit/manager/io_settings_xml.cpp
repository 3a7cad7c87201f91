// Settings files: an element for each option, named like it and nested like the tree.
#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/numbers.h"
#include "fbxkit/foundation/path.h"
#include "fbxkit/foundation/xml.h"
#include "fbxkit/manager/io_settings.h"

namespace fbxkit {
namespace {

struct FlagAttribute {
    const char* name;
    std::uint32_t bit;
    bool (*isWritten)(const FbxPropertyRef& option) = [](const FbxPropertyRef&) { return true; };
};

/// Says where the option of the root element is, unless that is a top-level group or the whole tree.
constexpr const char* kPathAttribute = "path";

constexpr FlagAttribute kFlagAttributes[] = {
    {"UIH", FbxIOOption::kHidden},
    {"UID", FbxIOOption::kDisabled},
    {"UIG", FbxIOOption::kGroup},
    {"UIBG", FbxIOOption::kBoolGroup, [](const FbxPropertyRef& o) { return o.GetValueType() == kBoolType; }},
    {"UIX", FbxIOOption::kExpanded,
     [](const FbxPropertyRef& o) { return o.HasFlag(FbxIOOption::kGroup | FbxIOOption::kBoolGroup); }},
    {"UIP", FbxIOOption::kPresets, [](const FbxPropertyRef& o) { return o.HasFlag(FbxIOOption::kGroup); }},
};

/// How a value is written. Types without a form aren't written.
enum class Form { kNone, kBool, kInteger, kNumber, kTime, kText, kEnum };

struct TypeForm {
    FbxValueType type;
    Form form;
};

constexpr TypeForm kTypeForms[] = {
    {kBoolType, Form::kBool},  {kIntegerType, Form::kInteger}, {kNumberType, Form::kNumber},
    {kTimeType, Form::kTime},  {kKStringType, Form::kText},    {kWarningType, Form::kText},
    {kEnumType, Form::kEnum},  {kZudizType, Form::kEnum},      {kPresetsType, Form::kNone},
    {kUnitsType, Form::kNone}, {kStatisticsType, Form::kNone},
};

Form FindForm(std::string_view typeName, Form otherwise) {
    for (const TypeForm& row : kTypeForms) {
        if (typeName == row.type.GetName()) return row.form;
    }
    return otherwise;
}

FbxUtf8String ItemAttribute(int index) {
    return FbxUtf8StringConcat("enumItem_", index);
}

/// Reads a time code. An asterisk behind it, which tells that the time was cut to whole frames, has no
/// influence.
bool ReadTimeCode(std::string_view text, FbxTimeValue& time) {
    if (text.ends_with('*')) text.remove_suffix(1);
    return time.FromText(text, FbxGetGlobalTimeMode(), FbxTimeProtocol::kTimeCode);
}

// Writing

class Writer {
public:
    bool Write(const FbxPropertyRef& option, std::string_view path) {
        const FbxPropertyRef parent = option.GetParent();
        const bool isDeep = parent.IsValid() && !parent.IsRoot();
        WriteTree(option, isDeep ? option.GetHierarchicalName() : FbxUtf8String());
        return file.SaveFile(path);
    }

private:
    /// Writes an option and those below it. The option path is for an option that can't be found by its name
    /// alone.
    void WriteTree(const FbxPropertyRef& option, const FbxUtf8String& optionPath = {}) {
        // The root is found by this name, whatever the object is called.
        const char* name = option.IsRoot() ? FbxIOSettings::kRootName : option.GetName();
        if (option.HasFlag(FbxIOOption::kNotSaved) || !FbxXmlIsName(name)) return;
        file.OpenElement(name);
        if (!optionPath.IsEmpty()) Set(kPathAttribute, optionPath);
        for (const FlagAttribute& flag : kFlagAttributes) {
            if (flag.isWritten(option)) Set(flag.name, option.HasFlag(flag.bit) ? "1" : "0");
        }
        Set("lbENU", option.GetLabel());
        if (!option.HasFlag(FbxIOOption::kGroup)) WriteValue(option);
        for (FbxPropertyRef child = option.GetFirstChild(); child.IsValid(); child = child.GetNextSibling()) {
            WriteTree(child);
        }
        file.CloseElement();
    }

    void WriteValue(const FbxPropertyRef& option) {
        const char* type = option.GetValueType().GetName();
        Set("dt", type);
        switch (FindForm(type, Form::kNone)) {
            case Form::kNone:
                return;
            case Form::kBool:
                return Set("v", option.Get<bool>() ? "1" : "0");
            case Form::kInteger:
                return WriteNumber<int>(option);
            case Form::kNumber:
                return WriteNumber<double>(option);
            case Form::kTime:
                return WriteTime(option.Get<FbxTimeValue>());
            case Form::kText:
                return Set("v", option.Get<FbxUtf8String>());
            case Form::kEnum:
                return WriteEnum(option);
        }
    }

    template <class T>
    void WriteNumber(const FbxPropertyRef& option) {
        Set("v", FbxNumberText(option.Get<T>()));
        if (option.HasMinLimit()) Set("min", FbxNumberText(FbxCastNumber<T>(option.GetMinLimit())));
        if (option.HasMaxLimit()) Set("max", FbxNumberText(FbxCastNumber<T>(option.GetMaxLimit())));
    }

    /// Writes a time as a time code, and also as ticks where the time code isn't exact.
    void WriteTime(FbxTimeValue time) {
        const FbxUtf8String text = time.ToText(5, FbxGetGlobalTimeMode(), FbxTimeProtocol::kTimeCode);
        Set("v", text);
        FbxTimeValue readBack;
        if (!ReadTimeCode(text, readBack) || readBack != time) Set("ticks", FbxNumberText(time.GetTicks()));
    }

    void WriteEnum(const FbxPropertyRef& option) {
        const int selected = option.Get<int>();
        if (const char* item = option.GetEnumValue(selected)) Set("enumSelected", item);
        Set("v", FbxNumberText(selected));
        for (int i = 0; i < option.GetEnumCount(); ++i) Set(ItemAttribute(i), option.GetEnumValue(i));
    }

    void Set(const FbxUtf8String& name, const FbxUtf8String& text) {
        file.SetAttribute(name.GetText(), text.GetText());
    }

    FbxXmlWriter file;
};

// Reading

void ReadEnum(FbxPropertyRef option, const _xmlNode* element) {
    for (int i = 0; FbxXmlHasAttribute(element, ItemAttribute(i)); ++i) {
        const FbxUtf8String item = FbxXmlGetAttributeText(element, ItemAttribute(i));
        if (!FbxIOSettings::HasEnumText(option, item)) option.AddEnumValue(item);
    }
    const FbxUtf8String selected = FbxXmlGetAttributeText(element, "enumSelected");
    const int index = FbxIOSettings::IndexOfEnumItem(option, selected, false);
    option.Set(index != -1 ? index : FbxXmlGetAttributeInt(element, "v", 0));
}

template <class T>
void ReadNumber(FbxPropertyRef option, const _xmlNode* element) {
    const auto read = [&](const char* name) {
        return FbxNumberFromText<T>(FbxXmlGetAttributeText(element, name));
    };
    option.Set(read("v"));
    if (FbxXmlHasAttribute(element, "min")) option.SetMinLimit(read("min"));
    if (FbxXmlHasAttribute(element, "max")) option.SetMaxLimit(read("max"));
}

void ReadTime(FbxPropertyRef option, const _xmlNode* element) {
    FbxTimeValue time;
    if (FbxXmlHasAttribute(element, "ticks")) {
        time.SetTicks(FbxNumberFromText<std::int64_t>(FbxXmlGetAttributeText(element, "ticks")));
    } else {
        ReadTimeCode(FbxXmlGetAttributeText(element, "v"), time);
    }
    option.Set(time);
}

void ReadValue(FbxPropertyRef option, const _xmlNode* element) {
    if (!FbxXmlHasAttribute(element, "v")) return;
    switch (FindForm(FbxXmlGetAttributeText(element, "dt"), Form::kText)) {
        case Form::kNone:
            return;
        case Form::kBool:
            option.Set(FbxXmlGetAttributeText(element, "v") == "1");
            return;
        case Form::kInteger:
            return ReadNumber<int>(option, element);
        case Form::kNumber:
            return ReadNumber<double>(option, element);
        case Form::kTime:
            return ReadTime(option, element);
        case Form::kText:
            option.Set(FbxXmlGetAttributeText(element, "v"));
            return;
        case Form::kEnum:
            return ReadEnum(option, element);
    }
}

/// Reads the options below one from an element. Goes down the options, not the file, so a file can't nest
/// deeper than they do.
void ReadTree(FbxPropertyRef option, const _xmlNode* element) {
    // All settings objects share the label of the root.
    if (!option.IsRoot() && FbxXmlHasAttribute(element, "lbENU"))
        option.SetLabel(FbxXmlGetAttributeText(element, "lbENU"));
    for (const FlagAttribute& flag : kFlagAttributes) {
        if (FbxXmlHasAttribute(element, flag.name))
            option.ModifyFlag(flag.bit, FbxXmlGetAttributeText(element, flag.name) == "1");
    }
    ReadValue(option, element);
    for (FbxPropertyRef child = option.GetFirstChild(); child.IsValid(); child = child.GetNextSibling()) {
        if (const _xmlNode* inner = FbxXmlFindChild(element, child.GetName())) ReadTree(child, inner);
    }
}

/// The path of a file in a folder of the user's documents; "" when the user has no such folder.
FbxUtf8String PersonalFile(std::string_view folder, std::string_view fileName) {
    const FbxUtf8String documents = FbxGetPersonalFolder();
    return documents.IsEmpty() ? documents : FbxUtf8StringConcat(documents, '/', folder, '/', fileName);
}

}  // namespace

bool FbxIOSettings::ReadXmlFile(std::string_view path) {
    const FbxXmlTree file = FbxFileExists(path) ? FbxXmlLoadFile(path) : nullptr;
    if (!file) return false;
    FbxPropertyRef option = RootProperty();
    if (FbxXmlHasAttribute(file.get(), kPathAttribute)) {
        option = FindProperty(FbxXmlGetAttributeText(file.get(), kPathAttribute));
    } else if (!FbxXmlNameIs(file.get(), kRootName)) {
        option = option.GetFirstChild();
        while (option.IsValid() && !FbxXmlNameIs(file.get(), option.GetName()))
            option = option.GetNextSibling();
    }
    if (option.IsValid()) ReadTree(option, file.get());
    return true;
}

bool FbxIOSettings::WriteXmlSubtree(std::string_view path, std::string_view optionPath) const {
    const FbxPropertyRef option = FindProperty(optionPath);
    return option.IsValid() && Writer().Write(option, path);
}

bool FbxIOSettings::ReadXmlFromPersonalFolder(std::string_view folder, std::string_view fileName) {
    return ReadXmlFile(PersonalFile(folder, fileName));
}

bool FbxIOSettings::WriteXmlSubtreeToPersonalFolder(std::string_view folder, std::string_view fileName,
                                                    std::string_view optionPath) const {
    return WriteXmlSubtree(PersonalFile(folder, fileName), optionPath);
}

}  // namespace fbxkit
