#include "designer/editor/aids/call_tips.h"
#include "designer/editor/aids/expression.h"
#include "designer/editor/aids/member_completion.h"
#include "designer/editor/aids/script_lookup.h"
#include "designer/editor/aids/words.h"

#include <gtest/gtest.h>

namespace {

// The caret stands behind what is typed into the handler.
std::pair<std::string, size_t> ScriptWith(const std::string& typed) {
    const std::string head = "Form Main {\n Label 名前 { }\n Label rows[3];\n function Sum(a,b) { }\n"
                             " Button Go {\n  function OnTouch(e) {\n   " +
                             typed;
    return {head + "\n  }\n }\n}\n", head.size()};
}

ScriptLookup LookupAfter(const std::string& typed, uint16_t target = 0x452) {
    const auto [text, caret] = ScriptWith(typed);
    return {OzrClassManagerP::BuiltIn({target}), nullptr, text, caret};
}

// " name:kind name:kind "
std::string Offers(const std::string& typed, uint16_t target = 0x452) {
    std::string list = " ";
    if (const auto expression = Split(ExpressionAtEnd(typed)))
        for (const Candidate& each : CompleteMember(LookupAfter(typed, target), *expression))
            list += each.name + ':' + std::to_string(each.kind) + ' ';
    return list;
}

std::string Tip(const std::string& typed) {
    const auto call = FindOpenCall(typed);
    return call ? CallTipOf(LookupAfter(typed), *Split(call->function)) : "no call";
}

TEST(Completion, OffersWhatThePathLeadsTo) {
    const struct {
        const char *typed, *has, *lacks;
    } cases[] = {{"this.", " OnTouch:0 ", " Sum:"},
                 {"Go.", " Title:1 ", " this:"},
                 {"x = f(1, Main.", " Sum:0 ", " OnTouch:"},
                 {"名前.", " Value:1 ", " length:"},
                 {"a+rows[i+1].", " insert:2 ", " Go:"},
                 {"^.", " 名前:0 ", " OnTouch:"},
                 {"//.Main.Go.ti", " Title:1 ", " Width:"},
                 {"Math.", " PI:4 ", " Name:"},
                 {"}\n unfinished\n Math.", " PI:4 ", " Name:"},
                 {"whi", " while:5 ", " for:"},
                 {"", " Main:0 ", " function:"},
                 {"La", " Label:3 ", " _sys"},
                 {"$", " $BOLD:4 ", " $FF0000:"}};
    for (const auto& each : cases) {
        const std::string list = Offers(each.typed);
        EXPECT_NE(list.find(each.has), list.npos) << each.typed << " gives" << list;
        EXPECT_EQ(list.find(each.lacks), list.npos) << each.typed << " gives" << list;
    }
    for (const char* typed : {"1.", "a.1.", "nobody.", "Go.nothing."}) EXPECT_EQ(Offers(typed), " ") << typed;
}

TEST(Completion, FollowsTheTarget) {
    EXPECT_EQ(Offers("this.Cla", 0x200), " Class:1 ");
    EXPECT_EQ(Offers("this.Cla", 0x300), " Class:1 ClassName:1 ");
    EXPECT_EQ(Offers("MaskE", 0x300), " ");
    EXPECT_EQ(Offers("MaskE", 0x322), " MaskEdit:3 ");
}

TEST(Completion, OffersLayoutOnlyForWhatCanBeAnArray) {
    EXPECT_EQ(Offers("Go.LayoutM"), " LayoutMargin:1 ");
    EXPECT_EQ(Offers("}}} Dialog D { function f() { this.Layout"), " ");
    EXPECT_EQ(Offers("}}} Dialog D { function f() { this.Wid"), " Width:1 ");
}

TEST(Completion, KnowsTheBodyThatIsStillOpenAtTheEnd) {
    const std::string text = "Form Main { Label A; this.";
    const ScriptLookup lookup(OzrClassManagerP::BuiltIn({}), nullptr, text, text.size());
    EXPECT_EQ(CompleteMember(lookup, *Split("this.")).front().name, "A");
}

TEST(Completion, CollectsWordsOfTheText) {
    const std::string_view text = "count Counter recount count f(cou";
    const std::string_view root = WordRoot(text, "cfou(");
    EXPECT_EQ(WordsLike(text, text.size(), root), (std::vector<std::string>{"count", "Counter"}));
    EXPECT_EQ(CutToLength("aあい", 6), "aあ");
    EXPECT_EQ(LastBytes("あいa", 6), "いa");
}

TEST(CallTips, NameTheOpenCall) {
    EXPECT_EQ(Tip("Main.sum (1, (2"), "Sum( a,  b )");
    EXPECT_NE(Tip("x = Math.pow(f(1)").find("pow("), std::string::npos);
    EXPECT_NE(Tip("rows.truncate(").find("truncate("), std::string::npos);
    EXPECT_NE(Tip("!PRINT(").find("print("), std::string::npos);
    EXPECT_EQ(Tip("nothing("), "");
    EXPECT_EQ(Tip("f(1) + (2"), "no call");
}

TEST(CallTips, HighlightTheArgument) {
    const std::string_view tip = "void f(a, b, c, d)\none, two";
    const auto highlighted = [&](std::string_view typed) {
        const auto range = *ParameterRange(tip, FindOpenCall(typed)->separators);
        return tip.substr(range.first, range.second - range.first);
    };
    EXPECT_EQ(highlighted("f("), "a");
    EXPECT_EQ(highlighted("f(a, g(b, c),"), " d");
    EXPECT_EQ(highlighted("f(,,,,,"), "");
    EXPECT_FALSE(ParameterRange("f()", 0));
}

} // namespace
