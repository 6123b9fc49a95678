#include "designer/script/text/script_source.h"

#include "engine/lang/class_manager_host.h"
#include "engine/vm/code/compiled_script.h"
#include "platform/base/text/codepage.h"

namespace {

// From "#encoding" on. A half-typed statement above it does not hide it.
std::string_view EncodingLineOf(std::string_view script, const OzrClassManager& classes) {
    if (script.find("encoding") == script.npos) return {};
    OzrLexer lexer(script, OzrLexer::Bytes::Narrow, classes.HasClassKeywords());
    for (int token = lexer.NextToken(); token != Tok::End; token = lexer.NextToken()) {
        if (token != Tok::Hash) continue;
        const std::string_view line = script.substr(lexer.Current().begin);
        if (lexer.NextToken() == Tok::Identifier && lexer.Text() == "encoding") return line;
        lexer.UngetToken();
    }
    return {};
}

} // namespace

std::string ScriptString(std::string_view text) {
    constexpr std::string_view special = "\"\\\r\n\t", letters = "\"\\rnt";
    std::string quoted = "\"";
    for (const char c : text) {
        const size_t found = special.find(c);
        if (found != special.npos) quoted += '\\';
        quoted += found == special.npos ? c : letters[found];
    }
    return quoted + '"';
}

std::optional<CompileError> CheckExpression(std::string_view text, const OzrClassManager& classes) {
    ClassManagerHost host(classes);
    return OzrCompiler(host).CheckExpression(plat::NarrowFromUtf8(text));
}

std::optional<CompileError> CheckName(std::string_view text, const OzrClassManager& classes) {
    constexpr int unexpectedToken = 5;
    const std::string narrow = plat::NarrowFromUtf8(text);
    OzrLexer lexer(narrow, OzrLexer::Bytes::Narrow, classes.HasClassKeywords());
    const bool isWhole = lexer.NextToken() == Tok::Identifier && lexer.Text() == narrow;
    if (isWhole && !narrow.starts_with("$$")) return {};
    return CompileError{.code = unexpectedToken, .arguments = {narrow, {}}, .position = {}};
}

std::optional<CompileError> CheckScript(std::string_view text, const OzrClassManager& classes) {
    ClassManagerHost host(classes);
    return CompileText(host, plat::NarrowFromUtf8(text), {}).error;
}

int CodePageOfScript(std::string_view bytes, const OzrClassManager& classes) {
    if (const int marked = TakeMark(bytes)) return marked;
    ClassManagerHost host(classes);
    OzrCompiler compiler(host);
    compiler.allowEncodingSwitch = true;
    OzrData code;
    compiler.Compile(code, {}, {}, EncodingLineOf(bytes, classes));
    return compiler.RequestedCodePage();
}
