// The messages of one file by their numbers, and how arguments come into them.
#pragma once

#include "engine/core/object/context_services.h"
#include "xml/dom/xml_forward.h"

#include <unordered_map>

class MessageTexts {
public:
    // Adds those of a message file to what is there; a text of the same number gives way.
    void Add(xmlNode& document);
    const std::string* Find(int code) const; // null when absent

private:
    std::unordered_map<int, std::string> texts_;
};

// Puts the arguments in: "%s", "%d" and "%x" take the next one, "%2$s" the second one; one that is missing is
// empty. "\n" in the format breaks the line; arguments stay as they are.
std::string FormatMessage(std::string_view format, MessageArguments arguments);
