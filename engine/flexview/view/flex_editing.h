// The editor over a cell, from the key or tap that opens it to the one that ends the entry.
#pragma once

#include "platform/ui/window/window.h"

#include <memory>

class FlexEditor;
class OzrFlexView;

enum class FlexEnding { Commit, Discard, Pause }; // Pause: until the keyboard is back

class FlexEditing {
public:
    explicit FlexEditing(OzrFlexView& view) : view_(view) {}
    ~FlexEditing() { Abandon(); }
    FlexEditing(const FlexEditing&) = delete;
    FlexEditing& operator=(const FlexEditing&) = delete;

    const FlexEditor* Editor() const { return editor_.get(); } // null: none is open
    plat::HWND Window() const;

    plat::HWND Open(std::shared_ptr<FlexEditor> editor);
    void Close(FlexEnding ending);
    void CloseList(); // unless somebody types
    void Abandon();   // what was typed, too

    plat::HWND OnFocusGiven(); // by a script; answers the window that gets it
    void OnLeft(plat::HWND forWhom);
    void OnKeyboardBack();
    void OnTypedOn();
    void Commit(); // it stays open
    void Tell();   // the entry has ended

    void Follow(bool hasCursorMoved); // what scripts did
    void OnTimer();

private:
    OzrFlexView& view_;
    std::shared_ptr<FlexEditor> editor_, paused_;
    bool isGoingOn_ = false; // with what has paused, when the grid has the keyboard again
};
