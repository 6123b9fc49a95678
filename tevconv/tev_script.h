// A Tev test script made from an access log: a header, a page for each request, and an end tag.
#pragma once

#include <optional>
#include <string>

struct TevTemplates {
    std::string header; // copied as it is
    std::string page;   // its TARROW_PAGE_... words are replaced for each request
};

// All texts but the log are narrow and have LF at their line ends. No value when the log is no XML.
std::optional<std::string> MakeTevScript(const char* httplog, const TevTemplates& templates);

// As ASCII: markup characters as entities, everything else outside of it as references to UTF-16 units.
std::string EscapeForTev(const std::string& text);
