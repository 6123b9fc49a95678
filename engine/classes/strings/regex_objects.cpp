#include "engine/classes/strings/regex_objects.h"

#include "engine/classes/documents/table_of_texts.h"
#include "engine/classes/errors/func_errors.h"
#include "engine/classes/member_rows.h"
#include "engine/core/object/ozr_object_manager.h"
#include "platform/base/text/codepage.h"

#include <algorithm>

namespace {

enum : int {
    FlagsProperty = 71,
    PatternProperty = 72,
    GroupCountProperty = 90,

    SplitMethod = 144,
    CompileMethod = 221,
    MatcherMethod = 223,
    MatchesMethod = 224,
    PatternMethod = 225,
    GetPattern = 227,
    AppendReplacementMethod = 230,
    AppendTail,
    End,
    Find,
    Group,
    LookingAt = 236,
    ReplaceAll = 238,
    ReplaceFirst,
    ResetMethod,
    Start,
    GetInputString = 243,
};

constexpr OzrPropertyEntry patternProperties[] = {
    ReadOnly("Pattern", PropertyId::Value, OzrDataType::String),
    ReadOnly("Flags", FlagsProperty, OzrDataType::Integer),
};
constexpr OzrMethodEntry patternMethods[] = {
    Reads("matcher", MatcherMethod, "RegexMatcher", 1, "input"),
    Reads("split", SplitMethod, "String[]", {1, 2}, "input, limit"),
    Reads("GetPattern", GetPattern, "String"),
};
constexpr OzrMethodEntry patternStaticMethods[] = {
    Reads("compile", CompileMethod, "RegexPattern", {1, 2}, "pattern, flags"),
    Reads("matches", MatchesMethod, "boolean", {2, 3}, "pattern, input, flags"),
};
constexpr OzrConstantEntry patternFlags[] = {
    {.name = "CASELESS", .integer = 1},
    {.name = "CASE_INSENSITIVE", .integer = 1},
};

constexpr OzrPropertyEntry matcherProperties[] = {
    ReadOnly("InputString", PropertyId::Value, OzrDataType::String),
    ReadOnly("Pattern", PatternProperty, OzrDataType::Reference),
    ReadOnly("GroupCount", GroupCountProperty, OzrDataType::Integer),
};
constexpr OzrMethodEntry matcherMethods[] = {
    Reads("appendReplacement", AppendReplacementMethod, "String", 1, "replacement"),
    Reads("appendTail", AppendTail, "String"),
    Reads("end", End, "Integer", {0, 1}, "group"),
    Reads("find", Find, "boolean", {0, 1}, "start"),
    Reads("group", Group, "String", {0, 1}, "group"),
    Reads("lookingAt", LookingAt, "boolean"),
    Reads("matches", MatchesMethod, "boolean"),
    Reads("pattern", PatternMethod, "RegexPattern"),
    Reads("replaceAll", ReplaceAll, "String", 1, "replacement"),
    Reads("replaceFirst", ReplaceFirst, "String", 1, "replacement"),
    Reads("reset", ResetMethod, "RegexMatcher", {0, 1}, "input"),
    Reads("start", Start, "Integer", {0, 1}, "group"),
    Reads("GetInputString", GetInputString, "String"),
};

bool Fail(IOzrContext& context, FuncErrors::Code error) {
    context.Errors().SetError("Func", error);
    return false;
}

// The numbers stand at the end of the arguments, and may be absent.
std::optional<int> NumberAt(IOzrContext& context, std::span<OzrData> arguments, size_t at, int absent) {
    if (at >= arguments.size()) return absent;
    return context.ToInteger(arguments[at]) ? std::optional(arguments[at].Integer()) : std::nullopt;
}

void Store(OzrObject& object, int property, const OzrData& value) {
    object.GetPropertyEntry(property)->value = value;
}

template <class Made>
NodeRef<Made> New(IOzrContext& context, const NameKey& className) {
    return NodeRef<Made>::Adopt(static_cast<Made*>(context.Objects().CreateObjectByClassName(className, {})));
}

} // namespace

bool OzrRegexPatternObject::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    switch (id) {
    case CompileMethod: return Compile(arguments, result);
    case MatchesMethod: return MatchesWhole(arguments, result);
    case MatcherMethod: return MakeMatcher(arguments[0], result);
    case SplitMethod: return Split(arguments, result);
    case GetPattern: return GetProperty(PropertyId::Value, result);
    default: return OzrObject::CallMethod(id, arguments, result);
    }
}

bool OzrRegexPatternObject::Compile(std::span<OzrData> arguments, OzrData& result) {
    if (!Context().ToString(arguments[0])) return false;
    const auto flags = NumberAt(Context(), arguments, 1, 0);
    if (!flags) return false;
    auto expression = RegexExpression::Compile(arguments[0].Text(), *flags);
    if (!expression) return result.SetNull(), Fail(Context(), FuncErrors::WrongValue);
    const auto made = New<OzrRegexPatternObject>(Context(), "RegexPattern");
    if (!made) return false;
    made->expression_ = std::move(expression);
    Store(*made, PropertyId::Value, arguments[0]);
    Store(*made, FlagsProperty, OzrData::OfInteger(*flags));
    result.SetReference(made.get());
    return true;
}

bool OzrRegexPatternObject::MatchesWhole(std::span<OzrData> arguments, OzrData& result) {
    if (!Context().ToString(arguments[0]) || !Context().ToString(arguments[1])) return false;
    const auto flags = NumberAt(Context(), arguments, 2, 0);
    if (!flags) return false;
    const auto expression = RegexExpression::Compile(arguments[0].Text(), *flags);
    if (!expression) return result.SetNull(), Fail(Context(), FuncErrors::WrongValue);
    result.AssignBool(!expression->FindWhole(RegexText(arguments[1].Text())).empty());
    return true;
}

bool OzrRegexPatternObject::MakeMatcher(OzrData& input, OzrData& result) {
    if (!Context().ToString(input)) return false;
    const auto matcher = New<OzrRegexMatcherObject>(Context(), "RegexMatcher");
    if (!matcher) return false;
    matcher->Bind(*this, input);
    result.SetReference(matcher.get());
    return true;
}

namespace {

// At most so many pieces when the limit is positive. Empty pieces at the end only count with a limit.
std::vector<std::string_view> SplitByMatches(const RegexExpression* expression, const RegexText& text,
                                             int limit) {
    const std::string_view narrow = text.Narrow();
    std::vector<std::string_view> pieces;
    size_t last = 0, emptyOnes = 0;
    const auto addEmptyOnes = [&] { pieces.insert(pieces.end(), std::exchange(emptyOnes, 0), {}); };
    size_t next = 0;
    for (int count = 1; expression && (limit <= 0 || count < limit); count++) {
        const RegexExpression::Match match = expression->FindNext(text, next);
        if (match.empty()) break;
        const size_t start = text.ToNarrow(match[0]->start);
        if (start == last) {
            emptyOnes++;
        } else {
            addEmptyOnes();
            pieces.push_back(narrow.substr(last, start - last));
        }
        last = text.ToNarrow(match[0]->end);
    }
    if (last < narrow.size()) {
        addEmptyOnes();
        pieces.push_back(narrow.substr(last));
    } else if (limit != 0) {
        emptyOnes++;
        addEmptyOnes();
    }
    return pieces;
}

} // namespace

bool OzrRegexPatternObject::Split(std::span<OzrData> arguments, OzrData& result) {
    if (!Context().ToString(arguments[0])) return false;
    const auto limit = NumberAt(Context(), arguments, 1, 0);
    if (!limit) return false;
    const RegexText text(arguments[0].Text());
    return MakeArrayOfTexts(Context(), SplitByMatches(expression_.get(), text, *limit), result);
}

void OzrRegexMatcherObject::Bind(OzrRegexPatternObject& pattern, const OzrData& input) {
    SetInput(input);
    expression_ = pattern.Expression();
    Store(*this, PatternProperty, OzrData::OfReference(&pattern));
    Store(*this, GroupCountProperty, OzrData::OfInteger(expression_ ? expression_->GroupCount() : 0));
}

void OzrRegexMatcherObject::SetInput(const OzrData& text) {
    Reset();
    text_ = RegexText(text.Text());
    Store(*this, PropertyId::Value, text);
}

void OzrRegexMatcherObject::Reset() {
    match_.clear();
    next_ = appended_ = 0;
}

bool OzrRegexMatcherObject::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    using enum RegexExpression::Where;
    const auto answer = [&](bool value) { return result.AssignBool(value), true; };
    switch (id) {
    case MatchesMethod: return answer(expression_ && Keep(expression_->FindWhole(text_)));
    case LookingAt: return answer(expression_ && Keep(expression_->Find(text_, 0, AtStart)));
    case ::Find: return FindFrom(arguments, result);
    case Start:
    case End:
    case Group: return ReadGroup(id, arguments, result);
    case PatternMethod: return GetProperty(PatternProperty, result);
    case GetInputString: result.SetString(text_.Narrow()); return true;
    case AppendTail: result.SetString(Tail()); return true;
    case AppendReplacementMethod: {
        std::string piece;
        if (!Context().ToString(arguments[0]) || !AppendReplacement(arguments[0].Text(), piece)) return false;
        result.SetString(piece);
        return true;
    }
    case ReplaceAll:
    case ReplaceFirst: return Replace(arguments[0], id == ReplaceAll, result);
    case ResetMethod:
        Reset();
        if (!arguments.empty()) {
            if (!Context().ToString(arguments[0])) return false;
            SetInput(arguments[0]);
        }
        result.SetReference(this);
        return true;
    default: return OzrObject::CallMethod(id, arguments, result);
    }
}

// The next search goes on behind a match from the start.
bool OzrRegexMatcherObject::Keep(RegexExpression::Match match) {
    match_ = std::move(match);
    if (match_.empty()) return false;
    next_ = match_[0]->end;
    return true;
}

bool OzrRegexMatcherObject::FindNext() {
    match_ = expression_ ? expression_->FindNext(text_, next_) : RegexExpression::Match();
    return !match_.empty();
}

bool OzrRegexMatcherObject::FindFrom(std::span<OzrData> start, OzrData& result) {
    match_.clear();
    if (!start.empty()) {
        if (!Context().ToInteger(start[0])) return Fail(Context(), FuncErrors::NoMatch);
        const int position = start[0].Integer();
        if (position < 0 || static_cast<size_t>(position) >= text_.Narrow().size())
            return Fail(Context(), FuncErrors::WrongValue);
        Reset();
        next_ = text_.ToUtf8(static_cast<size_t>(position));
    }
    result.AssignBool(FindNext());
    return true;
}

bool OzrRegexMatcherObject::ReadGroup(int id, std::span<OzrData> arguments, OzrData& result) {
    const auto fail = [&](FuncErrors::Code error) {
        id == Group ? result.SetNull() : result.SetInteger(-1);
        return Fail(Context(), error);
    };
    if (match_.empty()) return fail(FuncErrors::NoMatch);
    const auto group = NumberAt(Context(), arguments, 0, 0);
    if (!group) return false;
    if (*group < 0 || static_cast<size_t>(*group) >= match_.size()) return fail(FuncErrors::WrongValue);
    const auto& span = match_[static_cast<size_t>(*group)];
    if (!span)
        id == Group ? result.SetNull() : result.SetInteger(-1);
    else if (id == Group)
        result.SetString(NarrowPart(span->start, span->end));
    else
        result.SetInteger(static_cast<int32_t>(text_.ToNarrow(id == Start ? span->start : span->end)));
    return true;
}

std::string_view OzrRegexMatcherObject::NarrowPart(size_t start, size_t end) const {
    const size_t from = text_.ToNarrow(start);
    return std::string_view(text_.Narrow()).substr(from, text_.ToNarrow(end) - from);
}

// "$1" stands for a group, a backslash takes the next character as it is.
bool OzrRegexMatcherObject::AppendReplacement(std::string_view replacement, std::string& text) {
    if (match_.empty() || appended_ > match_[0]->end) return Fail(Context(), FuncErrors::WrongValue);
    text += NarrowPart(appended_, std::max(appended_, match_[0]->start));
    appended_ = match_[0]->end;
    for (size_t at = 0; at < replacement.size();) {
        if (replacement[at] == '$') {
            size_t group = 0;
            for (at++; at < replacement.size() && replacement[at] >= '0' && replacement[at] <= '9'; at++)
                group = std::min(group * 10 + static_cast<size_t>(replacement[at] - '0'), match_.size());
            if (group >= match_.size()) return Fail(Context(), FuncErrors::NoMatch);
            if (const auto& span = match_[group]) text += NarrowPart(span->start, span->end);
            continue;
        }
        if (replacement[at] == '\\' && ++at == replacement.size()) break;
        const size_t length = plat::CharLength(replacement, at);
        text += replacement.substr(at, length);
        at += length;
    }
    return true;
}

bool OzrRegexMatcherObject::Replace(OzrData& replacement, bool all, OzrData& result) {
    if (!Context().ToString(replacement)) return false;
    Reset();
    std::string text;
    while (FindNext()) {
        if (!AppendReplacement(replacement.Text(), text)) return false;
        if (!all) break;
    }
    result.SetString(text.append(Tail()));
    return true;
}

const OzrClassEntry regexPatternClass{
    .name = "RegexPattern",
    .valueType = OzrDataType::String,
    .flags = {.arrayedChildren = true},
    .baseClass = "Object",
    .factory = MakeObject<OzrRegexPatternObject>,
    .number = 11,
    .properties = patternProperties,
    .methods = patternMethods,
    .constants = patternFlags,
    .staticMethods = patternStaticMethods,
};

const OzrClassEntry regexMatcherClass{
    .name = "RegexMatcher",
    .valueType = OzrDataType::String,
    .flags = {.arrayedChildren = true},
    .baseClass = "Object",
    .factory = MakeObject<OzrRegexMatcherObject>,
    .number = 12,
    .properties = matcherProperties,
    .methods = matcherMethods,
};
