#include "designer/editor/styles/editor_properties.h"

#include "designer/base/texts/built_in_files.h"
#include "designer/editor/styles/word_list.h"

#include <algorithm>
#include <charconv>

namespace {

constexpr size_t longestLine = 59'999;
constexpr int plainExpansions = 100, fileExpansions = 1000;

bool IsLineEnd(char c) {
    return c == '\r' || c == '\n';
}

std::string_view WithoutIndent(std::string_view line) {
    return line.substr(std::min(line.find_first_not_of(" \t"), line.size()));
}

// A backslash at the end of a line joins the next one to it.
std::string TakeLine(std::string_view& text) {
    std::string line;
    bool skipsEnds = true;
    while (!text.empty() && line.size() < longestLine) {
        const char c = text.front();
        text.remove_prefix(1);
        if (IsLineEnd(c) && !skipsEnds) break;
        if (IsLineEnd(c)) continue;
        skipsEnds = c == '\\' && !text.empty() && IsLineEnd(text.front());
        if (!skipsEnds) line += c;
    }
    return line;
}

template <class Lookup>
std::string Expand(std::string_view value, int limit, Lookup lookup) {
    std::string text(value);
    for (size_t begin = text.find("$("); begin != text.npos && limit-- > 0; begin = text.find("$(", begin)) {
        const size_t end = text.find(')', begin);
        if (end == text.npos) break;
        text.replace(begin, end + 1 - begin,
                     lookup(std::string_view(text).substr(begin + 2, end - begin - 2)));
    }
    return text;
}

bool MatchesAny(std::string_view patterns, std::string_view fileName) {
    return std::ranges::any_of(SplitWords(patterns, ";"), [&](std::string_view pattern) {
        if (!pattern.starts_with('*')) return pattern == fileName;
        return LowerAscii(fileName).ends_with(LowerAscii(pattern.substr(1)));
    });
}

} // namespace

int LeadingNumber(std::string_view text) {
    text = WithoutIndent(text);
    int number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

const EditorProperties& EditorProperties::BuiltIn() {
    static const EditorProperties properties = [] {
        EditorProperties read;
        read.ReadFromText(ReadBuiltIn("designer/editor/data/editor.properties"));
        return read;
    }();
    return properties;
}

void EditorProperties::ReadFromText(std::string_view text) {
    bool applies = true;
    while (!text.empty()) {
        const std::string whole = TakeLine(text);
        const std::string_view line = WithoutIndent(whole);
        if (line.size() == whole.size()) applies = true;
        if (whole.starts_with("if ")) {
            applies = GetInt(line.substr(3)) != 0;
        } else if (applies && !line.empty() && !line.starts_with('#')) {
            const size_t equals = line.find('=');
            values_[std::string(line.substr(0, equals))] =
                equals == line.npos ? "1" : line.substr(equals + 1);
        }
    }
}

std::string_view EditorProperties::Get(std::string_view key) const {
    const auto found = values_.find(key);
    return found == values_.end() ? std::string_view() : found->second;
}

std::string EditorProperties::GetExpanded(std::string_view key) const {
    return Expand(Get(key), plainExpansions, [this](std::string_view name) { return Get(name); });
}

int EditorProperties::GetInt(std::string_view key) const {
    return LeadingNumber(GetExpanded(key));
}

// Patterns win over the bare base; among them, the first key in the order of the alphabet.
std::string_view EditorProperties::FindForFile(std::string_view keyBase, std::string_view fileName) const {
    for (auto entry = values_.lower_bound(keyBase);
         entry != values_.end() && entry->first.starts_with(keyBase); ++entry) {
        const std::string patterns =
            Expand(std::string_view(entry->first).substr(keyBase.size()), plainExpansions,
                   [this](std::string_view name) { return Get(name); });
        if (MatchesAny(patterns, fileName)) return entry->second;
    }
    return Get(keyBase);
}

std::string EditorProperties::GetForFile(std::string_view keyBase, std::string_view fileName) const {
    return Expand(FindForFile(keyBase, fileName), fileExpansions, [&](std::string_view name) {
        return name == keyBase ? std::string_view() : FindForFile(name, fileName);
    });
}

StyleAndWords EditorProperties::GetStyleAndWords(std::string_view keyBase, std::string_view fileName) const {
    const std::string value = GetForFile(keyBase, fileName);
    const size_t blank = value.find(' ');
    return {LeadingNumber(value), blank == value.npos ? "" : value.substr(blank + 1)};
}
