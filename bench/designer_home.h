// For benchmarks of the designer's parts: a home and a screen of their own, so that nobody's settings count
// or change.
#pragma once

#include "platform/base/files/files.h"

#include <cstdlib>

class DesignerHome : public plat::TempFolder {
public:
    DesignerHome() {
        for (const char* name : {"HOME", "XDG_DATA_HOME", "XDG_CONFIG_HOME", "YOX_SETTINGS_FOLDER"})
            setenv(name, Name().c_str(), 1);
        setenv("QT_QPA_PLATFORM", "offscreen", 1);
    }
};
