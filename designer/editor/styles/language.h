// How the text of a kind of file is built, as far as the editor's aids care.
#pragma once

#include "designer/editor/styles/editor_properties.h"

struct Language {
    static Language OfExtension(std::string_view extension); // without the point

    bool isScript = false;
    std::string name;     // of the component's lexer; empty for scripts and for plain text
    std::string fileName; // by which its properties are found

    std::string wordCharacters;       // for a double click; empty for the component's own
    std::string expressionCharacters; // for completion
    int braceStyle = 10;              // 0: braces count in every style
    StyleAndWords blockStart{10, "{"}, blockEnd{10, "}"};
    StyleAndWords statementIndent{5, "if else while for case default with"};

    bool OpensBlocksWithColon() const { return name == "python"; }
};
