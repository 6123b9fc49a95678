#pragma once

#include "designer/base/commands/command_target.h"

#include <QPointer>
#include <QWidget>

// Carries the commands of the Edit menu to Qt's own text fields.
class TextFieldTarget final : public ICommandTarget {
public:
    bool Take(QWidget* widget); // false when it is no text field

    std::optional<CommandState> StateOf(std::string_view command) override;
    void Execute(std::string_view command) override;

private:
    QPointer<QWidget> field_;
};
