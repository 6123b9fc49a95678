// Shared objects that come with an application, and calls into them.
#pragma once

#include "engine/vm/context/ozr_context.h"
#include "platform/base/system/library.h"

// From the folder "dll" beside the program. Null, with error 100 of that message set pending.
std::shared_ptr<plat::Library> LoadUserLibrary(OzrContext& context, std::string_view name,
                                               std::string_view messageSet);

// The first argument names the function. The library may be null.
bool CallUserLibrary(OzrContext& context, const plat::Library* library, std::span<OzrData> arguments,
                     OzrData& result);
