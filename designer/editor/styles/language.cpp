#include "designer/editor/styles/language.h"

#include "designer/editor/styles/word_list.h"

namespace {

const std::string letters = "_abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ";
const std::string digits = "0123456789";

} // namespace

Language Language::OfExtension(std::string_view extension) {
    const std::string start = LowerAscii(extension.substr(0, 3));
    if (start == "ozr" || start == "ozx") {
        return {.isScript = true,
                .wordCharacters = letters + digits + "/$^",
                .expressionCharacters = letters + digits + "\"'$^[]+*-/&%!(),"};
    }
    const EditorProperties& properties = EditorProperties::BuiltIn();
    Language language;
    language.fileName = '.' + std::string(extension);
    language.name = properties.GetForFile("lexer.", language.fileName);
    language.wordCharacters = properties.GetForFile("word.characters.", language.fileName);
    language.expressionCharacters = language.wordCharacters.empty() ? letters : language.wordCharacters;
    language.braceStyle = properties.GetInt("braces." + language.name + ".style");
    language.blockStart = properties.GetStyleAndWords("block.start.", language.fileName);
    language.blockEnd = properties.GetStyleAndWords("block.end.", language.fileName);
    return language;
}
