#include "designer/editor/aids/call_tips.h"
#include "designer/editor/aids/expression.h"
#include "designer/editor/aids/member_completion.h"
#include "designer/editor/aids/script_lookup.h"
#include "designer/editor/aids/words.h"
#include "designer/editor/documents/file_text.h"
#include "designer/editor/styles/editor_properties.h"
#include "designer/editor/styles/script_lexer.h"
#include "designer/editor/styles/style_edit_lexer.h"
#include "designer/editor/styles/style_spec.h"
#include "engine/search/pattern_search.h"
#include "platform/base/text/codepage.h"
#include "tests/fuzz/fuzzer.h"

namespace {

const FuzzCase::Texts scripts = {
    "Form A {\r\n Label b[2]; /* c\n */ function f(x, y) { b[0].Value = \"s\\\n\"; this.f(1, A.",
    "package P { class C extends Form { function g() { //.C.^.SetFocus(Math."};
const FuzzCase::Texts tokens = {"{",  "}",  "(",  ")",  "[",    "]",    ".",     ",",    "\"", "'",
                                "\\", "/*", "*/", "\n", "\r\n", "this", " new ", "Form", "あ", "^"};

// A style for every byte, and a level for every line.
bool Covers(const Lexer& lexer, const std::string& text) {
    const LexRange range{text, 0, text.size()};
    const std::string styles = lexer.Colour(range);
    size_t lines = 1;
    for (size_t at = 0; at < text.size(); ++at) lines += EndsLine(text, at);
    return styles.size() == text.size() && lexer.Fold(range, styles, FoldLevel::base).size() == lines;
}

bool LexesScript(const std::string& text) {
    ScriptLexer lexer;
    lexer.SetNames("form", "value", "$red");
    return Covers(lexer, text);
}

bool LexesByModes(const std::string& bytes) {
    StyleEditLexer lexer;
    lexer.folding.emplace();
    lexer.patterns.push_back(std::make_unique<PatternSearch>("[}あ]*", false));
    lexer.modes[0] = {StyleEditLexer::Opens | StyleEditLexer::LowerCase, "form {"};
    lexer.modes[8] = {StyleEditLexer::Closes | StyleEditLexer::Pattern, "0"};
    return Covers(lexer, plat::Utf8FromWide(plat::WideFromUtf8(bytes)));
}

bool ReadsProperties(const std::string& text) {
    EditorProperties properties;
    properties.ReadFromText(text);
    StyleSpec().Parse(properties.GetExpanded("style"));
    properties.GetStyleAndWords("block.", ".c");
    properties.ReadFromText("last=7");
    return properties.GetInt("last") == 7;
}

// The caret is at the end.
bool Completes(const std::string& text) {
    static const ClassModel classes = OzrClassManagerP::BuiltIn({});
    const ScriptLookup lookup(classes, nullptr, text, text.size());
    WordsLike(text, text.size(), WordRoot(text, "abcf"));
    if (const auto call = FindOpenCall(text)) {
        const auto function = Split(call->function);
        const std::string tip = function ? CallTipOf(lookup, *function) : "";
        const auto range = ParameterRange(tip, call->separators);
        if (range && (range->first > range->second || range->second > tip.size())) return false;
    }
    const auto expression = Split(ExpressionAtEnd(text));
    return !expression ||
           std::ranges::all_of(CompleteMember(lookup, *expression), [&](const Candidate& each) {
               return LowerAscii(each.name).starts_with(LowerAscii(expression->prefix));
           });
}

// Whatever a file holds, saving it unedited writes it again or tells of a loss.
bool SavesUnchanged(const std::string& bytes) {
    for (const TextEncoding encoding : {encodingSjis, encodingEuc, encodingUtf8, encodingUtf16}) {
        FileText file;
        const std::string text = file.Read(bytes, encoding);
        const EncodedText saved = file.Encode(text, encoding, file.HasMark());
        if (saved.bytes != bytes && !saved.firstLoss) return false;
    }
    return true;
}

} // namespace

std::vector<FuzzCase> FuzzCases() {
    return {{"ScriptLexer", scripts, tokens, LexesScript},
            {"StyleEditLexer", scripts, tokens, LexesByModes},
            {"EditorProperties",
             {"c=*.c\nred=fore:#FF0000\nstyle=$(red),bold\nif c\n\tblock.$(c)=10 \\\n{"},
             {"$(", ")", "$(style)", "$(block.)", "\\\n", "=", "if ", ";", ":", ","},
             ReadsProperties},
            {"Completion", scripts, tokens, Completes},
            {"FileText",
             {"a\x87\x90\r\n\x82\xA0\n"},
             {"\n", "\xEF\xBB\xBF", "\xFF\xFE", "\x8F", "\x81"},
             SavesUnchanged,
             1000}};
}
