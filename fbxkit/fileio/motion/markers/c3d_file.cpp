#include "fbxkit/fileio/motion/markers/c3d_file.h"

#include <algorithm>
#include <cstdlib>

#include "fbxkit/foundation/numbers.h"

namespace fbxkit {
namespace {

/// How many millimetres a unit has.
double GetUnitFactor(std::string_view unit) {
    struct Unit {
        std::string_view start;
        double millimetres;
    };
    constexpr Unit kUnits[] = {{"c", 10}, {"f", 304.8}, {"i", 25.4}, {"mm", 1}, {"mil", 1}, {"m", 1000}};
    const auto found = std::ranges::find_if(kUnits, [&](const Unit& each) {
        return FbxEqualNoCase(unit.substr(0, each.start.size()), each.start);
    });
    return found == std::end(kUnits) ? 1 : found->millimetres;
}

/// Makes the name of a marker from its label. Files put the actor in front, as in "Anna:LeftKnee".
FbxUtf8String MakeName(std::string_view label, bool keepsPrefix, std::size_t index) {
    if (const std::size_t colon = label.find(':'); !keepsPrefix && colon != label.npos) {
        label.remove_prefix(colon + 1);
    }
    FbxUtf8String name = label;
    std::replace(name.GetText(), name.GetText() + name.GetLength(), ':', '_');
    if (name.IsEmpty()) FbxAppendPadded(name, static_cast<std::int64_t>(index), 4);
    return name;
}

}  // namespace

bool FbxC3dFile::ReadHeader(FbxMarkerFileHeader& fileHeader) {
    if (!stream.ReadHeaderBlock(header) || header.pointCount == 0) return false;
    fileHeader = {
        .markerCount = header.pointCount,
        .frameCount = header.lastFrame - header.firstFrame + 1,
        .frameRate = header.frameRate,
        .start = FbxTimeValue::FromSeconds(static_cast<float>(header.firstFrame) / header.frameRate)};
    SeekParameters();
    return true;
}

void FbxC3dFile::SeekParameters() {
    constexpr std::size_t kOwnHeader = 4;
    stream.SeekBlock(header.parameterBlock);
    stream.Take(kOwnHeader);
}

FbxTimeValue FbxC3dFile::ReadTimeCode() {
    FbxTimeValue time;
    for (FbxC3dParameterRecord record; stream.NextRecord(record);) {
        if (!record.isParameter || record.name != "TIMECODES") continue;
        std::int16_t parts[4] = {};
        for (std::size_t i = 0; i < std::size(parts) && record.type == record.kWord; ++i) {
            if (2 * i + 2 <= record.data.size()) parts[i] = stream.GetWord(&record.data[2 * i]);
        }
        time.SetTimeCode(parts[0], parts[1], parts[2], parts[3], 0, FbxTimeMode::kDefault);
        break;
    }
    return time;
}

// Parameters

/// Answers the number of the group that the points' parameters are in. Its record may stand behind theirs.
int FbxC3dFile::FindPointGroup() {
    SeekParameters();
    for (FbxC3dParameterRecord record; stream.NextRecord(record);) {
        if (!record.isParameter && record.name == "POINT") return record.group;
    }
    return 1;
}

bool FbxC3dFile::ReadNames(Vector<FbxUtf8String>& names, const FbxMarkerFileOptions& options) {
    const int upAxis = options.upAxis == 3 ? 3 : 2;
    axes[0] = 1;
    axes[1] = upAxis;
    axes[2] = 5 - upAxis;
    unitScale = 0.1;
    bool keepsPrefixes = false;
    const int pointGroup = FindPointGroup();
    SeekParameters();
    for (FbxC3dParameterRecord record; stream.NextRecord(record);) {
        if (!record.isParameter) continue;
        if (record.name == "USES_PREFIXES") keepsPrefixes |= options.hasActorPrefix;
        if (record.group == pointGroup) ReadPointParameter(record, names);
    }
    SetSigns();

    names.resize(static_cast<std::size_t>(header.pointCount));
    for (std::size_t i = 0; i < names.size(); ++i) names[i] = MakeName(names[i], keepsPrefixes, i);
    stream.SeekBlock(header.dataBlock);
    return true;
}

void FbxC3dFile::ReadPointParameter(const FbxC3dParameterRecord& record, Vector<FbxUtf8String>& names) {
    const std::string_view text = record.GetText();
    if (record.name == "UNITS") {
        unitScale *= GetUnitFactor(text);
    } else if (record.name == "X_SCREEN") {
        SetScreenAxis(0, text);
    } else if (record.name == "Y_SCREEN") {
        SetScreenAxis(1, text);
    } else if (record.name.find("LABELS") != record.name.npos) {
        ReadLabels(record, names);
    }
}

void FbxC3dFile::ReadLabels(const FbxC3dParameterRecord& record, Vector<FbxUtf8String>& names) const {
    const std::string_view text = record.GetText();
    const auto [length, count] = record.dimensions;
    for (std::size_t i = 0; i < count && names.size() < static_cast<std::size_t>(header.pointCount); ++i) {
        const FbxUtf8String label = text.substr(std::min(i * length, text.size()), length);
        names.push_back(label.Trim(0));
    }
}

// Axes

/// Takes in which of the file's axes an axis of the screen is: a letter, most often behind a sign.
void FbxC3dFile::SetScreenAxis(int screenAxis, std::string_view text) {
    const int sign = text.starts_with('-') ? -1 : 1;
    if (text.starts_with('-') || text.starts_with('+')) text.remove_prefix(1);
    const int axis = text.empty() ? 0 : FbxToLower(text.front()) - 'x' + 1;
    if (axis < 1 || axis > 3) return;
    const auto isAxis = [&](int each) { return std::abs(each) == axis; };
    *std::ranges::find_if(axes, isAxis) = std::abs(axes[screenAxis]) * sign;
    axes[screenAxis] = axis * sign;
}

/// Finds the signs that turn the file's axes to those of the scene, which is seen from behind the screen. The
/// third one is such that no mirror image comes out.
void FbxC3dFile::SetSigns() {
    const int order[] = {std::abs(axes[0]), std::abs(axes[1])};
    const bool isCyclic = order[1] == order[0] % 3 + 1;
    signs[0] = axes[0] > 0 ? -1 : 1;
    signs[1] = axes[1] > 0 ? 1 : -1;
    signs[2] = signs[0] * signs[1] * (isCyclic ? 1 : -1);
}

// Frames

bool FbxC3dFile::ReadFrame(Vector<FbxMarkerSample>& samples, const FbxMarkerFileOptions&) {
    const bool isReal = header.scaleFactor < 0;
    const std::size_t numberSize = isReal ? 4 : 2;
    const std::size_t pointSize = 4 * numberSize;
    const auto count = static_cast<std::size_t>(header.pointCount);
    const std::span<const std::byte> points = stream.Take(count * pointSize);
    if (points.size() < count * pointSize) return false;
    stream.Take(static_cast<std::size_t>(header.analogCount) * numberSize);

    const double scale = unitScale * (isReal ? 1 : header.scaleFactor);
    const auto number = [&](const std::byte* bytes) -> double {
        return isReal ? stream.GetReal(bytes) : stream.GetWord(bytes);
    };
    for (std::size_t i = 0; i < count; ++i) {
        const std::byte* const point = &points[i * pointSize];
        const auto coordinate = [&](int sceneAxis) {
            const auto axis = static_cast<std::size_t>(std::abs(axes[sceneAxis]) - 1);
            return number(point + axis * numberSize) * scale * signs[sceneAxis];
        };
        // The high bit of the word that tells which cameras saw the point.
        const auto cameras = FbxCastNumber<std::int32_t>(number(point + 3 * numberSize));
        const bool isSeen = static_cast<std::int16_t>(cameras) >= 0;
        samples.push_back({coordinate(0), coordinate(1), coordinate(2), isSeen ? 0.0 : 1.0});
    }
    return true;
}

}  // namespace fbxkit
