// One script compiled: from a text in the engine's code page, or from the bytes of a file.
#pragma once

#include "engine/lang/ozr_compiler.h"

struct CompiledScript {
    OzrData code;     // undefined when it does not compile
    std::string text; // as the compiler read it: positions count its bytes
    std::optional<CompileError> error;
    ScriptDebugInfo debugInfo;               // with a debugger only
    std::optional<std::u16string> decoded{}; // likewise, of a file that was not in the engine's code page
};

CompiledScript CompileText(CompilerHost& host, std::string text, const SourcePosition& position);

// Takes the byte-order mark away, and answers the code page that it stands for; 0 without one.
int TakeMark(std::string_view& bytes);

// The file may begin with a byte-order mark; else it may name its encoding in a line: #encoding "utf-8"
CompiledScript CompileFile(CompilerHost& host, std::string_view bytes, const SourcePosition& position);
