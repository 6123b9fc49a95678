#pragma once

#include <QString>
#include <optional>
#include <string_view>

class QWidget;
struct Places;

// The tip that begins at the offset or behind it, going round at the end; the offset moves past it. No value
// when the text has none.
std::optional<QString> ReadNextTip(std::string_view tips, size_t& offset);

// Only beeps when there are no tips.
void ShowTipOfTheDay(QWidget& parent, const Places& places);
