// The runtime's picture: a form with a field and a button.
#pragma once

#include <QPixmap>

QPixmap ProgramIcon(int size);
