#include "designer/base/commands/commands.h"

#include "designer/base/commands/text_field_target.h"
#include "designer/base/files/encodings.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"

#include <QAction>
#include <QApplication>
#include <QMenu>
#include <QMenuBar>
#include <QTimer>
#include <algorithm>
#include <charconv>
#include <set>

namespace {

constexpr int groupSize = 100;
const std::string menuKey = "menu ", barKey = "bar ";

struct Place {
    std::string holder;
    int order = 0;
};

Place ParsePlace(const std::string& kind, std::string_view text) {
    if (text.empty()) return {};
    const size_t colon = std::min(text.find(':'), text.size());
    Place place{kind + std::string(text.substr(0, colon))};
    if (colon < text.size()) std::from_chars(text.data() + colon + 1, text.data() + text.size(), place.order);
    return place;
}

QList<QKeySequence> ParseShortcuts(std::string_view text) {
    return text.empty() ? QList<QKeySequence>() : QKeySequence::listFromString(FromUtf8(text));
}

QString ToolTipOf(const QAction& action) {
    const QString text = WithoutMnemonic(action.text());
    const QString keys = action.shortcut().toString(QKeySequence::NativeText);
    return keys.isEmpty() ? text : text + " (" + keys + ')';
}

bool IsMenu(const QWidget* widget) {
    return qobject_cast<const QMenu*>(widget) || qobject_cast<const QMenuBar*>(widget);
}

} // namespace

struct Commands::Command {
    std::unique_ptr<QMenu> submenu;
    QPointer<QAction> action; // null for a binding whose row has not come yet
    Place menu, bar;
    std::function<void()> run;
    Rule isEnabled, isChecked;
};

struct Commands::Found {
    CommandState state{.isEnabled = false};
    ICommandTarget* target = nullptr; // null: the binding
};

Commands::Commands(QWidget& window) : window_(window), textField_(std::make_unique<TextFieldTarget>()) {
    qApp->installEventFilter(this);
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* now) { OnFocusChanged(now); });
}

Commands::~Commands() = default;

void Commands::Add(std::span<const CommandRow> rows) {
    std::set<std::string> holders; // each is filled once for all rows
    for (const CommandRow& row : rows) {
        const Command& command = Insert(row, Tr(row.name));
        holders.insert({command.menu.holder, command.bar.holder});
    }
    for (const std::string& holder : holders) Refill(holder);
}

QAction& Commands::Add(const CommandRow& row, const QString& text) {
    const Command& command = Insert(row, text);
    Refill(command.menu.holder);
    Refill(command.bar.holder);
    return *command.action;
}

Commands::Command& Commands::Insert(const CommandRow& row, const QString& text) {
    const std::string name(row.name);
    auto& command = commands_[name];
    if (!command) command = std::make_unique<Command>();
    if (command->action) return *command;
    if (row.kind == CommandRow::Submenu) command->submenu = std::make_unique<QMenu>();
    QAction* action = command->action = command->submenu ? command->submenu->menuAction() : new QAction(this);
    action->setObjectName(FromUtf8(name));
    action->setText(text);
    action->setIcon(Icon(row.icon));
    action->setShortcuts(ParseShortcuts(row.shortcuts));
    action->setShortcutVisibleInContextMenu(true);
    action->setCheckable(row.kind == CommandRow::Check);
    action->setToolTip(ToolTipOf(*action));
    if (HasText(name + ".tip")) action->setStatusTip(Tr(name + ".tip"));
    if (command->submenu) {
        AttachMenu(name, *command->submenu);
    } else {
        connect(action, &QAction::triggered, this, [this, name] { Trigger(name); });
        window_.addAction(action);
    }
    command->menu = ParsePlace(menuKey, row.menu);
    command->bar = ParsePlace(barKey, row.bar);
    UpdateSoon();
    return *command;
}

void Commands::Remove(std::string_view name) {
    const auto found = commands_.find(name);
    if (found == commands_.end()) return;
    const std::unique_ptr<Command> command = std::move(found->second);
    commands_.erase(found);
    if (command->action && !command->submenu) {
        window_.removeAction(command->action);
        command->action->setVisible(false);
        command->action->deleteLater(); // it may be the one that runs
    }
    Refill(command->menu.holder);
    Refill(command->bar.holder);
}

void Commands::Bind(std::string_view name, std::function<void()> run, Rule isEnabled, Rule isChecked) {
    auto& command = commands_[std::string(name)];
    if (!command) command = std::make_unique<Command>();
    command->run = std::move(run);
    command->isEnabled = std::move(isEnabled);
    command->isChecked = std::move(isChecked);
    UpdateSoon();
}

void Commands::Bind(std::initializer_list<Binding> bindings) {
    for (const Binding& each : bindings) Bind(each.name, each.run, each.isEnabled, each.isChecked);
}

void Commands::UnbindAll() {
    for (const auto& entry : commands_) Bind(entry.first, {});
}

QAction* Commands::Action(std::string_view name) const {
    const auto found = commands_.find(name);
    return found == commands_.end() ? nullptr : found->second->action.data();
}

std::vector<std::string> Commands::Names() const {
    std::vector<std::string> names;
    for (const auto& [name, command] : commands_) {
        if (command->action) names.push_back(name);
    }
    return names;
}

std::vector<ICommandTarget*> Commands::Targets() const {
    std::vector<ICommandTarget*> targets;
    for (QWidget* widget = focus_; widget; widget = widget->parentWidget()) {
        if (auto* target = dynamic_cast<ICommandTarget*>(widget)) targets.push_back(target);
        if (widget == focus_ && textField_->Take(widget)) targets.push_back(textField_.get());
    }
    if (documentTargets_) std::ranges::copy(documentTargets_(), std::back_inserter(targets));
    return targets;
}

Commands::Found Commands::Find(std::string_view name, const std::vector<ICommandTarget*>& targets) const {
    for (ICommandTarget* target : targets) {
        if (const auto state = target->StateOf(name)) return {*state, target};
    }
    const auto found = commands_.find(name);
    if (found == commands_.end()) return {};
    const Command& command = *found->second;
    return {{.isEnabled = (command.run || command.submenu) && (!command.isEnabled || command.isEnabled()),
             .isChecked = command.isChecked && command.isChecked()}};
}

CommandState Commands::StateOf(std::string_view name) const {
    return Find(name, Targets()).state;
}

bool Commands::Trigger(std::string_view name) {
    UpdateSoon();
    const Found found = Find(name, Targets());
    if (!found.state.isEnabled) return false;
    const QPointer<Commands> self = this;
    if (found.target) {
        found.target->Execute(name);
    } else if (const auto run = commands_.find(name)->second->run) { // a copy: it may remove its own row
        run();
    }
    if (self) UpdateSoon();
    return true;
}

void Commands::UpdateSoon() {
    if (!std::exchange(isUpdateDue_, true)) QTimer::singleShot(0, this, &Commands::Update);
}

void Commands::Update() {
    isUpdateDue_ = false;
    UpdateActions(false);
}

void Commands::UpdateActions(bool onlyWithShortcuts) {
    const std::vector<ICommandTarget*> targets = Targets();
    for (const auto& [name, command] : commands_) {
        if (!command->action || (onlyWithShortcuts && command->action->shortcut().isEmpty())) continue;
        const CommandState state = Find(name, targets).state;
        command->action->setEnabled(state.isEnabled);
        if (state.isChecked) command->action->setCheckable(true);
        if (command->action->isCheckable()) command->action->setChecked(state.isChecked);
    }
}

void Commands::OnFocusChanged(QWidget* focus) {
    if (!focus || IsMenu(focus)) return;
    focus_ = focus;
    UpdateSoon();
}

bool Commands::eventFilter(QObject* receiver, QEvent* event) {
    switch (event->type()) {
    case QEvent::ShortcutOverride:
        if (receiver == QApplication::focusWidget() || !QApplication::focusWidget()) UpdateActions(true);
        break;
    case QEvent::KeyRelease:
    case QEvent::MouseButtonRelease: UpdateSoon(); break;
    default: break;
    }
    return false;
}

void Commands::FillMenu(QMenu& menu, const std::vector<std::string_view>& names) {
    Update();
    for (const std::string_view name : names) {
        if (name == "-") {
            menu.addSeparator();
        } else if (QAction* action = Action(name)) {
            menu.addAction(action);
        }
    }
}

void Commands::ShowContextMenu(const std::vector<std::string_view>& names, const QPoint& screenPoint) {
    QMenu menu(&window_);
    FillMenu(menu, names);
    RunMenu(menu, screenPoint);
}

void Commands::AttachMenu(std::string_view name, QWidget& menu) {
    if (auto* popup = qobject_cast<QMenu*>(&menu))
        connect(popup, &QMenu::aboutToShow, this, &Commands::Update);
    Attach(menuKey + std::string(name), menu);
}

void Commands::AttachBar(std::string_view name, QWidget& bar) {
    Attach(barKey + std::string(name), bar);
}

void Commands::SetDocumentTargets(std::function<std::vector<ICommandTarget*>()> targets) {
    documentTargets_ = std::move(targets);
}

void Commands::Attach(const std::string& key, QWidget& holder) {
    holders_[key] = &holder;
    Refill(key);
}

// Only what is out of place moves; widgets that a room has put on a bar stay where they are.
void Commands::Refill(const std::string& key) {
    const auto found = holders_.find(key);
    if (found == holders_.end() || !found->second) return;
    QWidget& holder = *found->second;
    std::multimap<int, QAction*> rows;
    for (const auto& [name, command] : commands_) {
        for (const Place* place : {&command->menu, &command->bar}) {
            if (place->holder == key) rows.emplace(place->order, command->action);
        }
    }
    for (QAction* separator : holder.findChildren<QAction*>("separator", Qt::FindDirectChildrenOnly))
        delete separator;
    const QList<QAction*> present = holder.actions();
    QAction* next = nullptr;
    for (auto row = rows.rbegin(); row != rows.rend(); next = row++->second) {
        if (!present.contains(row->second)) holder.insertAction(next, row->second);
        if (!next || row->first / groupSize == std::prev(row)->first / groupSize) continue;
        auto* separator = new QAction(&holder);
        separator->setObjectName("separator");
        separator->setSeparator(true);
        holder.insertAction(next, separator);
    }
    Q_EMIT PlacesChanged();
}
