#include "fbxkit/fileio/motion/markers/trc_file.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "fbxkit/foundation/numbers.h"

namespace fbxkit {
namespace {

struct Unit {
    std::string_view name;
    double centimetres;
};
constexpr Unit kUnits[] = {{"m", 100}, {"cm", 1}, {"mm", 0.1}};

/// The numbers of a line. What stands between two tabs may be missing.
class FieldRow {
public:
    explicit FieldRow(std::string_view line) : rest(line) {}

    /// Reads the next number, NaN for a missing one. False behind the last field; a field that is no number
    /// ends the row.
    bool Read(double& value) {
        if (isAtEnd) return false;
        SkipBlanks();
        if (rest.empty() || rest.front() == '\t') {
            value = std::numeric_limits<double>::quiet_NaN();
        } else {
            const char* const end = FbxReadNumber(rest, value);
            isAtEnd = end == rest.data();
            if (isAtEnd) return false;
            rest.remove_prefix(static_cast<std::size_t>(end - rest.data()));
            SkipBlanks();
        }
        isAtEnd = rest.empty();
        if (!isAtEnd && rest.front() == '\t') rest.remove_prefix(1);
        return true;
    }

private:
    void SkipBlanks() {
        while (!rest.empty() && rest.front() == ' ') rest.remove_prefix(1);
    }

    std::string_view rest;
    bool isAtEnd = false;
};

}  // namespace

// Header

bool FbxTrcFile::ReadHeader(FbxMarkerFileHeader& header) {
    std::int32_t version;
    SetSeparators(" \t\r\n");
    return Rewind() && ReadExactWord("PathFileType") && ReadInt(version) && (version == 3 || version == 4) &&
           ReadExactWord("(X/Y/Z)") && !ReadWord().empty() && NextToken() && ReadTitles(version) &&
           NextToken() && ReadValues(version, header);
}

bool FbxTrcFile::ReadTitles(std::int32_t version) {
    constexpr std::string_view kTitles[] = {"DataRate",           "CameraRate",   "NumFrames",
                                            "NumMarkers",         "Units",        "OrigDataRate",
                                            "OrigDataStartFrame", "OrigNumFrames"};
    return std::ranges::all_of(std::span(kTitles).first(version == 3 ? 5 : 8),
                               [&](std::string_view title) { return ReadExactWord(title); });
}

bool FbxTrcFile::ReadValues(std::int32_t version, FbxMarkerFileHeader& header) {
    header = {};
    double ignored;
    if (!ReadDouble(header.frameRate) || !(header.frameRate > 0) || !ReadDouble(ignored) ||
        !ReadInt(header.frameCount) || header.frameCount < 0 || !ReadInt(markerCount) || markerCount < 0) {
        return false;
    }
    header.markerCount = markerCount;
    const std::string_view unitName = ReadWord();
    const auto unit =
        std::ranges::find_if(kUnits, [&](const Unit& each) { return FbxEqualNoCase(each.name, unitName); });
    if (unit == std::end(kUnits)) return false;
    header.scale = unit->centimetres;
    if (version == 3) return true;

    std::int32_t firstFrame, originalCount;
    if (!ReadDouble(ignored) || !ReadInt(firstFrame) || !ReadInt(originalCount)) return false;
    header.start = FbxTimeValue::FromSeconds((firstFrame - 1.0) / header.frameRate);
    return true;
}

// Names

std::string_view FbxTrcFile::ReadWordOfLines() {
    for (;;) {
        const std::string_view word = ReadWord();
        if (!word.empty() || !NextToken()) return word;
    }
}

bool FbxTrcFile::ReadNames(Vector<FbxUtf8String>& names, const FbxMarkerFileOptions&) {
    SetSeparators("\t\r\n");
    if (!NextToken() || !ReadExactWord("Frame#") || !ReadExactWord("Time")) return false;
    for (std::int32_t i = 1; i <= markerCount; ++i) {
        const std::string_view word = ReadWordOfLines();
        if (word.empty()) return false;
        if (word.find("Unnamed") != word.npos) {
            names.push_back(FbxUtf8StringConcat("*Unnamed_", i));
        } else {
            FbxUtf8String& name = names.emplace_back(word);
            std::replace(name.GetText(), name.GetText() + name.GetLength(), ' ', '_');
        }
    }
    if (!NextToken()) return false;
    for (std::int32_t i = 0; i < markerCount; ++i) {
        for (const char axis : {'x', 'y', 'z'}) {
            const std::string_view label = ReadWordOfLines();
            if (label.empty() || FbxToLower(label.front()) != axis) return false;
        }
    }
    return true;
}

// Frames

bool FbxTrcFile::ReadFrame(Vector<FbxMarkerSample>& samples, const FbxMarkerFileOptions&) {
    if (!NextToken()) return false;
    FieldRow row(GetLine());
    double number, time;
    if (!row.Read(number) || !row.Read(time) || std::isnan(time)) return false;
    for (FbxMarkerSample sample; row.Read(sample.x) && row.Read(sample.y) && row.Read(sample.z);) {
        samples.push_back(sample);
    }
    return true;
}

}  // namespace fbxkit
