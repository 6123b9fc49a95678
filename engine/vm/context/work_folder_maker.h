// For a shell that makes the work folder only when a script needs it.
#pragma once

#include "engine/vm/context/ozr_context.h"

class IWorkFolderMaker {
public:
    virtual ~IWorkFolderMaker() = default;
    virtual void MakeWorkFolder() = 0; // or throws an OzrException
};

inline void RequireWorkFolder(OzrContext& context) {
    if (!context.GetWorkFolder().empty()) return;
    if (auto* maker = dynamic_cast<IWorkFolderMaker*>(&context.Shell())) maker->MakeWorkFolder();
}
