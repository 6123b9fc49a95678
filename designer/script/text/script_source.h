// Between the designer's UTF-8 and what the compiler reads.
#pragma once

#include "engine/lang/compiler_host.h"

class OzrClassManager;

// The text as a script writes it, with its quotes.
std::string ScriptString(std::string_view text);

// Nothing when the text is exactly one expression, exactly one name, a whole script.
std::optional<CompileError> CheckExpression(std::string_view text, const OzrClassManager& classes);
std::optional<CompileError> CheckName(std::string_view text, const OzrClassManager& classes);
std::optional<CompileError> CheckScript(std::string_view text, const OzrClassManager& classes);

// The code page in which the runtime reads the file: as its mark says, else "#encoding". 0 means Shift_JIS,
// since neither is there.
int CodePageOfScript(std::string_view bytes, const OzrClassManager& classes);
