// The pop-ups that help to fill in a field. Scripts go on while one is open, so the field may be gone when it
// returns. None: the user has cancelled.
#pragma once

#include "platform/base/types.h"

#include <optional>

enum class OpenedBy { Key, Script };
std::optional<double> RunCalculator(plat::HWND owner, double scale, double value, OpenedBy opener);

struct CalendarDateRecord { // date serials
    double day, minimum, maximum;
};
struct CalendarTexts {
    std::string_view language;
    plat::Text today; // on the button that goes there
};
std::optional<double> RunCalendar(plat::HWND owner, double scale, const CalendarTexts& texts,
                                  const CalendarDateRecord& record);
