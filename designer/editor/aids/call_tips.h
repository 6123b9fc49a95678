// The prototype of the function that is being called, with its description on further lines.
#pragma once

#include <string>

class ScriptLookup;
struct SplitExpression;

// The expression's prefix is the function's name. Empty when nothing is so named.
std::string CallTipOf(const ScriptLookup& lookup, const SplitExpression& function);
