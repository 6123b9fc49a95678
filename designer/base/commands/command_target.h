#pragma once

#include <optional>
#include <string_view>

struct CommandState {
    bool isEnabled = true;
    bool isChecked = false;
};

// A widget that derives from this gets the first say on every command while the focus is in it or below it.
// After those widgets the active document's frame is asked, then that document, then the command's binding.
class ICommandTarget {
public:
    // No value: not my command.
    virtual std::optional<CommandState> StateOf(std::string_view command) = 0;
    // Only for a command that StateOf has just called enabled.
    virtual void Execute(std::string_view command) = 0;

protected:
    ~ICommandTarget() = default;
};
