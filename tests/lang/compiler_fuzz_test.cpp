// Texts and compiled code come from outside: whatever they hold, compiler, reader and listing must stand it.
#include "engine/lang/code_dump.h"
#include "tests/lang/code_check.h"
#include "tests/lang/compile_support.h"

#include <gtest/gtest.h>

#include <random>

namespace {

constexpr std::string_view scripts[] = {
    "#ozr 4.45\nvar a, b = 2; print(a, b); /* \x95\x5C */ import \"lib.oza\", \"1.2\";",
    "Number total = 5; String names[2]; names[0] = \"Ann\\n\"; Record person { String first = \"Bo\"; "
    "function tell() { print(first, this.age, ^.total, //.total); } } person { age = age + 1; }",
    "for (var i = 0; i < 3; i++) { if (i == 1) continue; else a(); } for (var k in list) o { break; } "
    "while (c) { } do { } while (c) switch (v) { case 1: f(); break; default: return obj { x = 1; }; }",
    "try { throw \"oops\"; } catch (e) { print(e.message, e.code); throw; } throw new Exception(\"App\", "
    "12);",
    "package Shapes { class Square extends Object { Number side; function Square(s) { side = s; } "
    "function area() { return side * super.area(1, 2); } } } var c = new Cube(3)[4]; c instanceof Square;",
    "x &= a ? b : c ? -d : !e; x << csv (a, .b) { 1,2 }; y << { 3 }; xml <<- <r/> ->>; ((a + 1.5f) * "
    "0x1F)[3].b(c);",
};

std::string Mutated(std::mt19937& random) {
    const auto pick = [&](size_t count) { return random() % count; };
    std::string text(scripts[pick(std::size(scripts))]);
    for (size_t changes = 1 + pick(6); changes > 0; --changes) {
        const std::string_view other = scripts[pick(std::size(scripts))];
        const size_t from = pick(other.size()), at = pick(text.size() + 1);
        switch (pick(4)) {
        case 0: text.insert(at, 1, static_cast<char>(random())); break;
        case 1: text.erase(at, pick(8)); break;
        case 2: text.insert(at, other.substr(from, pick(30))); break;
        default:
            text.resize(at);
            text += other.substr(from);
            break;
        }
    }
    return text;
}

} // namespace

TEST(CompilerFuzz, StandsEveryText) {
    std::mt19937 random(20);
    TestHost host;
    int compiled = 0;
    for (int i = 0; i < 20000; ++i) {
        const std::string text = Mutated(random);
        host.apiWord = i % 2 ? 0 : 0x0400;
        host.hasDebugger = i % 3 == 0;
        OzrCompiler compiler(host);
        OzrData code;
        if (!compiler.Compile(code, "u", "r", text)) {
            ASSERT_TRUE(compiler.Error()) << text;
            continue;
        }
        ++compiled;
        ASSERT_EQ(CheckCode(code.Code()->bytes), "") << text;
    }
    EXPECT_GT(compiled, 1000);
}

TEST(CompilerFuzz, StandsDamagedCode) {
    std::mt19937 random(21);
    TestHost host;
    for (int i = 0; i < 5000; ++i) {
        OzrCompiler compiler(host);
        OzrData code;
        ASSERT_TRUE(compiler.Compile(code, "u", "r", scripts[random() % std::size(scripts)]));
        std::string bytes = code.Code()->bytes;
        for (int changes = 0; changes < 3; ++changes)
            bytes[random() % bytes.size()] = static_cast<char>(random());
        if (random() % 2) bytes.resize(random() % bytes.size());
        code.SetBytecode(bytes);
        EXPECT_NE(BytecodeListing(code).find("bytecode end"), std::string::npos);
    }
}
