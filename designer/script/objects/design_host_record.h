// What the owner of a design context tells its objects.
#pragma once

#include "engine/core/object/context_services.h"
#include "platform/ui/window/window.h"

class OzrScriptDocument;

struct DesignHostRecord : IDesignHost {
    static const DesignHostRecord& Of(const OzrObject& object); // an empty one outside a design context

    plat::HWND designWindow;                        // holds the root's; without one no object has a window
    const OzrScriptDocument* definitions = nullptr; // none: every object is editable
    std::vector<uint32_t> palette;                  // the project's; colour n of a script is entry n - 1
    int scrollBarSize = 0;                          // the project's
    std::function<void(int width, int height)> onExtent; // the room that the main form or dialog needs

    bool CreatesWindows() const override { return static_cast<bool>(designWindow); }
    uint64_t DesignWindow() const override;
    bool IsDefined(const OzrObject& object) const override;
};
