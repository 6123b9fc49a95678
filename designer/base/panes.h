// The main window's panes and tool bars. A pane exists for the user once a room has given it content.
#pragma once

#include <QString>
#include <string_view>

class QToolBar;
class QWidget;

enum class Pane { Project, Object, Property, Output, Watch, ColorPalette, ClassSelector };
enum class BarLayout { Editing, TestRun };

class IPanes {
public:
    // The pane takes the widget, and keeps giving it the font of the settings. It shows one of its contents
    // at a time, at first the first one added.
    virtual void AddContent(Pane pane, QWidget* content) = 0;
    // With null the pane says in one grey line what would fill it.
    virtual void ShowContent(Pane pane, QWidget* content) = 0;

    virtual void SetSubject(Pane pane, const QString& name) = 0; // "Project[name]"; empty for none
    virtual void ShowPane(Pane pane, bool takesFocus = false) = 0;
    virtual bool IsPaneVisible(Pane pane) const = 0;

    // For widgets beside the commands' buttons: "standard", "run", "layout", "editor", "vcs" or "font".
    virtual QToolBar& Bar(std::string_view name) = 0;

    virtual void SwitchLayout(BarLayout layout) = 0;

protected:
    ~IPanes() = default;
};
