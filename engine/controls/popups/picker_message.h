// A script asks for the pop-up of a field, and waits until the user has closed it.
#pragma once

#include "engine/vm/context/shell_messages.h"

// The shell calls `run` on its own thread, without the context's lock, and answers afterwards.
struct PickerMessage : ShellMessage {
    static constexpr auto itsKind = static_cast<ShellMessageKind>(70);
    explicit PickerMessage(std::function<void()> opens) : ShellMessage(itsKind), run(std::move(opens)) {}
    std::function<void()> run;
};
