// All commands of the designer: one QAction for each, wherever it shows.
#pragma once

#include "designer/base/commands/command_target.h"

#include <QObject>
#include <QPointer>
#include <functional>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <vector>

class QAction;
class QMenu;

// A place is "HOLDER:ORDER". Lower orders come first, and a separator stands between different hundreds.
// Menus are file, edit, view, project, layout, run, vcs, tools, window, help and the names of Submenu rows;
// bars are standard, run, layout, editor, vcs and font.
struct CommandRow {
    enum Kind { Plain, Check, Submenu };

    std::string_view name; // also names its text; "NAME.tip", if there is one, shows in the status bar
    std::string_view icon;
    std::string_view shortcuts; // "Ctrl+C; Ctrl+Ins"
    std::string_view menu;      // "edit:210"
    std::string_view bar;       // "standard:210"
    Kind kind = Plain;
};

class Commands : public QObject {
    Q_OBJECT

public:
    using Rule = std::function<bool()>;

    explicit Commands(QWidget& window); // in which the shortcuts work
    ~Commands() override;

    // A name that is there already keeps its first row.
    void Add(std::span<const CommandRow> rows);
    QAction& Add(const CommandRow& row, const QString& text); // for rows that are made while the program runs
    void Remove(std::string_view name);

    // What the command does when no ICommandTarget takes it. Without a binding it is then disabled.
    void Bind(std::string_view name, std::function<void()> run, Rule isEnabled = {}, Rule isChecked = {});
    struct Binding {
        std::string_view name;
        std::function<void()> run;
        Rule isEnabled{}, isChecked{};
    };
    void Bind(std::initializer_list<Binding> bindings);

    QAction* Action(std::string_view name) const; // null for unknown names
    std::vector<std::string> Names() const;
    CommandState StateOf(std::string_view name) const;
    bool Trigger(std::string_view name); // false when it is disabled

    // The rules are asked before each shortcut and menu, and after each key, click, command and change of
    // focus. Whoever changes their answers at another time says so, for the tool bars' sake.
    void UpdateSoon();
    void Update();

    // "-" is a separator; names that no room has brought are passed over.
    void FillMenu(QMenu& menu, const std::vector<std::string_view>& names);
    void ShowContextMenu(const std::vector<std::string_view>& names, const QPoint& screenPoint);

    // For the frame: a menu or a tool bar shows the rows placed in it, now and later.
    void AttachMenu(std::string_view name, QWidget& menu);
    void AttachBar(std::string_view name, QWidget& bar);
    void SetDocumentTargets(std::function<std::vector<ICommandTarget*>()> targets);
    void UnbindAll(); // before the rooms go

Q_SIGNALS:
    void PlacesChanged();

protected:
    bool eventFilter(QObject* receiver, QEvent* event) override;

private:
    struct Command;
    struct Found;

    std::vector<ICommandTarget*> Targets() const;
    Found Find(std::string_view name, const std::vector<ICommandTarget*>& targets) const;
    void UpdateActions(bool onlyWithShortcuts);
    void OnFocusChanged(QWidget* focus);
    void Attach(const std::string& key, QWidget& holder);
    Command& Insert(const CommandRow& row, const QString& text); // without its places
    void Refill(const std::string& key);

    QWidget& window_;
    std::map<std::string, std::unique_ptr<Command>, std::less<>> commands_;
    std::map<std::string, QPointer<QWidget>> holders_;
    std::function<std::vector<ICommandTarget*>()> documentTargets_;
    QPointer<QWidget> focus_; // menus do not count
    std::unique_ptr<class TextFieldTarget> textField_;
    bool isUpdateDue_ = false;
};
