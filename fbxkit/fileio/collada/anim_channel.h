#pragma once

#include <cstdint>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/foundation/curve_key_record.h"

struct _xmlNode;

namespace fbxkit {

class FbxAnimLayer;
class FbxColladaContext;
class FbxNode;
class KFCurve;
struct FbxTransformMatrix;

/// What a "sampler" element is made of: "source" elements, null where it has none.
struct FbxColladaSampler {
    const _xmlNode* input = nullptr;  // times
    const _xmlNode* output = nullptr;
    const _xmlNode* interpolation = nullptr;
    const _xmlNode* inTangent = nullptr;
    const _xmlNode* outTangent = nullptr;
};

/// The content of sources, which samplers share: each is read once.
class FbxColladaKeySources {
public:
    explicit FbxColladaKeySources(const FbxColladaContext& context) : context(context) {}

    /// Groups of as many numbers as the stride says.
    struct Numbers {
        Vector<double> values;
        std::size_t count = 0;  // of groups
        std::int32_t stride = 0;
    };
    /// Null when the source holds another number of values than it says. Stays where it is.
    const Numbers* GetNumbers(const _xmlNode* source);

    enum class Interpolation : std::uint8_t { kLinear, kStep, kBezier, kHermite };
    /// The interpolation of each key, Bezier for unknown names. The list stays where it is.
    const Vector<Interpolation>& GetInterpolations(const _xmlNode* source);

    /// Whether the load can afford to make so many keys of a source, which cost nothing for the first time.
    bool MayWriteKeys(const _xmlNode* source, std::size_t count);

private:
    const FbxColladaContext& context;
    HashMap<const _xmlNode*, Numbers> numbers;
    HashMap<const _xmlNode*, Vector<Interpolation>> interpolations;
    HashSet<const _xmlNode*> writtenSources;
};

/// The keys of one animation channel: times and, for each, a number, a vector or a matrix.
class FbxColladaAnimChannelReader {
public:
    /// False when a source is damaged or has too little for the keys.
    bool ReadSampler(const FbxColladaSampler& sampler, FbxColladaKeySources& sources);
    /// How many numbers a key has; 0 without keys.
    std::int32_t GetOutputStride() const { return keyCount > 0 ? output->stride : 0; }

    /// Replaces the keys of a curve by those of one component.
    void WriteKeys(KFCurve& curve, std::int32_t component, double factor) const;
    /// For keys of matrices, also none; false for others. The factor is for their lengths. The node has each
    /// matrix between two that don't change.
    bool WriteMatrixKeys(FbxNode& node, FbxAnimLayer& layer, double factor, const FbxTransformMatrix& outer,
                         const FbxTransformMatrix& inner) const;

private:
    using Numbers = FbxColladaKeySources::Numbers;
    using Interpolation = FbxColladaKeySources::Interpolation;
    /// The two tangents on the way from a key to the next: the key's right one and the next key's left one.
    enum class Side { kRight, kNextLeft };

    double TimeOf(std::size_t key) const { return *GroupOf(*input, key); }
    double ValueOf(std::size_t key, std::int32_t component) const { return GroupOf(*output, key)[component]; }
    static const double* GroupOf(const Numbers& numbers, std::size_t index) {
        return &numbers.values[index * static_cast<std::size_t>(numbers.stride)];
    }
    Interpolation InterpolationOf(std::size_t key) const {
        return interpolations ? (*interpolations)[key] : Interpolation::kLinear;
    }
    FbxAnimCurveKeyRecord MakeKey(std::size_t key, std::int32_t component, double factor) const;
    void SetTangent(FbxAnimCurveKeyRecord& record, Side side, std::size_t key, std::int32_t component,
                    double factor) const;

    std::size_t keyCount = 0;
    const Numbers* input = nullptr;  // seconds
    const Numbers* output = nullptr;
    const Numbers* inTangents = nullptr;
    const Numbers* outTangents = nullptr;
    const Vector<Interpolation>* interpolations = nullptr;  // null when all are linear
};

}  // namespace fbxkit
