// The engine's functions for plug-in libraries, for one context.
#pragma once

#include "engine/io/plugins/ozr_plugin.h"
#include "engine/vm/context/ozr_context.h"

class PluginApi : public OzrPluginApi {
public:
    explicit PluginApi(OzrContext& context);

    std::function<void*()> rootWindow; // of hosts that have windows
};
