// The URLs with which a context begins.
#pragma once

#include <string>
#include <string_view>

// Of one that somebody has typed, in UTF-8. What narrow text lacks is marked in files' names and escaped for
// servers.
std::string NarrowUrl(std::string_view typed);

// With a scheme, an absolute path for files, and "menu.ozr" where a server is asked for a folder.
std::string NormalStartUrl(std::string_view url);

// Of a script text that script code evaluates: it lies beside the script of that URL.
std::string EvaluatedUrl(std::string_view scriptUrl);

// Of the file that prepares the root object, when the host's base folder (a native path) has one; else empty.
std::string RootHandlerUrl(const std::string& baseFolder);

// A text as a script writes it, in quotes.
std::string QuotedForScript(std::string_view text);
