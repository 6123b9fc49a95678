// The machine's instructions: joined ones against plain ones, and those that the compiler never writes.
#include "tests/vm/test_host.h"

#include "engine/lang/ozr_asm_code.h"
#include "engine/vm/code/prepared_code.h"
#include "engine/vm/machine/ozr_function_object.h"
#include "engine/vm/machine/ozr_symbol_table.h"

#include <gtest/gtest.h>

#include <random>

using namespace std::chrono_literals;

namespace {

// Scripts in which everything that the machine joins meets everything else.
class ScriptWriter {
public:
    explicit ScriptWriter(unsigned seed) : random_(seed) {}

    std::string Write() {
        std::string script =
            "Record na; na = 3; Record nb; nb = 4; Record rec { Record fa; fa = 5;"
            "function meth(a, b) { fa = fa + 1; return fa + a; } }"
            "function nothing() { return null; }"
            "function f1(a, b) { na = na + 1; a + 1; }"
            "function f2(a, b) { b = b + 1; if (a) return b; return na; }"
            "function f3(a) { var va = a; var vb = 2; var vc; try { " +
            Statement(1) + " } catch (e) { print(e.code, e.sourceOffset); } return va; }" +
            "Record rows[2] { Number pr = 3; String st = \"r\"; function up() { pr += 1; st += \"u\"; } }"
            "package Pk { class Kind extends Object { Record ka = 2; Record kb; String ks = \"k\";"
            "function Kind(a) { ka = a; } function put(a) { kb = a; }"
            "function get(a) { return a ? ka : kb; }"
            "function both(a) { ks += a; kb = ka; ks = ks + kb; if (ka > kb) kb += ka; } } }"
            "var va = 1; var vb = 2; var vc = \"z\"; var ob = new Kind(3);"
            "var other = new Kind(4);"
            "Number zero = 0; var list = new Array(); list[0] = 2; list[1] = null;"
            "var deep = new Array(ob, new Array(5, \"d\", ob), rows, rec); deep[1][3] = null;";
        for (int i = 0; i < 5; i++)
            script +=
                "try { " + Statements(3) + " } catch (e) { print(e.message, e.code, e.sourceOffset); }\n";
        return script + "print(va, vb, vc, na, nb, rec.fa, ob.ka, ob.kb, ob.ks,"
                        "other.ka, other.kb, other.ks, rows[0].pr, rows[0].st, rows[1].pr, rows[1].st);";
    }

private:
    int Below(int limit) { return static_cast<int>(random_() % static_cast<unsigned>(limit)); }
    std::string Pick(std::initializer_list<const char*> choices) {
        return choices.begin()[Below(static_cast<int>(choices.size()))];
    }

    std::string Place() {
        return Pick({"va",
                     "vb",
                     "vc",
                     "va",
                     "vb",
                     "na",
                     "nb",
                     "rec.fa",
                     "this.na",
                     "//.nb",
                     "missing",
                     "rec",
                     "ob.kb",
                     "ob.ka",
                     "ob.ks",
                     "other.ka",
                     "other.kb",
                     "other.ks",
                     "rows[0].pr",
                     "rows[1].pr",
                     "rows[va].st",
                     "rows.pr",
                     "//.gone",
                     "rec.gone.deeper",
                     "list[0]",
                     "list[1]",
                     "list[\"gone\"]",
                     "zero",
                     "deep[1][0]",
                     "deep[1][va]",
                     "deep[0].ka",
                     "deep[0].ks",
                     "deep[1][2].ka",
                     "deep[1][3]",
                     "deep[2][1].pr",
                     "deep[3].fa",
                     "deep[va]",
                     "deep[1][vb].kb"});
    }

    std::string Expression(int depth) {
        if (depth <= 0)
            return Below(2) ? Place() : Pick({"0", "1", "2", "1.5", "\"a\"", "\"\"", "null", "7"});
        const auto inner = [&] { return Expression(depth - 1); };
        switch (Below(13)) {
        case 10: return "nothing()";
        case 11:
        case 12:
            return "(" + Expression(Below(2)) + Pick({" == ", " != ", " < ", " || ", " && "}) +
                   Expression(0) + ")";
        case 0:
        case 1:
        case 2: return inner() + " " + Pick({"+", "-", "*", "/", "%"}) + " " + inner();
        case 3:
            return "(" + inner() + Pick({" < ", " > ", " <= ", " == ", " != ", " && ", " || ", " ==& "}) +
                   inner() + ")";
        case 4: return Pick({"!", "-"}) + "(" + inner() + ")";
        case 5: return Pick({"va", "vb", "na", "rec.fa"}) + Pick({"++", "--"});
        case 6: return "(" + Place() + Pick({" = ", " += ", " -= ", " *= ", " %= "}) + inner() + ")";
        case 7: return "(" + inner() + " ? " + inner() + " : " + inner() + ")";
        default:
            return Pick({"f1", "f2", "rec.meth", "ob.put", "ob.both", "rows[0].up", "ob.get", "deep[0].put",
                         "deep[2][va].up", "new Kind(vb).get"}) +
                   "(" + inner() + (Below(2) ? ", " + inner() : "") + ")";
        }
    }

    std::string Statements(int depth) {
        std::string all;
        for (int left = 1 + Below(3); left > 0; left--) all += Statement(depth);
        return all;
    }

    std::string Statement(int depth) {
        const std::string counter = "q" + std::to_string(++counters_);
        switch (depth > 0 ? Below(12) : Below(3)) {
        case 3:
            return "if (" + Expression(2) + ") { " + Statements(depth - 1) + " } else " +
                   Statement(depth - 1);
        case 4:
            return "for (var " + counter + " = 0; " + counter + " < 3; " + counter + "++) { " +
                   Statements(depth - 1) + "if (" + Expression(1) + ") " + Pick({"break;", "continue;"}) +
                   Statement(depth - 1) + " }";
        case 5:
            return "var " + counter + " = 2; while (" + counter + "-- > 0) { " + Statements(depth - 1) + " }";
        case 6:
            return "try { " + Statements(depth - 1) + " } catch (" + counter + ") { print(" + counter +
                   ".code, " + counter + ".sourceOffset); " + Statements(depth - 1) + " }";
        case 7: return "rec { " + Statements(depth - 1) + " print(this.name); }";
        case 8: return "throw " + Expression(1) + ";";
        case 9:
            return "switch (" + Expression(1) + ") { case " + Expression(0) + ": " + Statement(depth - 1) +
                   " case 2: " + Statement(depth - 1) + " break; default: " + Statement(depth - 1) + " }";
        case 10:
        case 11: return Place() + Pick({" = ", " = ", " += ", " -= ", " *= "}) + Expression(Below(2)) + ";";
        case 0: return "print(" + Expression(2) + ", " + Expression(2) + ");";
        default: return Expression(3) + ";";
        }
    }

    std::mt19937 random_;
    int counters_ = 0;
};

std::string RunInForm(const std::string& script, CodeForm form) {
    TestHost host;
    OzrData code;
    if (!host.context->Compile(script, {"test", "", 0}, code)) return "does not compile";
    PreparedCode::Of(*code.Code(), form);
    const auto run = host.context->RunCode(code, {"test", "", 0});
    run->WaitFor(0ms);
    const std::optional<OzrError> error = run->Error();
    return host.Printed() + (error ? error->Line() : "");
}

// What a hand-made code leaves in R0, or the number of its error.
std::string ResultOf(TestHost& host, const OzrAsmCode& code) {
    OzrData bytes;
    bytes.SetBytecode(std::string(code.Bytes()));
    const auto run = host.context->RunCode(bytes, {"test", "", 0});
    run->WaitFor(0ms);
    if (const std::optional<OzrError> error = run->Error()) return "error " + std::to_string(error->code);
    return run->Result().GetText();
}

struct Step {
    Op op;
    std::variant<std::monostate, int32_t, const char*> operand{};
};

OzrAsmCode CodeOf(std::initializer_list<Step> steps) {
    OzrAsmCode code;
    for (const Step& step : steps) {
        if (const auto* number = std::get_if<int32_t>(&step.operand))
            code.Write(step.op, *number);
        else if (const auto* text = std::get_if<const char*>(&step.operand))
            code.Write(step.op, std::string_view(*text));
        else
            code.Write(step.op);
    }
    return code;
}

} // namespace

TEST(Machine, JoinsInstructionsWithoutChangingWhatTheyDo) {
    int compiled = 0;
    for (unsigned seed = 0; seed < 400; seed++) {
        const std::string script = ScriptWriter(seed).Write();
        const std::string plain = RunInForm(script, CodeForm::Plain);
        ASSERT_EQ(RunInForm(script, CodeForm::Joined), plain) << script;
        compiled += plain != "does not compile";
    }
    EXPECT_GT(compiled, 370);
}

// What an operand is often shows only as it runs: `nothing() || rec.number` is true, since beside null an
// object stays an object.
TEST(Machine, JoinsOperatorsWithEveryPairOfOperands) {
    const std::initializer_list<const char*> operands = {"null",
                                                         "nothing()",
                                                         "none",
                                                         "(one ? null : 1)",
                                                         "list[0]",
                                                         "list[1]",
                                                         "0",
                                                         "!one",
                                                         "gone",
                                                         "ob",
                                                         "ob.ka",
                                                         "ob.text",
                                                         "rec.number",
                                                         "rows[0].number",
                                                         "list[2].ka",
                                                         "same(ob).ka",
                                                         "d.childNodes[9]"};
    for (const char* op : {"||", "&&", "==", "<", "+"}) {
        std::string script =
            "Record rec { Number number; } Record rows[1] { Number number; }"
            "package Pk { class Kind extends Object { Record ka = 0; String text; } }"
            "function nothing() { return null; } function same(a) { return a; }"
            "function run() { var d = xml <<- <a/> ->>; var ob; var one = 1; var none = null;"
            "var list = new Array(0, null, new Kind());";
        for (const std::string left : operands)
            for (const std::string right : operands) {
                const std::string both = left + " " + op + " " + right;
                script += "ob = new Kind(); try { print(\"" + both + "\", " + both + ", " + both +
                          " ? 1 : 0); } catch (e) { print(\"" + both + "\", e.code); }\n";
            }
        script += "} run();";
        const std::string plain = RunInForm(script, CodeForm::Plain);
        EXPECT_EQ(RunInForm(script, CodeForm::Joined), plain);
        EXPECT_GT(plain.size(), 2000U) << plain;
    }
}

// It would stay there for good, and take the room of ten numbers.
TEST(Machine, MakesNoObjectOfAMemberThatIsOnlyRead) {
    for (const std::string line :
         {"a.ka = b.ka;", "a.take(b);", "a.ka += b.ka;", "rec.number = b.ka;", "if (a.ka || b.kb) 0;",
          "if (list[0].ka || list[1].kb) 0;", "if (a.ka == 1 || b.ka) 0;", "if (!a.ka || b.ka) 0;",
          "if (a.ka || one) 0;"}) {
        TestHost host;
        std::vector<size_t> counts;
        host.context->printOutput = [&](std::string_view) {
            counts.push_back(host.context->Objects().CountNodes());
        };
        host.Run("Record rec { Number number; } package Pk { class Kind extends Object {"
                 "Record ka = 0; Record kb; function take(other) { ka = other.ka; } } }"
                 "function run() { var one = 1; var a = new Kind(); var b = new Kind();"
                 "var list = new Array(a, b); print(0);" +
                 line + "print(0); } run();");
        ASSERT_EQ(counts.size(), 2U) << line;
        EXPECT_EQ(counts[0], counts[1]) << line;
    }
}

TEST(Machine, StoresElementsByEveryKindOfKey) {
    std::string script =
        "Record rec { Number number = 2; String text = \"t\"; Record none; } Number count = 3;"
        "function run() { var nothing; var one = 1; var list; var key;";
    for (const std::string key : {"list.length", "count", "one", "one + 1", "rec", "rec.number", "rec.text",
                                  "rec.text.length", "rec.none", "rec.gone", "nothing", "null", "list[0]",
                                  "list[1]", "list[9]", "list", "1.5", "-1", "run"})
        for (const std::string change : {" = 7;", " = list.length;", " = rec;", " += 7;", " += count;"}) {
            const std::string store = "list[" + key + "]" + change;
            script += "list = new Array(5, \"five\"); try { " + store + store +
                      " } catch (e) { print(e.code); }" + "print(\"" + key + change +
                      "\"); for (key in list) print(key, list[key]); print(list.length);\n";
        }
    script += "} run();";
    const std::string plain = RunInForm(script, CodeForm::Plain);
    EXPECT_EQ(RunInForm(script, CodeForm::Joined), plain);
    EXPECT_GT(plain.size(), 2000U) << plain;
}

// It is there from then on.
TEST(Machine, AsksForAnElementBehindTheLastOneOnce) {
    for (const std::string use :
         {"if (list[list.length]) {}", "if (list[list.length] == null) {}", "while (list[list.length]) {}",
          "var x = list[list.length];", "Str(list[list.length]);", "list[list.length] = rec;"}) {
        TestHost host;
        EXPECT_EQ(host.Run("Record rec; var list = new Array(5, 6); " + use + " print(list.length);"), "3\n")
            << use;
    }
}

// Each instruction goes on with the next one by a jump. One that made a call of it would fill the thread's
// stack.
TEST(Machine, NeedsNothingOfTheThreadsStackForLongLoops) {
#ifdef NDEBUG
    constexpr int rounds = 2000000; // of each kind
#else
    constexpr int rounds = 1000; // there the loop is another one
#endif
    const std::string declarations =
        "Record here { Record n = 0; function add(d) { n = n + d; return n; } }"
        "package Pk { class Kind extends Object { Record n = 0; function add(d) { n = d; return n; } } }"
        "function same(a) { return a; }";
    for (const char* body :
         {"s = (s + i * 3) % 1003; s = i; s = 7;", "x = x * 0.5 + i / 4; x += 0.5; x -= 1;",
          "if (i % 2 == 0 && s != 1) s -= 2; else s++; while (s > 5) s--;", "s = same(i); same(s + 1);",
          "here.add(1); if (here.n < 0) s = here.n;", "there.add(i); s = there.n + 1;"}) {
        TestHost host;
        const std::string loop = "for (var i = 0; i < " + std::to_string(rounds) + "; i++) { ";
        EXPECT_EQ(host.Run(declarations +
                           "function run() { new Kind(); var there = new Kind(); var s = 0; var x = 0.5;" +
                           loop + body + " } } run(); print(1);"),
                  "1\n")
            << body;
    }
}

TEST(Machine, RunsInstructionsThatTheCompilerNeverWrites) {
    const struct {
        const char* name;
        OzrAsmCode code;
        const char* result;
    } cases[] = {
        {"null in R0", CodeOf({{Op::Psh, 5}, {Op::PopR0}, {Op::SetNul}}), "null"},
        {"through R1", CodeOf({{Op::Psh, 5}, {Op::PopR1}, {Op::SetNul}, {Op::MvrR1R0}}), "5"},
        {"locals open and close",
         CodeOf({{Op::Psh, 8}, {Op::Link, 2}, {Op::Link, 0}, {Op::Unlink}, {Op::Unlink}, {Op::PopR0}}), "8"},
        {"less by one, the old value",
         CodeOf({{Op::Link, 1},
                 {Op::Psh, 1},
                 {Op::Psh, 7},
                 {Op::PopR0},
                 {Op::PshR0},
                 {Op::Psh, 1},
                 {Op::GetVar},
                 {Op::PshR0},
                 {Op::SetVal},
                 {Op::Psh, 1},
                 {Op::GetVar},
                 {Op::PshR0},
                 {Op::DecL},
                 {Op::Unlink}}),
         "7"},
        {"no such variable", CodeOf({{Op::Link, 1}, {Op::Psh, 2}, {Op::GetVar}, {Op::Unlink}}), "error 120"},
        {"an instruction without a meaning", CodeOf({{Op::GetVal}}), "error 102"},
        {"a value in place of an instruction", CodeOf({{Op::Nop}, {Op(3), 5}}), "error 101"},
        {"a missing operand", CodeOf({{Op::Psh}}), "error 105"},
        {"a jump out of the code", CodeOf({{Op::Jmp, 100}}), "error 106"},
        {"a jump not taken", CodeOf({{Op::Psh, 1}, {Op::PopR0}, {Op::Jne, 100}}), "1"},
        {"a jump to the very end", CodeOf({{Op::Psh, 4}, {Op::PopR0}, {Op::Jmp, 2}, {Op::SetNul}}), "4"},
        {"an empty stack", CodeOf({{Op::PopR0}}), "error 120"},
        {"a number for a text", CodeOf({{Op::SrcRes, 5}}), "error 105"},
        {"a number for a class", CodeOf({{Op::Psh, 0}, {Op::Psh, -1}, {Op::Psh, 5}, {Op::NewObj}}),
         "error 139"},
    };
    for (const auto& each : cases) {
        TestHost host;
        EXPECT_EQ(ResultOf(host, each.code), each.result) << each.name;
    }
}

TEST(Machine, LetsCallersCatchWhatDamagedCodeCannot) {
    TestHost host;
    host.Run("function damaged() { }");
    OzrData code;
    code.SetBytecode(std::string(CodeOf({{Op::GetVal}}).Bytes()));
    OzrObject* damaged = host.context->Objects().FindChildObject(*host.context->Root(), "damaged");
    ASSERT_NE(damaged, nullptr);
    static_cast<OzrFunctionObject&>(*damaged).SetCode(code, 0);
    EXPECT_EQ(host.Run("try { damaged(); } catch (e) { print(e.code); }"), "102\n");
}

TEST(Machine, TakesNoMoreArgumentsThanThereAre) {
    TestHost host;
    for (const char* script : {"function f() { } f(7);", "print(7);", "\"a\".charAt(7);"}) {
        OzrData code;
        ASSERT_TRUE(host.context->Compile(script, {"test", "", 0}, code));
        std::string bytes = code.Code()->bytes;
        std::string one, many;
        AppendItem(one, 1);
        AppendItem(many, 1000000);
        bytes.replace(bytes.rfind(one), one.size(), many);
        code.SetBytecode(bytes);
        const auto run = host.context->RunCode(code, {"test", "", 0});
        run->WaitFor(0ms);
        EXPECT_EQ(run->Error().value_or(OzrError()).code, 119) << script;
    }
}

TEST(Machine, KeepsHandlersThatScriptsAttach) {
    TestHost host;
    ResultOf(host, CodeOf({{Op::Psh, "code"},
                           {Op::Psh, "selector"},
                           {Op::CrtEhl},
                           {Op::Psh, "code"},
                           {Op::Psh, "selector"},
                           {Op::CrtEpk}}));
    const auto handlers = host.context->Root()->EventHandlers();
    ASSERT_EQ(handlers.size(), 2u);
    EXPECT_FALSE(handlers[0].peeks);
    EXPECT_TRUE(handlers[1].peeks);
    EXPECT_EQ(handlers[1].selector.Text(), "selector");
}

// SUPRC: a constructor that runs those of the base classes.
TEST(Machine, RunsBaseConstructorsFromAConstructor) {
    TestHost host;
    EXPECT_EQ(host.Run("package P { class A extends Object { function A() { print(\"A\"); } } }"), "");
    OzrAsmCode body, script = CodeOf({{Op::PshRx}, {Op::Psh, "P"}, {Op::DefPkg}, {Op::MvrR0Rx}});
    body.PushCode(CodeOf({{Op::Psh, 0}, {Op::SuprC}}));
    body.Append(CodeOf({{Op::Psh, 0}, {Op::Psh, "B"}, {Op::CrtFnc, 1}}));
    script.PushCode(std::move(body));
    script.Append(CodeOf({{Op::Psh, "A"},
                          {Op::Psh, "B"},
                          {Op::DefCls},
                          {Op::PopRx},
                          {Op::Psh, 0},
                          {Op::Psh, -1},
                          {Op::Psh, "B"},
                          {Op::NewObj},
                          {Op::Psh, 1},
                          {Op::PopR0}}));
    EXPECT_EQ(ResultOf(host, script), "1");
    EXPECT_EQ(host.Printed(), "A\n");
}

TEST(Machine, RemembersWhereANameWasFoundUntilTheObjectChanges) {
    TestHost host;
    OzrObjectManager& objects = host.context->Objects();
    const auto make = [&] {
        return NodeRef<OzrObject>::Adopt(objects.CreateObjectByClassName("Record", "one"));
    };
    const NodeRef<OzrObject> places[] = {make(), make(), make(), make()};
    OzrLookupCache cache;
    OzrLookupAnswer answer;
    cache.Store(*places[0], {ReferenceKind::Property, 7, places[0].get()});
    EXPECT_TRUE(cache.Find(*places[1], answer)) << "what a class offers is the same for all its objects";
    EXPECT_EQ(answer.Node(), places[1].get());

    for (const auto& each : places) objects.AttachChild(*each, *make(), -1);
    EXPECT_FALSE(cache.Find(*places[0], answer));
    for (int i = 0; i < 4; i++) cache.Store(*places[i], {ReferenceKind::Property, i, places[i].get()});
    EXPECT_FALSE(cache.Find(*places[0], answer)) << "only the last three";
    EXPECT_TRUE(cache.Find(*places[1], answer));
    EXPECT_EQ(answer.index, 1);
    objects.AttachChild(*places[1], *make(), -1);
    EXPECT_FALSE(cache.Find(*places[1], answer));
}

// Events have names and no parents, and every second one lies where the one before the last was.
TEST(Machine, ForgetsANameWithTheObjectThatHadIt) {
    TestHost host;
    EXPECT_EQ(
        host.Run(
            "Record r { Number passed;"
            "function look(e) { e { print(town == null ? \"-\" : town.name); } next(); }"
            "function next() { _GC(); passed++;"
            "  if (passed < 8) PostEvent(5001, passed % 2 ? \"Rest\" : passed % 4 ? \"Road\" : \"Town\"); }"
            "function OnTown(e) { look(e); } function OnRoad(e) { look(e); } function OnRest() { next(); } }"
            "r.PostEvent(5001, \"Town\");"),
        "Town\n-\nTown\n-\n");
}

TEST(Machine, SeeksANameAnewWhenAnObjectGetsOneOrAParent) {
    TestHost host;
    EXPECT_EQ(host.Run("package Pk { class Kind extends Record {"
                       "function seek() { return place == null ? \"-\" : place.name; } } }"
                       "Record r; var o = new Kind(); var p = new Kind(); print(o.seek(), p.seek());"
                       "r.Append(o, \"place\"); print(o.seek(), p.seek());"
                       "o.Append(p, \"inner\"); print(o.seek(), p.seek());"),
              "- -\nplace -\nplace place\n");
}

TEST(Machine, FreesObjectsWhileAHandlerRuns) {
    TestHost host;
    size_t most = 0;
    host.context->printOutput = [&](std::string_view) { most = host.context->Objects().CountNodes(); };
    host.Run("Record r { function OnWork(e) { for (var i = 0; i < 50000; i++) new Record(); print(1); } }"
             "r.PostEvent(5001, \"Work\");");
    EXPECT_GT(most, 0u);
    EXPECT_LT(most, 5000u);
}

TEST(Machine, StopsWhileItMakesAHugeArray) {
    TestHost host;
    const auto run = host.context->RunSource("var all = new Number[2147483647];", {"test", "", 0}, 20ms);
    run->WaitFor(0ms);
    ASSERT_TRUE(run->Error());
    EXPECT_EQ(run->Error()->code, 9010);
}
