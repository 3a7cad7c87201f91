#include <array>
#include <bit>
#include <cstring>

#include "fbxkit/fileio/motion/markers/c3d_stream.h"
#include "tests/motion/marker_scene.h"

namespace fbxkit {
namespace {

using test::MarkerScene;
using Names = std::vector<std::string>;
using Values = std::vector<float>;

enum Processor { kIntel = 84, kDec, kMips };

struct Parameter {
    std::string name;
    int group = 1;  // negative for the group itself
    int type = -1;
    std::vector<int> dimensions = {};
    std::string data = {};
    std::string description = {};
    bool isLocked = false;
};

/// A file in the form of one processor.
struct File {
    Processor processor = kIntel;
    int firstFrame = 1, lastFrame = 1;
    float scale = -1;
    float rate = 50;
    int analogCount = 0;
    std::vector<Parameter> parameters = {};
    std::vector<std::vector<std::array<float, 4>>> frames = {};

    std::string Word(int number) const {
        std::string bytes = {static_cast<char>(number), static_cast<char>(number >> 8)};
        return processor == kMips ? std::string(bytes.rbegin(), bytes.rend()) : bytes;
    }
    std::string Real(float number) const {
        if (processor == kDec) number *= 4;
        const auto bits = std::bit_cast<std::uint32_t>(number);
        const std::string low = Word(static_cast<int>(bits & 0xffff));
        const std::string high = Word(static_cast<int>(bits >> 16));
        return processor == kIntel ? low + high : high + low;
    }
    std::string Number(float number) const {
        return scale < 0 ? Real(number) : Word(static_cast<int>(number));
    }

    std::string Write() const {
        std::string text = {2, 0x50};
        text += Word(static_cast<int>(frames[0].size())) + Word(analogCount) + Word(firstFrame) +
                Word(lastFrame) + Word(0) + Real(scale) + Word(5) + Word(0) + Real(rate);
        text.resize(512);
        text += {0, 0, 2, static_cast<char>(processor)};
        for (const Parameter& each : parameters) {
            const auto length = static_cast<int>(each.name.size());
            text += static_cast<char>(each.isLocked ? -length : length);
            text += static_cast<char>(each.group);
            text += each.name;
            std::string body;
            if (each.group > 0) {
                body += static_cast<char>(each.type);
                body += static_cast<char>(each.dimensions.size());
                for (const int dimension : each.dimensions) body += static_cast<char>(dimension);
                body += each.data;
            }
            body += static_cast<char>(each.description.size());
            body += each.description;
            // The last one has no next one to point to.
            const bool isLast = &each == &parameters.back();
            text += Word(isLast ? 0 : static_cast<int>(body.size()) + 2) + body;
        }
        text.resize(4 * 512);
        for (const auto& frame : frames) {
            for (const auto& point : frame) {
                for (const float number : point) text += Number(number);
            }
            for (int i = 0; i < analogCount; ++i) text += Number(99);
        }
        return text;
    }
};

Parameter Text(const std::string& name, const std::string& text, int group = 1) {
    return {name, group, -1, {static_cast<int>(text.size())}, text};
}
/// Each label has 8 characters.
Parameter Labels(const std::string& name, const std::string& labels, int group = 1) {
    return {name, group, -1, {8, static_cast<int>(labels.size() / 8)}, labels};
}

TEST(C3d, ReadsTheNumbersOfEachProcessor) {
    for (const Processor processor : {kIntel, kDec, kMips}) {
        for (const float scale : {-1.0f, 0.5f}) {
            File file{.processor = processor, .firstFrame = 11, .lastFrame = 12, .scale = scale};
            file.analogCount = 3;
            file.parameters = {{"POINT", -3}, Labels("LABELS", "Head    Hand    ", 3), Text("UNITS", "V", 2)};
            file.frames = {{{10, 20, 30, 0}, {4, 0, 6, 0}}, {{11, -20, 30, 0}, {0, 0, 0, -1}}};
            const MarkerScene loaded("walk.c3d", file.Write());
            ASSERT_TRUE(loaded.isRead) << loaded.Message();
            EXPECT_NE(loaded.Node("C3D:optical"), nullptr);
            EXPECT_EQ(loaded.Names(), (Names{"Head", "Hand"}));
            // Z points up in the file. Its unit is a millimetre, or half of one.
            const float unit = scale < 0 ? 0.1f : 0.05f;
            EXPECT_EQ(loaded.Keys("Head", 0), (Values{-10 * unit, -11 * unit}));
            EXPECT_EQ(loaded.Keys("Head", 1), (Values{30 * unit, 30 * unit}));
            EXPECT_EQ(loaded.Keys("Head", 2), (Values{20 * unit, -20 * unit}));
            EXPECT_EQ(loaded.Keys("Hand", 0), (Values{-4 * unit, -4 * unit}));
            EXPECT_EQ(loaded.Occlusion("Hand"), (Values{0, 1}));
            EXPECT_EQ(loaded.scene->GetCurrentAnimStack()->LocalStop().Get(),
                      FbxTimeValue::FromSeconds(0.02));
        }
    }
}

TEST(C3d, TurnsTheAxesOfTheScreenToThoseOfTheScene) {
    struct Case {
        std::string xScreen, yScreen;
        FbxVec3 position;  // of 1, 2, 3
    };
    for (const Case& each : std::vector<Case>{{"+X", "+Z", {-1, 3, 2}},
                                              {"-X", "Z", {1, 3, -2}},
                                              {"+Y", "+Z", {-2, 3, -1}},
                                              {"+X", "+Y", {-1, 2, -3}},
                                              {"+X", "-Z", {-1, -3, -2}},
                                              {"+Q", "", {-1, 3, 2}}}) {
        File file;
        file.parameters = {Text("X_SCREEN", each.xScreen), Text("Y_SCREEN", each.yScreen),
                           Text("UNITS", "cm")};
        file.frames = {{{1, 2, 3, 0}}};
        test::ExpectNear(MarkerScene("a.c3d", file.Write()).PositionAt("0000", 0), each.position,
                         each.xScreen + each.yScreen);
    }
}

TEST(C3d, ConvertsTheUnit) {
    for (const auto& [unit, centimetres] : std::vector<std::pair<std::string, double>>{{"mm", 0.1},
                                                                                       {"MM  ", 0.1},
                                                                                       {"millimetres", 0.1},
                                                                                       {"cm", 1},
                                                                                       {"m", 100},
                                                                                       {"metres", 100},
                                                                                       {"in", 2.54},
                                                                                       {"ft", 30.48},
                                                                                       {"?", 0.1}}) {
        File file;
        file.parameters = {Text("UNITS", unit)};
        file.frames = {{{0, 0, 1, 0}}};
        test::ExpectNear(MarkerScene("a.c3d", file.Write()).PositionAt("0000", 0), {0, centimetres, 0}, unit);
    }
}

TEST(C3d, NamesMarkersByTheirLabels) {
    const Parameter labels = Labels("LABELS", "Ann:HeadBob:Head        ");
    const Parameter more = Labels("LABELS2", "a:b:c   ");
    const Parameter prefixes = {"USES_PREFIXES", 2, 2, {}, {0, 0}};
    struct Case {
        std::vector<Parameter> parameters;
        Names names;
    };
    for (const Case& each :
         std::vector<Case>{{{labels, more}, {"Head", "Head 1", "0002", "b_c", "0004"}},
                           {{prefixes, labels}, {"Ann_Head", "Bob_Head", "0002", "0003", "0004"}},
                           {{}, {"0000", "0001", "0002", "0003", "0004"}}}) {
        File file;
        file.parameters = each.parameters;
        file.frames = {std::vector<std::array<float, 4>>(5)};
        EXPECT_EQ(MarkerScene("a.c3d", file.Write()).Names(), each.names);
    }
}

TEST(C3d, TakesOnlyParametersOfThePoints) {
    const std::vector<Parameter> points = {
        Labels("LABELS", "Head    ", 2), Text("UNITS", "cm", 2), {"POINT", -2}};
    File file;
    file.parameters = {{"ANALOG", -1}, Labels("LABELS", "Force.X "), Text("UNITS", "mV")};
    file.parameters.insert(file.parameters.end(), points.begin(), points.end());
    file.frames = {{{0, 0, 5, 0}}};
    test::ExpectNear(MarkerScene("a.c3d", file.Write()).PositionAt("Head", 0), {0, 5, 0});
}

TEST(C3d, RecordsHaveDescriptionsAndLocks) {
    File file;
    file.parameters = {{"POINT", -1, 0, {}, {}, "all points"},
                       {"UNITS", 1, -1, {2}, "cm", "of lengths", true},
                       {"RATE", 1, 4, {}, file.Real(50)}};
    file.frames = {{{1, 2, 3, 0}}};
    const TemporaryFolder folder;
    FbxC3dStream stream;
    FbxC3dStream::Header header;
    ASSERT_TRUE(stream.Open(folder.Write("a.c3d", file.Write())) && stream.ReadHeaderBlock(header));
    stream.SeekBlock(header.parameterBlock);
    stream.Take(4);
    for (const Parameter& each : file.parameters) {
        FbxC3dParameterRecord record;
        ASSERT_TRUE(stream.NextRecord(record));
        EXPECT_EQ(record.name, each.name);
        EXPECT_EQ(record.description, each.description);
        EXPECT_EQ(record.isLocked, each.isLocked);
    }
}

TEST(C3d, TellsWhenTheRecordingBegan) {
    File file{.firstFrame = 50};
    file.lastFrame = 50;
    file.parameters = {{"TIMECODES", 4, 2, {4}, file.Word(1) + file.Word(0) + file.Word(0) + file.Word(15)}};
    file.frames = {{{1, 2, 3, 0}}};
    MarkerScene loaded("a.c3d", file.Write());
    ASSERT_TRUE(loaded.importer->PrepareImportOptions());
    EXPECT_EQ(
        loaded.importer->GetIOSettings().ReadTime("Import|AdvOptGrp|FileFormat|Motion_Base|MotionStart", {}),
        FbxTimeValue::FromSeconds(3601.5));
}

TEST(C3d, KeepsTheSpeedOfFastCameras) {
    for (const auto& [rate, expected] :
         std::vector<std::pair<float, float>>{{100, 100}, {2000, 2000}, {0, 30}, {-1, 30}, {1e20f, 30}}) {
        File file{.lastFrame = 2, .rate = rate};
        file.frames = {{{1, 2, 3, 0}}, {{1, 2, 3, 0}}};
        const MarkerScene loaded("a.c3d", file.Write());
        ASSERT_TRUE(loaded.isRead) << rate;
        EXPECT_EQ(loaded.scene->GetCurrentAnimStack()->LocalStop().Get(),
                  FbxTimeValue::FromSeconds(1 / double{expected}))
            << rate;
    }
}

TEST(C3d, RefusesDamagedFiles) {
    File file;
    file.frames = {{{1, 2, 3, 0}}};
    const std::string good = file.Write();
    ASSERT_TRUE(MarkerScene("a.c3d", good).isRead);
    const auto changed = [&](std::size_t at, char byte) {
        std::string text = good;
        text[at] = byte;
        return text;
    };
    for (const std::string& text :
         {std::string(), good.substr(0, 511), good.substr(0, good.size() - 1), changed(1, 0x40),
          changed(2, 0), changed(2, 2), changed(6, 2), changed(8, 0), changed(17, 1)}) {
        const MarkerScene loaded("a.c3d", text);
        EXPECT_FALSE(loaded.isRead);
        EXPECT_EQ(loaded.Message(), "File is corrupted (or invalid)");
    }
}

}  // namespace
}  // namespace fbxkit
