// A form whose controls tell every event, and short ways to work on them.
#pragma once

#include "platform/base/text/codepage.h"
#include "platform/ui/window/input.h"
#include "tests/display/form_fixture.h"

class ControlTest : public FormTest {
protected:
    static constexpr uint16_t laterTarget = 0x4124;

    void OpenControls(const std::string& controls, Edition edition = Edition::Run,
                      uint16_t apiWord = 0x0452) {
        std::string handlers;
        for (const std::string event :
             {"Change", "Touch", "GetFocus", "LostFocus", "Clicked", "RClicked", "DoubleClicked"})
            handlers +=
                "function On" + event + "(e) { log = log + \"" + event + ":\" + e.From.Name + \" \"; }\n";
        OpenSource("\xEF\xBB\xBF"
                   "Form main { String log = \"\";\n" +
                       handlers + "function OnKeyDown(e) { log = log + \"Key:\" + e.Key + \" \"; }\n" +
                       controls + "}",
                   edition, apiWord);
        Events();
    }

    // Names are those of the form's children.
    void Do(const std::string& statements) { Run(plat::NarrowFromUtf8("//.main { " + statements + " }")); }
    std::string Read(const std::string& expressions) {
        Do("print(" + expressions + ");");
        return plat::Utf8FromNarrow(std::exchange(printed, {}));
    }
    std::string Refusal(const std::string& statement) { return ErrorOf("//.main." + statement); }
    std::string Events() { // since the last call
        const std::string log = Read("log");
        Do("log = \"\";");
        return log.substr(0, log.find_last_not_of(' ') + 1);
    }

    plat::HWND Window(const std::string& name) { return Find("//.main." + name).GetWindowHandle(); }
    std::string Shown(const std::string& name) {
        return plat::Utf8FromWide(plat::GetWindowText(Window(name)));
    }
    std::string Focused() {
        const OzrDisplayObjectBase* object = OzrDisplayObjectBase::OfWindow(plat::GetFocus());
        return object ? object->Name() : "";
    }
    void Focus(const std::string& name) { Do(name + ".SetFocus();"), Events(); }

    void Key(int key, bool shift = false, bool ctrl = false, bool alt = false) {
        plat::PressKey(View(), key, shift, ctrl, alt);
        ASSERT_TRUE(plat::Settle());
    }
    void ClickIn(const std::string& name, int x, int y, int button = 1) {
        plat::ClickAt(Window(name), x, y, button);
        ASSERT_TRUE(plat::Settle());
    }
};
