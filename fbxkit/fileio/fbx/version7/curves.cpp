#include <bit>
#include <cmath>

#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/curve_node.h"
#include "fbxkit/fileio/fbx/objects/extrapolation.h"
#include "fbxkit/fileio/fbx/version7/engine.h"
#include "fbxkit/fileio/fbx/version7/object_readers.h"

namespace fbxkit {
namespace {

/// Reads the attributes of keys from an ASCII file. Each has four words, of which the last two are packed
/// integers: binary files have their bits, ASCII files write them as whole numbers.
Vector<float> ReadTextAttributeData(FbxFieldFile& file) {
    Vector<float> words;
    for (const double number : file.ReadArrayField<double>("KeyAttrDataFloat")) {
        const bool isPacked = words.size() % 4 >= 2 && std::abs(number) >= 1 && std::abs(number) < 0x1p32;
        words.push_back(
            isPacked ? std::bit_cast<float>(static_cast<std::int32_t>(static_cast<std::int64_t>(number)))
                     : static_cast<float>(number));
    }
    return words;
}

}  // namespace

bool ReadAnimCurveNode(FbxV7ReadEngine& engine, FbxAnimCurveNode& node) {
    // Channels are grouped below this property. Not every exporter has the template that makes it.
    FbxPropertyRef::FindOrCreateOnObject(&node, kCompoundType, "d");
    engine.ReadObjectProperties(node);
    return true;
}

bool ReadAnimCurve(FbxV7ReadEngine& engine, FbxAnimCurve& curve) {
    FbxFieldFile& file = engine.file;
    engine.ReadObjectProperties(curve);
    curve.SetDefaultValue(static_cast<float>(file.ReadDoubleField("Default")));
    const Vector<float> textData = file.IsBinary() ? Vector<float>() : ReadTextAttributeData(file);
    curve.SetKeys(
        {.times = file.ReadArrayField<std::int64_t>("KeyTime"),
         .values = file.ReadArrayField<float>("KeyValueFloat"),
         .attributeFlags = file.ReadArrayField<std::int32_t>("KeyAttrFlags"),
         .attributeData = file.IsBinary() ? file.ReadArrayField<float>("KeyAttrDataFloat") : textData,
         .attributeRuns = file.ReadArrayField<std::int32_t>("KeyAttrRefCount"),
         .timesAreFileTicks = file.NeedsLegacyTimeConversion()});
    ReadExtrapolation(file, curve);
    return true;
}

}  // namespace fbxkit
