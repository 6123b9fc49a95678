// The lowest of three bases: what a script may set of a visible object, and what of that its view has not
// followed yet. It knows no window; all of it needs the context's lock, and counts in the units of scripts.
#pragma once

#include "engine/core/object/ozr_object.h"
#include "engine/display/object/display_members.h"
#include "engine/display/scale/device_scaler.h"
#include "engine/vm/events/focus_target.h"

class OzrDisplayObject : public OzrObject, public IFocusTarget {
public:
    OzrDisplayObject(IOzrContext& context, const OzrClassDescriptor& objectClass, std::string_view name);

    // The properties
    bool SetProperty(int id, const OzrData& value, bool notify) override;
    bool ReadProperty(int id, OzrData& value) override;
    OzrData ValueOf(int id); // undefined: the object has no such property
    int IntegerOf(int id) { return ValueOf(id).ToInteger(); }
    OzrDataType GetPropertyType(int id) { return ValueOf(id).Type(); }

    // Those that every visible object has
    int X() const { return x_; }
    int Y() const { return y_; }
    int Width() const { return width_; }
    int Height() const { return height_; }
    bool IsVisible() const { return isVisible_; }
    bool IsActive() const { return isActive_; }
    // Numbers of navigation keys; 0: none.
    int NextTabKey() const { return nextTabKey_; }
    int PrevTabKey() const { return prevTabKey_; }
    int AltKey() const { return altKey_; }
    virtual plat::SIZE GetSize() { return {width_, height_}; } // the room that it takes in its container

    // The tree
    bool OnChildAdded(OzrNode& child) override;
    bool OnChildRemoved(OzrNode& child) override;

    // The focus
    bool IsShown() const override; // may take it
    bool IsSkippedByTab() const override { return skipsTabFocus_; }
    bool RefusesFocus() const override { return false; }
    void RequestFocus() override;
    // What a container says of its children: a page that is not on top takes no focus.
    virtual bool LetsTakeFocus(const OzrObject& /*child*/) const { return true; }

protected:
    OzrDisplayObject(const OzrDisplayObject& source); // for Clone: only X counts as changed

    // What the view has not followed yet.
    enum Pending : uint8_t {
        PlaceX = 1,
        PlaceY = 2,
        SizeX = 4,
        SizeY = 8,
        Visibility = 16,
        Activity = 32,
        Scale = 64
    };
    static constexpr uint8_t geometry = PlaceX | PlaceY | SizeX | SizeY;
    bool IsPending(int what) const { return pending_ & what; }
    bool TakePending(int what); // whether any of these was
    void SetPending(int what) { pending_ |= static_cast<uint8_t>(what); }

    // The same for other properties: the value, once after each change; null otherwise.
    const OzrData* TakeChanged(int id);

    OzrDisplayObject* DisplayAbove() const; // the parent, when it is a visible object

    bool childrenChanged_ = true;   // in number, place, size or visibility
    bool isFocusRequested_ = false; // until the view follows

private:
    void Store(int id, int value);
    void StoreGeometry(int& field, int value, uint8_t pending);
    void TellParent() const;
    void FollowState(bool countsAsRoot);
    std::optional<int> FieldOf(int id) const;

    int x_ = 0, y_ = 0, width_ = 0, height_ = 0;
    int tabIndex_ = 32767;
    int16_t nextTabKey_ = 0, prevTabKey_ = 0, altKey_ = 0;
    uint8_t pending_ = geometry | Visibility | Activity;
    bool isInteractive_ = true;
    bool isVisible_ = true, isActive_ = true, skipsTabFocus_ = false;
};
