// The class Dialog: a window of its own above the application, which takes all input until a script deletes
// it. Its first form fills it. Width and Height count the frame in.
#pragma once

#include "engine/display/container/ozr_container.h"
#include "platform/base/system/users_work.h"

class IDialogHost;

extern const OzrClassEntry dialogClass;

class OzrDialog : public OzrContainer {
public:
    using OzrContainer::OzrContainer;
    ~OzrDialog() override;
    OzrNode* Clone() const override { return nullptr; } // it cannot stand in arrays

    bool SetProperty(int id, const OzrData& value, bool notify) override;
    bool OnChildAdded(OzrNode& child) override;
    void OnDelete() override { isUsersWork_ = plat::UsersWork::IsNow(); }
    bool Create() override;
    bool OnCreate() override;
    bool Update() override;
    bool OnUpdate() override;
    bool Destroy() override;

    plat::SIZE GetFrameExtent(int clientWidth, bool withoutBar) override;
    plat::RECT PlaceInParent() const override; // of the content, in the frame's window

protected:
    plat::HWND CreateOwnWindow(plat::HWND parent) override;
    int GetScrollMode() override;

private:
    IDialogHost* DialogHost() const; // null: the shell shows no dialogs
    void FitForm(bool notify);
    int FrameScale() const;
    plat::RECT PlaceOnScreen();

    plat::HWND frame_;
    bool hasX_ = false, hasY_ = false; // from a script, and the window has not followed yet
    bool isFitting_ = false;
    bool isUsersWork_ = plat::UsersWork::IsNow(); // that it opens or closes
};
