// The functions that expressions can call. Texts are counted and cut by bytes.
#pragma once

#include "xml/xpath/xpath_context.h"

#include <optional>

// No value when the function cannot work with its arguments, whose number the parser has checked.
std::optional<xmlXPathValue> xmlXPathCallFunction(int32_t function, const xmlXPathContext& context,
                                                  const std::vector<xmlXPathValue>& arguments);
