// The eras of a locale. The table may begin with a marker of start year 0, which is no era.
#include "engine/core/value/ozr_date.h"
#include "engine/text/ignore_case.h"

#include <algorithm>
#include <tuple>

namespace {

template <class Matches>
const OzrEraEntry* FindEra(const OzrLocale& locale, Matches matches) {
    const auto found = std::find_if(locale.eras.begin(), locale.eras.end(), matches);
    return found == locale.eras.end() ? nullptr : &*found;
}

// Null for the marker, too.
const OzrEraEntry* Dated(const OzrEraEntry* era) {
    return era && era->startYear != 0 ? era : nullptr;
}

std::string_view SymbolOf(const OzrEraEntry* era) {
    return era ? std::string_view(era->symbol) : std::string_view();
}
std::string_view NameOf(const OzrEraEntry* era) {
    return era ? std::string_view(era->name) : std::string_view();
}

auto StartOf(const OzrEraEntry& era) {
    return std::tie(era.startYear, era.startMonth, era.startDay);
}

} // namespace

void OzrLocale::AddEra(OzrEraEntry era) {
    if (FindEra(*this, [&](const OzrEraEntry& each) { return EqualsIgnoreCase(each.name, era.name); }))
        return;
    const auto next = std::find_if(eras.begin(), eras.end(),
                                   [&](const OzrEraEntry& each) { return StartOf(each) > StartOf(era); });
    era.previousStartYear = next == eras.begin() ? 0 : std::prev(next)->startYear - 1;
    eras.insert(next, std::move(era));
}

const OzrEraEntry* FindEraBySymbol(const OzrLocale& locale, char symbol) {
    return FindEra(locale, [&](const OzrEraEntry& era) {
        return !era.symbol.empty() && EqualsIgnoreCase({era.symbol.data(), 1}, {&symbol, 1});
    });
}

const OzrEraEntry* FindEraForDate(const OzrLocale& locale, int year, int month, int day) {
    const OzrEraEntry* last = nullptr;
    for (const OzrEraEntry& era : locale.eras)
        if (StartOf(era) <= std::tie(year, month, day)) last = &era;
    return Dated(last);
}

std::string_view GetEraNameForDate(const OzrLocale& locale, int year, int month, int day) {
    return NameOf(FindEraForDate(locale, year, month, day));
}

std::string_view GetEraSymbolForDate(const OzrLocale& locale, int year, int month, int day) {
    return SymbolOf(FindEraForDate(locale, year, month, day));
}

int GetEraYearForDate(const OzrLocale& locale, int year, int month, int day) {
    const OzrEraEntry* era = FindEraForDate(locale, year, month, day);
    return era ? year - era->startYear + 1 : 0;
}

int EraTextYearToYear(const OzrLocale& locale, std::string_view era, int eraYear) {
    if (era.empty()) return 0;
    const OzrEraEntry* found =
        FindEra(locale, [&](const OzrEraEntry& entry) { return entry.symbol == era || entry.name == era; });
    return found ? found->startYear + eraYear - 1 : 0;
}

int EraSymbolYearToYear(const OzrLocale& locale, char symbol, int eraYear) {
    return symbol ? EraTextYearToYear(locale, {&symbol, 1}, eraYear) : 0;
}

bool GetEraStartBySymbol(const OzrLocale& locale, char symbol, int& year, int& month, int& day) {
    const OzrEraEntry* era = FindEraBySymbol(locale, symbol);
    if (era) std::tie(year, month, day) = std::tie(era->startYear, era->startMonth, era->startDay);
    return era != nullptr;
}

std::string_view GetEraNameBySymbol(const OzrLocale& locale, char symbol) {
    return NameOf(FindEraBySymbol(locale, symbol));
}

std::string_view GetEraSymbolByName(const OzrLocale& locale, std::string_view name) {
    return SymbolOf(
        FindEra(locale, [&](const OzrEraEntry& era) { return EqualsIgnoreCase(era.name, name); }));
}

std::string_view GetPreviousEraSymbol(const OzrLocale& locale, char symbol) {
    return SymbolOf(Dated(GetPreviousEra(locale, FindEraBySymbol(locale, symbol))));
}

std::string_view GetNextEraSymbol(const OzrLocale& locale, char symbol) {
    return SymbolOf(GetNextEra(locale, FindEraBySymbol(locale, symbol)));
}

const OzrEraEntry* GetPreviousEra(const OzrLocale& locale, const OzrEraEntry* era) {
    const OzrEraEntry* previous = nullptr;
    for (const OzrEraEntry& entry : locale.eras) {
        if (&entry == era) break;
        previous = &entry;
    }
    return previous;
}

const OzrEraEntry* GetNextEra(const OzrLocale& locale, const OzrEraEntry* era) {
    for (size_t i = 1; i < locale.eras.size(); ++i)
        if (&locale.eras[i - 1] == era) return &locale.eras[i];
    return nullptr;
}

const OzrEraEntry* GetLastEra(const OzrLocale& locale) {
    return locale.eras.empty() ? nullptr : Dated(&locale.eras.back());
}

const OzrEraEntry* GetFirstDatedEra(const OzrLocale& locale) {
    return locale.eras.size() > 1 && locale.eras[0].startYear == 0 ? &locale.eras[1] : nullptr;
}

bool GetNextEraStart(const OzrLocale& locale, int& year, int& month, int& day) {
    const OzrEraEntry* next = year == 0 ? nullptr : FindEraForDate(locale, year, month, day);
    next = next ? GetNextEra(locale, next) : nullptr;
    if (next) std::tie(year, month, day) = std::tie(next->startYear, next->startMonth, next->startDay);
    return next != nullptr;
}
