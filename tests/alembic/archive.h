#pragma once

#include <algorithm>
#include <cstring>
#include <initializer_list>
#include <map>
#include <string>
#include <vector>

#include "tests/support/loaded_scene.h"
#include "tests/support/temporary_folder.h"

/// Alembic archives for tests:
///
///     const Archive archive({Xform("group", {{kTranslate}, {{1, 2, 3}}}, {Mesh("mesh", Quad())})});
///     EXPECT_TRUE(archive.loaded.Find<FbxNode>("mesh"));
namespace fbxkit::test {

struct ArchiveProperty {
    std::string name;
    int kind = 0;  // 0 compound, 1 scalar, 2 array
    int type = 0;
    int extent = 1;
    std::vector<std::string> samples = {};
    std::vector<ArchiveProperty> properties = {};
    std::string metadata = {};
    int timeSampling = 0;               // TimeSampling
    std::size_t statedSampleCount = 0;  // in place of how many there are
};
using ArchiveProperties = std::vector<ArchiveProperty>;

struct ArchiveObject {
    std::string name;
    std::string metadata;
    ArchiveProperties properties = {};
    std::vector<ArchiveObject> children = {};
};
using ArchiveObjects = std::vector<ArchiveObject>;

// Properties

template <class T>
std::string Bytes(const T& numbers) {
    return {reinterpret_cast<const char*>(numbers.data()), numbers.size() * sizeof(numbers[0])};
}

template <class T>
constexpr int kArchiveType = std::is_same_v<T, unsigned char> ? 1
                             : std::is_same_v<T, unsigned>    ? 5
                             : std::is_same_v<T, int>         ? 6
                             : std::is_same_v<T, float>       ? 10
                                                              : 11;

template <class T>
ArchiveProperty Array(const std::string& name, int extent, const std::vector<std::vector<T>>& samples,
                      const std::string& metadata = "") {
    ArchiveProperty property{name, 2, kArchiveType<T>, extent};
    for (const std::vector<T>& sample : samples) property.samples.push_back(Bytes(sample));
    property.metadata = metadata;
    return property;
}
template <class T>
ArchiveProperty Scalar(const std::string& name, const std::vector<std::vector<T>>& samples) {
    ArchiveProperty property = Array(name, static_cast<int>(samples.front().size()), samples);
    property.kind = 1;
    return property;
}
inline ArchiveProperty Text(const std::string& name, const std::string& text) {
    return {name, 1, 12, 1, {text + '\0'}};
}
inline ArchiveProperty Texts(const std::string& name, const std::vector<std::string>& texts) {
    ArchiveProperty property{name, 2, 12, 1, {""}};
    for (const std::string& text : texts) property.samples.front() += text + '\0';
    return property;
}
inline ArchiveProperty Compound(const std::string& name, ArchiveProperties properties,
                                const std::string& metadata = "") {
    ArchiveProperty compound{name};
    compound.properties = std::move(properties);
    compound.metadata = metadata;
    return compound;
}

// Objects

inline std::string Schema(const std::string& title) {
    return "schema=" + title + ";schemaObjTitle=" + title + ":.geom";
}

inline ArchiveObject Mesh(const std::string& name, ArchiveProperties geometry, ArchiveObjects children = {}) {
    return {
        name, Schema("AbcGeom_PolyMesh_v1"), {Compound(".geom", std::move(geometry))}, std::move(children)};
}

enum TransformOperation : unsigned char {
    kScale = 0x00,
    kTranslate = 0x10,
    kRotate = 0x20,
    kMatrix = 0x30,
    kRotateY = 0x50,
    kRotateZ = 0x60,
};
struct Transform {
    std::vector<unsigned char> operations;
    std::vector<std::vector<double>> samples;
    int timeSampling = 0;
};

inline ArchiveObject Xform(const std::string& name, const Transform& transform,
                           ArchiveObjects children = {}) {
    ArchiveProperty values = Scalar(".vals", transform.samples);
    values.timeSampling = transform.timeSampling;
    return {name,
            Schema("AbcGeom_Xform_v3"),
            {Compound(".xform", {Scalar<unsigned char>(".ops", {transform.operations}), values})},
            std::move(children)};
}

/// Seen from the front, clockwise.
inline ArchiveProperties Quad(ArchiveProperties others = {}) {
    others.insert(others.begin(),
                  {Array<float>("P", 3, {{0, 0, 0, 0, 1, 0, 1, 1, 0, 1, 0, 0}}),
                   Array<int>(".faceIndices", 1, {{0, 1, 2, 3}}), Array<int>(".faceCounts", 1, {{4}})});
    return others;
}

// The file

struct ArchiveTimes {
    double period;
    std::vector<double> times;
};
enum TimeSampling { kSeconds, kFrames, kFewTimes };
inline const std::vector<ArchiveTimes> kArchiveTimes = {
    {1, {0}}, {1.0 / 24, {1.0 / 24}}, {0x1.fffffffffffffp+1018, {0.5, 2, 3}},  // never repeated
};

class ArchiveWriter {
public:
    std::string Write(const ArchiveObjects& objects) {
        file = std::string("Ogawa\xff\0\1", 8) + Number<std::uint64_t>(0);
        std::string samplings;
        for (const ArchiveTimes& times : kArchiveTimes) {
            samplings += Number<std::uint32_t>(1) + Number(times.period) +
                         Number(static_cast<std::uint32_t>(times.times.size())) + Bytes(times.times);
        }
        const std::uint64_t top = AddObject({"", "", {}, objects});
        const std::uint64_t root =
            AddGroup({AddData(Number<std::uint32_t>(0)), AddData(Number<std::uint32_t>(10709)), top,
                      AddData("_ai_Application=tests"), AddData(samplings), AddData(metadataTexts)});
        return file.replace(8, 8, Number(root));
    }

private:
    static constexpr std::uint64_t kDataMark = std::uint64_t{1} << 63;

    template <class T>
    static std::string Number(T number) {
        return {reinterpret_cast<const char*>(&number), sizeof number};
    }
    template <class T>
    static std::string Sized(const std::string& text) {
        return Number(static_cast<T>(text.size())) + text;
    }

    /// Equal blocks are stored once, as exporters do.
    std::uint64_t AddData(const std::string& bytes) {
        const auto [known, isNew] = blocks.try_emplace(bytes, file.size() | kDataMark);
        if (isNew) file += Sized<std::uint64_t>(bytes);
        return bytes.empty() ? kDataMark : known->second;
    }
    std::uint64_t AddGroup(const std::vector<std::uint64_t>& children) {
        const std::uint64_t position = file.size();
        file += Number<std::uint64_t>(children.size()) + Bytes(children);
        return children.empty() ? 0 : position;
    }

    std::uint64_t AddObject(const ArchiveObject& object) {
        std::vector<std::uint64_t> places = {AddCompound(object.properties)};
        std::string headers;
        for (const ArchiveObject& child : object.children) {
            places.push_back(AddObject(child));
            headers += Sized<std::uint32_t>(child.name) + '\xff' + Sized<std::uint32_t>(child.metadata);
        }
        places.push_back(AddData(headers + std::string(32, 'h')));
        return AddGroup(places);
    }

    std::uint64_t AddCompound(const ArchiveProperties& properties) {
        if (properties.empty()) return 0;
        std::vector<std::uint64_t> places;
        std::string headers;
        for (const ArchiveProperty& property : properties) {
            places.push_back(property.kind == 0 ? AddCompound(property.properties) : AddSamples(property));
            headers += MakeHeader(property);
        }
        places.push_back(AddData(headers));
        return AddGroup(places);
    }

    /// The first and the last sample that differs from the one before it; 0 when all are the same.
    static std::pair<std::size_t, std::size_t> FindChanges(const ArchiveProperty& property) {
        std::pair<std::size_t, std::size_t> changes{0, 0};
        for (std::size_t i = 1; i < property.samples.size(); ++i) {
            if (property.samples[i] == property.samples[i - 1]) continue;
            if (changes.first == 0) changes.first = i;
            changes.second = i;
        }
        return changes;
    }

    std::uint64_t AddSamples(const ArchiveProperty& property) {
        const auto [first, last] = FindChanges(property);
        std::vector<std::uint64_t> places;
        for (std::size_t i = 0; i < property.samples.size(); ++i) {
            if (i != 0 && (first == 0 || i < first || i > last)) continue;
            const std::string& sample = property.samples[i];
            places.push_back(AddData(sample.empty() ? "" : std::string(16, 'k') + sample));
            if (property.kind == 2) places.push_back(AddData(""));
        }
        return AddGroup(places);
    }

    std::string MakeHeader(const ArchiveProperty& property) {
        // Arrays have wider numbers.
        const int sizeCode = property.statedSampleCount != 0 ? 2 : property.kind == 2;
        const auto number = [&](std::size_t value) { return Number(value).substr(0, 1U << sizeCode); };
        std::uint32_t info = static_cast<std::uint32_t>(property.kind | sizeCode << 2) |
                             static_cast<std::uint32_t>(AddMetadata(property.metadata)) << 20;
        std::string numbers;
        if (property.kind != 0) {
            const auto [first, last] = FindChanges(property);
            const bool isConstant = first == 0;
            const bool isChangingAlways = first == 1 && last + 1 == property.samples.size();
            info |= static_cast<std::uint32_t>(property.type << 4 | property.extent << 12) | 0x100;
            numbers = number(std::max(property.samples.size(), property.statedSampleCount));
            if (isConstant) info |= 0x800;
            if (!isConstant && !isChangingAlways) {
                info |= 0x200;
                numbers += number(first) + number(last);
            }
            numbers += number(static_cast<std::size_t>(property.timeSampling));
        }
        return Number(info) + numbers + number(property.name.size()) + property.name;
    }

    int AddMetadata(const std::string& text) {
        if (text.empty()) return 0;
        metadataTexts += Sized<std::uint8_t>(text);
        return ++metadataCount;
    }

    std::string file;
    std::map<std::string, std::uint64_t> blocks;
    std::string metadataTexts;
    int metadataCount = 0;
};

/// Loads the file.
struct Archive {
    explicit Archive(const ArchiveObjects& objects, const LoadedScene::Settings& changeSettings = {})
        : Archive(ArchiveWriter().Write(objects), changeSettings) {}
    explicit Archive(const std::string& file, const LoadedScene::Settings& changeSettings = {})
        : loaded(folder.Write("shot.abc", file), [&](FbxIOSettings& settings) {
              FbxNotificationLog::Create(*settings.GetManager());
              if (changeSettings) changeSettings(settings);
          }) {}

    TemporaryFolder folder;
    LoadedScene loaded;
};

}  // namespace fbxkit::test
