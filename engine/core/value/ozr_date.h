// Dates as serial numbers: days since 1899-12-31, so 1.0 is 1900-01-01 00:00:00 and 0 is no date; the
// fraction is the time of day. And the eras in which a locale counts its years.
#pragma once

#include "engine/core/value/ozr_locale.h"

#include <optional>
#include <string>
#include <string_view>

struct OzrDateParts {
    int eraSymbol = 0; // its first character; 0: no era
    int eraYear = 0;
    int year = 0, month = 0, day = 0;
    int weekday = 0; // 0: Monday
    int hour = 0, minute = 0, second = 0;
};

// Years 1900 to 2099; 0 when a part is out of range. 29 February of a common year is 1 March.
double MakeDateSerial(int year, int month, int day, int hour = 0, int minute = 0, int second = 0);
OzrDateParts SplitDateSerial(double serial); // to the nearest second

// Sums of times miss midnight by a hair, and would still come before it.
double MomentOf(double serial);

// False when no era applies; the other parts are filled all the same.
bool SplitDateSerialWithEra(const OzrLocale& locale, double serial, OzrDateParts& parts);

// "2021/12/14 10:20:30", "211214", "H31.4.30" (with a locale) or "Tue, 14 Dec 2021 10:20:30 GMT", which is
// converted to local time; "0000/00/00 00:20" is 20 minutes. 0 for other texts, and for 29 February of a
// common year when the day must exist.
double ParseDateText(const OzrLocale* locale, std::string_view text, bool mustExist = false);

int FullYear(int year, size_t digits); // 26 with two digits is 2026

double CurrentDateSerial();

// By the offset of that moment, summer time included; no date stays no date.
int SecondsWestOfUtc(double localSerial);
double UniversalFromLocal(double serial);
double LocalFromUniversal(double serial);

// Each gives nothing when there is no such era: null, an empty text, 0 or false.
const OzrEraEntry* FindEraBySymbol(const OzrLocale& locale, char symbol);
const OzrEraEntry* FindEraForDate(const OzrLocale& locale, int year, int month, int day);
std::string_view GetEraNameForDate(const OzrLocale& locale, int year, int month, int day);
std::string_view GetEraSymbolForDate(const OzrLocale& locale, int year, int month, int day);
int GetEraYearForDate(const OzrLocale& locale, int year, int month, int day);
int EraTextYearToYear(const OzrLocale& locale, std::string_view era, int eraYear);
int EraSymbolYearToYear(const OzrLocale& locale, char symbol, int eraYear);
bool GetEraStartBySymbol(const OzrLocale& locale, char symbol, int& year, int& month, int& day);
std::string_view GetEraNameBySymbol(const OzrLocale& locale, char symbol);
std::string_view GetEraSymbolByName(const OzrLocale& locale, std::string_view name);
std::string_view GetPreviousEraSymbol(const OzrLocale& locale, char symbol); // of an unknown one: the newest
std::string_view GetNextEraSymbol(const OzrLocale& locale, char symbol);
const OzrEraEntry* GetPreviousEra(const OzrLocale& locale, const OzrEraEntry* era);
const OzrEraEntry* GetNextEra(const OzrLocale& locale, const OzrEraEntry* era);
const OzrEraEntry* GetLastEra(const OzrLocale& locale);
const OzrEraEntry* GetFirstDatedEra(const OzrLocale& locale); // null: the era pictures are off
bool GetNextEraStart(const OzrLocale& locale, int& year, int& month, int& day);

// What a date edit asks for with its picture: the letter of the field at each position, and what an empty
// date looks like. No value for pictures that cannot be typed into.
std::optional<std::string> BuildDateMaskTemplate(const OzrLocale* locale, std::string_view picture);
std::optional<std::string> BuildDateDisplayTemplate(const OzrLocale* locale, std::string_view picture);

std::string FormatDateSerial(const OzrLocale* locale, double serial, std::string_view picture);
