// What the runs of a script need of its project and of the designer's options. Texts are UTF-8.
#pragma once

#include "designer/script/classes/naming_rules.h"
#include "designer/script/classes/ozr_class_manager_d.h"

class IOzrRequestResolver;

struct ScriptSettings {
    RuntimeTarget target;
    std::string previewUrl;           // with a "/" at its end
    std::vector<std::string> imports; // the referenced archives that are in use and have loaded
    // It serves one context at a time. Without one every request fails.
    std::shared_ptr<IOzrRequestResolver> resolver;

    int maxCallDepth = 0;                // 0: the engine's own limit
    size_t objectWarning = 0;            // more objects are worth a warning; 0: never
    std::string standardFont, fixedFont; // a device profile's; empty: the language's
    std::vector<uint32_t> palette;       // empty: the runtime's
    int scrollBarSize = 16;              // in pixels
    NamingRules naming;
};
