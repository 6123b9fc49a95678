// The structure of a script as XML, for document generators. Its texts, in order, are the script.
#pragma once

#include "designer/script/text/ozr_script_document.h"

#include <functional>

class OzrData;

// False when the expression has no value, or could change something.
using ValueEvaluator = std::function<bool(std::string_view expression, OzrData& value)>;

// UTF-8. With an evaluator, properties also say what their values come to.
std::string StructureXml(const OzrScriptDocument& document, const ValueEvaluator& evaluate = {});

// The element of one definition alone.
std::string DefinitionXml(const OzrScriptDocument& document, const Definition& definition);
