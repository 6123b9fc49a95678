// The factors that hold for all forms of a program.
#pragma once

#include "engine/display/scale/device_scaler.h"

struct ScreenScale {
    int resolution = DeviceScaler::one; // of the screen; one: 96 dots per inch
    DeviceScaler chosen;                // by the command line or a script
    bool fitsFirstForm = false;         // the factors are still to be found from its declared size

    // The value of the switch "scaling": "auto", or items such as "h1.5,v2,f0.8".
    void ReadSwitch(std::string_view value);
    // Chooses the factors with which a form of that size fills the view.
    void Fit(plat::SIZE form, plat::SIZE view);

    DeviceScaler Scaler() const { return chosen.Times({resolution, resolution, resolution}); }
};
