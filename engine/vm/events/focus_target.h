// What the machine asks of visible objects when the focus moves from one to the next.
#pragma once

class IFocusTarget {
public:
    virtual ~IFocusTarget() = default;
    virtual bool IsSkippedByTab() const = 0;
    virtual bool StandsForItsGroup() const { return true; } // a group of options is entered at one item
    virtual bool RefusesFocus() const = 0;                  // the move ends there, without effect
    virtual void RequestFocus() = 0;
};
