#include "designer/base/commands/text_field_target.h"

#include <QKeyEvent>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QTextEdit>
#include <algorithm>

namespace {

struct FieldCommand {
    std::string_view name;
    const char* slot; // all three kinds of field have it; null for the Delete key
    bool changesText;
};

const FieldCommand* FindCommand(std::string_view name) {
    static constexpr FieldCommand commands[] = {
        {"edit.undo", "undo", true},
        {"edit.redo", "redo", true},
        {"edit.cut", "cut", true},
        {"edit.copy", "copy", false},
        {"edit.paste", "paste", true},
        {"edit.delete", nullptr, true},
        {"edit.selectAll", "selectAll", false},
    };
    const auto* found = std::ranges::find(commands, name, &FieldCommand::name);
    return found == std::end(commands) ? nullptr : found;
}

} // namespace

bool TextFieldTarget::Take(QWidget* widget) {
    const bool isField = qobject_cast<QLineEdit*>(widget) || qobject_cast<QTextEdit*>(widget) ||
                         qobject_cast<QPlainTextEdit*>(widget);
    if (isField) field_ = widget;
    return isField;
}

std::optional<CommandState> TextFieldTarget::StateOf(std::string_view name) {
    const FieldCommand* command = FindCommand(name);
    if (!command || !field_) return std::nullopt;
    return CommandState{.isEnabled = !command->changesText || !field_->property("readOnly").toBool()};
}

void TextFieldTarget::Execute(std::string_view name) {
    if (const char* slot = FindCommand(name)->slot) {
        QMetaObject::invokeMethod(field_, slot);
    } else {
        QKeyEvent key(QEvent::KeyPress, Qt::Key_Delete, Qt::NoModifier);
        static_cast<QObject*>(field_)->event(&key); // past the shortcuts, which would lead here again
    }
}
