#pragma once

#include "designer/base/panes.h"
#include "designer/base/settings/designer_settings.h"

#include <QDockWidget>
#include <QLabel>
#include <optional>

class PaneCaption;
class QStackedWidget;

struct PaneKind {
    Pane pane;
    const char* name; // of its texts, and of the command "view.NAME"
    const char* icon;
    Qt::DockWidgetAreas sides;
    std::optional<PaneFont> font;
};

// One pane in its docked or floating form. While it is pinned, a slide-out frame borrows its body.
class CPinDockBar : public QDockWidget {
    Q_OBJECT

public:
    CPinDockBar(const PaneKind& kind, QWidget* window);

    const PaneKind& Kind() const { return kind_; }
    QWidget& Body() const;
    void TakeBodyBack();

    bool HasContent() const;
    void AddContent(QWidget* content);
    void ShowContent(QWidget* content);
    void FocusContent();
    void SetContentFont(const QFont& font);
    void SetSubject(const QString& subject);

    int sizeDraw = -1; // how far it slides out, once that is known
    QSize dockedSize;  // before it was pinned or closed

Q_SIGNALS:
    void PinClicked();
    void CloseClicked();

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    const PaneKind& kind_;
    PaneCaption* caption_;
    QStackedWidget* body_;
    QLabel* hint_; // says what would fill it
};
