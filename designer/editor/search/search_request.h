// A text to seek, as typed, made ready for matching.
#pragma once

#include "designer/editor/search/search_state.h"
#include "engine/search/text_search.h"

#include <memory>

// With its escapes expanded. No value when that gives no UTF-8: it then finds nothing and replaces nothing.
std::optional<std::string> ExpandSearchText(const QString& typed, const SearchOptions& options);

// The same search as that of find in files. Throws PatternError.
std::unique_ptr<TextSearch> MakeSearch(const std::string& text, const SearchOptions& options);

// The form in which a text is found when escapes are on.
QString EscapeText(const QString& text);

struct PatternError;
QString PatternReason(const PatternError& error); // in the user's language
