// The status bar: a message and three fields that the active document fills.
#pragma once

#include <QRect>
#include <QString>

class IStatusBar {
public:
    virtual void SetStatusText(const QString& text) = 0;
    virtual void SetRestingText(const QString& text) = 0; // while there is no other; empty: "Ready"
    virtual void SetStatusTexts(const QString& first, const QString& second, const QString& third) = 0;
    virtual void SetOverwrite(bool isOn) = 0;

    void ClearStatusInfo() { SetStatusTexts({}, {}, {}); }
    void SetStatusRect(const QRect& rectangle);
    void SetStatusCaret(int line, int column, int position, unsigned character, int encoding);
    void SetStatusImageInfo(QSize size, QPoint point, int zoomPercent);

protected:
    ~IStatusBar() = default;
};
