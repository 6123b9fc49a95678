// Place, visibility and order of every visible script object, and what of them has changed since its view
// last followed. Properties change under the context's lock.
#pragma once

#include "engine/core/object/ozr_object.h"
#include "engine/display/display_members.h"
#include "engine/vm/events/focus_target.h"

class OzrDisplayObject : public OzrObject, public IFocusTarget {
public:
    OzrDisplayObject(IOzrContext& context, const OzrClassDescriptor& objectClass, std::string_view name);

    bool SetProperty(int id, const OzrData& value, bool notify) override;
    bool GetProperty(int id, OzrData& result) override;
    OzrPropertySlot* GetPropertyEntry(int id) override;
    bool IsShown() const override { return isInteractive_; }

    // IFocusTarget
    bool IsSkippedByTab() const override { return skipsTabFocus_; }
    bool RefusesFocus() const override { return false; }
    void RequestFocus() override;

    int X() const { return x_; }
    int Y() const { return y_; }
    int Width() const { return width_; }
    int Height() const { return height_; }
    bool IsVisible() const { return isVisible_; }
    bool IsActive() const { return isActive_; }

protected:
    OzrDisplayObject(const OzrDisplayObject& source); // for Clone: only the place counts as changed

    // What the view has not followed yet.
    enum Pending : uint8_t { PlaceX = 1, PlaceY = 2, SizeX = 4, SizeY = 8, Visibility = 16, Activity = 32 };
    static constexpr uint8_t geometry = PlaceX | PlaceY | SizeX | SizeY;
    bool IsPending(int what) const { return pending_ & what; }
    bool TakePending(int what); // whether any of these was

    // The same for other properties: the value, once after each change; null otherwise.
    const OzrData* TakeChanged(int id);
    OzrData ValueOf(int id); // undefined: the object has no such property
    int IntegerOf(int id) { return ValueOf(id).ToInteger(); }

    bool childrenChanged_ = true;   // in place, size or visibility
    bool isFocusRequested_ = false; // until the view follows

private:
    void Store(int id, int value);
    void StoreGeometry(int& field, int value, uint8_t pending);
    void TellParent() const;
    void FollowState(bool countsAsRoot);
    std::optional<int> FieldOf(int id) const;

    int x_ = 0, y_ = 0, width_ = 0, height_ = 0;
    int tabIndex_ = 32767;
    uint8_t pending_ = geometry | Visibility | Activity;
    bool isInteractive_ = true; // may take the focus
    bool isVisible_ = true, isActive_ = true, skipsTabFocus_ = false;
};
