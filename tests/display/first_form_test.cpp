#include "tests/display/form_fixture.h"
#include "tests/places.h"

#include "engine/display/drawing/image_draw.h"
#include "platform/ui/services/system.h"

namespace {

const std::string firstForm = SourcePath("examples/first-form.ozr");

QRect PlaceOf(const OzrDisplayObjectBase& object) {
    return {object.X(), object.Y(), object.Width(), object.Height()};
}

int DarkPixels(const QImage& picture, QRect area) {
    int dark = 0;
    for (int y = area.top(); y <= area.bottom(); y++)
        for (int x = area.left(); x <= area.right(); x++) dark += qGray(picture.pixel(x, y)) < 100;
    return dark;
}

QImage Without(QImage picture, QRect area) {
    for (int y = area.top(); y <= area.bottom(); y++)
        for (int x = area.left(); x <= area.right(); x++) picture.setPixel(x, y, 0);
    return picture;
}

} // namespace

// From the script to the screen, and from a click back to the script.
TEST_F(FormTest, AnswersClicksAndTyping) {
    Open(firstForm);
    plat::SetFocus(Find("//.main.greet").GetWindowHandle()); // else the click moves it, which shows
    ASSERT_TRUE(plat::Settle());
    const QRect greeting = PlaceOf(Find("//.main.greeting"));
    const QImage before = Picture();
    EXPECT_GT(DarkPixels(before, PlaceOf(Find("//.main.question"))), 100);
    EXPECT_EQ(before.pixel(5, 100), qRgb(255, 255, 255));

    Click("//.main.greet");
    EXPECT_EQ(Ask("//.main.guests"), "1");
    EXPECT_EQ(Ask("//.main.greeting.Value"), "Hello, ! You are guest 1.");
    const QImage after = Picture();
    EXPECT_GT(DarkPixels(after, greeting), DarkPixels(before, greeting) + 100);
    EXPECT_EQ(Without(after, greeting), Without(before, greeting));

    const OzrDisplayObjectBase& name = Find("//.main.name");
    plat::ClickAt(name.GetWindowHandle(), 10, 10);
    Type(u"Ann");
    EXPECT_EQ(Ask("//.main.name.Value"), "");
    Click("//.main.greet");
    EXPECT_EQ(Ask("//.main.name.Value"), "Ann");
    EXPECT_EQ(Ask("//.main.greeting.Value"), "Hello, Ann! You are guest 2.");
}
