// Searching, cutting and changing texts of code page 932. Positions count from 0; what lies outside of a text
// is cut off, and no character is ever split.
#pragma once

#include "engine/classes/functions/counted_text.h"

#include <functional>
#include <string>
#include <string_view>

struct OzrLocale;

int CountTextUnits(const CountedText& text, TextUnit unit);

// -1 when the search text does not begin before the end.
int FindText(const CountedText& text, std::string_view search, int start, TextUnit unit);

std::string_view LeftText(const CountedText& text, int count, TextUnit unit);
std::string_view RightText(const CountedText& text, int count, TextUnit unit);
std::string_view MiddleText(const CountedText& text, int start, int count, TextUnit unit);
std::string ReplaceText(const CountedText& text, int start, int count, std::string_view replacement,
                        TextUnit unit);

std::string LowerText(std::string_view text);
std::string UpperText(std::string_view text);
std::string TrimText(std::string_view text); // runs of blanks inside become one blank
std::string_view TextField(std::string_view text, std::string_view separator, int index);

// "%1" to "%N" become what the callback appends, "%%" becomes "%".
std::string FillInText(std::string_view format,
                       const std::function<void(size_t number, std::string& text)>& append);

// Full-width and half-width forms. A voiced or semi-voiced sound mark is a character of its own in half
// width: the flags say whether it joins the letter before it, and whether it is split off again.
std::string FullWidthText(std::string_view text, bool joinsMarks);
std::string HalfWidthText(std::string_view text, bool splitsMarks);

std::string FormatValue(const OzrLocale* locale, const OzrData& value, std::string_view picture);
