// What changes for all windows when the program has a small screen to itself, maybe without a window manager:
// things are large enough for a finger, dialogs fill the screen, and the newest window gets the keys.
#pragma once

#include <QObject>
#include <QWidget>

class SmallScreen : public QObject {
public:
    explicit SmallScreen(const QScreen& screen);
    ~SmallScreen() override;

    static bool Is(const QScreen& screen); // that of a handheld
    static void Fill(QWidget& window);

private:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void OnShown(QWidget& window);
    void OnHidden();
    void FollowScreen();
};
