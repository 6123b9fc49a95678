// Turns the editor's regular expressions into those of the matching library.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// A set of characters.
class CodeSet {
public:
    void Add(char32_t first, char32_t last) { ranges_.emplace_back(first, last); }
    void Add(const CodeSet& other) {
        ranges_.insert(ranges_.end(), other.ranges_.begin(), other.ranges_.end());
    }
    void AddOtherCase();
    void AddTwins();
    CodeSet Complement() const; // holds no line ends: a match stays in its line
    CodeSet WithoutLineEnds() const;
    std::string Text() const; // with the square brackets

private:
    std::vector<std::pair<char32_t, char32_t>> ranges_;
};

class PatternTranslator {
public:
    // Throws PatternError.
    PatternTranslator(std::string_view pattern, bool matchCase);

    const std::string& Result() const { return result_; }

    // The longest text that every match must hold.
    const std::string& Needed() const { return needed_; }

private:
    char32_t Take();
    bool AtEnd() const { return at_ == pattern_.size(); }
    void Translate();
    void TakeEscape();
    void TakeRepeat(char32_t sign);
    void TakeBackReference(char32_t digit);
    char32_t TakeHex();
    std::optional<char32_t> TakeMember(CodeSet& set);
    CodeSet TakeSet();
    bool AddClass(char32_t letter, CodeSet& set) const;
    void AddLiteral(char32_t code);
    void AddAtom(std::string_view text);
    void AddMark(std::string_view text);
    void EndRun();

    std::string_view pattern_;
    bool matchCase_;
    size_t at_ = 0;
    std::string result_, needed_;
    std::string run_;        // literals in a row
    size_t lastLiteral_ = 0; // where the run's last character begins
    enum class Last { Mark, Atom, Repeat } last_ = Last::Mark;
    std::vector<int> openGroups_, closedGroups_;
    int groups_ = 0;
};
