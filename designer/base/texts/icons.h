// Icons, by name, from the files designer/ROOM/icons/NAME.svg.
#pragma once

#include <QIcon>
#include <string_view>

// What is drawn in "currentColor" takes the palette's text colour. A null icon when there is no such file.
QIcon Icon(std::string_view name);
bool HasIcon(std::string_view name);
QIcon IconFromSvg(std::string_view svg);

// The desktop's icon for a file of this name, or else one of ours.
QIcon FileIcon(const QString& fileName);
