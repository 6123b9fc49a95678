#include "designer/editor/styles/script_lexer.h"

#include "engine/core/value/ozr_keywords.h"
#include "platform/base/text/ascii.h"

#include <utility>

namespace {

constexpr size_t longestWord = 99;

using plat::IsDigit;

constexpr bool IsNamePart(char c) {
    const int lower = c | 32;
    return (c & 0x80) || (lower >= 'a' && lower <= 'z') || IsDigit(c) || c == '_' || c == '$';
}

constexpr bool IsSign(char c) {
    return c > ' ' && std::string_view("!%&()*+,-./:;<=>?[]^{|}~").find(c) != std::string_view::npos;
}

bool AnnouncesClass(std::string_view word) {
    return word == "new" || word == "extends";
}

// A run that starts at a later line must colour as one from the top does.
bool FollowsAnnouncement(const LexRange& range) {
    if (range.initialStyle != OzrStyle::plain) return false;
    size_t end = range.start;
    while (end > 0 && IsWhite(range.text[end - 1])) --end;
    size_t begin = end;
    while (begin > 0 && IsNamePart(range.text[begin - 1])) --begin;
    return AnnouncesClass(LowerAscii(range.text.substr(begin, end - begin)));
}

class Scanner {
public:
    Scanner(const LexRange& range, const OzrWords& words)
        : range_(range),
          words_(words),
          at_(range.start),
          segment_(range.start),
          state_(range.initialStyle == OzrStyle::openString ? OzrStyle::plain : range.initialStyle),
          isAfterNew_(FollowsAnnouncement(range)) {}

    std::string Run() {
        styles_.reserve(range_.end - range_.start);
        for (; at_ < range_.end; ++at_) {
            if (JoinsLines()) continue;
            Continue();
            if (state_ == OzrStyle::plain && at_ < range_.end) Begin();
        }
        Enter(OzrStyle::plain);
        return std::move(styles_);
    }

private:
    char Ahead(size_t count) const {
        return at_ + count < range_.text.size() ? range_.text[at_ + count] : ' ';
    }

    // Colours what lies before the present byte with the state that ends.
    void Enter(char state) {
        const size_t end = std::min(at_, range_.end);
        styles_.append(end - segment_, state_);
        segment_ = end;
        state_ = state;
    }

    void EndBehind(size_t count) {
        at_ += count;
        Enter(OzrStyle::plain);
    }

    bool JoinsLines() {
        if (Ahead(0) != '\\' || (Ahead(1) != '\n' && Ahead(1) != '\r')) return false;
        at_ += Ahead(1) == '\r' && Ahead(2) == '\n' ? size_t{2} : size_t{1};
        return true;
    }

    void Continue() {
        const char c = Ahead(0);
        switch (state_) {
        case OzrStyle::sign: return EndBehind(0);
        case OzrStyle::number:
            if (!IsNamePart(c) && c != '.') EndBehind(0);
            return;
        case OzrStyle::identifier:
            if (IsNamePart(c)) return;
            state_ = Classify();
            return EndBehind(0);
        case OzrStyle::comment:
            if (c == '*' && Ahead(1) == '/') EndBehind(2);
            return;
        case OzrStyle::string:
            if (at_ > 0 && EndsLine(range_.text, at_ - 1)) Enter(OzrStyle::string);
            return ContinueString('"');
        case OzrStyle::quoted: return ContinueString('\'');
        default: return;
        }
    }

    void ContinueString(char quote) {
        const char c = Ahead(0), next = Ahead(1);
        if (c == '\\' && (next == '"' || next == '\'' || next == '\\')) {
            ++at_;
        } else if (c == quote) {
            EndBehind(1);
        } else if (EndsLine(range_.text, at_)) {
            state_ = OzrStyle::openString;
            EndBehind(1);
        }
    }

    char Classify() {
        const std::string word =
            LowerAscii(range_.text.substr(segment_, std::min(at_ - segment_, longestWord)));
        if (std::exchange(isAfterNew_, false))
            return words_.classes.Has(word) ? OzrStyle::className : OzrStyle::identifier;
        isAfterNew_ = AnnouncesClass(word);
        if (isAfterNew_ || words_.statements.Has(word)) return OzrStyle::keyword;
        if (words_.classes.Has(word) && IsClassNameUse(range_.text.substr(at_))) return OzrStyle::className;
        if (words_.members.Has(word)) return OzrStyle::member;
        return words_.constants.Has(word) ? OzrStyle::constant : OzrStyle::identifier;
    }

    char StateThatBegins() const {
        const char c = Ahead(0);
        if (IsDigit(c) || (c == '.' && IsDigit(Ahead(1)))) return OzrStyle::number;
        if (IsNamePart(c) || c == '@') return OzrStyle::identifier;
        if (c == '/' && Ahead(1) == '*') return OzrStyle::comment;
        if (c == '"') return OzrStyle::string;
        if (c == '\'') return OzrStyle::quoted;
        return IsSign(c) ? OzrStyle::sign : OzrStyle::plain;
    }

    void Begin() {
        const char state = StateThatBegins();
        if (state == OzrStyle::plain) return;
        Enter(state);
        if (state != OzrStyle::identifier) isAfterNew_ = false;
        if (state == OzrStyle::comment) ++at_; // the star that opens cannot also close
    }

    const LexRange& range_;
    const OzrWords& words_;
    size_t at_, segment_;
    char state_;
    bool isAfterNew_;
    std::string styles_;
};

} // namespace

const std::vector<std::string>& StatementKeywords() {
    static const std::vector<std::string> words = [] {
        std::vector<std::string> used = {"//"};
        for (const OzrKeyword& keyword : OzrKeywords())
            if (!keyword.IsReserved()) used.emplace_back(keyword.word);
        return used;
    }();
    return words;
}

bool IsClassNameUse(std::string_view rest) {
    if (rest.starts_with('.')) return true;
    for (const char c : rest) {
        if (IsNamePart(c) || c == '@' || c == ':') return true;
        if (c == '"' || c == '\'' || IsSign(c)) return false;
    }
    return false;
}

std::string ColourOzrText(const LexRange& range, const OzrWords& words) {
    return Scanner(range, words).Run();
}

std::vector<int> FoldOzrText(const LexRange& range, std::string_view styles, int firstLevel,
                             FoldOptions options) {
    std::vector<int> levels;
    FoldCounter counter(firstLevel, options);
    for (size_t i = 0; i < styles.size(); ++i) {
        const char c = range.text[range.start + i];
        const bool endsLine = EndsLine(range.text, range.start + i);
        if (options.comments && styles[i] == OzrStyle::comment) {
            if ((i == 0 ? range.initialStyle : styles[i - 1]) != OzrStyle::comment)
                counter.Step(1);
            else if (!endsLine && (i + 1 == styles.size() || styles[i + 1] != OzrStyle::comment))
                counter.Step(-1);
        }
        if (styles[i] == OzrStyle::sign && (c == '{' || c == '}')) counter.Step(c == '{' ? 1 : -1);
        counter.See(c);
        if (endsLine) levels.push_back(counter.EndLine());
    }
    if (range.end == range.text.size()) levels.push_back(counter.EndLine());
    return levels;
}

ScriptLexer::ScriptLexer() {
    std::string statements;
    for (const std::string& word : StatementKeywords()) statements += word + ' ';
    words_.statements = WordList(statements);
}

void ScriptLexer::SetNames(std::string_view classes, std::string_view members, std::string_view constants) {
    words_.classes = WordList(classes);
    words_.members = WordList(members);
    words_.constants = WordList(constants);
}
