// An error that the script's "OnException" was told and that ends the machine all the same.
#pragma once

#include "engine/vm/context/shell_messages.h"

struct UnforgivenError : ShellError {};
