// Message boxes, and the one way to run a dialog or a menu.
#pragma once

#include "platform/ui/services/boxes.h"

#include <QString>
#include <QStringList>

class QDialog;
class QMenu;
class QAction;
class QPoint;

// The numbered messages. The answer is plat::IDOK, IDYES or IDNO; a code without a row shows nothing and
// answers 1.
struct CErrorMessage {
    static int ShowMessage(int code, const QString& argument = {}, const QString& detail = {});
    static int ShowMessage2(int code, const QString& first, const QString& second);
    static bool Ask(int code, const QString& argument = {}) {
        return ShowMessage(code, argument) == plat::IDYES;
    }
};

// Any other text, with the styles and answers of plat::MessageBox.
int ShowBox(const QString& text, unsigned style = plat::MB_ICONEXCLAMATION);

bool AskYesNo(const QString& question);

// A question with buttons of its own. The last answers Escape; the answer is an index.
int AskChoice(const QString& text, const QStringList& choices, int defaultChoice = 0);

// Above the active window, with the focus in the first field. True for OK.
bool RunDialog(QDialog& dialog);

// At a point of the screen. The chosen action has been triggered; null for none.
QAction* RunMenu(QMenu& menu, const QPoint& point);
