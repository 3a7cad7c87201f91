#include "fbxkit/foundation/xml.h"

#include <gtest/gtest.h>
#include <libxml/parser.h>
#include <libxml/tree.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <new>
#include <string>

#include "fbxkit/foundation/file.h"
#include "fbxkit/foundation/path.h"

namespace fbxkit {
namespace {

class TempFile {
public:
    TempFile() : path(FbxPathTempFileName(FbxGetTempFolder(), "xml")) {}
    ~TempFile() { FbxFileRemove(path); }
    const FbxUtf8String path;
};

TEST(Xml, AttributesWithDefaults) {
    const FbxXmlTree root = FbxXmlLoadMemory(
        "<a on='Yes' odd='maybe' f=' 1.5 m' i='12' xml:lang='en' e='a&amp;b'><!-- c --><b/>text</a>");
    ASSERT_TRUE(root);
    EXPECT_TRUE(FbxXmlGetAttributeBool(root.get(), "on", false));
    EXPECT_TRUE(FbxXmlGetAttributeBool(root.get(), "odd", true));
    EXPECT_FALSE(FbxXmlGetAttributeBool(root.get(), "missing", false));
    EXPECT_EQ(FbxXmlGetAttributeFloat(root.get(), "f", 0), 1.5f);
    EXPECT_EQ(FbxXmlGetAttributeInt(root.get(), "i", 0), 12);
    EXPECT_EQ(FbxXmlGetAttributeInt(root.get(), "odd", 7), 7);
    EXPECT_EQ(FbxXmlGetAttributeText(root.get(), "xml:lang"), "en");
    EXPECT_EQ(FbxXmlGetAttributeText(root.get(), "e"), "a&b");
    EXPECT_EQ(FbxXmlGetAttributeText(root.get(), "missing", "default"), "default");
    EXPECT_TRUE(FbxXmlFindChild(root.get(), "b"));
    EXPECT_FALSE(FbxXmlFindChild(root.get(), "comment"));
    EXPECT_EQ(FbxXmlFindSelfOrChild(root.get(), "a"), root.get());
    EXPECT_EQ(FbxXmlGetContentText(root.get()), "text");
}

TEST(Xml, WalkVisitsInOrderAndSkipsRefusedParts) {
    const FbxXmlTree root = FbxXmlLoadMemory("<a><b><c/></b><skip><d/></skip><e/></a>");
    ASSERT_TRUE(root);
    std::string names;
    const auto visit = [&names](_xmlNode* node) {
        names += reinterpret_cast<const char*>(node->name);
        return !FbxXmlNameIs(node, "skip");
    };
    FbxXmlWalk(root.get(), visit);
    EXPECT_EQ(names, "abcskipe");
    names.clear();
    FbxXmlWalk(FbxXmlFindChild(root.get(), "b"), visit);
    EXPECT_EQ(names, "bc");
}

TEST(Xml, WrittenFileReadsBack) {
    const TempFile file;
    FbxXmlWriter writer;
    writer.OpenElement("a");
    writer.SetAttribute("name", "<\"&>");
    writer.AddTextElement("b", "1 < 2 & 3");
    writer.AddText("tail");
    writer.CloseElement();
    writer.AddTextElement("c", nullptr);  // no element is open: a child of the root
    ASSERT_TRUE(writer.SaveFile(file.path));

    const FbxXmlTree root = FbxXmlLoadFile(file.path);
    ASSERT_TRUE(root);
    EXPECT_EQ(FbxXmlGetAttributeText(root.get(), "name"), "<\"&>");
    EXPECT_EQ(FbxXmlGetNodeText(FbxXmlFindChild(root.get(), "b")), "1 < 2 & 3");
    EXPECT_TRUE(FbxXmlFindChild(root.get(), "c"));
}

TEST(Xml, TextsThatXmlCantHoldDontSpoilTheFile) {
    const std::pair<const char*, const char*> cases[] = {
        {"tab\t line\n \xF0\x9F\x98\x80", "tab\t line\n \xF0\x9F\x98\x80"},
        {"a\x01z", "a\uFFFDz"},
        {"caf\xE9", "caf\uFFFD"},
        {"\xEF\xBF\xBF", "\uFFFD\uFFFD\uFFFD"},
    };
    for (const auto& [text, expected] : cases) {
        const TempFile file;
        FbxXmlWriter writer;
        writer.OpenElement("a");
        writer.SetAttribute("name", text);
        writer.AddTextElement("b", text);
        writer.AddText(text);
        ASSERT_TRUE(writer.SaveFile(file.path));
        const FbxXmlTree root = FbxXmlLoadFile(file.path);
        ASSERT_TRUE(root) << expected;
        EXPECT_EQ(FbxXmlGetAttributeText(root.get(), "name"), expected);
        EXPECT_EQ(FbxXmlGetContentText(root.get()), FbxUtf8StringConcat(expected, expected));
    }
}

TEST(Xml, WriterStopsAtTheFirstFault) {
    const TempFile file;
    FbxXmlWriter early;
    EXPECT_FALSE(early.SetAttribute("name", "value"));
    EXPECT_FALSE(early.OpenElement("a"));
    EXPECT_FALSE(early.SaveFile(file.path));
    FbxXmlWriter empty;
    EXPECT_FALSE(empty.SaveFile(file.path));
    EXPECT_FALSE(empty.CloseElement());
    FbxXmlWriter whole;
    EXPECT_TRUE(whole.OpenElement("a"));
    EXPECT_FALSE(whole.SaveFile(FbxUtf8StringConcat(file.path, "/missing/file.xml")));
}

/// Of the next allocations of libxml2, the one after this many fails.
int allocationsLeft = -1;
bool IsRoomLeft() {
    return allocationsLeft-- != 0;
}

// libxml2 often goes on without what it found no memory for.
TEST(Xml, NothingIsLeftOutForWantOfMemory) {
    const std::string longText(5000, 'x');
    ASSERT_TRUE(FbxXmlLoadMemory("<a/>")) << "the library's own beginning";
    xmlMemSetup(
        std::free, [](std::size_t size) { return IsRoomLeft() ? std::malloc(size) : nullptr; },
        [](void* block, std::size_t size) { return IsRoomLeft() ? std::realloc(block, size) : nullptr; },
        [](const char* text) { return IsRoomLeft() ? ::strdup(text) : nullptr; });
    const TempFile file;
    bool isDone = false;
    for (int room = 0; !isDone; ++room) {
        allocationsLeft = room;
        try {
            FbxXmlWriter writer;
            writer.OpenElement("a");
            writer.SetAttribute("name", longText.c_str());
            writer.AddTextElement("b", longText.c_str());
            writer.AddText(longText.c_str());
            ASSERT_TRUE(writer.SaveFile(file.path)) << room;
            const FbxXmlTree root = FbxXmlLoadFile(file.path);
            ASSERT_TRUE(root) << room;
            FbxXmlAddTextElement(root.get(), "c", "end");
            ASSERT_EQ(FbxXmlGetAttributeText(root.get(), "name"), longText) << room;
            ASSERT_EQ(FbxXmlGetContentText(root.get()), longText + longText + "end") << room;
            isDone = allocationsLeft >= 0;
        } catch (const std::bad_alloc&) {
        }
    }
    xmlMemSetup(std::free, std::malloc, std::realloc, ::strdup);
}

TEST(Xml, MissingFileIsReported) {
    testing::internal::CaptureStdout();
    EXPECT_FALSE(FbxXmlLoadFile("/no/such.xml"));
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "Error: Cannot read file /no/such.xml\n");
}

// A scene folder may hold an XML file that names other files of the machine.
TEST(Xml, NothingOutsideTheFileIsRead) {
    const TempFile secret;
    FbxFile file;
    constexpr std::string_view kSecret = "<!ENTITY x 'secret'>";
    ASSERT_TRUE(file.OpenPath(secret.path, kFileWrite));
    ASSERT_TRUE(file.Write(kSecret.data(), kSecret.size()) == std::ssize(kSecret) && file.Close());
    const FbxUtf8String text =
        FbxUtf8StringConcat("<!DOCTYPE a SYSTEM \"file://", secret.path, "\"><a b='&x;'>&x;</a>");
    const FbxXmlTree root = FbxXmlLoadMemory(text, XML_PARSE_NOENT | XML_PARSE_DTDLOAD | XML_PARSE_DTDATTR);
    ASSERT_TRUE(root);
    EXPECT_EQ(FbxXmlGetContentText(root.get()), "");
    EXPECT_EQ(FbxXmlGetAttributeText(root.get(), "b"), "");
}

/// The piece many times, with a number in the place of "#".
std::string Repeat(int count, std::string_view piece) {
    const std::size_t mark = std::min(piece.find('#'), piece.size());
    std::string text;
    for (int i = 0; i < count; ++i) {
        text += piece.substr(0, mark);
        if (mark < piece.size()) text += std::to_string(i).append(piece.substr(mark + 1));
    }
    return text;
}

std::string ToUtf16(std::string_view text) {
    std::string wide = "\xFF\xFE";
    for (const char c : text) wide += {c, '\0'};
    return wide;
}

TEST(Xml, HonestFilesOfAllKindsAreRead) {
    const std::string utf8Mark = "\xEF\xBB\xBF", text = "<a b='1'>caf&#233;</a>";
    const std::string spaces = Repeat(40, " xmlns:s#='u'");
    const std::string cases[] = {
        text,
        utf8Mark + text,
        ToUtf16(text),
        utf8Mark + "<?xml version='1.0' encoding='UTF-8'?>" + text,
        "<?xml version='1.0' encoding='ISO-8859-1'?><a b='1'>caf\xE9</a>",
        "<?xml version='1.0' encoding='windows-1252' standalone='yes'?><a b='1'>caf\xE9</a>",
        "<!DOCTYPE a PUBLIC '-//A//DTD A//EN' 'http://localhost/a.dtd'>" + text,
        "<!-- [ --><!DOCTYPE a [ ]><?a [?>" + text + "<!-- end -->",
        "<a b='1'>c<!-- < -->a<?a b?>f<![CDATA[\u00E9]]></a>",
        "<s39:a" + spaces + " s7:b='1'>caf\u00E9</s39:a>",
    };
    for (const std::string& test : cases) {
        const FbxXmlTree root = FbxXmlLoadMemory(test);
        ASSERT_TRUE(root) << test;
        EXPECT_TRUE(FbxXmlNameIs(root.get(), "a")) << test;
        EXPECT_EQ(FbxXmlGetNodeText(root.get()), "caf\u00E9") << test;
        EXPECT_EQ(FbxXmlGetAttributeText(root.get(), "b"), "1") << test;
    }
}

// Some megabytes of these would take minutes or gigabytes.
TEST(Xml, WhatOnlyCraftedFilesHaveIsRefused) {
    const auto declare = [](const std::string& declarations) {
        return "<!DOCTYPE a [" + declarations + "]><a b='&e;'>&e;</a>";
    };
    const std::string utf7 = "<?xml version='1.0' encoding='UTF-7'?>";
    const std::pair<const char*, std::string> cases[] = {
        {"attributes", "<a" + Repeat(600, " a#=''") + "/>"},
        {"many attributes", "<a" + Repeat(100'000, " a#=''") + "/>"},
        {"namespaces", "<a" + Repeat(200, " xmlns:a#='a'") + "/>"},
        {"names", "<a>" + Repeat(110'000, "<a#/>") + "</a>"},
        {"levels", Repeat(2001, "<a>") + Repeat(2001, "</a>")},
        {"entity", declare("<!ENTITY e 'much'>")},
        {"default attribute", declare("<!ATTLIST a c CDATA 'd'>")},
        {"content model", declare("<!ELEMENT a (b|c)>")},
        {"parameters", "<!DOCTYPE a SYSTEM 'a' [%e;%e;]><a/>"},
        {"references", "<!DOCTYPE a SYSTEM 'a'><a>" + Repeat(110'000, "&e;") + "</a>"},
        {"tags in disguise", utf7 + "<a>" + Repeat(10, "+ADw-a/+AD4-") + "</a>"},
        {"attributes in disguise", utf7 + "<a" + Repeat(10, " a#+AD0-''") + "/>"},
        {"entity in UTF-16", ToUtf16(declare("<!ENTITY e 'much'>"))},
    };
    for (const auto& [name, text] : cases) {
        EXPECT_FALSE(FbxXmlLoadMemory(text)) << name;
        EXPECT_FALSE(FbxXmlLoadMemory(text, XML_PARSE_HUGE)) << name;
    }
}

}  // namespace
}  // namespace fbxkit
