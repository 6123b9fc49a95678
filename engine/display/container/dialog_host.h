// What a shell that can show dialogs does for them. On the user-interface thread, with the context's lock.
#pragma once

#include "platform/base/types.h"

class OzrDisplayObjectBase;

class IDialogHost {
public:
    virtual ~IDialogHost() = default;

    // From when it shows until it hides or goes. The windows below the topmost form take no input.
    virtual void PushForm(OzrDisplayObjectBase& form) = 0;
    virtual void PopForm(OzrDisplayObjectBase& form) = 0;
    // The user closes a window: what is being typed there becomes a value. True: the script will hear of it.
    virtual bool FinishInput() = 0;

    virtual plat::RECT DialogScreen() const = 0; // dialogs stay inside, and count their place from its corner
    virtual int DialogFrameSize() const = 0;     // any thread
    virtual bool HasDesktopFrames() const = 0;   // else dialogs draw their own
};
