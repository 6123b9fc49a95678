#include "engine/archive/comment_cutter.h"

#include "platform/base/text/codepage.h"

#include <algorithm>
#include <array>
#include <string_view>
#include <type_traits>

namespace {

struct LiteralType {
    std::string_view word, opening, closing;
};

constexpr std::array<LiteralType, 3> literalTypes = {{
    {"csv", "{", "}"},
    {"xml", "<<-", "->>"},
    {"json", "<<-", "->>"},
}};

// After any other word a name is being declared or chosen, not a literal begun.
constexpr std::array<std::string_view, 6> wordsBeforeValues = {"return", "case", "throw", "in", "do", "else"};

// Encodings in which a byte below 0x80 can be the second half of a character.
constexpr std::array<std::string_view, 3> doubleByteEncodings = {"sjis", "shift_jis", "shiftjis"};

template <class Char>
bool EqualsWord(std::basic_string_view<Char> text, std::string_view word) {
    const auto same = [](Char c, char w) {
        return c == Char(w) || (c >= 'A' && c <= 'Z' && c + 32 == Char(w));
    };
    return std::equal(text.begin(), text.end(), word.begin(), word.end(), same);
}

template <class Char, class Words>
bool IsOneOf(std::basic_string_view<Char> text, const Words& words) {
    return std::any_of(words.begin(), words.end(),
                       [&](std::string_view word) { return EqualsWord(text, word); });
}

template <class Char>
bool IsBlank(Char c) {
    return c == ' ' || (c >= '\t' && c <= '\r');
}

// As much of the script's grammar as it takes to tell comments from data.
template <class Char>
class ScriptScanner {
public:
    enum class Kind { End, Comment, Word, Text, Sign, LiteralBody };

    ScriptScanner(std::basic_string_view<Char> text, bool doubleByte, size_t start = 0)
        : text_(text), doubleByte_(doubleByte), at_(start) {}

    Kind Next() {
        SkipBlanks();
        if (at_ == bodyBegin_) {
            begin_ = at_;
            at_ = bodyEnd_;
            return previousKind_ = Kind::LiteralBody;
        }
        const Kind kind = Scan();
        if (kind == Kind::Word || kind == Kind::Sign) LookForLiteral(kind);
        if (kind != Kind::Comment) {
            previousKind_ = kind;
            previous_ = Token();
        }
        return kind;
    }

    size_t Begin() const { return begin_; }
    size_t End() const { return at_; }
    std::basic_string_view<Char> Token() const { return text_.substr(begin_, at_ - begin_); }
    bool IsClosed() const { return closed_; }

private:
    void SkipBlanks() {
        while (at_ < text_.size() && IsBlank(text_[at_])) ++at_;
    }

    size_t Length(size_t at) const {
        if constexpr (sizeof(Char) == 1) return doubleByte_ ? plat::CharLength(text_, at) : 1;
        return 1;
    }

    bool StartsWith(std::string_view sign) const {
        const auto rest = text_.substr(at_, sign.size());
        return std::equal(rest.begin(), rest.end(), sign.begin(), sign.end());
    }

    Kind Scan() {
        begin_ = at_;
        if (at_ == text_.size()) return Kind::End;
        if (StartsWith("/*")) return ScanComment();
        if (text_[at_] == '"') return ScanText();
        if (IsWordStart(text_[at_])) return ScanWord();
        at_ += StartsWith("<<") || StartsWith("//") ? 2 : Length(at_);
        return Kind::Sign;
    }

    // Both signs are never the second byte of a character, so every byte can be looked at.
    Kind ScanComment() {
        constexpr Char end[] = {'*', '/'};
        const size_t found = text_.find(end, at_ + 2, 2);
        closed_ = found != text_.npos;
        at_ = closed_ ? found + 2 : text_.size();
        return Kind::Comment;
    }

    Kind ScanText() {
        for (++at_; at_ < text_.size() && text_[at_] != '"'; at_ += Length(at_))
            if (text_[at_] == '\\' && at_ + 1 < text_.size()) ++at_;
        at_ = std::min(at_ + 1, text_.size());
        return Kind::Text;
    }

    static bool IsWordStart(Char c) {
        const unsigned code = static_cast<std::make_unsigned_t<Char>>(c);
        return (code | 32) - 'a' < 26u || code == '_' || code == '$' || code >= 0x80;
    }

    Kind ScanWord() {
        while (at_ < text_.size() && (IsWordStart(text_[at_]) || (text_[at_] >= '0' && text_[at_] <= '9')))
            at_ += Length(at_);
        return Kind::Word;
    }

    bool NamesSomething() const {
        if (previousKind_ == Kind::Word) return !IsOneOf(previous_, wordsBeforeValues);
        return previousKind_ == Kind::Sign && EqualsWord(previous_, ".");
    }

    // A type's word begins a literal; a bracket or brace after "<<" begins one of the first type.
    void LookForLiteral(Kind kind) {
        const size_t begin = begin_, end = at_;
        if (kind == Kind::Word && !NamesSomething()) {
            for (const LiteralType& type : literalTypes)
                if (EqualsWord(Token(), type.word)) FindBody(type);
        } else if (kind == Kind::Sign && EqualsWord(Token(), "<<")) {
            FindBody(literalTypes[0]);
        }
        begin_ = begin;
        at_ = end;
    }

    // An optional list of names in brackets, the opening sign, and all up to the first closing sign.
    void FindBody(const LiteralType& type) {
        const size_t start = at_;
        if (ScanCode() == Kind::Sign && EqualsWord(Token(), "(")) {
            while (ScanCode() == Kind::Word || EqualsWord(Token(), ",") || EqualsWord(Token(), ".")) {
            }
            if (!EqualsWord(Token(), ")")) return;
        } else {
            at_ = start;
        }
        SkipBlanks();
        if (!StartsWith(type.opening)) return;
        bodyBegin_ = at_;
        at_ += type.opening.size();
        while (at_ < text_.size() && !StartsWith(type.closing)) at_ += Length(at_);
        bodyEnd_ = std::min(at_ + type.closing.size(), text_.size());
    }

    Kind ScanCode() {
        Kind kind;
        do {
            SkipBlanks();
            kind = Scan();
        } while (kind == Kind::Comment);
        return kind;
    }

    std::basic_string_view<Char> text_;
    bool doubleByte_;
    size_t at_, begin_ = 0;
    size_t bodyBegin_ = std::string_view::npos, bodyEnd_ = 0; // of the literal that comes next
    bool closed_ = false;                                     // whether the comment has an end
    Kind previousKind_ = Kind::End;
    std::basic_string_view<Char> previous_;
};

template <class Char>
bool Strip(std::basic_string<Char>& script, bool doubleByte, size_t start) {
    using Scanner = ScriptScanner<Char>;
    constexpr Char textEnds[] = {0, 26};
    const size_t length = std::min(script.find_first_of(textEnds, 0, 2), script.size());
    Scanner scanner(std::basic_string_view<Char>(script).substr(0, length), doubleByte, start);
    std::basic_string<Char> out;
    size_t kept = 0;
    bool removed = false;
    // Comments part what stands before and behind them, so something else has to.
    const auto keepUntil = [&](size_t end) {
        const bool isInside = out.size() > start && kept < end && kept < length;
        if (isInside && !IsBlank(out.back()) && !IsBlank(script[kept])) out += Char(' ');
        out.append(script, kept, end - kept);
    };
    for (auto kind = scanner.Next(); kind != Scanner::Kind::End; kind = scanner.Next()) {
        if (kind != Scanner::Kind::Comment) continue;
        keepUntil(scanner.Begin());
        kept = scanner.End();
        removed |= scanner.IsClosed();
    }
    if (kept == 0) return false;
    keepUntil(script.size());
    script = std::move(out);
    return removed;
}

// The text of the header directive "#encoding", which holds for the whole script.
bool NamesOtherEncoding(const std::string& script) {
    using Scanner = ScriptScanner<char>;
    Scanner scanner(script, true);
    int matched = 0;
    for (auto kind = scanner.Next(); kind != Scanner::Kind::End; kind = scanner.Next()) {
        if (kind == Scanner::Kind::Comment) continue;
        if (matched == 2 && kind == Scanner::Kind::Text) {
            std::string_view name = scanner.Token().substr(1);
            return !IsOneOf(name.substr(0, name.find('"')), doubleByteEncodings);
        }
        matched = scanner.Token() == "#" ? 1 : matched == 1 && scanner.Token() == "encoding" ? 2 : 0;
    }
    return false;
}

template <class Char>
bool EndsInComment(std::basic_string_view<Char> script, bool doubleByte, size_t start) {
    using Scanner = ScriptScanner<Char>;
    Scanner scanner(script, doubleByte, start);
    bool isOpen = false;
    for (auto kind = scanner.Next(); kind != Scanner::Kind::End; kind = scanner.Next())
        isOpen = kind == Scanner::Kind::Comment && !scanner.IsClosed();
    return isOpen;
}

// Two bytes a unit behind the mark; an odd last byte is no text.
bool StripWide(std::string& script, bool highByteFirst) {
    std::u16string units(script.size() / 2, u'\0');
    const auto high = [&](size_t i) { return 2 * i + (highByteFirst ? 0 : 1); };
    const auto low = [&](size_t i) { return 2 * i + (highByteFirst ? 1 : 0); };
    for (size_t i = 0; i < units.size(); ++i)
        units[i] = static_cast<char16_t>(static_cast<uint8_t>(script[high(i)]) << 8 |
                                         static_cast<uint8_t>(script[low(i)]));
    const bool removed = Strip(units, false, 1);
    script.resize(units.size() * 2);
    for (size_t i = 0; i < units.size(); ++i) {
        script[high(i)] = static_cast<char>(units[i] >> 8);
        script[low(i)] = static_cast<char>(units[i]);
    }
    return removed;
}

} // namespace

bool IsCutOff(const std::string& script) {
    constexpr char dosEnd = 26;
    if (script.starts_with("\xFF\xFE") || script.starts_with("\xFE\xFF")) return false; // too rare to look at
    if (script.find('\0') != script.npos) return true;
    const std::string_view text = std::string_view(script).substr(0, script.find(dosEnd));
    const bool isUtf8 = script.starts_with("\xEF\xBB\xBF");
    return EndsInComment(text, !isUtf8 && !NamesOtherEncoding(script), isUtf8 ? 3 : 0);
}

bool StripBlockComments(std::string& script) {
    if (script.starts_with("\xFF\xFE")) return StripWide(script, false);
    if (script.starts_with("\xFE\xFF")) return StripWide(script, true);
    if (script.starts_with("\xEF\xBB\xBF")) return Strip(script, false, 3);
    return Strip(script, !NamesOtherEncoding(script), 0);
}
