// Three small signs of what goes on: the network, the disk, the scripts.
#pragma once

#include <QTimer>
#include <QWidget>

namespace Activity {
enum : unsigned { Running = 1, Communicating = 2, UsingCache = 4, Compiling = 8, InScript = 16 };
}

class ActivityIndicator : public QWidget {
public:
    enum Sign : unsigned { Engine = 1, File = 2, Net = 4 };

    // One that floats over the view has a border, and shows only while something is going on.
    ActivityIndicator(QWidget* parent, bool floats);

    void SetActivity(unsigned activity);
    void SetSigns(unsigned signs);
    void SetWanted(bool isWanted); // of one that floats

private:
    bool IsActive() const { return activity_ & ~Activity::Running; }
    void Refresh();
    void paintEvent(QPaintEvent* event) override;

    const bool floats_;
    const double density_;
    bool isWanted_ = false, isDimmed_ = false;
    unsigned activity_ = 0, signs_ = Engine | File | Net;
    QTimer settle_, blink_;
};
