// Well-formed scripts of all statements in each other: every way out of a block must leave the value stack
// and the current object as they were.
#include "tests/lang/code_check.h"
#include "tests/lang/compile_support.h"

#include <gtest/gtest.h>

#include <random>

namespace {

class RandomScripts {
public:
    explicit RandomScripts(unsigned seed) : random_(seed) {}

    std::string Statement(int depth) {
        if (depth == 0) return Simple();
        switch (Pick(12)) {
        case 0: return "if (" + Value() + ") " + Statement(depth - 1) + " else " + Statement(depth - 1);
        case 1: return "while (" + Value() + ") " + LoopBody(depth);
        case 2: return "do " + LoopBody(depth) + " while (" + Value() + ")";
        case 3: return "for (" + Value() + "; " + Value() + "; " + Value() + ") " + LoopBody(depth);
        case 4:
            return "for (" + Pick("var k", "a", "(a ? b : c)") + " in " + Value() + ") " + LoopBody(depth);
        case 5: return Switch(depth);
        case 6: return "try " + Block(depth) + " catch (e) " + Block(depth);
        case 7: return Pick("o ", "(a ? b : c) ", "Form f ", "a = b ") + Block(depth);
        case 8: return "return " + Value() + Block(depth) + ";";
        case 9: return "package P " + Block(depth);
        case 10: return OutsideOfLoops("function f(x) ", depth);
        default: return Block(depth);
        }
    }

private:
    int Pick(int count) { return static_cast<int>(random_() % static_cast<unsigned>(count)); }
    template <class... Texts>
    std::string Pick(const char* first, Texts... others) {
        const char* texts[] = {first, others...};
        return texts[Pick(static_cast<int>(std::size(texts)))];
    }

    std::string Value() {
        return Pick("1", "a", "a ? b : c", "f(1, a ? 2 : 3)", "a = b += 1", "x++", "a[1].b(c)",
                    "new A(1, b)[2]", "super.f(a)", "\"t\"", "a &= b ? 1 : 2", "var v = a ? 1 : 2", "!-a");
    }

    std::string Simple() {
        if (loops_ > 0 && Pick(3) == 0) return "continue;";
        if (loops_ + switches_ > 0 && Pick(3) == 0) return "break;";
        return Pick("", "return ", "throw ") + Value() + ";";
    }

    std::string Block(int depth) {
        std::string text = "{ ";
        for (int i = Pick(3); i >= 0; --i) text += Statement(depth - 1) + " ";
        return text + "}";
    }

    std::string LoopBody(int depth) {
        ++loops_;
        const std::string text = Statement(depth - 1);
        --loops_;
        return text;
    }

    std::string Switch(int depth) {
        ++switches_;
        std::string text = "switch (" + Value() + ") { ";
        for (int i = Pick(3); i > 0; --i) text += "case " + Value() + ": " + Statement(depth - 1) + " ";
        if (Pick(2)) text += "default: " + Statement(depth - 1);
        --switches_;
        return text + " }";
    }

    std::string OutsideOfLoops(const std::string& head, int depth) {
        const int loops = std::exchange(loops_, 0), switches = std::exchange(switches_, 0);
        const std::string text = head + Block(depth);
        loops_ = loops;
        switches_ = switches;
        return text;
    }

    std::mt19937 random_;
    int loops_ = 0, switches_ = 0;
};

} // namespace

TEST(RandomScripts, KeepTheStackAndTheCurrentObject) {
    RandomScripts scripts(3);
    for (int i = 0; i < 2000; ++i) {
        const std::string text = scripts.Statement(1 + i % 5);
        TestHost host;
        OzrCompiler compiler(host);
        OzrData code;
        ASSERT_TRUE(compiler.Compile(code, "u", "r", text)) << compiler.Error()->code << ": " << text;
        ASSERT_EQ(CheckCode(code.Code()->bytes), "") << text;
    }
}
