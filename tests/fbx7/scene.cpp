#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <clocale>
#include <cstring>
#include <thread>

#include "fbxkit/animation/anim_layer.h"
#include "fbxkit/animation/anim_stack.h"
#include "fbxkit/animation/curve.h"
#include "fbxkit/animation/property_animation.h"
#include "fbxkit/documents/document_info.h"
#include "fbxkit/fileio/import_events.h"
#include "fbxkit/foundation/file.h"
#include "fbxkit/manager/notification_log.h"
#include "fbxkit/manager/plugin.h"
#include "fbxkit/scene/global_settings.h"
#include "tests/support/loaded_scene.h"

namespace fbxkit {
namespace {

using test::FbxField;
using test::Link;
using test::LoadedScene;
using test::Numbers;
using test::Properties;
using test::SceneFields;
using test::SceneObject;
using testing::ElementsAre;

/// All members of a scene with what the file can say of them, a line for each.
std::string Describe(const FbxScene& scene) {
    std::string text;
    for (const FbxObject* object : scene.GetSrcObjects()) {
        text += std::string(object->GetRuntimeClassId().GetName()) + " " + object->GetName();
        const FbxPropertyRef root = object->RootProperty();
        for (FbxPropertyRef p = root.GetFirstDescendent(); p.IsValid(); p = root.GetNextDescendent(p)) {
            if (p.GetValueInheritance() != FbxInheritance::kOverride) continue;
            text += FbxUtf8StringConcat(" ", p.GetName(), "=", p.Get<FbxUtf8String>());
        }
        for (int i = 0; i < root.GetSrcCount(); ++i) text += std::string(" <") + root.GetSrc(i).GetName();
        text += '\n';
    }
    return text;
}

TEST(Fbx7Scene, IsTheSameInEveryEncoding) {
    const std::vector<FbxField> fields = SceneFields(
        {
            SceneObject("Model", 10, "Arm", "Null",
                        {{"Version", {232}},
                         {"Shading", {'Y'}},
                         {"Culling", {"CullingOnCW"}},
                         Properties({
                             {"P", {"Lcl Translation", "Lcl Translation", "", "A", 1.5, -2.0, 1e-3}},
                             {"P", {"RotationOrder", "enum", "", "", 4}},
                             {"P",
                              {"Owner", "KString", "", "U",
                               "Ann & B\xC3\xA9"
                               "a"}},
                         })}),
            SceneObject("Model", 11, "Hand", "Null"),
            SceneObject("AnimationStack", 20, "Wave"),
            SceneObject("Gadget", 30, "Odd", "Round",
                        {Properties({{"P", {"Size", "double", "", "", 0.25}}})}),
        },
        {Link("OO", 10, 0), Link("OO", 11, 10), Link("OP", 30, 11, "Lcl Scaling")},
        {{"GlobalSettings", {}, {Properties({{"P", {"UnitScaleFactor", "double", "Number", "", 2.54}}})}}});

    std::string first;
    for (const test::FbxWriteOptions& options : test::kEveryFbxEncoding) {
        SCOPED_TRACE(options.name);
        const LoadedScene loaded(fields, options);
        ASSERT_TRUE(loaded.isRead) << loaded.Message();
        EXPECT_TRUE(loaded.Status().GetHistory().empty());
        EXPECT_EQ(loaded.importer->GetFileVersion().minor, options.version / 100 % 10);
        if (first.empty()) first = Describe(*loaded.scene);
        EXPECT_EQ(Describe(*loaded.scene), first);

        const FbxNode* arm = loaded.Find<FbxNode>("Arm");
        const FbxNode* hand = loaded.Find<FbxNode>("Hand");
        ASSERT_TRUE(arm && hand);
        EXPECT_EQ(arm->GetParentNode(), loaded.scene->GetRootNode());
        EXPECT_EQ(hand->GetParentNode(), arm);
        EXPECT_THAT(Numbers(arm->LclTranslation().Get()), ElementsAre(1.5, -2, 1e-3));
        EXPECT_EQ(arm->FindProperty("Owner").Get<FbxUtf8String>(),
                  "Ann & B\xC3\xA9"
                  "a");
        EXPECT_EQ(arm->GetShadingMode(), FbxNodeShadingMode::kLetterY);
        EXPECT_EQ(arm->GetCullingMode(), FbxNodeCullingMode::kClockwise);
        EXPECT_FALSE(arm->IsLegacyModel());
        EXPECT_EQ(loaded.scene->GetGlobalSettings()->GetUnitScale().GetScaleFactor(), 2.54);

        const FbxObject* odd = loaded.Find<FbxObject>("Odd");
        ASSERT_NE(odd, nullptr) << "objects of unknown types are kept";
        EXPECT_STREQ(odd->GetRuntimeClassId().GetName(), "Gadget_Round");
        EXPECT_EQ(odd->FindProperty("Size").Get<double>(), 0.25);
        EXPECT_EQ(hand->LclScaling().GetSrcObject(), odd);
        EXPECT_EQ(loaded.Find<FbxAnimStack>("Wave")->GetSrcObjectCount<FbxAnimLayer>(), 1)
            << "a stack can be evaluated without a layer of its own";
    }
}

TEST(Fbx7Scene, HasObjectsOfTypesThatAreNotListed) {
    std::vector<FbxField> fields =
        SceneFields({SceneObject("Geometry", 2, "Shape", "Mesh"), SceneObject("Model", 1, "Cube", "Mesh")},
                    {Link("OO", 1, 0), Link("OO", 2, 1)});
    fields[0].block.pop_back();  // the models
    for (const bool hasDefinitions : {true, false}) {
        if (!hasDefinitions) fields.erase(fields.begin());
        const LoadedScene loaded(fields);
        ASSERT_TRUE(loaded.isRead) << loaded.Message();
        const auto* const node = loaded.Find<FbxNode>("Cube");
        ASSERT_NE(node, nullptr) << hasDefinitions;
        EXPECT_NE(node->GetNodeAttribute(), nullptr);
        EXPECT_EQ(loaded.scene->GetGeometryCount(), 1);
    }
}

TEST(Fbx7Scene, TemplatesGiveWhatObjectsDontSay) {
    std::vector<FbxField> fields = SceneFields({
        SceneObject("Model", 1, "Plain"),
        SceneObject("Model", 2, "Own", "",
                    {Properties({{"P", {"Lcl Scaling", "Lcl Scaling", "", "A", 7.0, 7.0, 7.0}},
                                 {"P", {"Mood", "KString", "", "U", "glad"}}})}),
    });
    fields[0].block = {{"ObjectType",
                        {"Model"},
                        {{"PropertyTemplate",
                          {"FbxNode"},
                          {Properties({{"P", {"Lcl Scaling", "Lcl Scaling", "", "A", 2.0, 2.0, 2.0}},
                                       {"P", {"Mood", "KString", "", "U", "calm"}}})}},
                         {"PropertyTemplate", {"FbxNoSuchClass"}, {Properties({})}}}}};
    const LoadedScene loaded(fields);
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    const FbxNode* plain = loaded.Find<FbxNode>("Plain");
    const FbxNode* own = loaded.Find<FbxNode>("Own");
    EXPECT_THAT(Numbers(plain->LclScaling().Get()), ElementsAre(2, 2, 2));
    EXPECT_EQ(plain->FindProperty("Mood").Get<FbxUtf8String>(), "calm");
    EXPECT_THAT(Numbers(own->LclScaling().Get()), ElementsAre(7, 7, 7));
    EXPECT_EQ(own->FindProperty("Mood").Get<FbxUtf8String>(), "glad");
    EXPECT_THAT(Numbers(loaded.scene->GetRootNode()->LclScaling().Get()), ElementsAre(1, 1, 1));
}

TEST(Fbx7Scene, ObjectsWhoseTemplateIsTooLargeAreMissing) {
    std::vector<FbxField> objects;
    for (int i = 1; i <= 100; ++i) objects.push_back(SceneObject("Model", i, "Node"));
    std::vector<FbxField> fields = SceneFields(std::move(objects));
    const FbxField mood = {"P", {"Mood", "KString", "", "U", std::string(10'000, 'm')}};
    fields[0].block = {{"ObjectType", {"Model"}, {{"PropertyTemplate", {"FbxNode"}, {Properties({mood})}}}}};
    EXPECT_EQ(LoadedScene(fields).scene->GetSrcObjectCount<FbxNode>(), 101);
    const LoadedScene loaded(fields, {}, test::SpendReserve);
    EXPECT_LT(loaded.scene->GetSrcObjectCount<FbxNode>(), 101);
    for (const FbxNode* node : loaded.scene->GetSrcObjects<FbxNode>())
        EXPECT_TRUE(node == loaded.scene->GetRootNode() || node->FindProperty("Mood").IsValid());
    EXPECT_EQ(loaded.importer->GetMissingContent(), "The scene is too large: objects are missing");
}

TEST(Fbx7Scene, OptionsLeaveObjectsOut) {
    const std::vector<FbxField> fields = SceneFields({
        SceneObject("AnimationStack", 1, "Stack"),
        SceneObject("AnimationLayer", 2, "Layer"),
        SceneObject("Audio", 3, "Sound", "Clip"),
    });
    struct Case {
        bool animation;
        bool audio;
        const char* names;
    };
    for (const Case& wanted : {Case{true, true, "Stack Layer Sound "}, Case{true, false, "Stack Layer "},
                               Case{false, true, "Stack Sound "}, Case{false, false, ""}}) {
        const LoadedScene loaded(fields, {}, [&](FbxIOSettings& settings) {
            settings.WriteBool("Import|AdvOptGrp|FileFormat|Fbx|Animation", wanted.animation);
            settings.WriteBool("Import|AdvOptGrp|FileFormat|Fbx|Audio", wanted.audio);
        });
        ASSERT_TRUE(loaded.isRead) << loaded.Message();
        std::string names;
        for (const char* name : {"Stack", "Layer", "Sound"}) {
            if (loaded.Find<FbxObject>(name)) names += std::string(name) + " ";
        }
        EXPECT_EQ(names, wanted.names);
    }
}

TEST(Fbx7Scene, TellsOfPluginsThatAreMissing) {
    const LoadedScene loaded(
        SceneFields({SceneObject("PluginParameters", 1, "Hair", "2.1")}), {},
        [](FbxIOSettings& settings) { FbxNotificationLog::Create(*settings.GetManager()); });
    EXPECT_NE(loaded.Find<FbxObject>("Hair"), nullptr);
    EXPECT_THAT(loaded.manager->GetNotificationLog()->GetEntry(FbxNotificationLog::kFileProblems)->details,
                ElementsAre(testing::HasSubstr("plug-in extension Hair version 2.1 that")));
}

TEST(Fbx7Scene, PluginsTakePartInTheRead) {
    struct Log : FbxPlugin {
        explicit Log(std::string& calls) : FbxPlugin({"Hair", "2.1"}, nullptr), calls(calls) {}
        bool OnInitialize() override { return true; }
        bool OnTerminate() override { return true; }
        void ReadBegin(FbxScene&) override { calls += "begin "; }
        void ReadParameters(FbxObject& parameters) override {
            calls += std::string(parameters.GetName()) + " " +
                     std::to_string(parameters.FindProperty("Length").Get<int>()) + " ";
        }
        void ReadEnd(FbxScene& scene) override { calls += scene.GetRootNode()->GetChildNodeAt(0)->GetName(); }
        std::string& calls;
    };
    struct Module : FbxPluginModule {
        explicit Module(std::string& calls) : calls(calls) {}
        void Load() override { AddPlugin(std::make_unique<Log>(calls)); }
        std::string& calls;
    };
    std::string calls;
    const LoadedScene loaded(
        SceneFields({SceneObject("Model", 1, "Cat", "Null"),
                     SceneObject("PluginParameters", 2, "Hair", "2.1",
                                 {Properties({{"P", {"Length", "int", "Integer", "", 7}}})})},
                    {Link("OO", 1, 0)}),
        {}, [&](FbxIOSettings& settings) {
            FbxKitManager& manager = *settings.GetManager();
            manager.LoadPlugins(MakeOwned<Module>(calls));
            manager.GetEventHandlers().Add<FbxEventPreImport>(
                [&](const FbxEventPreImport&) { calls += "before "; });
            manager.GetEventHandlers().Add<FbxEventPostImport>(
                [&](const FbxEventPostImport&) { calls += "after "; });
        });
    EXPECT_EQ(calls, "begin before Hair Parameters 7 after Cat");
    EXPECT_EQ(loaded.Find<FbxObject>("Hair")->FindProperty("Length").Get<int>(), 7);
}

TEST(Fbx7Scene, IsSummedUpOnceTheFileIsOpen) {
    const FbxField settings = {"GlobalSettings",
                               {},
                               {Properties({{"P", {"UpAxis", "int", "Integer", "", 2}},
                                            {"P", {"FrontAxis", "int", "Integer", "", 1}},
                                            {"P", {"FrontAxisSign", "int", "Integer", "", -1}},
                                            {"P", {"UnitScaleFactor", "double", "Number", "", 2.54}},
                                            {"P", {"TimeMode", "enum", "", "", 11}}})}};
    const FbxField camera = {"CurrentCameraResolution",
                             {},
                             {{"CameraName", {"Shot"}},
                              {"CameraResolutionMode", {"Fixed"}},
                              {"CameraResolutionW", {1920.0}},
                              {"CameraResolutionH", {1080.0}}}};
    std::vector<test::FbxWriteOptions> encodings = test::kEveryFbxEncoding;
    encodings.push_back({.name = "7.0", .version = 7000});
    for (test::FbxWriteOptions& options : encodings) {
        SCOPED_TRACE(options.name);
        options.headerFields = {camera};
        std::vector<FbxField> objects = {SceneObject("Model", 1, "Cube")};
        std::vector<FbxField> fields = {
            {"Definitions",
             {},
             {{"ObjectType", {"Model"}, {{"Count", {2}}}}, {"ObjectType", {"Material"}, {{"Count", {1}}}}}}};
        (options.version < 7100 ? objects : fields).push_back(settings);
        fields.push_back({"Objects", {}, objects});
        fields.push_back({"Connections", {}, {Link("OO", 1, 0)}});
        fields.push_back({"Model", {"Model::Cube"}});  // which only the options count
        const std::vector<std::byte> bytes = WriteFbxFile(fields, options);
        Owned<FbxMemoryStream> file = MakeOwned<FbxMemoryStream>();
        file->Open(bytes);
        const auto manager = FbxCreateKitManager();
        FbxImporter& importer = *FbxImporter::Create(manager.get(), "");
        importer.SetReadGlobalSettingsOnOpen(true);
        ASSERT_TRUE(importer.InitializeFromFileObject(std::move(file), &importer.GetIOSettings()));

        const FbxFileFacts& facts = importer.GetFileFacts();
        EXPECT_EQ(facts.axis, kZUpAxes);
        EXPECT_EQ(facts.unit.GetScaleFactor(), 2.54);
        EXPECT_EQ(facts.timeMode, 11);
        FbxUtf8String type;
        std::int32_t count = 0;
        ASSERT_EQ(facts.contentCounts.Count(), 2);
        EXPECT_TRUE(facts.contentCounts.GetAt(0, type, count));
        EXPECT_EQ(type, "Model");
        EXPECT_EQ(count, 2);
        ASSERT_NE(importer.GetCameraResolution(), nullptr);
        EXPECT_EQ(importer.GetCameraResolution()->cameraName, "Shot");
        EXPECT_EQ(importer.GetCameraResolution()->height, 1080);
        ASSERT_TRUE(importer.PrepareImportOptions());
        EXPECT_EQ(importer.GetIOSettings().ReadInt("Import|AdvOptGrp|FileFormat|Fbx|Model_Count", 0), 1);

        FbxScene* scene = FbxScene::Create(manager.get(), "");
        EXPECT_TRUE(importer.Import(scene));
        EXPECT_NE(scene->FindSrcObject<FbxNode>("Cube"), nullptr) << "the read begins anew";
    }
}

/// What a host implements that keeps its files elsewhere.
class HostStream final : public FbxStreamBase {
public:
    explicit HostStream(const std::vector<std::byte>& bytes) : bytes(bytes) {}

    State GetState() override { return isOpen ? kOpen : kClosed; }
    bool Open(void* parameter) override {
        opener = parameter;
        return isOpen = true;
    }
    bool Close() override {
        isOpen = false;
        return true;
    }
    bool Flush() override { return true; }
    std::int64_t Write(const void*, std::int64_t) override { return 0; }
    std::int64_t Read(void* buffer, std::int64_t size) override {
        const std::int64_t count = isOpen ? std::min(size, std::ssize(bytes) - position) : 0;
        std::memcpy(buffer, bytes.data() + position, static_cast<std::size_t>(count));
        position += count;
        return count;
    }
    int GetReaderId() const override { return 0; }
    int GetWriterId() const override { return -1; }
    void Seek(std::int64_t offset, FbxSeekOrigin origin) override {
        const std::int64_t start = origin == kSeekBegin ? 0
                                   : origin == kSeekEnd ? std::ssize(bytes)
                                                        : position;
        position = std::clamp<std::int64_t>(start + offset, 0, std::ssize(bytes));
    }
    std::int64_t GetPosition() const override { return position; }
    void SetPosition(std::int64_t newPosition) override { Seek(newPosition, kSeekBegin); }
    int GetError() const override { return 0; }
    void ClearError() override {}

    const std::vector<std::byte>& bytes;
    std::int64_t position = 0;
    bool isOpen = false;
    void* opener = nullptr;
};

TEST(Fbx7Scene, CanComeFromAStreamOfTheHost) {
    const std::vector<FbxField> fields = SceneFields({SceneObject("Model", 1, "Cube")}, {Link("OO", 1, 0)});
    for (const test::FbxWriteOptions& options : test::kEveryFbxEncoding) {
        SCOPED_TRACE(options.name);
        const std::vector<std::byte> bytes = WriteFbxFile(fields, options);
        HostStream stream(bytes);
        const auto manager = FbxCreateKitManager();
        FbxImporter* importer = FbxImporter::Create(manager.get(), "");
        FbxScene* scene = FbxScene::Create(manager.get(), "");
        ASSERT_TRUE(importer->InitializeFromStream(&stream, scene))
            << importer->GetStatus().GetMessage().GetText();
        EXPECT_EQ(stream.opener, scene) << "whatever the host wants to be told";
        EXPECT_TRUE(importer->Import(scene)) << importer->GetStatus().GetMessage().GetText();
        EXPECT_NE(scene->FindSrcObject<FbxNode>("Cube"), nullptr);
        importer->Destroy();
        EXPECT_FALSE(stream.isOpen);
    }
}

TEST(Fbx7Scene, TakesDescribeTheirStacks) {
    const std::vector<FbxField> fields = SceneFields(
        {SceneObject("AnimationStack", 1, "Walk"), SceneObject("AnimationStack", 2, "Run")}, {},
        {{"Takes",
          {},
          {{"Current", {"Gone"}},
           {"Take",
            {"Walk"},
            {{"Comments", {"slow"}}, {"LocalTime", {std::int64_t{0}, std::int64_t{46186158000}}}}},
           {"Take", {"Run"}}}}});
    LoadedScene loaded(fields);
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    EXPECT_EQ(loaded.importer->GetCurrentTakeName(), "Walk")
        << "the first one in place of one that isn't there";
    ASSERT_EQ(loaded.importer->GetTakeRecords().size(), 2U);
    EXPECT_EQ(loaded.Find<FbxAnimStack>("Walk")->Description().Get(), "slow");
    EXPECT_EQ(loaded.Find<FbxAnimStack>("Walk")->LocalStop().Get().GetSeconds(), 1);
}

/// What a host chooses among the takes holds for the imports that follow.
TEST(Fbx7Scene, TakesMoveToWhereTheHostWantsThem) {
    constexpr std::int64_t kSecond = 46186158000;
    const LoadedScene loaded(SceneFields(
        {SceneObject("AnimationStack", 1, "Walk"), SceneObject("AnimationStack", 2, "Run"),
         SceneObject("AnimationLayer", 3, "Base"),
         SceneObject("AnimationCurveNode", 4, "T", "",
                     {Properties({{"P", {"d|X", "Number", "", "A", 0.0}}})}),
         SceneObject("AnimationCurve", 5, "", "",
                     {{"KeyTime", {std::vector<std::int64_t>{kSecond}}},
                      {"KeyValueFloat", {std::vector<float>{7}}},
                      {"KeyAttrFlags", {std::vector<std::int32_t>{4}}},
                      {"KeyAttrDataFloat", {std::vector<float>{0, 0, 0, 0}}},
                      {"KeyAttrRefCount", {std::vector<std::int32_t>{1}}}}),
         SceneObject("Model", 6, "Cube")},
        {Link("OO", 3, 1), Link("OO", 4, 3), Link("OP", 4, 6, "Lcl Translation"), Link("OP", 5, 4, "d|X")},
        {{"Takes",
          {},
          {{"Take", {"Walk"}, {{"LocalTime", {std::int64_t{0}, kSecond}}}}, {"Take", {"Run"}}}}}));
    ASSERT_TRUE(loaded.isRead) << loaded.Message();
    loaded.importer->GetTakeRecords()[0].importOffset = FbxTimeValue::FromSeconds(10);
    loaded.importer->GetTakeRecords()[1].isSelected = false;
    for (int i = 0; i < 2; ++i) {
        FbxScene* const scene = FbxScene::Create(loaded.manager.get(), "");
        ASSERT_TRUE(loaded.importer->Import(scene)) << loaded.Message();
        const auto* const stack = scene->FindSrcObject<FbxAnimStack>("Walk");
        EXPECT_EQ(stack->LocalStop().Get().GetSeconds(), 11);
        ASSERT_EQ(FbxAnimCollectStackCurves(*stack).size(), 1);
        EXPECT_EQ(FbxAnimCollectStackCurves(*stack)[0]->KeyGetTime(0).GetSeconds(), 11);
        EXPECT_EQ(scene->GetTakeRecord("Run"), nullptr);
    }
}

TEST(Fbx7Scene, WantsThePasswordOfAProtectedFile) {
    // The field holds the password "go" in the way of the format.
    const std::vector<FbxField> fields =
        SceneFields({SceneObject("Model", 1, "Secret")}, {}, {{"NodeId", {std::string("\x4D\x47", 2)}}});
    LoadedScene loaded(fields);
    EXPECT_FALSE(loaded.isRead);
    EXPECT_EQ(loaded.Status().GetCode(), kStatusPasswordError);
    EXPECT_EQ(loaded.Find<FbxNode>("Secret"), nullptr);

    loaded.importer->GetIOSettings().WriteString("Import|AdvOptGrp|FileFormat|Fbx|Password", "go");
    EXPECT_TRUE(loaded.importer->Import(loaded.scene)) << loaded.Message();
    EXPECT_NE(loaded.Find<FbxNode>("Secret"), nullptr);
}

TEST(Fbx7Scene, LoadsSideBySideLeaveTheLocaleAlone) {
    std::vector<FbxField> objects;
    for (int i = 1; i <= 300; ++i) {
        objects.push_back(SceneObject(
            "Model", i, "Node" + std::to_string(i), "",
            {Properties({{"P", {"Lcl Translation", "Lcl Translation", "", "A", 1.5, 0.25, 2.125}}})}));
    }
    const std::vector<std::byte> file = test::WriteFbxFile(SceneFields(objects), {.isAscii = true});
    const std::string locale = std::setlocale(LC_ALL, nullptr);
    std::vector<int> rightNodes(4);
    std::vector<std::thread> threads;
    for (int& count : rightNodes) {
        threads.emplace_back([&file, &count] {
            const LoadedScene loaded(file);
            for (const FbxNode* node : loaded.scene->GetSrcObjects<FbxNode>()) {
                count += Numbers(node->LclTranslation().Get()) == std::vector{1.5, 0.25, 2.125};
            }
        });
    }
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(rightNodes, std::vector<int>(4, 300));
    EXPECT_EQ(std::setlocale(LC_ALL, nullptr), locale);
}

}  // namespace
}  // namespace fbxkit
