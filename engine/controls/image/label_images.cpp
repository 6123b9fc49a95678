// Labels and buttons with pictures in the image of a form. Their pictures become files beside it.
#include "engine/controls/buttons/ozr_image_button.h"
#include "engine/controls/image/form_image.h"
#include "engine/controls/labels/ozr_image_label.h"
#include "engine/display/print/image_draw_print.h"
#include "platform/base/files/files.h"

#include <fcntl.h>
#include <unistd.h>

namespace {

std::string BitmapFile(plat::SIZE size, std::span<const std::byte> rows) {
    constexpr uint32_t infoSize = 40, headersSize = 54, onePlaneOf24Bits = 24 << 16 | 1;
    const uint32_t fields[] = {uint32_t(headersSize + rows.size()),
                               0,
                               headersSize,
                               infoSize,
                               uint32_t(size.cx),
                               uint32_t(size.cy),
                               onePlaneOf24Bits};
    std::string file = "BM";
    for (const uint32_t field : fields)
        for (const int shift : {0, 8, 16, 24}) file += static_cast<char>(field >> shift);
    file.resize(headersSize);
    return file.append(reinterpret_cast<const char*>(rows.data()), rows.size());
}

// Under a name that no file has yet. Empty: it could not be written.
std::string StorePicture(SvgExportHook& hook, std::string_view bytes) {
    for (size_t number = hook.writtenPictures.size() + 1;; ++number) {
        const std::string name = "img" + std::to_string(number) + ".bmp",
                          file = hook.pictureFolder + "/" + name;
        const int claimed = open(file.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
        if (claimed < 0 && errno == EEXIST) continue;
        if (claimed < 0) return {};
        close(claimed);
        hook.writtenPictures.push_back(file);
        return plat::WriteFile(file, bytes) ? std::string() : name;
    }
}

LabelDrawParams Describe(const ImageTarget& target, OzrDisplayObjectBase& object) {
    LabelDrawParams params{.place = {target.box.left, target.box.top},
                           .isRound = object.IntegerOf(ControlId::BoxStyle) != 0};
    if (const int color = object.IntegerOf(DisplayId::FgColor))
        params.foreground = object.GetPaletteColor(color);
    if (const int color = object.IntegerOf(DisplayId::BgColor);
        color && !object.IntegerOf(DisplayId::Transparent))
        params.background = object.GetPaletteColor(color);
    return params;
}

bool WriteWithPicture(const ImageTarget& target, OzrDisplayObjectBase& object, PictureSlot& slot,
                      LabelDrawParams params) {
    constexpr int iconStyle = 2;
    slot.Update();
    const PictureLook look = PictureLook::Of(object);
    params.picture = {.size = look.DrawnSize(slot.Size(), {}),
                      .horizontalPlace = look.horzPlacement,
                      .verticalPlace = look.vertPlacement,
                      .isFramed = object.IntegerOf(ControlId::ButtonStyle) == iconStyle};
    const plat::SIZE size = params.picture->size;
    if (const plat::RECT area{0, 0, size.cx, size.cy}; !area.IsEmpty()) {
        const plat::MemoryDc dc(nullptr, plat::OwnedBitmap(plat::CreateDIBSection(size.cx, size.cy, 24)));
        if (!dc.Bitmap()) return false;
        FillRounded(dc, area, 0, params.background.value_or(plat::RGB(255, 255, 255)));
        slot.Draw(dc, area, size);
        params.picture->file = StorePicture(target.hook, BitmapFile(size, plat::GetDIBits(dc.Bitmap(), 24)));
        if (params.picture->file.empty()) return false;
    }
    ImageDrawPrint drawer(target.writer, object, params);
    drawer.minimumInset = look.spacing;
    drawer.WriteSvg();
    return true;
}

} // namespace

bool WriteLabelSvg(const ImageTarget& target, OzrDisplayObjectBase& label) {
    target.WriteComment(label);
    LabelDrawParams params = Describe(target, label);
    const OzrData value = label.ValueOf(PropertyId::Value);
    params.caption = FormatLabelText(label);
    if (value.IsNumber() || value.Type() == OzrDataType::Fixed) params.horizontalAlign = Align::Far;
    if (auto* withPicture = dynamic_cast<OzrImageLabel*>(&label))
        return WriteWithPicture(target, label, withPicture->Picture(), std::move(params));
    ImageDrawPrint(target.writer, label, params).WriteSvg();
    return true;
}

bool WriteImageButtonSvg(const ImageTarget& target, OzrDisplayObjectBase& button) {
    target.WriteComment(button);
    LabelDrawParams params = Describe(target, button);
    params.caption = button.ValueOf(DisplayId::Title).GetText();
    params.horizontalAlign = params.verticalAlign = Align::Center;
    params.hasFrame = true;
    return WriteWithPicture(target, button, static_cast<OzrImageButton&>(button).Picture(),
                            std::move(params));
}
