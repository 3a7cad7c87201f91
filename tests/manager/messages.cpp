#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "fbxkit/foundation/result_status.h"
#include "fbxkit/manager/localization.h"
#include "fbxkit/manager/log_sink.h"
#include "fbxkit/manager/manager.h"
#include "fbxkit/manager/notification_log.h"
#include "tests/support/temporary_folder.h"

namespace fbxkit {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::MatchesRegex;

std::unique_ptr<FbxKitManager> MakeManager() {
    static const FbxClassRegistry classes;
    return FbxKitManager::Create({.classes = classes, .ownership = {}});
}

constexpr const char* kFrench = R"(<xliff version="1.2">
  <file source-language="de" target-language="fr"><body>
    <trans-unit id="foreign"><source>x</source><target>y</target></trans-unit>
  </body></file>
  <file source-language="en" target-language="fr"><body>
    <trans-unit id="missing"><source>Missing {what}</source><target>{what} manque</target></trans-unit>
    <trans-unit><source>wood</source><target xml:lang="fr">bois</target>
      <alt-trans><target>forêt</target></alt-trans></trans-unit>
    <trans-unit id="german"><source>a</source><target xml:lang="de">b</target></trans-unit>
  </body></file></xliff>)";

// Log messages

TEST(LogMessage, FillsInItsFields) {
    struct Case {
        const char *text, *expected;
    };
    const Case cases[] = {
        {"Missing {what}", "Missing wood"},
        {"Missing {this}", "Missing {this}"},
        {R"(\{what} is {what})", "{what} is wood"},
        {R"(C:\{what}\{)", "C:{what}{"},
        {"{what", "{what"},
        {"{what}{what}", "woodwood"},
        {"{}", "{}"},
    };
    for (const Case& c : cases) {
        FbxLogMsg message(FbxLogKind::kWarning, c.text);
        message.SetText("what", "stone");
        message.SetText("what", "wood");
        FbxUtf8String text;
        EXPECT_TRUE(message.FormatText(text, 100));
        EXPECT_EQ(text, c.expected);
    }
}

TEST(LogMessage, CutsLongTexts) {
    FbxUtf8String text;
    EXPECT_FALSE(FbxLogMsg(FbxLogKind::kInfo, std::string(2000, 'x')).FormatText(text, 1024));
    EXPECT_EQ(text.GetLength(), 1023u);
    EXPECT_TRUE(FbxLogMsg(FbxLogKind::kInfo, "four").FormatText(text, 5));
    EXPECT_FALSE(FbxLogMsg(FbxLogKind::kInfo).FormatText(text, 5));
    EXPECT_EQ(text, "");
}

TEST(LogMessage, KnowsItsKind) {
    const FbxLogMsg warning(FbxLogKind::kWarning);
    for (const char* name : {"FbxLogMsg", "Warning", "FbxLogMsg:Warning"})
        EXPECT_TRUE(warning.IsA(name)) << name;
    for (const char* name : {"Info", "warning", ""}) EXPECT_FALSE(warning.IsA(name)) << name;
    EXPECT_STREQ(warning.GetLabel(), "WARNING");
    EXPECT_STREQ(FbxLogMsg(FbxLogKind::kPluginError).GetLabel(), "LOG");
    const FbxLogMsg own({.name = "FbxLogMsg:Render", .label = "RENDER"});
    EXPECT_TRUE(own.IsA("FbxLogMsg") && own.IsA("Render"));
    EXPECT_STREQ(own.GetLabel(), "RENDER");
}

TEST(LogMessage, HasFieldsOfAllKinds) {
    FbxResultStatus status;
    status.SetCodeFormatted(kStatusFailure, "%s", "{count} of {share}, {done}: {data}");
    FbxLogMsg message(status);
    EXPECT_TRUE(message.IsA("Error"));
    message.SetInt("count", -3);
    message.SetDouble("share", 0.5);
    message.SetBool("done", true);
    const char data[] = {'a', '\0', 'b'};
    message.SetBytes("data", data);
    FbxUtf8String text;
    EXPECT_TRUE(message.FormatText(text, 100));
    EXPECT_EQ(text, "-3 of 0.5, true: a");
    EXPECT_EQ(message.GetInt("count"), -3);
    EXPECT_EQ(message.GetDouble("share"), 0.5);
    EXPECT_TRUE(message.GetBool("done"));
    EXPECT_THAT(message.GetBytes("data"), ElementsAre('a', '\0', 'b'));
    message.SetText("data", "text");
    EXPECT_TRUE(message.GetBytes("data").empty() && message.GetBytes("gone").empty());
    EXPECT_EQ(message.GetInt("gone"), 0);
}

TEST(LogSinks, WriteLines) {
    const TemporaryFolder folder;
    folder.Write("FBXLOG-fr.xlf", kFrench);
    const auto manager = MakeManager();
    FbxLogSinkList& sinks = manager->GetLogSinkList();
    FbxLogFileSink file;
    FbxLogStderrSink standardError;
    FbxLogCallbackSink callback;
    std::vector<std::string> kinds;
    callback.SetCallback(
        [](const FbxLogMsg& message, void* list) {
            static_cast<std::vector<std::string>*>(list)->push_back(message.GetLabel());
        },
        &kinds);
    ASSERT_TRUE(file.Open(folder.Path("log.txt"), true));
    standardError.GetLocalizations().SetFolder(folder.Path());
    ASSERT_TRUE(standardError.GetLocalizations().SetCurrent("FR"));
    sinks.Add(file);
    sinks.Add(standardError);
    EXPECT_EQ(sinks.Add(callback), 2);

    testing::internal::CaptureStderr();
    FbxLogMsg message(FbxLogKind::kWarning, "Missing {what}", "missing");
    message.SetText("what", "wood");
    sinks.Send(message);
    sinks.Remove(standardError);
    sinks.Send(FbxLogMsg(FbxLogKind::kError, "100% %s"));

    const std::string time = "[0-9]+-[0-9]+-[0-9]+ [0-9]+:[0-9]+:[0-9]+: ";
    EXPECT_THAT(testing::internal::GetCapturedStderr(), MatchesRegex(time + "WARNING: bois manque\n"));
    EXPECT_THAT(folder.Read("log.txt"),
                MatchesRegex(time + "WARNING: Missing wood\r\n" + time + "ERROR: 100% %s\r\n"));
    EXPECT_THAT(kinds, ElementsAre("WARNING", "ERROR"));
}

// Translations

TEST(Localization, FindsLanguagesInAFolder) {
    const TemporaryFolder folder;
    folder.Write("Texts-fr.xlf", kFrench);
    folder.Write("Texts-de.XLF", kFrench);
    folder.Write("Texts-es.xlf", "<xliff>");
    folder.Write("Other-it.xlf", kFrench);
    folder.Write("Texts.xlf", kFrench);
    FbxLocalizationManager languages("texts");
    languages.SetFolder(folder.Path());
    EXPECT_EQ(languages.GetLanguageCount(), 2);
    EXPECT_EQ(languages.GetLanguageAt(0), "es");
    EXPECT_EQ(languages.GetLanguageAt(1), "fr");
    EXPECT_EQ(languages.GetLanguageAt(2), "");
    EXPECT_EQ(languages.GetCurrent(), nullptr) << "there is no English";
    EXPECT_FALSE(languages.SetCurrent("es")) << "the file is damaged";
}

TEST(Localization, TakesTheTextsOfItsLanguage) {
    const TemporaryFolder folder;
    const auto french = FbxLocalization::Load("fr", folder.Write("fr.xlf", kFrench));
    ASSERT_TRUE(french);
    EXPECT_EQ(french->Translate("missing"), "{what} manque");
    EXPECT_EQ(french->Translate("wood"), "bois");
    EXPECT_EQ(french->GetEntries().size(), 2u);

    ASSERT_TRUE(french->Save(folder.Path("saved.xlf")));
    const auto saved = FbxLocalization::Load("fr", folder.Path("saved.xlf"));
    ASSERT_TRUE(saved);
    EXPECT_EQ(saved->GetEntries().size(), 2u);
    EXPECT_EQ(saved->Translate("wood"), "bois");
    EXPECT_FALSE(FbxLocalization::Load("fr", folder.Path("none.xlf")));
}

TEST(Localization, ManagerTranslatesForObjects) {
    const TemporaryFolder folder;
    folder.Write(
        "Texts-en.xlf",
        R"(<file source-language="en"><trans-unit id="a"><target>Text</target></trans-unit></file>)");
    FbxLocalizationManager languages("Texts");
    languages.SetFolder(folder.Path());
    const auto manager = MakeManager();
    manager->AddLocalizationManager(languages);
    EXPECT_STREQ(manager->Localize("a", "default"), "Text");
    EXPECT_STREQ(manager->Localize("b", "default"), "default");
    EXPECT_STREQ(manager->Localize("b", nullptr), "b");
    manager->RemoveLocalizationManager(languages);
    EXPECT_STREQ(manager->Localize("a", nullptr), "a");
}

// Notifications

TEST(Notifications, AreCollectedOnceThereIsALog) {
    const auto manager = MakeManager();
    FbxNotifyUser(*manager, "too early");
    EXPECT_EQ(manager->GetNotificationLog(), nullptr);

    FbxNotificationLog& log = FbxNotificationLog::Create(*manager);
    EXPECT_EQ(&FbxNotificationLog::Create(*manager), &log);
    EXPECT_EQ(log.GetEntryCount(), 8);
    FbxNotifyUser(*manager, "No such texture");
    FbxNotifyUser(*manager, "No such texture");
    const FbxNotificationEntry& entry = *log.GetEntry(FbxNotificationLog::kFileProblems);
    EXPECT_THAT(entry.details, ElementsAre("No such texture"));
    EXPECT_FALSE(entry.isMuted);
    ASSERT_EQ(log.GetReferences().size(), 2u);
    EXPECT_EQ(log.GetReferences()[0].detail, 0);
    EXPECT_EQ(log.GetReferences()[1].detail, -1);
    EXPECT_EQ(log.AddDetail(99, "x"), -1);
    EXPECT_EQ(log.AddDetail(-1, "x"), -1);

    log.AddEntry(FbxNotificationLog::kFileProblems, "Other name", "", FbxNotificationEntry::kError);
    EXPECT_EQ(entry.name, "Reading or writing file.");
    EXPECT_EQ(log.AddEntry(20, "Mine", "is new.", FbxNotificationEntry::kInformation), 20);
    EXPECT_EQ(log.GetEntryAt(8), log.GetEntry(20));

    FbxNotificationLog::Destroy(*manager);
    EXPECT_EQ(manager->GetNotificationLog(), nullptr);
}

TEST(Notifications, GoToTheDeviceTheTextAndTheSinks) {
    using Log = FbxNotificationLog;
    const TemporaryFolder folder;
    const auto manager = MakeManager();
    Log& log = Log::Create(*manager, "sub/log.txt", "Import of today", folder.Path());
    log.AddEntry(20, "Name", "Description.", FbxNotificationEntry::kWarning);
    log.AddDetail(20, "one");
    log.AddDetail(20, "two");
    log.AddDetail(Log::kNoBindPose);

    std::vector<std::string> shown;
    log.SetDevice([&](const FbxNotificationEntry& entry, int detail) {
        shown.push_back(std::string(entry.name.View()) + std::to_string(detail));
        return detail != 1;
    });
    EXPECT_TRUE(log.Output(Log::Source::kEntries));
    EXPECT_THAT(shown, ElementsAre("BindPose - Invalid BindPose-1", "Name-1"))
        << "others have nothing to tell";
    EXPECT_EQ(log.GetText(),
              "[ERROR  ] BindPose - Invalid BindPose - This object is not a BindPose."
              "[WARNING] Name - Description. one two");
    EXPECT_THAT(folder.Read("sub/log.txt"), HasSubstr("INFO: Import of today\r\n"));
    EXPECT_THAT(folder.Read("sub/log.txt"), HasSubstr("WARNING: [WARNING] Name - Description. one two\r\n"));

    shown.clear();
    const FbxUtf8String before = log.GetText();
    EXPECT_FALSE(log.Output(Log::Source::kDetails, -1, Log::Target::kDeviceOnly)) << "the device refuses one";
    EXPECT_THAT(shown, ElementsAre("Name0", "Name1", "BindPose - Invalid BindPose-1"));
    EXPECT_EQ(log.GetText(), before);
    EXPECT_FALSE(log.Output(Log::Source::kDetails, 3));
    EXPECT_TRUE(log.Output(Log::Source::kDetails, 0));
    EXPECT_THAT(log.GetText().GetText(), testing::EndsWith("[WARNING] Name - Description. one"));
    EXPECT_FALSE(log.OutputById(Log::kBindPoseMismatch, Log::Source::kDetails));

    const auto details = log.Select(FbxNotificationEntry::kWarning, Log::Source::kDetails);
    ASSERT_EQ(details.size(), 2u);
    EXPECT_THAT(details[1].details, ElementsAre("two"));
    EXPECT_EQ(log.Select(FbxNotificationEntry::kAnyKind, Log::Source::kEntries).size(), 2u);
    shown.clear();
    EXPECT_TRUE(log.Output(details));
    EXPECT_THAT(shown, ElementsAre("Name-1", "Name-1"));
    EXPECT_THAT(log.GetText().GetText(), testing::EndsWith(" one[WARNING] Name - Description. two"));
    EXPECT_FALSE(log.Output(log.Select(FbxNotificationEntry::kInformation, Log::Source::kEntries)));

    Log::Destroy(*manager);
    EXPECT_EQ(manager->GetLogSinkList().Count(), 0);
}

}  // namespace
}  // namespace fbxkit
