// The designer derives its classes from the running ones, and replaces what shows and hides them.
#include "engine/classes/member_rows.h"
#include "engine/controls/buttons/ozr_button.h"
#include "engine/controls/standard_package.h"
#include "engine/display/container/ozr_form.h"
#include "engine/display/object/ozr_root_base.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/ui/window/host.h"
#include "platform/ui/window/message_words.h"

#include <QWidget>
#include <gtest/gtest.h>

namespace {

plat::HWND designWindow; // none: the context makes no windows

template <class Control>
class Designed : public Control {
public:
    using Control::Control;
    bool Create() override { return !designWindow || Control::Create(); }
    bool OnCreate() override { return plat::ShowWindow(this->GetWindowHandle(), true), true; }
    bool OnUpdate() override { return true; }
    bool Destroy() override { return OzrDisplayObjectBase::Destroy(); }
};

class DesignedRoot : public OzrRootBase {
public:
    using OzrRootBase::OzrRootBase;
    DisplayPalette& Palette() override { return palette_; }
    FontCache& Fonts() override { return fonts_; }
    bool Create() override { return !designWindow || (BindWindow(designWindow) && OzrObject::Create()); }
    bool Update() override { return true; }
    bool Destroy() override { return ReleaseWindow(), OzrObject::Destroy(); }

private:
    DisplayPalette palette_;
    FontCache fonts_;
};

constexpr OzrClassCatalog::Override factories[] = {{"root", MakeObject<DesignedRoot>},
                                                   {"Form", MakeObject<Designed<OzrForm>>},
                                                   {"Button", MakeObject<Designed<OzrButton>>}};

class DesignTest : public ::testing::Test, OzrShell {
protected:
    OzrDisplayObjectBase& RunAndFind(const std::string& source, std::string_view path) {
        WaitForRun(*context.RunSource(source, {}));
        context.Vm()->WaitIdle({});
        context.SyncViews();
        const OzrContext::Locked locked(context);
        return static_cast<OzrDisplayObjectBase&>(*context.Objects().FindObjectByPath(path));
    }
    bool PostShellMessage(std::unique_ptr<ShellMessage> message) override {
        return Refuse(std::move(message)), true;
    }

    QWidget surface;
    OzrClassManager classes{OzrClassCatalog::Get(Edition::Design, 0, FormPackages(), factories)};
    OzrContext context{*this, classes};
};

constexpr char design[] =
    "Form main { Width = 300; Button b { Visible = false; FontSize = 20; SetTimer(-5); } }";

} // namespace

TEST_F(DesignTest, ShowsAHiddenButtonWithItsFont) {
    designWindow = plat::CreateHost(&surface);
    OzrDisplayObjectBase& button = RunAndFind(design, "//.main.b");
    const plat::HWND window = button.GetWindowHandle();
    EXPECT_TRUE(plat::IsWindowVisible(window));
    EXPECT_EQ(plat::GetLogFont(plat::GetWindowFont(window)), FontCache::Describe(context, 0, 0, 20));
    {
        const OzrContext::Locked locked(context);
        context.Objects().DeleteObject(button);
    }
    EXPECT_EQ(RunAndFind("", "//.main").Width(), 300);
    EXPECT_FALSE(plat::IsWindow(window));
}

TEST_F(DesignTest, MakesNoWindowsWithoutAView) {
    designWindow = {};
    OzrDisplayObjectBase& button = RunAndFind(design, "//.main.b");
    EXPECT_FALSE(button.GetWindowHandle());
    EXPECT_FALSE(button.ParentDisplay()->GetWindowHandle());

    OzrRootBase& root = button.Root();
    root.menuBar = true;
    const auto height = [&root](int width) { return root.GetFrameExtent(width, false).cy; };
    EXPECT_EQ(height(172) - height(173), 18);
    EXPECT_EQ(height(114) - height(173), 36);
}
