// Tells which lexer, keywords and colours a file gets that is no script. See editor.properties.
#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>

// Marks where a block begins or ends: a list of words, or one sign.
struct StyleAndWords {
    int style = 0;
    std::string words;
};

class EditorProperties {
public:
    static const EditorProperties& BuiltIn();

    void ReadFromText(std::string_view text);

    std::string_view Get(std::string_view key) const; // as written
    std::string GetExpanded(std::string_view key) const;
    int GetInt(std::string_view key) const;

    // The value of the key that goes on, behind the base, with patterns that the file's name matches.
    std::string GetForFile(std::string_view keyBase, std::string_view fileName) const;
    StyleAndWords GetStyleAndWords(std::string_view keyBase, std::string_view fileName) const;

private:
    std::string_view FindForFile(std::string_view keyBase, std::string_view fileName) const;

    std::map<std::string, std::string, std::less<>> values_;
};

// The decimal number with which a text begins, else 0.
int LeadingNumber(std::string_view text);
