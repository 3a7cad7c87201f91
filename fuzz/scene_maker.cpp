#include "fuzz/scene_maker.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <limits>
#include <map>
#include <regex>
#include <set>

#include "fbxkit/fileio/fbx/legacy/dispatcher.h"
#include "fbxkit/fileio/fbx/version7/dispatcher.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/registration/kit.h"
#include "fuzz/seeds.h"
#include "tests/support/fbx_file_writer.h"

namespace fbxkit::fuzz {
namespace {

using test::FbxField;
using test::FbxValue;
using Fields = std::vector<FbxField>;

/// A connection between objects of these types, as exporters write it.
struct Pattern {
    std::string source;
    std::string destination;
    std::vector<FbxValue> property;  // of the destination; none for the object itself
};

struct Kind {
    std::string typeName;
    std::string subType;
    std::string className = {};  // "" for the kinds that only readers know
};

/// What scenes are made of: all that the readers' tables, the classes and the seeds know.
struct Material {
    Material();

    std::vector<Kind> kinds;
    std::map<std::string, Fields> properties;  // of all classes with this type name
    std::vector<SeedScene> seeds = GetSeedScenes();
    std::vector<Fields> families;  // the objects of each seed, which belong together
    Fields objects;                // all of them
    Fields sections;               // the other ones
    std::vector<Pattern> patterns;
    std::vector<std::vector<std::string>> vocabularies;  // the words that each source file of the readers has
    // Names that readers look for, and those of the seeds' objects.
    std::set<std::string> names = {
        "", "Scene", "RootNode", "Fbx_Root", "Producer Perspective", "Camera Switcher"};
};

FbxField DescribeProperty(const FbxPropertyRef& property) {
    FbxField field{"P",
                   {property.GetHierarchicalName().GetText(), property.GetValueType().GetName(), "", "A+U"}};
    if (property.GetTypeCode() == FbxTypeCode::kText) {
        field.values.push_back("a.png");
    } else {
        for (const double number : {1.0, 2.0, 3.0}) field.values.push_back(number);
    }
    return field;
}

/// Names of fields and the values that go with them. Few of them are in the seeds.
std::vector<std::vector<std::string>> FindVocabularies() {
    const std::filesystem::recursive_directory_iterator files(MESHLOOM_FBX_READERS);
    std::set<std::filesystem::path> paths;  // in the same order everywhere
    for (const auto& file : files)
        if (file.is_regular_file()) paths.insert(file.path());
    const std::regex word("\"([A-Za-z][A-Za-z0-9_]+( [A-Za-z0-9_]+)?)\"");
    std::vector<std::vector<std::string>> vocabularies;
    for (const std::filesystem::path& path : paths) {
        std::ifstream file(path);
        const std::string text{std::istreambuf_iterator<char>(file), {}};
        std::set<std::string> words;
        for (std::sregex_iterator each(text.begin(), text.end(), word); each != std::sregex_iterator();
             ++each)
            words.insert((*each)[1]);
        if (words.size() > 1) vocabularies.emplace_back(words.begin(), words.end());
    }
    return vocabularies;
}

template <class Fields>  // const or not
auto* FindSection(Fields& fields, std::string_view name) {
    const auto found = std::ranges::find(fields, name, &FbxField::name);
    return found == fields.end() ? nullptr : &found->block;
}

Material::Material() : vocabularies(FindVocabularies()) {
    for (const auto& readerKinds : {FbxGetVersion7Kinds(), FbxGetLegacyKinds()}) {
        for (const auto& [typeName, subType] : readerKinds) {
            kinds.push_back({std::string(typeName.empty() ? "Unknown" : typeName), std::string(subType)});
        }
    }
    const std::unique_ptr<FbxKitManager> manager = FbxCreateKitManager();
    for (FbxClassHandle each; (each = manager->NextClass(each)).IsValid();) {
        kinds.push_back({each.GetFbxTypeName(true), each.GetFbxSubTypeName(), each.GetName()});
        const FbxObject* const object = manager->CreateObjectOfClass(each, "");
        if (!object) continue;
        const FbxPropertyRef root = object->RootProperty();
        for (auto p = root.GetFirstDescendent(); p.IsValid(); p = root.GetNextDescendent(p))
            properties[kinds.back().typeName].push_back(DescribeProperty(p));
    }
    for (SeedScene& seed : seeds) {
        Fields& family = families.emplace_back();
        for (const FbxField& section : seed.fields) {
            if (section.name == "Model") family.push_back(section);  // of version 5
            if (section.name != "Objects" && section.name != "Connections") sections.push_back(section);
        }
        const Fields* const all = FindSection(seed.fields, "Objects");
        if (all) family = *all;
        objects.insert(objects.end(), family.begin(), family.end());
        if (!all) continue;
        const auto typeOf = [&](const FbxValue& key) {
            const auto found =
                std::ranges::find(*all, key, [](const FbxField& object) { return object.values[0]; });
            return found == all->end() ? "" : found->name;
        };
        for (const FbxField& link : *FindSection(seed.fields, "Connections")) {
            const auto& values = link.values;
            if (std::get<std::string>(values[0])[0] != 'O') continue;
            patterns.push_back({typeOf(values[1]), typeOf(values[2]), {values.begin() + 3, values.end()}});
        }
    }
    for (const FbxField& object : objects) {
        for (const FbxValue& value : object.values) {
            const auto* const text = std::get_if<std::string>(&value);
            if (text && text->find("::") != text->npos) names.insert(text->substr(text->find("::") + 2));
        }
    }
}

class SceneMaker {
public:
    explicit SceneMaker(Choices& choices) : choices(choices) {}

    std::vector<std::byte> Make() {
        constexpr int kVersions[] = {5000, 5800, 6100, 7100, 7400, 7500};
        version = choices.Pick(kVersions);
        const std::string use = ChooseUse(choices);
        Fields fields = MakeSections();
        AddObjects(fields);
        for (std::size_t i = choices.Below(12); i > 0; --i) Disturb(fields);
        if (choices.OneIn(4)) AddFields(fields);
        if (!fields.empty()) AddFields(choices.Pick(fields).block);
        fields.push_back({"Use", {use}});
        return test::WriteFbxFile(fields,
                                  {.version = version, .isAscii = choices.OneIn(8), .hasTrailer = false});
    }

private:
    static const Material& GetMaterial() {
        static const Material material;
        return material;
    }
    bool HasIds() const { return version >= 7000; }
    /// Up to version 5.7 there are no sections of objects and connections.
    bool HasSections() const { return version >= 5800; }

    Fields MakeSections() {
        Fields fields;
        const std::size_t index = choices.Below(material.seeds.size());
        family = material.families[index];
        if (!choices.OneIn(3)) {
            const SeedScene& seed = material.seeds[index];
            const bool hasSections = FindSection(seed.fields, "Objects");
            if (HasIds() == (seed.version == 0) && HasSections() == hasSections) fields = seed.fields;
        }
        while (choices.OneIn(3)) fields.push_back(choices.Pick(material.sections));
        for (const char* name : {"Definitions", "Objects", "Connections"}) {
            if (HasSections() && !FindSection(fields, name))
                fields.push_back({.name = name, .hasEmptyBlock = true});
        }
        if (HasIds() && choices.OneIn(4)) fields.push_back(MakeDocuments());
        if (HasSections() && choices.OneIn(4)) fields.push_back(MakeReferences());
        return fields;
    }

    /// Names for objects, of which others can be copies.
    FbxField MakeReferences() {
        FbxField references{"References"};
        for (const char* name : kReferences) {
            const bool isDocument = !documentIds.empty() && choices.OneIn(2);
            const FbxValue object = !HasIds()    ? FbxValue("Model::" + MakeName())
                                    : isDocument ? choices.Pick(documentIds)
                                                 : MakeId();
            references.block.push_back({"Reference", {name, "Internal"}, {{"Object", {object}}}});
        }
        return references;
    }

    FbxField MakeDocuments() {
        FbxField documents{"Documents", {}, {{"Count", {1}}}};
        for (std::int64_t id = 1000; id < 1004; ++id) {
            const Kind& kind = choices.Pick(material.kinds);
            const char* const type = choices.OneIn(4)   ? kind.className.c_str()
                                     : choices.OneIn(2) ? "Scene"
                                                        : "Document";
            documents.block.push_back({"Document", {id, MakeName(), type}, {{"Version", {100}}}});
            if (choices.OneIn(2)) documents.block.back().block.push_back({"RootNode", {MakeId()}});
            documentIds.push_back(id);
        }
        return documents;
    }

    /// Few kinds make a scene, so that there are several objects of each, and half of them belong together.
    /// Nodes are always among them.
    void AddObjects(Fields& fields) {
        std::vector<Kind> kinds(1 + choices.Below(4));
        for (Kind& kind : kinds) {
            const FbxField& usual = choices.Pick(family);
            const auto* const subType = std::get_if<std::string>(&usual.values.back());
            kind =
                choices.OneIn(2) ? choices.Pick(material.kinds) : Kind{usual.name, subType ? *subType : ""};
        }
        kinds.push_back({"Model", "", "FbxNode"});
        Fields* const section = FindSection(fields, "Objects");
        Fields objects = section ? std::move(*section) : Fields();
        for (FbxField& object : objects)
            if (choices.OneIn(2)) AddProperties(object, {object.name, ""});
        for (std::size_t i = choices.Below(16); i > 0; --i)
            objects.push_back(MakeObject(choices.Pick(kinds)));
        if (!section) {
            fields.insert(fields.end(), objects.begin(), objects.end());
            return;
        }
        ends = std::move(objects);
        Fields& links = *FindSection(fields, "Connections");
        for (std::size_t i = choices.Below(40); i > 0; --i) {
            const auto place = static_cast<std::ptrdiff_t>(choices.Below(links.size() + 1));
            links.insert(links.begin() + place, choices.OneIn(2) ? MakeLink() : MakeUsualLink());
        }
        for (const Kind& kind : kinds)
            if (choices.OneIn(4)) FindSection(fields, "Definitions")->push_back(MakeTemplate(kind));
        *FindSection(fields, "Objects") = std::move(ends);
    }

    FbxField MakeObject(const Kind& kind) {
        FbxField object{.name = HasSections() ? kind.typeName : "Model", .hasEmptyBlock = true};
        if (HasIds()) object.values.push_back(++lastId);
        object.values.push_back((HasSections() ? kind.typeName : "Model") + "::" + MakeName());
        if (HasSections()) object.values.push_back(kind.subType);
        if (HasSections() && choices.OneIn(16))
            object.values.insert(object.values.end(), {"ReferenceTo", choices.Pick(kReferences)});
        if (HasIds() && !documentIds.empty() && choices.OneIn(3))
            object.values.insert(object.values.end(), {"Doc", choices.Pick(documentIds)});

        object.block = MakeBlock(kind);
        if (!HasSections()) {
            object.block.insert(object.block.begin(), {"Type", {kind.subType}});
            object.block.push_back({"Children", {"Model::" + MakeName()}});
        }
        if (choices.OneIn(2)) AddProperties(object, kind);
        if (choices.OneIn(2)) AddFields(object.block);
        for (std::size_t i = choices.Below(3); i > 0; --i) Disturb(object.block);
        return object;
    }

    void AddProperties(FbxField& object, const Kind& kind) {
        FbxField added = MakeProperties(kind);
        Fields* const present = FindSection(object.block, added.name);
        if (!present) return object.block.push_back(std::move(added));
        present->insert(present->end(), added.block.begin(), added.block.end());
    }

    /// The block of an object like this in the seeds, or of any.
    Fields MakeBlock(const Kind& kind) {
        std::vector<const FbxField*> alike;
        for (const FbxField& object : material.objects) {
            const bool isAlike = object.name == kind.typeName &&
                                 (kind.subType.empty() || object.values.back() == FbxValue(kind.subType));
            if (isAlike) alike.push_back(&object);
        }
        if (choices.OneIn(16)) return choices.Pick(material.objects).block;
        return alike.empty() ? Fields() : choices.Pick(alike)->block;
    }

    /// Adds what one reader could look for.
    void AddFields(Fields& fields) {
        const std::vector<std::string>& words = choices.Pick(material.vocabularies);
        for (std::size_t i = 1 + choices.Below(6); i > 0; --i) fields.push_back(MakeField(words));
    }

    FbxField MakeField(const std::vector<std::string>& words, int depth = 0) {
        constexpr int kDeepest = 4;
        FbxField field{choices.Pick(words)};
        for (std::size_t i = choices.Below(choices.OneIn(4) ? 9 : 3); i > 0; --i)
            field.values.push_back(MakeValue(words));
        if (depth == kDeepest || choices.OneIn(2)) return field;
        field.hasEmptyBlock = true;
        for (std::size_t i = choices.Below(4); i > 0; --i) field.block.push_back(MakeField(words, depth + 1));
        return field;
    }

    FbxValue MakeValue(const std::vector<std::string>& words) {
        const auto makeArray = [&]<class Number>(Number first) {
            std::vector<Number> array(choices.Below(20));
            for (Number& number : array) number = first + static_cast<Number>(choices.Below(5));
            return array;
        };
        switch (choices.Below(8)) {
            case 0:
                return MakeId();
            case 1:
                return static_cast<std::int32_t>(choices.Below(6)) - 1;
            case 2:
                return static_cast<double>(choices.Below(4));
            case 3:
                return "Model::" + MakeName();
            case 4:
                return MakeName();
            case 5:
                return makeArray(0.0);
            case 6:
                return makeArray(std::int32_t{-1});
            default:
                return choices.Pick(words);
        }
    }

    FbxField MakeProperties(const Kind& kind) {
        FbxField properties{HasIds() ? "Properties70" : "Properties60"};
        const auto known = material.properties.find(kind.typeName);
        if (known == material.properties.end()) return properties;
        for (std::size_t i = 1 + choices.Below(4); i > 0; --i) {
            properties.block.push_back(choices.Pick(known->second));
            if (choices.OneIn(2)) properties.block.back().values[3] = "";  // can't be animated
            if (HasIds()) continue;
            properties.block.back().name = "Property";
            properties.block.back().values.erase(properties.block.back().values.begin() + 2);
        }
        return properties;
    }

    FbxField MakeTemplate(const Kind& kind) {
        return {
            "ObjectType", {kind.typeName}, {{"PropertyTemplate", {kind.className}, {MakeProperties(kind)}}}};
    }

    /// Connects an object as exporters would, if they know any use for it.
    FbxField MakeUsualLink() {
        if (ends.empty()) return MakeLink();
        const FbxField& source = choices.Pick(ends);
        std::vector<Pattern> uses;
        std::ranges::copy_if(material.patterns, std::back_inserter(uses),
                             [&](const Pattern& pattern) { return pattern.source == source.name; });
        if (uses.empty()) return MakeLink();
        const Pattern& use = choices.Pick(uses);
        std::vector<FbxValue> users;
        for (const FbxField& object : ends)
            if (object.name == use.destination) users.push_back(object.values.front());
        FbxField link{HasIds() ? "C" : "Connect", {use.property.empty() ? "OO" : "OP"}};
        link.values.push_back(source.values.front());
        link.values.push_back(users.empty() ? MakeRoot() : choices.Pick(users));
        link.values.insert(link.values.end(), use.property.begin(), use.property.end());
        return link;
    }

    /// Connects two objects, or properties of theirs, whatever they are.
    FbxField MakeLink() {
        constexpr const char* kLinkKinds[] = {"OO", "OO", "OO", "OO", "OP", "OP", "PO", "PP"};
        const std::string kind = choices.Pick(kLinkKinds);
        FbxField link{HasIds() ? "C" : "Connect", {kind}};
        for (const char end : kind) {
            const FbxField* const object = ends.empty() || choices.OneIn(8) ? nullptr : &choices.Pick(ends);
            link.values.push_back(object ? object->values.front() : MakeRoot());
            if (end != 'P') continue;
            const auto known = material.properties.find(object ? object->name : "Model");
            link.values.push_back(known == material.properties.end()
                                      ? FbxValue("")
                                      : choices.Pick(known->second).values.front());
        }
        return link;
    }

    FbxValue MakeRoot() {
        if (!HasIds()) return "Model::Scene";
        return documentIds.empty() || choices.OneIn(2) ? std::int64_t{0} : choices.Pick(documentIds);
    }
    std::int64_t MakeId() { return static_cast<std::int64_t>(choices.Below(kFirstId + 16)); }
    std::string MakeName() { return choices.Pick(material.names); }

    /// Changes something small, anywhere below the fields.
    void Disturb(Fields& fields) {
        if (fields.empty()) return;
        const std::size_t index = choices.Below(fields.size());
        FbxField& field = fields[index];
        if (!field.block.empty() && !choices.OneIn(5)) return Disturb(field.block);
        const FbxField copy = field;
        switch (choices.Below(8)) {
            case 0:
                fields.erase(fields.begin() + static_cast<std::ptrdiff_t>(index));
                break;
            case 1:
                fields.push_back(copy);
                break;
            case 2:
                field.block = choices.Pick(material.objects).block;
                break;
            default:
                if (!field.values.empty())
                    std::visit([&](auto& value) { Distort(value); }, choices.Pick(field.values));
        }
    }

    template <class Number>
    void Distort(Number& value) {
        using Limits = std::numeric_limits<Number>;
        const Number odd[] = {Number(0),     Number(1),           Number(2),
                              Number(-1),    Number(100),         Limits::lowest(),
                              Limits::max(), Limits::quiet_NaN(), Limits::infinity()};
        value = choices.Pick(odd);
    }
    void Distort(std::string& text) {
        const std::size_t prefix = text.find("::");
        text = (prefix == text.npos ? "" : text.substr(0, prefix + 2)) + MakeName();
    }
    template <class Number>
    void Distort(std::vector<Number>& array) {
        if (array.empty() || choices.OneIn(4)) return array.resize(choices.Below(40));
        Number value = array.front();
        Distort(value);
        array[choices.Below(array.size())] = value;
    }
    void Distort(std::vector<bool>& array) { array.resize(choices.Below(40)); }
    void Distort(test::FbxBlob& blob) { blob.resize(choices.Below(40)); }

    static constexpr std::int64_t kFirstId = 100;  // above those of the seeds
    static constexpr const char* kReferences[] = {"first", "second"};
    const Material& material = GetMaterial();
    Choices& choices;
    int version = 0;
    std::int64_t lastId = kFirstId;
    std::vector<std::int64_t> documentIds;
    Fields family;
    Fields ends;  // what can be connected
};

}  // namespace

std::vector<std::byte> MakeScene(Choices& choices) {
    return SceneMaker(choices).Make();
}

}  // namespace fbxkit::fuzz
