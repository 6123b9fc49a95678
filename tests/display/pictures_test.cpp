#include "tests/display/form_fixture.h"

#include "engine/display/drawing/image_draw.h"
#include "engine/display/picture/ozr_image_list.h"
#include "platform/base/files/file_names.h"

#include <QBuffer>
#include <random>

namespace {

constexpr plat::COLORREF paper = plat::RGB(1, 2, 3);

// Each pixel tells its place; the first one is transparent.
std::string Encoded(int width, int height, const char* format = "PNG") {
    QImage picture(width, height, QImage::Format_ARGB32);
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) picture.setPixel(x, y, qRgba(x, y, 200, x + y ? 255 : 0));
    QBuffer buffer;
    picture.save(&buffer, format);
    return buffer.data().toStdString();
}

class PicturesTest : public FormTest {
protected:
    void Store(const std::string& name, const std::string& bytes) {
        ASSERT_FALSE(plat::WriteFile(folder.Name() + "/" + name, bytes));
    }
    std::string Url(const std::string& name) {
        return "\"" + plat::FileUrl(folder.Name() + "/" + name).value() + "\"";
    }
    OzrImage& ImageAt(const std::string& path) {
        const OzrContext::Locked locked(device->Context());
        return dynamic_cast<OzrImage&>(*device->Context().Objects().FindObjectByPath(path));
    }
    // A pixel of the picture at its own size, or of a cell of the list.
    plat::COLORREF Pixel(OzrImage& image, int x, int y, std::optional<int> cell = {}) {
        const OzrContext::Locked locked(device->Context());
        image.Prepare();
        const plat::SIZE size = image.GetImageSize();
        const plat::MemoryDc dc(nullptr, plat::SIZE{64, 64});
        plat::FillRect(dc, {0, 0, 64, 64}, paper);
        if (cell) {
            static_cast<OzrImageList&>(image).DrawImage(dc, {0, 0, size.cx, size.cy}, *cell);
        } else {
            image.Draw(dc, {0, 0, size.cx, size.cy});
        }
        return plat::GetPixel(dc, x, y);
    }
};

class FixedCaption : public ImageDrawBase {
    plat::SIZE MeasureCaption(plat::TextView, plat::SIZE, const plat::RECT&) override { return {40, 12}; }
    int CaptionHeight(plat::TextView, const plat::RECT&) override { return 12; }
};

} // namespace

TEST(DibImage, RefusesFilesThatAreCutShort) {
    const std::string gif("GIF89a\1\0\1\0\x80\0\0\xFF\0\0\0\0\0,\0\0\0\0\1\0\1\0\0\2\2\x44\1\0;", 35);
    for (const std::string& whole :
         {Encoded(48, 48), Encoded(48, 48, "JPEG"), Encoded(48, 48, "BMP"), Encoded(48, 48, "ICO"), gif}) {
        DibImage picture;
        EXPECT_TRUE(picture.LoadMemory(whole)) << whole.substr(0, 4);
        EXPECT_FALSE(picture.LoadMemory(whole.substr(0, whole.size() * 9 / 10))) << whole.substr(0, 4);
        EXPECT_TRUE(picture.IsEmpty());
    }
}

TEST(ImageDraw, PlacesPictureAndCaption) {
    // A picture of 20 by 20 and a caption of 40 by 12, with a gap of 2.
    const std::pair<plat::POINT, plat::POINT> placements[] = {
        {{0, 0}, {22, 22}}, {{0, 0}, {0, 22}},  {{42, 0}, {0, 22}}, {{0, 0}, {22, 5}}, {{0, 0}, {0, 5}},
        {{42, 0}, {0, 5}},  {{0, 14}, {22, 0}}, {{0, 14}, {0, 0}},  {{42, 14}, {0, 0}}};
    FixedCaption drawer;
    for (int i = 0; i < 9; i++) {
        const auto [picture, caption] = drawer.DrawContent({0, 0, 100, 100}, {20, 20}, {i, 0}, u"x");
        EXPECT_EQ((plat::POINT{picture.left, picture.top}), placements[i].first) << i;
        EXPECT_EQ((plat::POINT{caption.left, caption.top}), placements[i].second) << i;
    }
    drawer.SetBorderKind(BorderKind::Etched);
    const auto corner = drawer.DrawContent({10, 10, 110, 110}, {20, 20}, {3, 8}, u"x");
    EXPECT_EQ(corner.picture, (plat::RECT{46, 88, 66, 108}));
    EXPECT_EQ(corner.caption.right, 108);

    EXPECT_EQ(ImageDrawBase::FitImageSize(1, {200, 100}, {50, 50}), (plat::SIZE{50, 25}));
    EXPECT_EQ(ImageDrawBase::FitImageSize(1, {200, 100}, {50, 10}), (plat::SIZE{20, 10}));
    EXPECT_EQ(ImageDrawBase::FitImageSize(1, {}, {50, 10}), plat::SIZE());
}

TEST_F(PicturesTest, LoadOrLeaveTheOldOne) {
    Store("a.png", Encoded(30, 20));
    Store("cut.png", Encoded(30, 20).substr(0, 60));
    OpenSource("Form main { Image picture; Number n; }");
    Run("//.main.picture.LoadImage(" + Url("a.png") + ");");
    const std::pair<std::string, const char*> failures[] = {{"LoadImage(" + Url("cut.png") + ")", "EXT 19"},
                                                            {"LoadImage(\"\")", "EXT 1"},
                                                            {"LoadImage(//.main.n)", "EXT 11"}};
    for (const auto& [call, error] : failures) EXPECT_EQ(ErrorOf("//.main.picture." + call), error);
    EXPECT_NE(ErrorOf("//.main.picture.LoadImage(" + Url("missing.png") + ")"), "");
    EXPECT_EQ(Ask("//.main.picture.Width, //.main.picture.Height"), "30 20");
    OzrImage& image = ImageAt("//.main.picture");
    EXPECT_EQ(Pixel(image, 7, 9), plat::RGB(7, 9, 200));
    EXPECT_EQ(Pixel(image, 0, 0), paper);

    Store("data/root/b.png", Encoded(5, 6));
    Run(R"(var files = new FileSystem(); //.main.picture.LoadImage(files.Open("/b.png", FileSystem.OPEN_READ));)");
    EXPECT_EQ(Ask("//.main.picture.Width"), "5");
    Run("//.main.picture.RemoveImage();");
    EXPECT_EQ(Pixel(image, 2, 2), paper);
}

TEST_F(PicturesTest, OfLaterTargetsCannotBeTurned) {
    OpenSource("Form main { Image picture; }", Edition::Run, 0x4100);
    EXPECT_EQ(ErrorOf("//.main.picture.Rotate(Image.deg90)"), "OZR 337");
}

TEST_F(PicturesTest, AreCutIntoCells) {
    Store("a.png", Encoded(7, 5));
    Store("wide.png", Encoded(20000, 5));
    OpenSource("Form main { ImageList list { IconWidth = 3; IconHeight = 3; MaskUse = true; MaskColR = 4; "
               "MaskColB = 200; } }");
    const std::string load = "//.main.list.LoadImage(" + Url("a.png") + ")";
    OzrImage& list = ImageAt("//.main.list");
    EXPECT_EQ(Ask(load + ", //.main.list.GetImage(1).Width"), "0 0");
    EXPECT_EQ(Pixel(list, 1, 1, 4), plat::RGB(4, 4, 200));
    EXPECT_EQ(Pixel(list, 1, 0, 1), paper);
    EXPECT_EQ(ErrorOf("//.main.list.LoadImage(" + Url("wide.png") + ")"), "EXT 4");
    EXPECT_EQ(ErrorOf("//.main.list.IconWidth = 8"), "EXT 3");
    EXPECT_EQ(Ask("//.main.list.LoadIcon(\"txt\"), " + load + ", //.main.list.GetImage(1).Width"), "6 7 3");
    EXPECT_EQ(Pixel(list, 0, 1, 9), plat::RGB(6, 1, 200));
    Run("//.main.list.RemoveImage();");
    EXPECT_EQ(Ask("//.main.list.IconCount, new ImageList(" + Url("a.png") + ", 4, 5).IconCount"), "13 2");
    EXPECT_EQ(Pixel(list, 1, 1, 0), paper);
}

TEST_F(PicturesTest, TellOnlyThoseWhoStillListen) {
    Store("a.png", Encoded(7, 5));
    OpenSource("Form main { ImageList list; Array kept; }");
    const std::string load = ".LoadImage(" + Url("a.png") + ");";
    int heard = 0;
    ImageLink link(&ImageAt("//.main.list"), [&heard] { return ++heard; });
    Run("//.main.list" + load);
    link.Reset();
    Run("var cell = //.main.list.GetImage(0); cell" + load + " cell.RemoveImage();");
    Run("//.main.list" + load);
    EXPECT_EQ(heard, 1);
    Run("//.main.kept[0] = //.main.list.GetImage(0); //.main.list.Delete();");
    EXPECT_EQ(Ask("//.main.kept[0].Width"), "0");
}

// For the sanitizers: nobody may call or draw what has gone.
TEST_F(PicturesTest, AndTheirUsersMayGoInAnyOrder) {
    Store("a.png", Encoded(20, 20));
    OpenSource("Form main { }");
    const std::string load = ".LoadImage(" + Url("a.png") + ")";
    const std::string make =
        "//.main { Form f { Image own; ImageList list; ImageLabel a; ImageButton b; ImageLabel c;"
        "own" +
        load + "; list" + load + "; a.SetImage(own); b.SetImage(list.GetImage(1)); c.SetImage(list); } }";
    std::vector<std::string> steps = {
        "own.Delete()", "list.Delete()", "a.Delete()",        "b.Delete()",         "c.Delete()",
        "own" + load,   "list" + load,   "own.RemoveImage()", "list.RemoveImage()", "list.MaskUse = 1"};
    std::mt19937 random(1);
    for (int round = 0; round < 12; round++) {
        Run(make);
        std::ranges::shuffle(steps, random);
        for (const std::string& step : steps) ErrorOf("//.main.f." + step); // of those that are gone already
        Run("//.main.f.Delete();");
    }
    const OzrContext::Locked locked(device->Context());
    EXPECT_EQ(device->Context().Objects().CountObjects(device->Context().Classes().FindClass("Image")), 0U);
}
