#include "engine/lang/ozr_compiler.h"

#include "engine/core/classes/targets_with.h"
#include "engine/core/value/ozr_errors.h"
#include "platform/base/text/number_text.h"

#include <algorithm>

namespace {

constexpr double apiVersion = 4.45;

struct Encoding {
    std::string_view name; // in lower case
    int codePage;
};
constexpr Encoding encodings[] = {
    {"utf-8", 65001},     {"utf8", 65001},   {"utf-16", 1200},   {"utf-16le", 1200},
    {"utf-16be", 1201},   {"sjis", 932},     {"shift_jis", 932}, {"shiftjis", 932},
    {"iso-8859-1", 1252}, {"euc-jp", 51932}, {"eucjp", 51932},
};

int EncodingCodePage(std::string_view name) {
    std::string lower(name);
    std::transform(lower.begin(), lower.end(), lower.begin(),
                   [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c; });
    for (const Encoding& row : encodings) {
        if (row.name == lower) return row.codePage;
    }
    return 0;
}

} // namespace

void OzrCompiler::Begin(std::string_view url, std::string_view resourceId, std::string_view text) {
    url_ = url;
    resourceId_ = resourceId;
    lexer_.emplace(text, OzrLexer::Bytes::Narrow, host_.HasClassKeywords());
    lexer_->resourceTexts = [this](std::string_view name) { return host_.ResourceText(url_, name); };
    function_.returnLabel = labels_.Add(); // a return outside of functions ends the script
}

bool OzrCompiler::Compile(OzrData& code, std::string_view url, std::string_view resourceId,
                          std::string_view text) {
    code.SetUndefined();
    Begin(url, resourceId, text);
    OzrAsmCode body;
    if (!ParseScript(body)) return false;

    OzrAsmCode script = BeginCode();
    if (!names_.Symbols().empty()) {
        script.Write(Op::DefSym, static_cast<int32_t>(names_.Symbols().size()));
        for (const std::string& symbol : names_.Symbols()) script.WriteItem(symbol);
    }
    script.Append(std::move(body));
    labels_.Place(function_.returnLabel, script);
    script.Write(Op::Unlink);
    EndFunction(0);
    if (!script.ResolveJumps(labels_)) return Fail(OzrErrors::UnresolvedJump, "parse");
    code.SetBytecode(std::string(script.Bytes()));
    return true;
}

bool OzrCompiler::ParseScript(OzrAsmCode& body) {
    for (int token = Next(); token != Tok::End; token = Next()) {
        if (!(token == Tok::Hash ? ParseDirective(body) : ParseStatement(body, token))) return false;
    }
    return true;
}

std::optional<CompileError> OzrCompiler::CheckExpression(std::string_view text) {
    // An open comment, an open string and Ctrl-Z swallow what follows, so something has to follow.
    const std::string statement = std::string(text) + ';';
    Begin({}, {}, statement);
    OzrAsmCode code;
    if (ParseExpression(code, Next())) {
        if (Next() == Tok::End)
            Fail(OzrErrors::SemicolonMissing);
        else if (lexer_->Current().begin != text.size())
            FailAtToken(OzrErrors::UnexpectedToken);
    }
    lexer_.reset();
    return error_;
}

bool OzrCompiler::ParseDirective(OzrAsmCode& code) {
    EmitSourcePos(code);
    if (Next() != Tok::Identifier) return true;
    const std::string_view name = lexer_->Text();
    if (name == "agent" || name == "ozr") return ParseVersionDirective(name);
    if (name == "encoding" && TargetsWith::encodingDirective.Holds(host_.ApiWord()))
        return ParseEncodingDirective();
    return Fail(OzrErrors::UnknownDirective, name);
}

bool OzrCompiler::ParseVersionDirective(std::string_view name) {
    const int token = Next();
    if (token != Tok::Integer && token != Tok::Number && token != Tok::Fixed)
        return Fail(OzrErrors::WrongDirective, name);
    const bool isAgent = name == "agent";
    const double current = isAgent ? host_.AgentVersion() : apiVersion;
    const double required = lexer_->Number();
    if (current == 0 || required <= current) return true;
    return Fail(OzrErrors::NeedsLaterVersion, plat::FormatDecimal(required, 3),
                isAgent ? "yoxbrowser" : "OZR");
}

bool OzrCompiler::ParseEncodingDirective() {
    const int token = Next();
    if (!allowEncodingSwitch) return true;
    const int codePage = token == Tok::String ? EncodingCodePage(lexer_->Text()) : 0;
    if (codePage == 0) return Fail(OzrErrors::WrongDirective, "encoding");
    requestedCodePage_ = codePage;
    return false;
}

bool OzrCompiler::NextIs(int token) {
    if (Next() == token) return true;
    lexer_->UngetToken();
    return false;
}

bool OzrCompiler::Expect(int token, int error, std::string_view first, std::string_view second) {
    return Next() == token || Fail(error, first, second);
}

bool OzrCompiler::Fail(int code, std::string_view first, std::string_view second) {
    if (!error_) {
        error_ = {.code = code,
                  .arguments = {std::string(first), std::string(second)},
                  .position = {url_, resourceId_, lastPosition_}};
    }
    return false;
}

OzrAsmCode OzrCompiler::BeginCode() const {
    OzrAsmCode code;
    code.Write(Op::Link, function_.slots);
    if (host_.HasDebugger()) code.Write(Op::SrcRid, resourceId_);
    code.Write(Op::SrcRes, url_);
    return code;
}

void OzrCompiler::EmitSourcePos(OzrAsmCode& code) {
    const auto position = static_cast<int32_t>(lexer_->Cursor());
    if (position == lastPosition_) return;
    code.Write(Op::SrcPos, position);
    lastPosition_ = position;
}

void OzrCompiler::EmitStatementMark(OzrAsmCode& code) {
    lastPosition_ = static_cast<int32_t>(lexer_->Cursor());
    code.Write(Op::SrcEos, lastPosition_);
}

int32_t OzrCompiler::AddVariable(std::string_view name, int32_t declaredAt) {
    names_.AddVariable(name, ++function_.slots, declaredAt);
    return function_.slots;
}

void OzrCompiler::DropVariables(size_t count) {
    while (names_.VariableCount() > count) {
        const OzrNameTable::Variable& variable = names_.LastVariable();
        if (host_.HasDebugger()) {
            function_.debug.variables.push_back(
                {variable.name, variable.slot, variable.declaredAt, static_cast<int32_t>(lexer_->Cursor())});
        }
        names_.DropLastVariable();
    }
}

void OzrCompiler::EndFunction(int32_t from) {
    DropVariables(function_.firstVariable);
    if (!host_.HasDebugger()) return;
    debugInfo_.resourceId = resourceId_;
    debugInfo_.url = url_;
    function_.debug.from = from;
    function_.debug.to = lastPosition_;
    debugInfo_.functions.push_back(std::move(function_.debug));
}
