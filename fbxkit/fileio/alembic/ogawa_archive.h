#pragma once

#include <span>

#include "fbxkit/fileio/alembic/ogawa_file.h"
#include "fbxkit/foundation/utf8_string.h"
#include "fbxkit/manager/load_budget.h"

namespace fbxkit {

/// The times at which the samples of a property were taken, in seconds.
struct FbxOgawaTimeSampling {
    double period = 1;         // after which the times repeat, later by the period
    bool isRepeated = true;    // else there are no more times than these
    Vector<double> times{0.};  // never empty

    double GetTime(std::uint64_t sample) const;
    /// The number of the sample nearest to the time, in seconds; 0 without samples.
    std::uint64_t FindNearestSample(double time, std::uint64_t sampleCount) const;
};

enum class FbxOgawaType : std::uint8_t {
    kBool,
    kUint8,
    kInt8,
    kUint16,
    kInt16,
    kUint32,
    kInt32,
    kUint64,
    kInt64,
    kFloat16,
    kFloat32,
    kFloat64,
    kText,
    kWideText,
};

struct FbxOgawaProperty {
    enum class Kind : std::uint8_t { kCompound, kScalar, kArray };

    std::string_view name;
    std::string_view metadata;
    Kind kind = Kind::kCompound;
    FbxOgawaGroup group;  // of its samples, or of the properties in a compound

    // A compound has no samples, and the default time sampling.

    FbxOgawaType type = {};
    std::uint32_t extent = 0;  // how many numbers make a value
    std::uint32_t sampleCount = 0;
    // Between these the samples differ from the ones before them. Others aren't stored.
    std::uint32_t firstChange = 0;  // 0 when there is none
    std::uint32_t lastChange = 0;
    const FbxOgawaTimeSampling* timeSampling = nullptr;  // never null in what an archive answers

    bool IsConstant() const { return firstChange == 0; }
};

/// The properties of an object or in a compound.
class FbxOgawaCompound {
public:
    FbxOgawaCompound() = default;
    FbxOgawaCompound(FbxOgawaCompound&&) = default;  // the texts stay where they are
    FbxOgawaCompound& operator=(FbxOgawaCompound&&) = default;

    std::span<const FbxOgawaProperty> GetProperties() const { return properties; }
    /// The property of that name, or null.
    const FbxOgawaProperty* Find(std::string_view name) const;

private:
    friend class FbxOgawaArchive;
    Vector<char> headers;  // holds the names
    Vector<FbxOgawaProperty> properties;
};

struct FbxOgawaObject {
    std::string_view name = {};
    std::string_view metadata = {};
    FbxOgawaGroup group = {};
    std::int32_t parent = -1;
    std::int32_t firstChild = 0;
    std::int32_t childCount = 0;
};

/// "a=1;b=2" has the value "2" for the key "b". "" for a key that isn't there.
std::string_view FbxOgawaFindMetadata(std::string_view metadata, std::string_view key);

/// What an archive says about itself. Exporters may leave out any of the texts.
struct FbxOgawaArchiveInfo {
    FbxUtf8String application;         // that wrote the archive
    FbxUtf8String libraryVersionText;  // of the Alembic library, as a person reads it
    std::int32_t libraryVersion = 0;   // 10712 for 1.7.12
    FbxUtf8String dateWritten;
    FbxUtf8String description;  // by the user
};

/// An Alembic archive: a tree of objects, each with a tree of properties, which have samples.
///
/// All functions throw FbxReadError for what is damaged.
class FbxOgawaArchive {
public:
    using Format = FbxOgawaFile::Format;

    /// The budget pays for what is read, since objects may share their data: a small file can stand for any
    /// amount of it.
    explicit FbxOgawaArchive(FbxLoadBudget& budget) : budget(budget) {}

    /// Opens the archive. False, with the format that was found, for a file that is no finished Ogawa
    /// archive.
    bool Open(std::string_view path, Format& format);

    FbxOgawaArchiveInfo ReadInfo();

    /// The top object, which has no name, and then all others, level by level.
    std::span<const FbxOgawaObject> GetObjects() const { return objects; }
    /// The time sampling of properties that name none.
    const FbxOgawaTimeSampling& GetDefaultTimeSampling() const { return timeSamplings.front(); }
    /// The index of the object at a path like "/group/mesh", which starts from the top object or from another
    /// one. -1 when there is none.
    std::int32_t FindObject(std::string_view path, std::int32_t from = 0);

    FbxOgawaCompound ReadProperties(const FbxOgawaObject& object);
    /// Reads the properties in a compound. Answers none for null and for a property that is no compound.
    FbxOgawaCompound ReadCompound(const FbxOgawaProperty* property);

    // All numbers of a sample. Samples of an array may differ in length.

    template <class T>
    Vector<T> ReadSample(const FbxOgawaProperty& property, std::uint64_t sample);
    template <class T>
    Vector<T> ReadSampleAt(const FbxOgawaProperty& property, double time) {
        return ReadSample<T>(property, property.timeSampling->FindNearestSample(time, property.sampleCount));
    }
    Vector<FbxUtf8String> ReadTexts(const FbxOgawaProperty& property, std::uint64_t sample);
    /// Where the sample nearest to the time lies in the file. Samples at the same place are equal.
    std::uint64_t FindPlaceAt(const FbxOgawaProperty& property, double time) {
        return FindBlock(property, property.timeSampling->FindNearestSample(time, property.sampleCount))
            .position;
    }
    std::uint64_t GetSize() const { return file.GetSize(); }
    /// Forgets what was read, for callers that keep nothing of it.
    void ForgetReads() {
        readArrays.clear();
        unreadSize = GetSize();
    }

    /// Takes memory for what the scene gets, and throws when the load can't afford it. Functions that read
    /// have paid for what they answer.
    void Spend(std::uint64_t byteCount);
    /// Lets so much be spent on reading that was paid for before.
    void AddPaid(std::uint64_t byteCount) { paidSize += byteCount; }
    /// Takes memory for an object of the scene. Several copies are made of each name.
    void SpendObject(std::size_t nameLength, std::size_t sizePerCharacter = 5) {
        constexpr std::size_t kObjectSize = 1100;
        Spend(kObjectSize + sizePerCharacter * nameLength);
    }

private:
    void ReadMetadata(const FbxOgawaGroup& root);
    void ReadTimeSamplings(const FbxOgawaGroup& root);
    void ReadObjects(const FbxOgawaGroup& top);
    void ReadChildren(std::int32_t parent);
    FbxOgawaCompound ReadCompound(const FbxOgawaGroup& group);
    std::string_view GetIndexedMetadata(std::size_t index) const;
    std::string_view KeepBlock(const FbxOgawaData& data);
    Vector<char> ReadBlock(const FbxOgawaData& data);
    FbxOgawaData FindBlock(const FbxOgawaProperty& property, std::uint64_t sample);
    FbxOgawaData FindSample(const FbxOgawaProperty& property, std::uint64_t sample);
    void PayForSample(const FbxOgawaProperty& property, const FbxOgawaData& data);
    FbxOgawaData FindNumbers(const FbxOgawaProperty& property, std::uint64_t sample, FbxOgawaType type,
                             std::size_t typeSize);

    FbxLoadBudget& budget;
    HashSet<std::uint64_t> readArrays;  // by their places
    std::uint64_t unreadSize = 0;       // of the file
    std::uint64_t newVertexSize = 0;    // of arrays that were read for the first time
    std::uint64_t paidSize = 0;
    FbxOgawaFile file;
    Vector<Vector<char>> blocks;  // hold the texts of the archive and of its objects
    Vector<std::string_view> indexedMetadata;
    Vector<FbxOgawaTimeSampling> timeSamplings;
    Vector<FbxOgawaObject> objects;
    Vector<std::int32_t> objectsByName;  // the children of each one are sorted
};

template <class T>
constexpr FbxOgawaType FbxOgawaTypeOf() {
    if constexpr (std::is_same_v<T, float>) {
        return FbxOgawaType::kFloat32;
    } else if constexpr (std::is_same_v<T, double>) {
        return FbxOgawaType::kFloat64;
    } else if constexpr (std::is_same_v<T, std::int32_t>) {
        return FbxOgawaType::kInt32;
    } else if constexpr (std::is_same_v<T, std::uint32_t>) {
        return FbxOgawaType::kUint32;
    } else if constexpr (std::is_same_v<T, std::byte>) {  // a Vector<bool> has no bytes to read into
        return FbxOgawaType::kBool;
    } else {
        static_assert(std::is_same_v<T, std::uint8_t>);
        return FbxOgawaType::kUint8;
    }
}

template <class T>
Vector<T> FbxOgawaArchive::ReadSample(const FbxOgawaProperty& property, std::uint64_t sample) {
    const FbxOgawaData data = FindNumbers(property, sample, FbxOgawaTypeOf<T>(), sizeof(T));
    Vector<T> numbers(data.size / sizeof(T));
    file.Read(data.position, numbers.data(), data.size);
    return numbers;
}

}  // namespace fbxkit
