#include "platform/ui/accessibility/accessible.h"

#include "tests/ui/control_window.h"

#include <QAccessible>
#include <QWidget>

using namespace plat;

namespace {

class AccessibleTest : public ControlTest {
protected:
    QAccessibleInterface& Host() const { return *QAccessible::queryAccessibleInterface(HostWidget(top)); }
};

TEST_F(AccessibleTest, ButtonsAreNamedAndCanBePressed) {
    const HWND box = Make("Plain", 0, 20, 20, 200, 100);
    const HWND button = CreateWindowEx(0, "BUTTON", u"Go", WS_CHILD | WS_VISIBLE, 5, 5, 50, 20, box);
    SetWindowProc(box, [this](HWND w, UINT message, WPARAM wParam, LPARAM lParam) {
        if (message == WM_COMMAND) codes.push_back(HIWORD(wParam));
        return DefWindowProc(w, message, wParam, lParam);
    });
    ASSERT_EQ(Host().childCount(), 1);
    QAccessibleInterface& outer = *Host().child(0);
    QAccessibleInterface& found = *outer.child(0);
    EXPECT_EQ(found.role(), QAccessible::Button);
    EXPECT_EQ(found.text(QAccessible::Name), "Go");
    EXPECT_EQ(found.parent(), &outer);
    EXPECT_EQ(outer.parent(), &Host());
    EXPECT_EQ(outer.indexOfChild(&found), 0);
    const QRect place = found.rect();
    EXPECT_EQ(place.size(),
              (QSizeF(50, 20) / HostWidget(top)->devicePixelRatioF()).toSize()); // in Qt's units
    EXPECT_EQ(Host().childAt(place.center().x(), place.center().y()), &found);

    found.actionInterface()->doAction(QAccessibleActionInterface::pressAction());
    Settle();
    EXPECT_EQ(TakeCodes(), Codes{BN_CLICKED});
    EXPECT_TRUE(found.state().focused);
    EXPECT_EQ(Host().focusChild(), &found);
    EnableWindow(button, false);
    found.actionInterface()->doAction(QAccessibleActionInterface::pressAction());
    Settle();
    EXPECT_EQ(TakeCodes(), Codes{});
    DestroyWindow(button);
    EXPECT_EQ(outer.childCount(), 0);
    SetWindowProc(box, DefWindowProc);
}

TEST_F(AccessibleTest, TextsCanBeReadAndTyped) {
    const HWND edit = Make("EDIT", ES_MULTILINE, 0, 0, 100, 50, u"ab");
    Edit_LimitText(edit, 6);
    QAccessibleInterface& field = *Host().child(0);
    EXPECT_EQ(field.text(QAccessible::Value), "ab");
    EXPECT_EQ(field.text(QAccessible::Name), "");
    field.editableTextInterface()->insertText(1, "1\n2345");
    EXPECT_EQ(GetWindowText(edit), u"a1\r\n2b");
    field.editableTextInterface()->deleteText(0, 2);
    EXPECT_EQ(field.textInterface()->text(0, 3), "\r\n2");

    Make("EDIT", ES_PASSWORD, 0, 60, 100, 20, u"secret");
    const QString shown = Host().child(1)->text(QAccessible::Value);
    EXPECT_EQ(shown.size(), 6);
    EXPECT_FALSE(shown.contains('s'));
}

} // namespace
