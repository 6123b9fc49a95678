#pragma once

#include "engine/debug/ozrdb_reciver.h"

struct StartOptions;

// Opens the link that the options name. A designer on another machine sends the rest of them when its user
// starts a run, and this waits until then. Null after a line on standard error.
std::unique_ptr<OzrdbReciver> OpenDesignerLink(StartOptions& options);
