// A script asks for the pop-up of a field, and waits until the user has closed it.
#pragma once

#include "engine/vm/context/shell_messages.h"

struct PickerMessage : ShellCall {
    using ShellCall::ShellCall;
};
