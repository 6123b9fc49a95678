#include "designer/editor/aids/words.h"

#include "designer/editor/styles/word_list.h"
#include "engine/search/text_search.h"

#include <set>

namespace {

constexpr size_t longestWord = 77;

size_t WordEnd(std::string_view text, size_t at) {
    while (at < text.size() && IsWordByte(text[at])) ++at;
    return at;
}

} // namespace

bool IsWordByte(char byte) {
    return std::string_view("\t\n\r !\"#%&'()*+,-./:;<=>?@[\\]^`{|}~").find(byte) == std::string_view::npos;
}

std::string_view WordAt(std::string_view text, size_t position) {
    if (position >= text.size() || !IsWordByte(text[position])) return {};
    size_t begin = position;
    while (begin > 0 && IsWordByte(text[begin - 1])) --begin;
    return text.substr(begin, WordEnd(text, position) - begin);
}

std::string_view CutToLength(std::string_view text, size_t length) {
    while (length > 0 && length < text.size() && IsInsideCharacter(text[length])) --length;
    return text.substr(0, length);
}

std::string_view LastBytes(std::string_view text, size_t length) {
    if (text.size() <= length) return text;
    text.remove_prefix(text.size() - length);
    while (!text.empty() && IsInsideCharacter(text.front())) text.remove_prefix(1);
    return text;
}

std::string_view WordRoot(std::string_view before, std::string_view expressionCharacters) {
    const auto belongs = [&](char c) {
        return (c & 0x80) || (IsWordByte(c) && expressionCharacters.find(c) != expressionCharacters.npos);
    };
    size_t begin = before.size();
    while (begin > 0 && belongs(before[begin - 1])) --begin;
    return before.substr(begin);
}

std::vector<std::string> WordsLike(std::string_view text, size_t caret, std::string_view root) {
    if (root.empty()) return {};
    const Needle needle(std::string(root), false);
    std::set<std::pair<std::string, std::string_view>> found; // in lower case, and as written
    for (size_t at = needle.Find(text, 0); at != text.npos; at = needle.Find(text, at + root.size())) {
        if (at + root.size() == caret || (at > 0 && IsWordByte(text[at - 1]))) continue;
        const std::string_view rest = CutToLength(text.substr(at), longestWord);
        const std::string_view word = rest.substr(0, WordEnd(rest, 0));
        if (word.size() > root.size() && word.find('\0') == word.npos) found.emplace(LowerAscii(word), word);
    }
    std::vector<std::string> words;
    for (const auto& entry : found) words.emplace_back(entry.second);
    return words;
}
