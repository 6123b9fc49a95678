#pragma once

#include <QWidget>

// Greets for a moment above the main window. Any key or click ends it, and still does its own work.
class CSplashWnd : public QWidget {
public:
    explicit CSplashWnd(QWidget& window);

protected:
    void paintEvent(QPaintEvent* event) override;
    bool eventFilter(QObject* receiver, QEvent* event) override;

private:
    void End();
};
