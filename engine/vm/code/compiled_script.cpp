#include "engine/vm/code/compiled_script.h"

#include "platform/base/text/codepage.h"

namespace {

std::string ToEngine(std::string_view bytes, int codePage, std::optional<std::u16string>& decoded) {
    decoded = plat::FromCodePage(bytes, codePage);
    return decoded ? plat::ToNarrow(*decoded) : std::string(bytes);
}

CompiledScript Compile(OzrCompiler& compiler, std::string text, const SourcePosition& position) {
    CompiledScript script{.code = {}, .text = std::move(text), .error = {}, .debugInfo = {}};
    compiler.Compile(script.code, position.url, position.resourceId, script.text);
    script.error = compiler.Error();
    script.debugInfo = compiler.DebugInfo();
    return script;
}

} // namespace

CompiledScript CompileText(CompilerHost& host, std::string text, const SourcePosition& position) {
    OzrCompiler compiler(host);
    return Compile(compiler, std::move(text), position);
}

int TakeMark(std::string_view& bytes) {
    constexpr int utf8 = 65001, utf16 = 1200;
    if (bytes.starts_with("\xEF\xBB\xBF")) {
        bytes.remove_prefix(3);
        return utf8;
    }
    if (!bytes.starts_with("\xFF\xFE")) return 0;
    bytes = bytes.substr(2, (bytes.size() - 2) & ~size_t(1)); // half a character at the end is none
    return utf16;
}

CompiledScript CompileFile(CompilerHost& host, std::string_view bytes, const SourcePosition& position) {
    std::optional<std::u16string> decoded;
    const int marked = TakeMark(bytes);
    std::string text =
        marked != 0 ? ToEngine(bytes, marked, decoded) : std::string(bytes.substr(0, bytes.find('\0')));
    OzrCompiler compiler(host);
    compiler.allowEncodingSwitch = true;
    CompiledScript script = Compile(compiler, std::move(text), position);
    const int codePage = compiler.RequestedCodePage();
    if (codePage != 0 && script.code.IsUndefined()) {
        text = marked != 0 ? std::move(script.text) : ToEngine(bytes, codePage, decoded);
        script = CompileText(host, std::move(text), position);
    }
    if (host.HasDebugger()) script.decoded = std::move(decoded);
    return script;
}
