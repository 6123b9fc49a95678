// The program's own parts on a screen that only Qt sees, driven like a user does.
#pragma once

#include "device/program/device_application.h"
#include "engine/display/object/ozr_display_object_base.h"
#include "platform/base/files/files.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/window/capture.h"
#include "platform/ui/window/testinput.h"

#include <QImage>
#include <QMessageBox>
#include <gtest/gtest.h>

class FormTest : public ::testing::Test {
protected:
    void TearDown() override {
        EXPECT_EQ(errors, std::vector<std::string>()); // that a message box has shown
        plat::SetSettleCheck({});
        device.reset();
        plat::Settle();
    }

    void Open(const std::string& file, Edition edition = Edition::Run, uint16_t apiWord = 0x0452) {
        device = std::make_unique<DeviceApplication>(StartOptions{.url = file,
                                                                  .apiWord = apiWord,
                                                                  .edition = edition,
                                                                  .workFolder = folder.Name() + "/data",
                                                                  .scaling = scaling});
        plat::SetSettleCheck([this] { return device->Shell().IsIdle(); });
        AwaitError();
        device->Context().printOutput = [this](std::string_view line) { printed += line; };
        device->Start();
        ASSERT_TRUE(plat::Settle());
    }
    void OpenSource(const std::string& source, Edition edition = Edition::Run, uint16_t apiWord = 0x0452) {
        const std::string file = folder.Name() + "/form.ozr";
        ASSERT_FALSE(plat::WriteFile(file, source));
        Open(file, edition, apiWord);
    }

    // What a script prints for an expression.
    std::string Ask(const std::string& expression) {
        Run("print(" + expression + ");");
        return std::exchange(printed, {});
    }
    // The message set and the code with which a statement fails; empty: it does not.
    std::string ErrorOf(const std::string& statement) {
        Run("try { " + statement + "; } catch (e) { print(e.Method, e.Code); }");
        return std::exchange(printed, {});
    }
    void Run(const std::string& source) {
        device->Context().RunSource(source, {});
        ASSERT_TRUE(plat::Settle());
    }

    OzrDisplayObjectBase& Find(const std::string& path) {
        const OzrContext::Locked locked(device->Context());
        return static_cast<OzrDisplayObjectBase&>(*device->Context().Objects().FindObjectByPath(path));
    }
    void Click(const std::string& path) {
        const OzrDisplayObjectBase& control = Find(path);
        plat::ClickAt(control.GetWindowHandle(), control.Width() / 2, control.Height() / 2);
        ASSERT_TRUE(plat::Settle());
    }
    void Type(plat::TextView text) {
        plat::TypeText(device->Shell().View(), text);
        ASSERT_TRUE(plat::Settle());
    }
    plat::HWND View() { return device->Shell().View(); }
    QImage Picture() { return plat::Grab(device->Shell().View()); }

private:
    // One answer waits for the next box, whichever test shows it.
    void AwaitError() {
        static FormTest* current;
        static bool isWaiting = false;
        current = this;
        if (std::exchange(isWaiting, true)) return;
        plat::OnNextModal([](QWidget* box) {
            isWaiting = false;
            current->AwaitError();
            if (current->onModal) return current->onModal(box);
            current->errors.push_back(static_cast<QMessageBox*>(box)->text().toStdString());
            box->close();
        });
    }

protected:
    plat::TempFolder folder;
    std::string scaling;                   // the switch for the next application
    std::function<void(QWidget*)> onModal; // answers boxes and menus; without it they count as errors
    std::vector<std::string> errors;
    std::string printed; // the machine is idle when it is read
    std::unique_ptr<DeviceApplication> device;
};
