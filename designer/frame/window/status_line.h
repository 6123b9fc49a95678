#pragma once

#include "designer/base/status_bar.h"

#include <QStatusBar>
#include <array>

class QLabel;

class StatusLine : public QStatusBar, public IStatusBar {
public:
    StatusLine();

    void SetStatusText(const QString& text) override;
    void SetRestingText(const QString& text) override;
    void SetStatusTexts(const QString& first, const QString& second, const QString& third) override;
    void SetOverwrite(bool isOn) override;

protected:
    bool eventFilter(QObject* receiver, QEvent* event) override;

private:
    QLabel* AddLabel(const char* name, int characters);
    void ShowLockKeys();

    QString restingText_;
    std::array<QLabel*, 3> fields_;
    QLabel *kana_, *capsLock_, *numLock_, *overwrite_;
};
