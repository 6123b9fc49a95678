#include "engine/lang/class_manager_host.h"
#include "tests/lang/compile_support.h"

#include <gtest/gtest.h>

using namespace std::string_literals;

namespace {

struct Case {
    std::string_view text;
    std::string_view code;
};

void ExpectCode(std::span<const Case> cases, bool withPositions = false) {
    TestHost host;
    for (const Case& row : cases) EXPECT_EQ(CompileBody(host, row.text, withPositions), row.code) << row.text;
}

std::string CompileAll(TestHost& host, std::string_view text) {
    OzrCompiler compiler(host);
    OzrData code;
    return compiler.Compile(code, "u", "r", text) ? Listing(code.Code()->bytes, true) : "error";
}

} // namespace

TEST(Compiler, FramesTheCode) {
    TestHost host;
    EXPECT_EQ(CompileAll(host, ""), "LINK 0; SRC_RES 'u'; UNLINK");
    EXPECT_EQ(CompileAll(host, "var a; Foo(a, foo);"),
              "LINK 1; SRC_RES 'u'; DEF_SYM 1; SRC_EOS 3; CLR_VAL 1; SRC_POS 5; SRC_EOS 10; "
              "SRC_POS 12; PSH 1; GET_VAR; PSH R0; SRC_POS 17; PSH RX; GET_REF Foo; PSH R0; PSH 2; "
              "PSH RX; GET_REF Foo; PSH R0; CALL; SRC_POS 18; UNLINK");
    host.hasDebugger = true;
    EXPECT_EQ(CompileAll(host, ""), "LINK 0; SRC_RID 'r'; SRC_RES 'u'; UNLINK");
}

TEST(Compiler, CompilesStatements) {
    const Case cases[] = {
        {";{}", ""},
        {"5;", "PSH 5; POP R0"},
        {"return;", "PSH undefined; OBJ_VAL; JMP 0"},
        {"return 5;", "PSH 5; POP R0; PSH R0; OBJ_VAL; JMP 0"},
        {"return o { 1; };",
         "PSH RX; GET_REF o; PSH R0; PSH RX; MVR R0,RX; PSH 1; POP R0; POP RX; OBJ_VAL; JMP 0"},
        {"if (1) 2;", "PSH 1; POP R0; JNE 18; PSH 2; POP R0"},
        {"if (1) else 2;", "PSH 1; POP R0; JEQ 18; PSH 2; POP R0"},
        {"if (1) 2; else 3;", "PSH 1; POP R0; JNE 26; PSH 2; POP R0; JMP 18; PSH 3; POP R0"},
        {"if (1) 2; else if (3) 4; else 5;", "PSH 1; POP R0; JNE 26; PSH 2; POP R0; JMP 70; PSH 3; POP R0; "
                                             "JNE 26; PSH 4; POP R0; JMP 18; PSH 5; POP R0"},
        {"while (1) break;", "PSH 1; POP R0; JNE 24; JMP 8; JMP -50"},
        {"while (1) continue;", "PSH 1; POP R0; JNE 24; JMP -42; JMP -50"},
        {"do ; while (1)", "PSH 1; POP R0; JEQ -26"},
        {"do { continue; } while (1);", "JMP 0; PSH 1; POP R0; JEQ -42"},
        {"for (1; 2; 3) { continue; break; }",
         "PSH 1; POP R0; PSH 2; POP R0; JNE 58; JMP 16; JMP 18; PSH 3; POP R0; JMP -76"},
        {"for (x in y) ;",
         "PSH RX; GET_REF x; MVR R0,R1; PSH RX; GET_REF y; PSH R0; CRT_ITERATOR; PSH R0; PSH R1; SET_VAL; "
         "PSH R1; "
         "POP R0; PSH R0; PSH R0; GET_PRP next; PSH 0; PSH R0; CALL; JNE 16; JMP -50; POP R0"},
        {"switch (1) { }", "PSH 1; POP R0; PSH R0; PSH 1; GET_VAR; PSH R0; SET_VAL; JMP 0"},
        {"switch (1) { case 2: 5; default: break; case 3: }",
         "PSH 1; POP R0; PSH R0; PSH 1; GET_VAR; PSH R0; SET_VAL; "
         "PSH 1; GET_VAR; PSH R0; PSH 2; POP R0; PSH R0; CMP; JEQ 58; "
         "PSH 1; GET_VAR; PSH R0; PSH 3; POP R0; PSH R0; CMP; JEQ 58; JMP 26; PSH 5; POP R0; JMP 8"},
        {"while (1) switch (2) { case 3: continue; }", // the body is moved before its loop is known
         "PSH 1; POP R0; JNE 124; PSH 2; POP R0; PSH R0; PSH 1; GET_VAR; PSH R0; SET_VAL; "
         "PSH 1; GET_VAR; PSH R0; PSH 3; POP R0; PSH R0; CMP; JEQ 8; JMP 24; JMP -142; JMP -150"},
        {"throw;", "PSH 0; EXP_TRW"},
        {"throw 5; if (1) throw 6; else 7;", "PSH 5; POP R0; PSH R0; PSH 1; EXP_TRW; PSH 1; POP R0; JNE 38; "
                                             "PSH 6; POP R0; PSH R0; PSH 1; EXP_TRW; "
                                             "JMP 18; PSH 7; POP R0"},
        {"try { } catch (e) { }", "EXP_TRY 1 8; JMP 0"},
        {"var a; try { var b; } catch (e) { e; }",
         "CLR_VAL 1; EXP_TRY 3 32; CLR_VAL 2; JMP 18; PSH 3; GET_VAR"},
    };
    ExpectCode(cases);
}

TEST(Compiler, GivesTheCurrentObjectBackWhenAJumpLeavesItsBlock) {
    const Case cases[] = {
        {"o { 1; }", "PSH RX; GET_REF o; PSH RX; MVR R0,RX; PSH 1; POP R0; POP RX"},
        {"while (1) o { break; }", "PSH 1; POP R0; JNE 84; PSH RX; GET_REF o; PSH RX; MVR R0,RX; JMP 8; "
                                   "JMP 28; POP RX; JMP 20; POP RX; JMP -100; POP RX; JMP -110"},
        {"while (1) package P { 5; }",
         "PSH 1; POP R0; JNE 51; PSH 'P'; DEF_PKG; PSH RX; MVR R0,RX; PSH 5; POP R0; POP RX; JMP -77"},
        {"while (1) package P { break; }",
         "PSH 1; POP R0; JNE 75; PSH 'P'; DEF_PKG; PSH RX; MVR R0,RX; JMP 8; "
         "JMP 18; POP RX; JMP 10; POP RX; JMP -101"},
        {"while (1) return o { continue; };",
         "PSH 1; POP R0; JNE 104; PSH RX; GET_REF o; PSH R0; PSH RX; MVR R0,RX; JMP 8; "
         "JMP 20; POP RX; POP R0; JMP -110; POP RX; OBJ_VAL; JMP 8; JMP -130"},
    };
    ExpectCode(cases);
}

TEST(Compiler, CompilesDeclarations) {
    const Case cases[] = {
        {"function f() { }", "PSH { LINK 0; SRC_RES 'u'; UNLINK }; PSH 0; PSH 'f'; CRT_FNC 0"},
        {"function f(a, b, ) { var c; a; b; c; }",
         "PSH { LINK 1; SRC_RES 'u'; CLR_VAL 1; PSH -2; GET_VAR; PSH -1; GET_VAR; PSH 1; GET_VAR; UNLINK }; "
         "PSH 2; PSH 'f'; CRT_FNC 0"},
        {"function f() { super(); } function g() { }",
         "PSH { LINK 0; SRC_RES 'u'; PSH 0; SUPR -1; UNLINK }; PSH 0; PSH 'f'; CRT_FNC 1; "
         "PSH { LINK 0; SRC_RES 'u'; UNLINK }; PSH 0; PSH 'g'; CRT_FNC 0"},
        {"var a; function f() { a; }", // a function does not see the variables around it
         "CLR_VAL 1; PSH { LINK 0; SRC_RES 'u'; PSH RX; GET_REF a; UNLINK }; PSH 0; PSH 'f'; CRT_FNC 0"},
        {"import Tools; import \"t.ozr\"; import \"t.oza\", \"1.2\";",
         "PSH 0; IMPORT; PSH 't.ozr'; IMPORT; PSH 't.oza'; PSH '1.2'; IMPORTV"},
        {"package P { }", "PSH 'P'; DEF_PKG; PSH RX; MVR R0,RX; POP RX"},
        {"class A extends B { return; }",
         "PSH { LINK 0; SRC_RES 'u'; PSH undefined; OBJ_VAL; JMP 0; UNLINK }; PSH 'B'; PSH 'A'; DEF_CLS"},
        {"var a, b = 1;", "PSH 1; CLR_VAL 1; PSH 2; GET_VAR; PSH R0; SET_VAL"},
        {"{ var a; } var b; A;", "CLR_VAL 1; CLR_VAL 2; PSH RX; GET_REF A"}, // slots are never used again
        {"new Foo;", "PSH 0; PSH -1; PSH 'Foo'; NEW_OBJ"},
        {"new Foo(1, 2)[];",
         "PSH 1; POP R0; PSH R0; PSH 2; POP R0; PSH R0; PSH 2; PSH 0; PSH 'Foo'; NEW_OBJ"},
        {"new Foo[3];", "PSH 0; PSH 3; POP R0; PSH R0; PSH 'Foo'; NEW_OBJ"},
        {"Button a, b[];",
         "PSH -1; PSH ''; PSH 'Button'; PSH 'a'; CRT_OBJ; PSH 0; PSH ''; PSH 'Button'; PSH 'b'; CRT_OBJ"},
        {"Table:Record t = 1;",
         "PSH 1; PSH -1; PSH 'Record'; PSH 'Table'; PSH 't'; CRT_OBJ; PSH R0; SET_VAL"},
        {"switch (1) { case x: Number n; }", // no declaration of a class x
         "PSH 1; POP R0; PSH R0; PSH 1; GET_VAR; PSH R0; SET_VAL; PSH 1; GET_VAR; PSH R0; PSH RX; GET_REF x; "
         "PSH R0; "
         "CMP; JEQ 8; JMP 65; PSH -1; PSH ''; PSH 'Number'; PSH 'n'; CRT_OBJ"},
        {"csv (a, .b, c.d) {\n1,2}; ", "PSH <<csv> 3 a .b c.d \n1,2>; POP R0"},
        {"xml <<- <a/> ->>;", "PSH <<xml> 0  <a/> >; POP R0"},
        {"t << { 1 } ;", "PSH <<csv> 0  1 >; PSH RX; GET_REF t; PSH R0; SET_STM"},
        {"t << (a) { 1 };", "PSH <<csv> 1 a  1 >; PSH RX; GET_REF t; PSH R0; SET_STM"},
        {"$$menu.open;", "PSH 'Open u'; POP R0"},
    };
    ExpectCode(cases);
}

TEST(Compiler, MarksSourcePositions) {
    const Case cases[] = {
        {"function f(a, b, ) { }",
         "SRC_EOS 8; PSH { LINK 0; SRC_RES 'u'; SRC_POS 20; SRC_EOS 22; UNLINK }; PSH 2; PSH 'f'; CRT_FNC 0"},
        {"while (a) ;", "SRC_EOS 5; SRC_EOS 7; SRC_POS 8; PSH RX; GET_REF a; JNE 16; SRC_EOS 11; JMP -50"},
        {"new A(1, 2);", "SRC_EOS 3; PSH 1; POP R0; PSH R0; SRC_POS 7; PSH 2; POP R0; PSH R0; SRC_POS 10; "
                         "PSH 2; PSH -1; PSH 'A'; NEW_OBJ; SRC_POS 11"},
        {"super(1, 2);",
         "SRC_EOS 5; PSH 1; POP R0; PSH R0; PSH 2; POP R0; PSH R0; PSH 2; SUPR -1; SRC_POS 11"},
        {"a = b;", "SRC_EOS 1; SRC_POS 5; PSH RX; GET_REF b; PSH R0; PSH RX; GET_REF a; PSH R0; SET_VAL"},
    };
    ExpectCode(cases, true);
}

TEST(Compiler, ReportsErrorsWithTheirTexts) {
    const struct {
        std::string_view text, error;
    } cases[] = {
        {"#foo", "1 foo"},
        {"#Agent 1", "1 Agent"},
        {"#ozr \"4\"", "2 ozr"},
        {"#ozr 9.0", "3 9.000|OZR"},
        {"#ozr 0x9", "3 9.000|OZR"},
        {"a b;", ""},
        {"1 = 2 if", "4 if"},
        {"var a = 1, b = 2;", "4 ,"},
        {"else ;", "5 else"},
        {"function 5() {}", "5 5"},
        {"var 5;", "5 5"},
        {"new 5;", "5 5"},
        {"new Foo[3;", "11"},
        {"Button a[3;", "11"},
        {"{ a;", "12"},
        {"function f() ;", "13"},
        {"function f ;", "14"},
        {"function f(a b) { }", "15"},
        {"function f(5) { }", "15"},
        {"1 2;", "19"},
        {"-\"a\";", "20"},
        {"switch (1) { default: default: }", "21"},
        {"(1 +);", "22"},
        {"(1;", "23"},
        {"(1];", "23"},
        {"new Foo(1", "23"},
        {"super(", "23"},
        {"for (; 1; 2) ;", "24"},
        {"a ! b;", "24"},
        {"a + ;", "24"},
        {"1 + * 2;", "26 *"},
        {"a[];", "26 ]"},
        {"-!x;", "26 !"},
        {"x++ ++;", "26 ++"},
        {"++ --x;", "27 ++"},
        {"(-);", "27 -"},
        {"f(());", "24"},
        {"a[(];", "23"},
        {"f(1, a ! b).;", "24"}, // no operand may pass for another one's
        {"f(1, a++ b).;", "24"},
        {"f(!);", "30"},
        {"while (1) { class A extends B { break; } }", "35 parse"},
        {"function f($TRUE) { }", "36 $TRUE"},
        {"a[1, 2];", "37"},
        {"a[1);", "38"},
        {"var x[3];", "39"},
        {"finally { }", "42 finally"},
        {"catchevent (1) { }", "42 catchevent"},
        {"break;", "43"},
        {"while (1) { function f() { break; } }", "43"},
        {"switch (1) { case 1: continue; }", "44"},
        {"while (1) break", "46"},
        {"csv 5;", "48 {|<csv>"},
        {"t << f(x);", "48 {|<csv>"},
        {"xml <<- <a/>;", "49 ->>|<xml>"},
        {"csv (5) { };", "52 <csv>"},
        {"csv (a.) { };", "52 <csv>"},
        {"a ? b;", "53"},
        {"f(a ? b, c : d);", "53"},
        {"a ? (b : c);", "53"},
        {"catch (e) { }", "56"},
        {"try 1;", "57"},
        {"try { } 1;", "58"},
        {"try { } catch e { }", "59"},
        {"try { } catch (e) 1;", "60"},
        {"Button a + 1;", "61"},
        {"a.5;", "62"},
        {"import 5;", "63"},
        {"import Tools, \"1\";", "63"},
        {"import \"a\", 1;", "63"},
        {"$TRUE();", "116"},
        {"(a, b);", "347"},
        {"if 1;", "358 (|if"},
        {"if (1;", "358 )|if"},
        {"do ; until", "358 while|do"},
        {"for (a; b) ;", "358 ;|for 3rd expression"},
        {"switch (1 { }", "358 )|switch"},
        {"switch (1) { 5; }", "358 }|switch"},
        {"switch (1) { case 1: ", "358 }|switch"},
        {"switch (1) { case 1 5; }", "19"},
        {"switch (1) { case 1; }", "358 :|case"},
        {"for (a) ;", "359"},
        {"package ;", "364"},
        {"class A { }", "364"},
        {"package P;", "366"},
        {"class A extends B ;", "366"},
        {"super.x;", "371"},
        {"a instanceof 5;", "387"},
    };
    for (const auto& row : cases) EXPECT_EQ(ErrorOf(row.text), row.error) << row.text;
    TestHost host;
    host.hasLiteralTypes = false;
    EXPECT_EQ(ErrorOf(host, "t << { 1 };"), "47");
}

TEST(Compiler, ReportsWhereAnErrorStands) {
    TestHost host;
    OzrCompiler compiler(host);
    OzrData code;
    EXPECT_FALSE(compiler.Compile(code, "http://a/b.ozr", "id", "a = 1;\nb = ;"));
    ASSERT_TRUE(compiler.Error());
    EXPECT_EQ(compiler.Error()->package, "OZR");
    EXPECT_EQ(compiler.Error()->position.url, "http://a/b.ozr");
    EXPECT_EQ(compiler.Error()->position.resourceId, "id");
    EXPECT_EQ(compiler.Error()->position.offset, 8);
    EXPECT_TRUE(code.IsUndefined());
}

TEST(Compiler, ReadsHeaderDirectives) {
    TestHost host;
    EXPECT_EQ(ErrorOf(host, "#ozr 4.45 #ozr 4.45f #agent 99.0 #encoding \"UTF-8\" #5 a;"), "");
    host.agentVersion = 4.1;
    EXPECT_EQ(ErrorOf(host, "#agent 4.1"), "");
    EXPECT_EQ(ErrorOf(host, "#agent 5"), "3 5.000|yoxbrowser");

    const struct {
        std::string_view name, error;
        int codePage;
    } cases[] = {{"utf-8", "stopped", 65001}, {"Shift_JIS", "stopped", 932}, {"Unicode", "2 encoding", 0}};
    for (const auto& row : cases) {
        OzrCompiler compiler(host);
        compiler.allowEncodingSwitch = true;
        OzrData code;
        EXPECT_FALSE(compiler.Compile(code, "u", "r", "#encoding \"" + std::string(row.name) + "\" a;"));
        EXPECT_EQ(compiler.RequestedCodePage(), row.codePage);
        EXPECT_EQ(compiler.Error().has_value(), row.codePage == 0) << row.name;
    }
}

TEST(Compiler, KnowsWhatEachApiWordHas) {
    const struct {
        std::string_view text;
        std::string_view errors[4]; // for the words 0, 0x0400, 0x4111, 0x8301
    } cases[] = {
        {"package P { class A extends Object { } }", {"", "42 package", "", ""}},
        {"class = 1;", {"364", "", "364", "364"}},
        {"x = a instanceof B;", {"", "4 instanceof", "", ""}},
        {"return o { x = 1; };", {"", "4 {", "", ""}},
        {"#encoding \"UTF-8\"", {"", "1 encoding", "", ""}},
        {"Form f { function OnLoad(e) { super(e); } }", {"", "", "", ""}},
    };
    const uint16_t words[] = {0, 0x0400, 0x4111, 0x8301};
    for (const auto& row : cases) {
        for (size_t i = 0; i < std::size(words); ++i) {
            TestHost host;
            host.apiWord = words[i];
            EXPECT_EQ(ErrorOf(host, row.text), row.errors[i]) << row.text << " for " << words[i];
        }
    }
}

TEST(Compiler, AsksTheClassManager) {
    static const OzrConstantEntry constants[] = {{.name = "$FIVE", .integer = 5}};
    static const OzrLiteralTypeEntry literalTypes[] = {{"<csv>", "CSVDocument", "{", "}", nullptr}};
    static const OzrPackageEntry package{
        .name = "Test", .constants = constants, .literalTypes = literalTypes};
    static const OzrPackageEntry* const packages[] = {&package};
    const auto compile = [](uint16_t apiWord, std::string_view text) {
        const OzrClassManager classes(OzrClassCatalog::Get(Edition::Run, apiWord, packages));
        ClassManagerHost host(classes);
        OzrCompiler compiler(host);
        OzrData code;
        if (!compiler.Compile(code, "u", "r", text)) return "error " + std::to_string(compiler.Error()->code);
        return Listing(code.Code()->bytes);
    };
    EXPECT_EQ(compile(0, "$five; csv { 1 };"),
              "LINK 0; SRC_RES 'u'; PSH 5; POP R0; PSH <<csv> 0  1 >; POP R0; UNLINK");
    EXPECT_EQ(compile(0x0400, "package P { }"), "error 42");
    EXPECT_EQ(compile(0, "package P;"), "error 366");
}

TEST(Compiler, TellsADebuggerWhereVariablesLive) {
    TestHost host;
    host.hasDebugger = true;
    OzrCompiler compiler(host);
    OzrData code;
    //                                            0         1         2         3         4
    //                                            01234567890123456789012345678901234567890123
    ASSERT_TRUE(compiler.Compile(code, "u", "r", "var t; function f(p) { { var a; } var b; } t;"));
    const ScriptDebugInfo& info = compiler.DebugInfo();
    std::string text = info.resourceId + " " + info.url;
    for (const auto& function : info.functions) {
        text += "; " + std::to_string(function.from) + "-" + std::to_string(function.to) + ":";
        for (const auto& [name, slot, from, to] : function.variables)
            text += " " + name + "=" + std::to_string(slot) + "@" + std::to_string(from) + "-" +
                    std::to_string(to);
    }
    EXPECT_EQ(text, "r u; 7-42: a=1@25-33 b=2@34-42 p=-1@7-42; 0-44: t=1@0-45");
}

TEST(Compiler, StopsWhenTheHostWantsIt) {
    TestHost host;
    host.statementsLeft = 3;
    EXPECT_EQ(ErrorOf(host, "1; 2; 3; 4;"), "stopped");
}

TEST(Compiler, ChecksSingleExpressions) {
    TestHost host;
    const auto check = [&](std::string_view text) {
        const auto error = OzrCompiler(host).CheckExpression(text);
        return error ? error->code : 0;
    };
    EXPECT_EQ(check("a + f(1) ? 2 : 3"), 0);
    EXPECT_EQ(check(""), 24);
    EXPECT_EQ(check("a +"), 24);
    EXPECT_EQ(check("a; b"), 5);
    EXPECT_EQ(check("a { }"), 5);
}
