// What the runtime's own dialogs have in common: a column of widgets above OK and Cancel. Enter is OK, Escape
// is Cancel.
#pragma once

#include "device/dialogs/device_texts.h"
#include "platform/base/types.h"

#include <QDialog>

class QDialogButtonBox;
class QKeyEvent;
class QLabel;
class QPushButton;
class QVBoxLayout;

// Where, and in which words, a dialog shows.
struct DialogPlace {
    const DeviceTexts& texts;
    plat::HWND owner;
    bool fillsScreen = false;
};

class ShellDialog : public QDialog {
public:
    bool Run();        // true: it ended with OK
    bool RunGuarded(); // the same for what a stranger may have asked

protected:
    ShellDialog(const DialogPlace& itsPlace, Say title, bool hasCancel = true);

    // False keeps the dialog open.
    virtual bool TakeInput() { return true; }
    virtual void OnEnter() { accept(); }

    void Add(QWidget* widget, int stretch = 0);
    QLabel* AddText(const QString& text); // never rich text
    void AddField(Say name, QWidget* field);
    void AddValue(Say name, const QString& value); // that a script has given: it can be of any length
    void AddAsker(const std::string& origin);      // empty: this machine
    void AddWarning(const QString& text);
    QPushButton* AddButton(Say title, std::function<void()> action);
    void Complain(const QString& text, const QString& title, plat::UINT icon = 0) const;

    QDialogButtonBox* Buttons() const { return buttons_; }

    const DialogPlace place;

private:
    void accept() override;
    void keyPressEvent(QKeyEvent* event) override;

    QVBoxLayout* column_;
    QDialogButtonBox* buttons_;
    bool stretches_ = false;
};

// Warns of what a script is about to do. Enter refuses it.
class WarningDialog : public ShellDialog {
protected:
    WarningDialog(const DialogPlace& itsPlace, const QString& warning);

private:
    void OnEnter() override { reject(); }
};
