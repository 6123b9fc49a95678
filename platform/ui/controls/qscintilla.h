// The editing component. Its header uses the keywords of Qt that this project has turned off.
#pragma once

#include <QAbstractScrollArea>

#define signals Q_SIGNALS
#define slots Q_SLOTS
#include <Qsci/qsciscintillabase.h>
#undef signals
#undef slots
