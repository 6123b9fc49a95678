#include "engine/classes/functions/global_functions.h"

#include "engine/classes/arrays/array_conversion.h"
#include "engine/classes/functions/date_functions.h"
#include "engine/classes/functions/environment.h"
#include "engine/classes/functions/finance.h"
#include "engine/classes/functions/global_object.h"
#include "engine/classes/functions/number_functions.h"
#include "engine/classes/functions/text_functions.h"
#include "engine/core/object/object_walkers.h"
#include "engine/lang/ozr_lang_context.h"
#include "engine/vm/events/kept_numbers.h"

#include <algorithm>
#include <array>

void ArgumentReader::Take(std::vector<double>& values) {
    for (; !hasFailed_ && next_ < call_.arguments.size(); next_++) {
        if (const KeptNumbers* known = call_.context.Bindings().NumbersOf(call_.arguments[next_])) {
            known->AppendTo(values);
            continue;
        }
        OzrPropertyIterator walked(call_.arguments[next_]);
        for (OzrData value; walked.Next(value);) values.push_back(value.ToDouble());
        hasFailed_ = !call_.context.Errors().IsClear();
    }
}

namespace {

// A binding asks for it after each change: while all numbers are whole, the sum is there already.
template <bool isAverage>
bool SumUp(GlobalCall& call) {
    const bool isOne = call.arguments.size() == 1;
    const KeptNumbers* known = isOne ? call.context.Bindings().NumbersOf(call.arguments[0]) : nullptr;
    const std::optional<double> sum = known ? known->WholeSum() : std::nullopt;
    if (!sum) return isAverage ? Calls<Average>(call) : Calls<Sum>(call);
    return StoreResult(call, isAverage ? *sum / static_cast<double>(known->Count()) : *sum);
}

// Null has no length; other values have that of their text.
bool Length(GlobalCall& call) {
    OzrData value = call.arguments[0];
    if (!call.context.ResolveValue(value)) return false;
    if (value.IsNull()) return StoreResult(call, 0);
    return Calls<CountTextUnits>(call);
}

bool SplitText(GlobalCall& call) {
    std::string_view text, separator;
    int index = 0;
    ArgumentReader arguments(call);
    arguments.Take(text);
    arguments.Take(separator);
    arguments.Take(index);
    return !arguments.HasFailed() &&
           StoreResult(call, call.countedTexts.Field(call.arguments[0], separator, index));
}

// A value that cannot be converted is left out, and its error forgotten.
bool FormatText(GlobalCall& call) {
    if (!call.context.ToString(call.arguments[0])) return false;
    const auto append = [&](size_t number, std::string& text) {
        if (number < 1 || number >= call.arguments.size()) return;
        OzrData value = call.arguments[number];
        if (call.context.ToString(value))
            text += value.Text();
        else
            call.context.Errors().Clear();
    };
    return StoreResult(call, FillInText(call.arguments[0].Text(), append));
}

bool Suuji(GlobalCall& call) {
    if (call.context.Language().Id() != LanguageId::Japanese) return call.Fail(FuncErrors::NotJapanese);
    return Calls<KanjiNumeral>(call);
}

std::string EncodeUrl(std::string_view text, UrlUtf8Mode mode) {
    return UrlEncode(std::string(text), false, mode);
}

std::string DecodeUrl(std::string_view text, UrlUtf8Mode mode) {
    return UrlDecode(text, mode).GetMultiByte();
}

double ReadNumber(double number) {
    return number;
}

constexpr int16_t any = -1;
constexpr bool onHost = true, changes = true, isOtherName = true;

constexpr GlobalFunctionRow rows[] = {
    {"Find", 31, "integer", 3, 4, "text, search, start, byteUnits", Calls<FindText>},
    {"Fullp", 32, "String", 1, 2, "text, joinMarks", Calls<FullWidthText>},
    {"Halfp", 33, "String", 1, 2, "text, splitMarks", Calls<HalfWidthText>},
    {"Lower", 34, "String", 1, 1, "text", Calls<LowerText>},
    {"Upper", 35, "String", 1, 1, "text", Calls<UpperText>},
    {"Length", 36, "integer", 1, 2, "text, byteUnits", Length},
    {"StrLength", 36, "integer", 1, 2, "text, byteUnits", Length, !onHost, !changes, isOtherName},
    {"Left", 37, "String", 2, 3, "text, count, byteUnits", Calls<LeftText>},
    {"Right", 38, "String", 2, 3, "text, count, byteUnits", Calls<RightText>},
    {"Mid", 39, "String", 3, 4, "text, start, count, byteUnits", Calls<MiddleText>},
    {"Replace", 40, "String", 4, 5, "text, start, count, replacement, byteUnits", Calls<ReplaceText>},
    {"Str", 41, "String", 1, 2, "value, picture", Calls<FormatValue>},
    {"Suuji", 42, "String", 1, 2, "number, mode", Suuji},
    {"Trim", 43, "String", 1, 1, "text", Calls<TrimText>},
    {"Val", 44, "Number", 1, 1, "text", Calls<ReadNumber>},
    {"Split", 45, "String", 3, 3, "text, separator, index", SplitText},
    {"StrF", 109, "String", 1, any, "format, value1, value2", FormatText},

    {"YEAR", 46, "integer", 1, 1, "date", DatePart<&OzrDateParts::year>},
    {"MONTH", 47, "integer", 1, 1, "date", DatePart<&OzrDateParts::month>},
    {"DAY", 48, "integer", 1, 1, "date", DatePart<&OzrDateParts::day>},
    {"YOUBI", 49, "integer", 1, 1, "date", DatePart<&OzrDateParts::weekday>},
    {"HOUR", 50, "integer", 1, 1, "date", DatePart<&OzrDateParts::hour>},
    {"MINUTE", 51, "integer", 1, 1, "date", DatePart<&OzrDateParts::minute>},
    {"SECOND", 52, "integer", 1, 1, "date", DatePart<&OzrDateParts::second>},
    {"DATEDIF", 53, "integer", 3, 3, "start, end, unit", Calls<DateDifference>},
    {"DATEVAL", 54, "Date", 1, 1, "value", Calls<DateOfValue>},
    {"NENGO", 55, "String", 1, 1, "date", Calls<EraName>},
    {"SYSDATE", 56, "Date", 0, 0, "", Calls<LocalDateNow>},
    {"CACHEDATE", 57, "Date", 0, 1, "url", Environment::CacheDate},

    {"DELETECACHE", 58, "void", 0, 1, "url", Environment::DeleteCache},
    {"SetPalette", 7, "void", 4, 4, "index, red, green, blue", Environment::SetPalette},
    {"Link", 90, "void", 1, 1, "url", Environment::OpenLink},
    {"DebugMessage", 91, "void", 1, any, "value1, value2", Environment::Print},
    {"print", 91, "void", 1, any, "value1, value2", Environment::Print, !onHost, !changes, isOtherName},
    {"SetBookMark", 92, "void", 1, 2, "url, title", Environment::SetBookmark, onHost},
    {"RemBookMark", 93, "void", 1, 1, "url", Environment::RemoveBookmark, onHost},
    {"GetBookMark", 94, "Record[]", 0, 0, "", Environment::GetBookmarks, onHost},
    {"getHttpSession", 95, "httpSession", 0, 0, "", Environment::GetHttpSession, onHost},
    {"findHttpSession", 96, "httpSession", 1, 1, "url", Environment::FindHttpSession, onHost},
    {"encodeURL", 100, "String", 1, 1, "text", Calls<EncodeUrl>},
    {"decodeURL", 101, "String", 1, 1, "text", Calls<DecodeUrl>},
    {"syncObject", 104, "void", 0, 0, "", nullptr, onHost, changes},
    {"GetCoreDumpList", 118, "String[]", 0, 0, "", nullptr, onHost},
    {"ClearCoreDump", 119, "boolean", 0, 1, "name", nullptr, onHost, changes},
    {"GetCoreDump", 120, "File", 0, 1, "name", nullptr, onHost},
    {"Sleep", 121, "void", 1, 1, "seconds", Environment::Sleep},
    {"_GetTickCount", 105, "integer", 0, 0, "", Environment::TickCount, !onHost, changes},
    {"_GetObjectCount", 108, "integer", 0, 1, "className", Environment::CountObjects, !onHost, changes},
    {"_GC", 112, "integer", 0, 0, "", Environment::CollectGarbage, !onHost, changes},

    {"ABS", 59, "Number", 1, 1, "number", Calls<AbsoluteValue>},
    {"INT", 60, "Number", 1, 1, "number", Calls<IntegerPart>},
    {"RAND", 61, "Number", 0, 0, "",
     [](GlobalCall& call) { return StoreResult(call, NextRandom(call.randomState)); }},
    {"ROUND", 62, "Number", 1, 2, "number, decimals", Calls<Round>},
    {"ROUNDUP", 63, "Number", 1, 2, "number, decimals", Calls<RoundUp>},
    {"ROUNDDOWN", 64, "Number", 1, 2, "number, decimals", Calls<RoundDown>},
    {"ROUNDM", 65, "Number", 2, 3, "number, multiple, mode", Calls<RoundToMultiple>},
    {"SIGN", 66, "Number", 1, 1, "number", Calls<SignOf>},
    {"AVG", 67, "Number", 1, any, "array1, array2", SumUp<true>},
    {"MAX", 68, "Number", 1, any, "array1, array2", Calls<Largest>},
    {"MIN", 69, "Number", 1, any, "array1, array2", Calls<Smallest>},
    {"STD", 70, "Number", 1, any, "array1, array2", Calls<Deviation>},
    {"STDS", 71, "Number", 1, any, "array1, array2", Calls<SampleDeviation>},
    {"VAR", 72, "Number", 1, any, "array1, array2", Calls<Variance>},
    {"VARS", 73, "Number", 1, any, "array1, array2", Calls<SampleVariance>},
    {"RANK", 74, "Number", 3, any, "number, order, array1, array2", Calls<RankOf>},
    {"SUM", 75, "Number", 1, any, "array1, array2", SumUp<false>},
    {"toNumberArray", 97, "Number[]", 1, 1, "member", ToNumberArray},
    {"toStringArray", 98, "String[]", 1, 1, "member", ToStringArray},
    {"toDateArray", 99, "Date[]", 1, 1, "member", ToDateArray},

    {"CTERM", 76, "Number", 3, 3, "rate, futureValue, presentValue", Calls<PeriodsToGrow>},
    {"DB", 77, "Number", 4, 4, "cost, salvage, life, period", Calls<DecliningDepreciation>},
    {"DDB", 78, "Number", 4, 4, "cost, salvage, life, period", Calls<DoubleDecliningDepreciation>},
    {"FV", 79, "Number", 3, 4, "payment, rate, periods, due", Calls<FutureValue>},
    {"GANKIN", 80, "Number", 4, 4, "principal, rate, periods, period", Calls<InterestOfEqualParts>},
    {"GANRI", 81, "Number", 4, 4, "principal, rate, periods, period", Calls<InterestOfEqualPayments>},
    {"IRR", 82, "Number", 2, 2, "guess, array", Calls<InternalRate>},
    {"NPV", 83, "Number", 2, 2, "rate, array", Calls<NetPresentValue>},
    {"PMT", 84, "Number", 3, 4, "principal, rate, periods, due", Calls<Payment>},
    {"PV", 85, "Number", 3, 4, "payment, rate, periods, due", Calls<PresentValue>},
    {"RATE", 86, "Number", 3, 3, "futureValue, presentValue, periods", Calls<RateToGrow>},
    {"SLN", 87, "Number", 3, 3, "cost, salvage, life", Calls<StraightLineDepreciation>},
    {"SYD", 88, "Number", 4, 4, "cost, salvage, life, period", Calls<SumOfYearsDepreciation>},
    {"TERM", 89, "Number", 3, 4, "payment, rate, futureValue, due", Calls<PeriodsToSave>},

    {"OR", 113, "Number", 2, 2, "a, b", Calls<BitOr>},
    {"AND", 114, "Number", 2, 2, "a, b", Calls<BitAnd>},
    {"XOR", 115, "Number", 2, 2, "a, b", Calls<BitXor>},
};

constexpr auto methods = [] {
    std::array<OzrMethodEntry, std::size(rows)> entries{};
    std::transform(std::begin(rows), std::end(rows), entries.begin(), [](const GlobalFunctionRow& row) {
        return OzrMethodEntry{.name = row.name,
                              .id = row.id,
                              .returnType = row.returnType,
                              .hasResult = std::string_view(row.returnType) != "void",
                              .minArguments = row.least,
                              .maxArguments = row.most,
                              .keepsObject = !row.changes,
                              .changesAll = false,
                              .atDesign = row.needsHost ? AtDesign::Refused : AtDesign::Runs,
                              .arguments = row.arguments,
                              .isOtherName = row.isOtherName};
    });
    return entries;
}();

constexpr auto positions = [] {
    std::array<int8_t, 128> byId{};
    byId.fill(-1);
    for (size_t i = 0; i < std::size(rows); i++)
        byId[static_cast<size_t>(rows[i].id)] = static_cast<int8_t>(i);
    return byId;
}();

} // namespace

const GlobalFunctionRow* FindGlobalFunction(int id) {
    const bool isKnown =
        id >= 0 && id < static_cast<int>(positions.size()) && positions[static_cast<size_t>(id)] >= 0;
    return isKnown ? &rows[positions[static_cast<size_t>(id)]] : nullptr;
}

const OzrClassEntry globalObjectClass{
    .name = "_sys_GLOBAL",
    .valueType = OzrDataType::String,
    .flags = {.notAsElement = true, .notInArrays = true, .arrayedChildren = true},
    .baseClass = "Object",
    .factory = CreateGlobalObject,
    .number = 0x8000,
    .methods = methods,
};
