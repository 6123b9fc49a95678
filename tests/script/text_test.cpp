#include "designer/base/texts/texts.h"
#include "designer/script/classes/naming_rules.h"
#include "designer/script/classes/ozr_lang_context_d.h"
#include "designer/script/run/ozr_clip_info.h"
#include "designer/script/run/read_script.h"
#include "designer/script/text/neighbour.h"
#include "designer/script/text/structure_xml.h"
#include "platform/base/text/codepage.h"
#include "tests/script/awkward_scripts.h"
#include "tests/script/random_edit.h"

#include <gtest/gtest.h>

using namespace std::string_literals;

namespace {

const OzrClassManagerD& Classes() {
    static const OzrClassManagerD classes({.apiWord = 0x4124});
    return classes;
}

std::string Outline(const Definition& owner) {
    std::string text;
    for (const Definition* child : owner.children) {
        if (!child->IsNamed()) continue;
        const std::string inner = Outline(*child);
        text +=
            (text.empty() ? "" : " ") + std::string(child->name) + (inner.empty() ? "" : '(' + inner + ')');
    }
    return text;
}

struct EditCase {
    std::string before;
    std::function<void(OzrDocManager&)> edit;
    std::string after;
};

void Check(std::initializer_list<EditCase> cases) {
    SetTextLanguage(LanguageId::Japanese);
    for (const EditCase& each : cases) {
        OzrDocManager document(Classes(), each.before);
        each.edit(document);
        EXPECT_EQ(document.Text(), each.after) << each.before;
        EXPECT_FALSE(CheckScript(document.Text(), Classes())) << each.before;
    }
    SetTextLanguage(LanguageId::English);
}

auto Sets(NamePath object, std::string name, std::string value, bool isBound = false) {
    return
        [=](OzrDocManager& document) { EXPECT_TRUE(document.SetProperty(object, name, {value, isBound})); };
}

auto Comments(NamePath object, std::string comment) {
    return [=](OzrDocManager& document) { EXPECT_TRUE(document.SetObjectComment(object, comment)); };
}

} // namespace

TEST(ScriptDocument, FindsWhatIsDeclared) {
    const std::pair<std::string, std::string> cases[] = {
        {"", ""},
        {"Form F { if (a) b(); else if (c) { d(); e(); } Label x; } Label y;", "F(x) y"},
        {"Form F { while (a) if (b) { c; } else do d; while (e); Label x; }", "F(x)"},
        {"Form F { if (a) Label no; try { Label no; } catch (e) { Label no; } { Label yes; } }", "F(yes)"},
        {"Form F { Label a = x { Label in_; } Label b; }", "F(a(in_) b)"},
        {"Form F { d = xml <<- \" } ->>; c << (a, b) { \" }; Label x; }", "F(x)"},
        {"Form csv { Label a, xml { Label b; } Function json(a) { } }", "csv(a xml(b) json)"},
        {"Form F { Unknown u { Label a; } Label b; }", "F(u(a) b)"},
        {"package P { class C extends Record { String s; Function C() { String no; } } }", "P(C(s C))"},
        {"class C { Label no; } Label a(1), b &= 2; catchevent (x) { Label no; }", "a b"},
        {"#ozr 4.1\nimport lib Label a;", "a"},
        {"Form F { if (a \n } Label b; } Form Open { Label c", "F b Open(c)"},
        {"Label a;\0Label no;"s, "a"},
    };
    for (const auto& [text, outline] : cases) {
        const OzrScriptDocument document(Classes(), text);
        EXPECT_EQ(Outline(document.Root()), outline) << text;
        EXPECT_EQ(document.Text(), text);
    }
    std::string deep;
    for (int i = 0; i < 50'000; i++) deep += "Form f { do if (a) ";
    EXPECT_EQ(OzrScriptDocument(Classes(), deep).Root().children.size(), 1u);
}

TEST(ScriptDocument, AnswersTheEditor) {
    const std::string text =
        "Form F { Label 名[2]; Function g() { x; } } package P { class C extends Record { } }";
    const OzrScriptDocument document(Classes(), text);
    EXPECT_EQ(document.FindDefinitionAt(text.find("x;"))->name, "F");
    EXPECT_EQ(document.FindDefinitionAt(text.find("x;"), true)->name, "g");
    EXPECT_EQ(document.FindDefinitionAt(text.find(" package")), nullptr);
    EXPECT_EQ(document.FindDefinition({"f", "G", "^"})->name, "F");
    EXPECT_EQ(document.FindDefinition({"^"}), nullptr);

    const auto resolve = [&](std::vector<std::string> tokens) -> std::string {
        PathTarget target;
        if (!document.ResolveObjectPath(tokens, target)) return "none";
        return (target.objectClass ? target.objectClass->Name() : "") + (target.isArray ? "[]" : "");
    };
    EXPECT_EQ(resolve({"//", "F", "\x96\xBC"}), "Label[]");
    EXPECT_EQ(resolve({"//", "F", "^"}), "root");
    EXPECT_EQ(resolve({"//", "P", "C"}), "Record");
    EXPECT_EQ(resolve({"//", "P", "C", "^"}), "none");
    EXPECT_EQ(resolve({"left(a, 1)", "charAt(0)"}), "String");
    EXPECT_EQ(resolve({"//", "F", "missing"}), "none");
}

TEST(ScriptDocument, WritesItsStructure) {
    const OzrScriptDocument document(
        Classes(), "import \"a\", \"1\";Button:String a[ 2], b = 1 { Title &= \"<\"; OnTouch = f; "
                   "Other = 1; Function f(a, b) { } catchevent ( e) { } }\x1atail");
    const auto evaluate = [](std::string_view expression, OzrData& value) {
        value.SetString("<");
        return expression != "f";
    };
    EXPECT_EQ(
        StructureXml(document, evaluate),
        R"(<ozr><import name="a" version="1">import "a", "1"</import>;)"
        R"(<object name="a" class="Button" dataclass="String" array=" 2" defcont="1" baseclass="Button">)"
        R"(Button:String a[ 2],</object><object name="b" class="Button" dataclass="String" defcont="3" )"
        R"(expr="1" initexpr=" 1" baseclass="Button"> b = 1 { <property name="Title" expr="true" )"
        R"(type="string" value="&#34;&lt;&#34;" calctype="string" calcvalue="&lt;">Title &amp;= "&lt;";)"
        R"(</property> <eventfunc name="OnTouch" expr="false" value="f">OnTouch = f;</eventfunc> Other = 1; )"
        R"(<function name="f" param=" a,  b ">Function f(a, b) { }</function> catchevent ( e) { })"
        R"(<eventhandler expr=" e" event="catch"></eventhandler> }</object></ozr>)");
}

TEST(DocManager, ReplacesOnlyWhatChanges) {
    Check({
        {"Label a { x=10 /* left */ ; }", Sets({"a"}, "X", "20"), "Label a { x=20 /* left */ ; }"},
        {"Label a { X = 1; X = 2; }", Sets({"A"}, "x", "b", true), "Label a { X = 1; X &= b; }"},
        {"Label a { Value = xml <<- ; ->>; }", Sets({"a"}, "Value", "1"), "Label a { Value = 1; }"},
        {"Label /* c */ it[]  { }", Sets({"it"}, "(Name)", "名"), "Label /* c */ 名[]  { }"},
        {"Label a, b;", Sets({"a"}, "Length", "3"), "Label a[3], b;"},
        {"Label a[ 2 ];", Sets({"a"}, "Length", "3"), "Label a[ 3 ];"},
        {"Label a[2];", Sets({"a"}, "Length", ""), "Label a;"},
        {"Label:Date a;", Sets({"a"}, "ValueType", ""), "Label a;"},
        {"Label a, b;", Sets({"b"}, "ValueType", "Date"), "Label a;\r\nLabel:Date b;"},
        {"Label a {\n\tX = 1;\n}", Sets({"a"}, "X", ""), "Label a {\n\t\n}"},
        {"Label a;\x1a{", Sets({"a"}, "X", "1"), "Label a {\r\n\tX = 1;\r\n}\x1a{"},
    });
}

TEST(DocManager, KeepsTheMeaningOfInitialValues) {
    Check({
        {"Label a = 1;", Sets({"a"}, "Value", "\"é\""), "Label a = \"é\";"},
        {"Label a = 1;", Sets({"a"}, "Value", ""), "Label a;"},
        {"Label a = 1;\n", Sets({"a"}, "X", "3"), "Label a {\n\tValue = 1;\n\tX = 3;\n}\n"},
        {"Label a = 1 { X = 2; }", Sets({"a"}, "X", "3"), "Label a = 1 { X = 3; }"},
        {"Label a = base + 1;\n", Sets({"a"}, "X", "3"), "Label a = base + 1 {\n\tX = 3;\n}\n"},
        {"Label a = 1;\n", Sets({"a"}, "Value", "b + 1"), "Label a {\n\tValue = b + 1;\n}\n"},
        {"Label a = 1;\n", Sets({"a"}, "Value", "2", true), "Label a {\n\tValue &= 2;\n}\n"},
        {"Label a[] << csv {\n1\n};", Sets({"a"}, "X", "3"), "Label a[] {\n\tX = 3;\n}\na << csv {\n1\n};"},
    });
}

TEST(DocManager, PutsMembersWherePeopleWould) {
    const auto addLabel = [](OzrDocManager& document) {
        document.AddChildObject({"F"}, {*Classes().FindClass("Label"), "n", {1, 2, 10, -1}});
    };
    Check({
        {"Form F {\n  X = 1; /* x */\n  /* a */\n  Label a;\n}", Sets({"F"}, "Y", "2"),
         "Form F {\n  X = 1; /* x */\n  Y = 2;\n  /* a */\n  Label a;\n}"},
        {"Label a; /* c */\n", Sets({"a"}, "X", "1"), "Label a { /* c */\n\tX = 1;\n}\n"},
        {"Label a { X = 1; }", Sets({"a"}, "Y", "2"), "Label a { X = 1; Y = 2; }"},
        {"Form F {}", addLabel,
         "Form F {\r\n\tLabel n {\r\n\t\tX = 1;\r\n\t\tY = 2;\r\n\t\tWidth = 10;\r\n\t}\r\n}"},
        {"Form F {\n\tX = 0;\n\tif (a) {\n\t}\n}", addLabel,
         "Form F {\n\tX = 0;\n\tLabel n {\n\t\tX = 1;\n\t\tY = 2;\n\t\tWidth = 10;\n\t}\n\tif (a) {\n\t}\n}"},
        {"Form F {\n\tLabel p, q;\n\tLabel A, B, C;\n\tLabel r, s;\n}", Sets({"F", "B"}, "X", "1"),
         "Form F {\n\tLabel p, q;\n\tLabel A;\n\n\tLabel B {\n\t\tX = 1;\n\t}\n\n\tLabel C;\n\tLabel r, "
         "s;\n}"},
        {"Form F {\n\t/* c */\n\tLabel a;\n}",
         [](auto& document) { document.RemoveObjectDefinition({"F", "a"}); }, "Form F {\n\t/* c */\n\t\n}"},
        {"Button b {\n\tX = 1;\n}", [](auto& document) { document.GenerateEventFunction({"b"}, "OnTouch"); },
         "Button b {\n\tX = 1;\n\t\n\tFunction OnTouch( e ) {\n\t\t/* OnTouch イベントハンドラ */\n"
         "\t\t/* ここにイベント処理を記述してください */\n\t}\n}"},
        {"Package P {\n}", [](auto& document) { document.GenerateClassSource({"P"}, "Record", "C"); },
         "Package P {\n\t\n\tclass C extends Record {\n\t\tFunction C() {\n\t\t\t/* C コンストラクタ "
         "*/\n\t\t}\n\t}\n}"},
        {"Form F {\n}",
         [](auto& document) { document.AddObjectDefinition({"F"}, "String s =\r\n\"a\r\nb\";"); },
         "Form F {\n\tString s =\n\"a\r\nb\";\n}"},
    });
}

TEST(DocManager, ManyChangesAtOnceAreTheSameAsOneByOne) {
    std::mt19937 random(3);
    for (int round = 0; round < 60; round++) {
        const std::string& text = awkwardScripts[round % awkwardScripts.size()];
        OzrDocManager together(Classes(), text), apart(Classes(), text);
        const std::vector<NamePath> objects = ObjectsOf(together);
        std::vector<PropertyChange> changes;
        for (int i = 0; i < 25; i++) {
            const auto& [object, name, value] = changes.emplace_back(
                objects[random() % objects.size()], std::array{"X", "Y", "Width", "Value"}[random() % 4],
                PropertyValue{random() % 8 ? std::to_string(i) : ""});
            apart.SetProperty(object, name, value);
        }
        together.SetProperties(changes);
        ASSERT_EQ(together.Text(), apart.Text());
    }
}

TEST(DocManager, TellsCommentsApart) {
    Check({
        {"Label a;\n", Comments({"a"}, "c"), "/*c*/\nLabel a;\n"},
        {"Form F {\n\tX = 1; /* x */\n\tLabel a;\n}", Comments({"F", "a"}, "1\r\n2"),
         "Form F {\n\tX = 1; /* x */\n\t\n\t/*1\n\t2*/\n\tLabel a;\n}"},
        {"Label a; /* a */\n/* b */ /* c */ Label b;", Comments({"b"}, ""),
         "Label a; /* a */\n /* c */ Label b;"},
    });
    const OzrDocManager document(Classes(),
                                 "Label a; /* a */\nLabel b;\n/*\t1\n\t 2*/ Label:Date c, d[2], e;");
    EXPECT_EQ(document.GetObjectComment({"b"}), "");
    EXPECT_EQ(document.GetObjectComment({"c"}), "1\n 2");
    EXPECT_EQ(document.GetObjectComment({"missing"}), std::nullopt);
    EXPECT_EQ(document.GetDefinitionText({"d"}), "Label:Date d[2];");
}

TEST(DocManager, RandomEditsKeepTheirPromises) {
    std::mt19937 random(1);
    for (int round = 0; round < 150; round++) {
        OzrDocManager document(Classes(), awkwardScripts[round % awkwardScripts.size()]);
        ASSERT_FALSE(CheckScript(document.Text(), Classes()));
        for (int i = 0; i < 8; i++) {
            const std::string before = document.Text();
            ASSERT_EQ(CheckRandomEdit(document, random), "") << before << "\n--- became ---\n"
                                                             << document.Text();
        }
    }
}

TEST(ScriptSource, TakesExactlyOneExpressionOrName) {
    for (const char* good : {"5", "a.b + f(1, 2) /* c */", "\"é;\""})
        EXPECT_FALSE(CheckExpression(good, Classes())) << good;
    for (const char* bad : {"", "5;", "5; } Number n {", "5 /*", "\"open", "5\x1a}", "1, 2"})
        EXPECT_TRUE(CheckExpression(bad, Classes())) << bad;
    EXPECT_FALSE(CheckName("名前1", Classes()));
    for (const char* bad : {"", "1a", "a b", "a;", "if", "a/**/", "a\x1a"})
        EXPECT_TRUE(CheckName(bad, Classes())) << bad;
    EXPECT_EQ(ScriptString("libs\\new \"a\".oza"), R"("libs\\new \"a\".oza")");
}

TEST(OzrDocManager, OthersInAChainKeepTheirValues) {
    const std::tuple<const char*, const char*, const char*, const char*> cases[] = {
        {"X = Y = 24;", "X", "25", "X = 25; Y = 24;"},
        {"X = Y = 24;", "Y", "25", "X = 24; Y = 25;"},
        {"X = Y = 24;", "X", "", "Y = 24;"},
        {"X = Y = 24;", "Y", "", "X = 24;"},
        {"X = Y = 24;", "X", "Y = 3", "X = Y = 3;"},
        {"X = Y = Width = 24;", "Y", "25", "X = Width = 24; Y = 25;"},
        {"X = (Y = 24) + 1;", "X", "25", "X = 25; (Y = 24) + 1;"},
        {"X = ^.b.Y = 24;", "X", "", "^.b.Y = 24;"},
        {"Y = 1; X = Y = 24;", "Y", "25", "Y = 1; X = 24; Y = 25;"},
        {"X = Y = 24; Y = 1;", "Y", "25", "X = Y = 24; Y = 25;"},
        {"X = Y == 24;", "X", "25", "X = 25;"},
    };
    for (const auto& [body, name, value, expected] : cases) {
        OzrDocManager document(Classes(), "Label a { " + std::string(body) + " }");
        ASSERT_TRUE(document.SetProperty({"a"}, name, {value}));
        EXPECT_EQ(document.Text(), "Label a { " + std::string(expected) + " }") << body << name << value;
        EXPECT_EQ(document.GetPropertyValue({"a"}, name)->text, value) << body;
    }
    const PropertyChange changes[] = {{{"a"}, "X", {"1"}}, {{"a"}, "Y", {"2"}}};
    OzrDocManager document(Classes(), "Label a { X = Y = 24; Width = ^.b.Y = 3; }");
    ASSERT_TRUE(document.SetProperties(changes));
    EXPECT_EQ(document.Text(), "Label a { X = 1; Y = 2; Width = ^.b.Y = 3; }");
    document.RemoveAllProperties({"a"});
    EXPECT_EQ(document.Text(), "Label a {   ^.b.Y = 3; }");
}

TEST(Neighbours, AreFoundFromWhereANameFails) {
    const std::string script = "Record rec {}\n"
                               "Form f { TextBox 品名 {} Button b { Label own {} function OnTouch() {\n"
                               "    own.x = 1; 品名.Value = 2; ^.品名.y = 3; rec.z = 4; none.w = 5; } } }";
    const std::pair<std::string, std::optional<std::string>> cases[] = {
        {"own.x", {}}, {" 品名.Value", "^.品名"}, {"^.品名.y", {}}, {"rec.z", "//.rec"}, {"none.w", {}}};
    const OzrDocManager document(Classes(), script);
    for (const auto& [path, neighbour] : cases)
        EXPECT_EQ(FindNeighbour(document, script.find(path) + path.size()), neighbour) << path;
}

TEST(ScriptSource, IsReadAsTheRuntimeReadsIt) {
    const std::pair<std::string, TextEncoding> cases[] = {
        {"Label a;", encodingSjis},
        {"/* \xC3\xA9 */", encodingSjis}, // two half-width letters, though it is UTF-8 as well
        {"\xEF\xBB\xBFLabel a;", encodingUtf8},
        {"\xFF\xFE;\0"s, encodingUtf16},
        {"Label a;\n#encoding \"EUC-JP\"\n/* \xC6\xFC */", encodingEuc},
        {"/* #encoding \"EUC-JP\" */", encodingSjis},
        {"half typed\n#encoding \"EUC-JP\"\n/* \xC6\xFC */", encodingEuc},
        {"\xEF\xBB\xBF#encoding \"ISO-8859-1\"\n/* ü */", encodingUtf8},
        {"#\0\r\0\n\0"s, encodingUtf16},
        {"#encoding \"UTF-16\"\n/* \x93\xFA */", encodingSjis},
        {"/* あ */", encodingUtf8}, // no Shift_JIS
    };
    for (const auto& [bytes, encoding] : cases)
        EXPECT_EQ(EncodingOfScript(bytes, {0x4124}), encoding) << bytes;
    EXPECT_EQ(EncodingOfScript("#encoding \"EUC-JP\"\n/* \xC6\xFC */", {}), encodingEuc) << "a colleague's";
    for (const char* unmarked : {"/* あ */", "/* 検索 */", "/* 名前 */", "/* 次へ */", "/* café */"})
        EXPECT_TRUE(LacksMark(unmarked, {0x4124})) << unmarked;
    for (const char* narrow : {"莉子", "逍遥", "ﾘﾝｺﾞ", "ﾊｲ", "ﾃｷﾄｳ"}) // which are sound UTF-8 as well
        EXPECT_FALSE(LacksMark(plat::NarrowFromUtf8(narrow), {0x4124})) << narrow;
    for (const char* read :
         {"/* a */", "\xEF\xBB\xBF/* あ */", "#encoding \"UTF-8\"\n/* あ */", "/* \x93\xFA */"})
        EXPECT_FALSE(LacksMark(read, {0x4124})) << read;
}

TEST(ScriptSource, IsWrittenAsANewLineSays) {
    const std::string euc = "#encoding \"EUC-JP\"\n", latin = "#encoding \"ISO-8859-1\"\n";
    const struct {
        std::string old, now;
        TextEncoding before, after;
    } cases[] = {
        {"a;", euc + "a;", encodingSjis, encodingEuc},
        {euc, latin, encodingEuc, encodingLatin1},
        {latin + "a;", "a;", encodingLatin1, encodingSjis},
        {euc + "a;", euc + "b;", encodingSjis, encodingSjis}, // a damaged file
        {euc, "half typed\n" + euc, encodingEuc, encodingEuc},
        {euc, "#encoding \"UTF-8\"\n", encodingEuc, encodingUtf8},
    };
    for (const uint16_t target : {0x4124, 0x452}) // the second does not know the line, and a colleague's may
        for (const auto& each : cases)
            EXPECT_EQ(EncodingForScript(each.now, each.old, each.before, {target}), each.after) << each.now;
}

TEST(ClipRecords, KeepTheirBytesAndRefuseDamage) {
    const std::vector<COzrClipInfo> records{
        {"Label1", -1, "Label", 1, 10, 20, 80, 16, std::string(300, 'x')},
        {.name = "b", .className = "", .definition = std::string(70'000, 'y')}};
    const std::string bytes = WriteClipRecords(records);
    EXPECT_TRUE(bytes.starts_with("\2\0\0\0\6Label1\xFF\xFF\xFF\xFF\5Label\1\0\0\0\x0A\0\0\0"s));
    EXPECT_NE(bytes.find("\xFF\x2C\1xxx"), bytes.npos);
    EXPECT_EQ(ReadClipRecords(bytes), records);
    EXPECT_FALSE(ReadClipRecords(bytes.substr(0, bytes.size() - 1)));
    EXPECT_FALSE(ReadClipRecords("\xFF\xFF\xFF\xFF"));
}
