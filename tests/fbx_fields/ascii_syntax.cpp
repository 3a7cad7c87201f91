#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "tests/fbx_fields/opened_file.h"

namespace fbxkit::test {
namespace {

std::string Dump(FbxFieldFile& file) {
    std::string text;
    while (file.OpenNextField()) {
        text += std::string(file.FieldName()) + "(";
        while (file.RemainingValueCount() != 0) {
            text += file.NextString();
            if (file.RemainingValueCount() != 0) text += "|";
        }
        text += ")";
        if (const FbxFieldBlock block(file); block) text += "{" + Dump(file) + "}";
    }
    return text;
}

TEST(AsciiSyntax, Cases) {
    struct Case {
        const char* name;
        const char* text;
        const char* fields;
    };
    constexpr Case kCases[] = {
        {"commas and blanks separate", "A: 1, 2 3\n\t4\nB: 5", "A(1|2|3|4)B(5)"},
        {"names with spaces", "Lcl Translation : 5\nFirst Second: 6", "Lcl Translation(5)First Second(6)"},
        {"values aren't names", "A: 1 2\nB: 3", "A(1|2)B(3)"},
        {"quotes protect", "A: \"x, y: {z} ; @\", \"\"\nB:", "A(x, y: {z} ; @|)B()"},
        {"quoted names", "\"A B\": 1\n\"C\" : 2", "A B(1)C(2)"},
        {"entities", "A: \"&quot;q&quot;&lf;&cr;&amp;&\"", "A(\"q\"\n\r&amp;&)"},
        {"nested blocks", "A: 1 {\n B: {\n C: 2\n }\n D: 3\n}\nE: 4", "A(1){B(){C(2)}D(3)}E(4)"},
        {"one line", "A: { B: 1 } C: {} D: 2", "A(){B(1)}C(){}D(2)"},
        {"values behind the block", "A: 1 { B: 2 } 3\nC: 4", "A(1|3){B(2)}C(4)"},
        {"comments", "; A: {\n  ;}\nB: 1 ;2\n;C: 3", "B(1|;2)"},
        {"comments in blocks", "A: {\n; }\n B: 1\n}\nC: 2", "A(){B(1)}C(2)"},
        {"an open quote protects nothing", "A: {\n B: 5\" }\nC: 1", "A(){B( )}C(1)"},
        {"text over several lines", "A: \"x\ny {\nz}\", 2\nB: 1", "A(x\ny {\nz}|2)B(1)"},
        {"missing brace", "A: {\n B: 1\n C: 2", "A(){B(1)C(2)}"},
        {"brace too many", "A: 1\n}\nB: 2", "A(1)"},
        {"all line ends", "A: 1\rB: 2\r\nC: 3\n;x\rD: 4", "A(1)B(2)C(3)D(4)"},
        {"at signs set no place", "A: 25@ {\n B: 12@\n}\nC: 1@", "A(25@){B(12@)}C(1@)"},
        {"values before a name", "1, 2\nA: 3", "(1|2)A(3)"},
        {"bytes of other languages", "N\xC3\xA4me: \"\xE2\x82\xAC\"", "N\xC3\xA4me(\xE2\x82\xAC)"},
    };
    for (const Case& c : kCases) {
        OpenedFile file(BytesOf("; FBX 7.4.0 project file\n" + std::string(c.text)));
        ASSERT_TRUE(file.isOpen) << c.name;
        EXPECT_EQ(Dump(file.file), c.fields) << c.name;
    }
}

TEST(AsciiSyntax, LongLinesReadWhole) {
    // With what would be a comment or a quote if the line were cut.
    std::string text = "; FBX 7.4.0 project file\nA: ";
    for (int i = 0; i < 20'000; ++i) text += "\"x\", ;y, ";
    OpenedFile file(BytesOf(text + "1\nB: 2"));
    ASSERT_TRUE(file->OpenField("A"));
    EXPECT_EQ(file->ValueCount(), 40'001);
    EXPECT_EQ(file->ReadIntField("B"), 2);
}

TEST(AsciiSyntax, Arrays) {
    using testing::ElementsAre;
    struct Case {
        const char* text;
        std::vector<double> elements;
    };
    const Case kCases[] = {
        {"*3 {\n a: 1,-2.5,+3e2\n}", {1, -2.5, 300}},
        {"*3 {\n a: 1,\n2 \t3\n; 4\n}", {1, 2, 3}},
        {"*3 { a: 1,2 }", {}},
        {"*2 { a: 1,2,3 }", {}},
        {"*2 { a: 1 b: 2 }", {}},
        {"*2 { a: 1 { b: 2 } }", {}},
        {"*2", {}},
        {"*-1 { a: 1 }", {}},
        {"*2000000000 { a: 1 }", {}},
        {"*99999999999999999999 { a: 1 }", {}},
    };
    for (const Case& c : kCases) {
        OpenedFile file(BytesOf("; FBX 7.4.0 project file\nA: " + std::string(c.text)));
        ASSERT_TRUE(file->OpenField("A"));
        EXPECT_EQ(file->PeekTypeCode(), 'a');
        std::vector<double> elements;
        file->NextArrayInto(elements);
        EXPECT_EQ(elements, c.elements) << c.text;
    }

    // A quoted text is no array, whatever it begins with.
    OpenedFile file(BytesOf("; FBX 7.4.0 project file\nA: \"*1\" { a: 1 }"));
    ASSERT_TRUE(file->OpenField("A"));
    EXPECT_EQ(file->PeekTypeCode(), 'S');
    EXPECT_EQ(file->NextString(), "*1");
}

// Numbers of every length, so that pieces of the text end anywhere in them, with a long comment in between.
struct LongList {
    LongList() {
        for (int i = 0; i < 100'000; ++i) {
            const int number = i % 10 == 0 ? i : i * 7919 % (i % 1000 + 1);
            numbers.push_back(number);
            text += std::to_string(number) + (i % 100 == 99 ? "\n" : ",");
            if (i == 50'000) text += "\n; " + std::string(300'000, '1') + "} 2 \"\n";
        }
    }
    std::vector<int> numbers;
    std::string text;
};

TEST(AsciiSyntax, LargeArraysReadInPieces) {
    const LongList list;
    OpenedFile file(BytesOf("; FBX 7.4.0 project file\nA: {\n B: *100000 {\na: " + list.text +
                            "}\n C: 5\n D: *99999 {a:" + list.text + "}\n E: *100001 {a: " + list.text +
                            "}\n}\nF: 6"));
    ASSERT_TRUE(file->OpenField("A"));
    {
        const FbxFieldBlock block(file.file);
        std::vector<int> numbers;
        EXPECT_TRUE(file->ReadArrayField("B", numbers));
        EXPECT_EQ(numbers, list.numbers);
        EXPECT_EQ(file->ReadIntField("C"), 5);
        for (const char* const wrong : {"D", "E"}) {
            file->ReadArrayField(wrong, numbers);
            EXPECT_TRUE(numbers.empty()) << wrong;
        }

        // The same as plain values, for who enters the block.
        ASSERT_TRUE(file->OpenFieldByIndex("B", 0));
        const FbxFieldBlock inner(file.file);
        ASSERT_TRUE(file->OpenField("a"));
        EXPECT_EQ(file->ValueCount(), 100'000);
        EXPECT_EQ(file->NextInt(), list.numbers[0]);
    }
    EXPECT_EQ(file->ReadIntField("F"), 6);
}

TEST(AsciiSyntax, LongTextsReadWhole) {
    const std::string numbers = LongList().text.substr(0, 180'000);
    const std::string manyLines = "many\nlines {" + numbers + numbers + "} and more";
    OpenedFile file(
        BytesOf("; FBX 7.4.0 project file\nA: " + numbers + numbers + "\nB: \"" + manyLines + "\", 3\nC: 4"));
    ASSERT_TRUE(file->OpenField("B"));
    EXPECT_TRUE(file->NextString() == manyLines);
    EXPECT_EQ(file->NextInt(), 3);
    EXPECT_EQ(file->ReadIntField("C"), 4);
}

}  // namespace
}  // namespace fbxkit::test
