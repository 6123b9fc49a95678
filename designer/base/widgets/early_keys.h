#pragma once

#include <QAbstractNativeEventFilter>
#include <QObject>
#include <vector>

class QWidget;
struct xcb_key_press_event_t;

// Stands around a dialog that opens. Until that has the keyboard, the X server sends keys to the window
// behind it, where Qt drops them. They go to the dialog, before those that follow.
class EarlyKeys : public QObject, QAbstractNativeEventFilter {
public:
    EarlyKeys();
    ~EarlyKeys() override;

private:
    bool eventFilter(QObject* watched, QEvent* event) override;
    bool nativeEventFilter(const QByteArray& type, void* message, qintptr*) override;
    void SendTo(const QWidget& dialog);
    bool IsInTurn(const xcb_key_press_event_t& key);

    std::vector<xcb_key_press_event_t> keys_;
    size_t sent_ = 0; // and not here again
    bool isOpen_ = false;
};
