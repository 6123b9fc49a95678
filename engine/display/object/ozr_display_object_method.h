// The highest of three bases, from which controls derive: what scripts call. Questions, timers, the wait
// cursor and the focus.
#pragma once

#include "engine/display/object/ozr_display_object_base.h"

class OzrDisplayObjectMethod : public OzrDisplayObjectBase {
public:
    using OzrDisplayObjectBase::OzrDisplayObjectBase;
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;

protected:
    OzrDisplayObjectMethod(const OzrDisplayObjectMethod& source) : OzrDisplayObjectBase(source) {}

private:
    bool AskMessageBox(std::span<OzrData> arguments);
    bool AskPopupMenu(std::span<OzrData> arguments);
    bool SetTimer(OzrData& seconds);
    bool RemoveTimer();
    bool ShowWaitCursor(bool shows);
    bool MoveFocus(std::span<OzrData> arguments);

    bool Refuse(int error);
    bool IsArrayHead() const { return IsArray() || Kind() == NodeKind::Template; }
};
