// What calculator and calendar share: a small dialog beside its field, whole on the screen.
#pragma once

#include "platform/base/types.h"
#include "platform/ui/services/tap_on_field.h"
#include "platform/ui/window/input_guard.h"

#include <QDialog>

class PopupDialog : public QDialog {
protected:
    // The scale is the form's.
    PopupDialog(plat::HWND owner, double scale);

    // All in Qt's units, the rectangles on the screen.
    double Scale() const { return scale_; }
    const QRect& OwnerArea() const { return ownerArea_; }
    const QRect& ScreenArea() const { return screenArea_; }
    QSize OuterSize() const; // with the frame that it will get

    // As near to that place as the screen allows. False: the user has cancelled.
    bool RunAt(QPoint corner);
    void TakeKeysAlong() { plat::HandKeysOver(*this); } // typed behind the one that opens it

    void showEvent(QShowEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void TakeKeyboardBack();
    void TakeMouseBeside(QWidget& widget, const QMouseEvent& event);
    void TakeKeyBelow(const QKeyEvent& event);

    plat::HWND owner_;
    double scale_;
    QRect ownerArea_, screenArea_;
    plat::TapOnField tap_;
};
