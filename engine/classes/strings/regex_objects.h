// The classes RegexPattern, a regular expression, and RegexMatcher, which walks through its matches in one
// text.
#pragma once

#include "engine/classes/strings/regex_expression.h"
#include "engine/core/object/ozr_object.h"

class OzrRegexPatternObject : public OzrObject {
public:
    using OzrObject::OzrObject;
    OzrNode* Clone() const override { return new OzrRegexPatternObject(*this); }
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;

    // Null for an object that a script made with "new": it never matches.
    const std::shared_ptr<const RegexExpression>& Expression() const { return expression_; }

protected:
    OzrRegexPatternObject(const OzrRegexPatternObject& source) : OzrObject(source) {} // without an expression

private:
    bool Compile(std::span<OzrData> arguments, OzrData& result);
    bool MatchesWhole(std::span<OzrData> arguments, OzrData& result);
    bool MakeMatcher(OzrData& input, OzrData& result);
    bool Split(std::span<OzrData> arguments, OzrData& result);

    std::shared_ptr<const RegexExpression> expression_;
};

class OzrRegexMatcherObject : public OzrObject {
public:
    using OzrObject::OzrObject;
    OzrNode* Clone() const override { return new OzrRegexMatcherObject(*this); }
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;

    void Bind(OzrRegexPatternObject& pattern, const OzrData& input);

protected:
    OzrRegexMatcherObject(const OzrRegexMatcherObject& source) : OzrObject(source) {} // bound to nothing

private:
    void SetInput(const OzrData& text);
    void Reset();
    bool Keep(RegexExpression::Match match);
    bool FindNext();
    bool FindFrom(std::span<OzrData> start, OzrData& result);
    bool ReadGroup(int id, std::span<OzrData> group, OzrData& result);
    std::string_view NarrowPart(size_t start, size_t end) const; // of the input, by offsets in UTF-8
    std::string_view Tail() const { return NarrowPart(appended_, text_.Utf8().size()); }
    bool AppendReplacement(std::string_view replacement, std::string& text);
    bool Replace(OzrData& replacement, bool all, OzrData& result);

    std::shared_ptr<const RegexExpression> expression_;
    RegexText text_;
    RegexExpression::Match match_; // empty: none
    size_t next_ = 0;              // where the next search starts
    size_t appended_ = 0;          // how far replacements have copied the text
};

extern const OzrClassEntry regexPatternClass;
extern const OzrClassEntry regexMatcherClass;
