#pragma once

#include <QWidget>

class QLabel;
class QToolButton;

// The title bar of a pane, docked, floating or slid out.
class PaneCaption : public QWidget {
    Q_OBJECT

public:
    enum class Place { Docked, Floating, SlidOut };

    explicit PaneCaption(const QIcon& icon);

    void SetTitle(const QString& title);
    void SetPlace(Place place);

Q_SIGNALS:
    void PinClicked();
    void FloatClicked();
    void CloseClicked();

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QToolButton* AddButton(const char* name, const char* icon, void (PaneCaption::*clicked)());
    bool HasFocusInside() const;

    QIcon icon_;
    QString title_;
    QToolButton* pin_;
    QToolButton* float_;
};
