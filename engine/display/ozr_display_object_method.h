// The script methods of visible objects. Questions, timers and cursors fail with an error.
#pragma once

#include "engine/display/ozr_display_object_base.h"

class OzrDisplayObjectMethod : public OzrDisplayObjectBase {
public:
    using OzrDisplayObjectBase::OzrDisplayObjectBase;
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;

protected:
    OzrDisplayObjectMethod(const OzrDisplayObjectMethod& source) : OzrDisplayObjectBase(source) {}

private:
    bool MoveFocus(std::span<OzrData> arguments);
};
