#pragma once

#include <QFont>

// The system's font for code, or another when its letters differ in width after all.
QFont SystemFixedFont();
