#include "fbxkit/fileio/motion/htr_file.h"

#include <algorithm>
#include <cmath>

namespace fbxkit {
namespace {

enum Section { kHeader, kHierarchy, kBasePosition, kEndOfFile };
constexpr std::string_view kSections[] = {"[Header]", "[SegmentNames&Hierarchy]", "[BasePosition]",
                                          "[EndOfFile]"};

}  // namespace

bool FbxHtrFile::Prescan() {
    for (bool hasLine = Rewind(); hasLine; hasLine = NextToken()) {
        const int section = MatchKeyword(kSections);
        if (section >= 0) return section == kHeader && ReadHeader();
    }
    return false;
}

bool FbxHtrFile::ReadSections() {
    bool hasHeader = false;
    segments.clear();
    Rewind();
    while (!IsAtEnd()) {
        switch (MatchKeyword(kSections)) {
            case kHeader:
                if (!ReadHeader()) return false;
                hasHeader = true;
                break;
            case kHierarchy:
                if (!hasHeader) return Error("Header not found");
                if (!ReadHierarchy()) return false;
                break;
            case kBasePosition:
                return !segments.empty() && ReadBasePositions();
            case kEndOfFile:
                return false;
            default:
                NextToken();
        }
    }
    return false;
}

// Header

/// Reads all lines up to the next section.
bool FbxHtrFile::ReadHeader() {
    while (NextToken()) {
        if (FindKeyword(kSections) >= 0) return true;
        if (!ReadHeaderLine()) return false;
    }
    return Error("Unexpected end of file");
}

bool FbxHtrFile::ReadHeaderLine() {
    enum {
        kFileType,
        kDataType,
        kNumSegments,
        kNumFrames,
        kFrameRate,
        kRotationOrder,
        kLengthUnit,
        kAngleUnit,
        kBoneAxis,
        kScaleFactor,
        kFileVersion,
        kGravity
    };
    constexpr std::string_view kKeywords[] = {"FileType",         "DataType",      "NumSegments",
                                              "NumFrames",        "DataFrameRate", "EulerRotationOrder",
                                              "CalibrationUnits", "RotationUnits", "BoneLengthAxis",
                                              "ScaleFactor",      "FileVersion",   "GlobalAxisofGravity"};
    // By FbxRotationOrder, but files name the axis first that turns last.
    constexpr std::string_view kOrders[] = {"ZYX", "YZX", "XZY", "ZXY", "YXZ", "XYZ"};
    constexpr std::string_view kLengthUnits[] = {"mm", "cm", "in"};
    constexpr double kLengthFactors[] = {0.1, 1, 2.54};
    constexpr std::string_view kAngleUnits[] = {"Degrees", "Radians"};
    constexpr double kAngleFactors[] = {1, kDegreesPerRadian};
    constexpr std::string_view kAxes[] = {"X", "Y", "Z"};
    constexpr double kSmallestScale = 1e-6;
    std::int32_t version;

    switch (MatchKeyword(kKeywords)) {
        case kFileType:
            return ReadKeyword("htr") || Error("Unknown file type");
        case kDataType:
            return ReadKeyword("HTRS") || Error("Unknown data type");
        case kNumSegments:
            return ReadInt(segmentCount) || Error("Can't read segment count");
        case kNumFrames:
            return ReadInt(frameCount) || Error("Can't read frame count");
        case kFrameRate:
            return ReadCoordinate(frameRate) || Error("Can't read data frame rate");
        case kRotationOrder: {
            const int order = MatchKeyword(kOrders);
            if (order >= 0) rotationOrder.SetOrder(order);
            return order >= 0 || Error("Unknown euler rotation order");
        }
        case kLengthUnit: {
            const int unit = MatchKeyword(kLengthUnits);
            if (unit < 0) {
                Warning("Unknown calibration units");
            } else {
                lengthFactor = kLengthFactors[unit];
            }
            return true;
        }
        case kAngleUnit: {
            const int unit = MatchKeyword(kAngleUnits);
            if (unit >= 0) angleFactor = kAngleFactors[unit];
            return unit >= 0 || Error("Unknown rotation units");
        }
        case kBoneAxis:
            return MatchKeyword(kAxes) >= 0 || Error("Unknown bone length axis");
        case kScaleFactor:
            return (ReadCoordinate(scaleFactor) && std::fabs(scaleFactor) >= kSmallestScale) ||
                   Error("Can't read scale factor");
        case kFileVersion:
            if (!ReadInt(version)) Warning("Can't read version");
            return true;
        case kGravity:
            if (MatchKeyword(kAxes) < 0) Warning("Unknown axis of gravity");
            return true;
        default:
            return true;
    }
}

// Segments

bool FbxHtrFile::ReadHierarchy() {
    segments.clear();
    indices.clear();
    for (std::int32_t i = 0; i < segmentCount; ++i) {
        if (!NextToken()) return Error("Unexpected end of file");
        FbxHtrSegment segment;
        segment.name = ReadWord();
        segment.parentName = ReadWord();
        if (segment.parentName.IsEmpty()) return Error("Can't read parent name");
        segments.push_back(std::move(segment));
    }
    for (std::size_t i = 0; i < segments.size(); ++i) {
        indices.emplace(segments[i].name, static_cast<int>(i));
    }
    return NextToken() && ConnectSegments();
}

bool FbxHtrFile::ConnectSegments() {
    Vector<Vector<int>> children(segments.size());
    Vector<int> next;
    for (std::size_t i = 0; i < segments.size(); ++i) {
        const auto parent = indices.find(segments[i].parentName);
        if (parent == indices.end()) {
            next.push_back(static_cast<int>(i));
            continue;
        }
        segments[i].parent = parent->second;
        segments[static_cast<std::size_t>(parent->second)].hasChildren = true;
        children[static_cast<std::size_t>(parent->second)].push_back(static_cast<int>(i));
    }
    if (next.size() != 1) return false;
    std::size_t reached = 0;
    for (; !next.empty(); ++reached) {
        const auto& below = children[static_cast<std::size_t>(next.back())];
        next.pop_back();
        next.insert(next.end(), below.begin(), below.end());
    }
    return reached == segments.size();
}

/// Reads a line for each segment, in the order of the hierarchy, and goes on to the title of the first
/// frames.
bool FbxHtrFile::ReadBasePositions() {
    for (FbxHtrSegment& segment : segments) {
        double length;
        if (!NextToken()) return Error("Unexpected end of file");
        if (ReadWord() != segment.name) return Error("Can't read segment name");
        if (!ReadPose(segment.translation, segment.rotation, "segment base")) return false;
        if (!ReadDouble(length)) return Error("Can't read segment length");
    }
    return NextToken();
}

/// The subject is what the pose belongs to, for messages.
bool FbxHtrFile::ReadPose(FbxVec4& translation, FbxTransformMatrix& rotation, std::string_view subject) {
    FbxVec4 angles;
    if (!ReadVec3(translation)) return Error("Can't read ", subject, " translation");
    if (!ReadVec3(angles)) return Error("Can't read ", subject, " rotation");
    translation.ScaleInPlace(lengthFactor / scaleFactor);
    rotation = rotationOrder.AnglesToMatrix(angles.Scaled(angleFactor));
    return true;
}

// Frames

int FbxHtrFile::ReadFrameTitle() {
    std::string_view title = ReadWord();
    if (title.size() < 2 || title.front() != '[' || title.back() != ']') {
        Error("Can't read frame name");
        return -1;
    }
    title = title.substr(1, title.size() - 2);
    const auto found = indices.find(title);
    return found == indices.end() ? -1 : found->second;
}

bool FbxHtrFile::ReadFrame(Frame& frame) {
    std::int32_t number;
    double scale;
    if (!NextToken()) return Error("Unexpected end of file");
    return ReadInt(number) && ReadPose(frame.translation, frame.rotation, "frame") &&
           (ReadDouble(scale) || Error("Can't read frame scaling"));
}

}  // namespace fbxkit
