#include "engine/controls/buttons/ozr_image_button.h"

#include "engine/controls/control_windows.h"
#include "engine/controls/labels/control_painting.h"
#include "engine/core/classes/ozr_class_manager.h"
#include "engine/display/drawing/image_draw.h"
#include "platform/ui/services/system.h"
#include "platform/ui/window/input.h"

#include <algorithm>

namespace {

enum Mode { Toggles = 1, Pushes = 2 };
// A surface shows its edge under the pointer, an icon around its picture.
enum Style { Standard, Surface, Icon };

constexpr uintptr_t hoverTimer = 100;

constexpr OzrConstantEntry modes[] = {Named("$PUSH", Pushes), Named("$TOGGLE", Toggles)};
constexpr auto styles = NumberedNames({"$STD", "$SURFACE", "$ICON"});
constexpr OzrConstantEntry usualSpacing[] = {Named("5", 5)};

constexpr auto properties = JoinRows(
    buttonProperties, pictureProperties, colorProperties,
    std::array{IntegerProperty("Spacing", ControlId::Spacing, &sizeRange, usualSpacing),
               IntegerProperty("Toggle", ControlId::Toggle, &flagRange),
               IntegerProperty("ButtonMode", ControlId::ButtonMode, nullptr, modes),
               IntegerProperty("ButtonStyle", ControlId::ButtonStyle, nullptr, styles), noPrefixProperty});
constexpr auto methods = JoinRows(
    pictureMethods, std::array{Acts("SetPushedImage", ControlMethod::SetPushedImage, "void", 1, "picture"),
                               Acts("ResetPushedImage", ControlMethod::ResetPushedImage, "void")});

} // namespace

const OzrClassEntry imageButtonClass{
    .name = "ImageButton",
    .kind = ClassKind::Control,
    .flags = focusControlFlags,
    .baseClass = "Button",
    .factory = MakeObject<OzrImageButton>,
    .properties = properties,
    .methods = methods,
    .events = buttonEvents,
};

bool OzrImageButton::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    switch (id) {
    case ControlMethod::SetImage: return picture_.Set(arguments[0], "ImageButton: SetImage");
    case ControlMethod::SetPushedImage:
        return pushedPicture_.Set(arguments[0], "ImageButton: SetPushedImage");
    case ControlMethod::ResetImage: return picture_.Reset();
    case ControlMethod::ResetPushedImage: return pushedPicture_.Reset();
    default: return OzrButton::CallMethod(id, arguments, result);
    }
}

void OzrImageButton::ReleaseReferences() {
    picture_.Release();
    pushedPicture_.Release();
    OzrButton::ReleaseReferences();
}

OzrImageButton::Look OzrImageButton::ReadLook() {
    return {.picture = PictureLook::Of(*this),
            .style = IntegerOf(ControlId::ButtonStyle),
            .mode = IntegerOf(ControlId::ButtonMode),
            .fgColor = IntegerOf(DisplayId::FgColor),
            .bgColor = IntegerOf(DisplayId::BgColor),
            .isToggled = IntegerOf(ControlId::Toggle) != 0,
            .isActive = IsActive(),
            .hasNoPrefix = IntegerOf(DisplayId::NoPrefix) != 0};
}

bool OzrImageButton::Update() {
    for (PictureSlot* slot : {&picture_, &pushedPicture_})
        if (slot->Update()) Repaint();
    if (std::exchange(look_, ReadLook()) != look_) Repaint();
    return OzrButton::Update();
}

void OzrImageButton::OnClicked() {
    if (!BeginPress()) return;
    SetProperty(ControlId::Toggle, OzrData::OfInteger(look_.mode == Toggles && !look_.isToggled), true);
    RaiseEvent(DisplayEvent::Touch); // whose handler already sees what is bound to Toggle
}

// Nothing tells a window that the pointer has left it, so a timer looks.
plat::LRESULT OzrImageButton::WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                                         plat::LPARAM lParam) {
    if (message == plat::WM_MOUSEMOVE && look_.style == Surface && plat::GetCapture() != window)
        SetHovered(true);
    if (message != plat::WM_TIMER || wParam != hoverTimer)
        return OzrButton::WindowProc(window, message, wParam, lParam);
    SetHovered(plat::GetWindowRect(window).Contains(plat::GetCursorPos()));
    return 1;
}

void OzrImageButton::SetHovered(bool isHovered) {
    constexpr int lookEveryMs = 100;
    if (std::exchange(isHovered_, isHovered) == isHovered) return;
    isHovered ? plat::SetTimer(GetWindowHandle(), hoverTimer, lookEveryMs)
              : plat::KillTimer(GetWindowHandle(), hoverTimer);
    Repaint();
}

// The face is all of the button, but for an icon: there it is the frame around the picture.
void OzrImageButton::DrawButton(const plat::DRAWITEMSTRUCT& item) {
    const plat::HDC dc = item.dc;
    const bool isPressed =
        look_.mode == Toggles ? look_.isToggled : look_.mode == Pushes && item.state & plat::ODS_SELECTED;
    const PictureSlot& slot =
        isPressed && pushedPicture_.Size().cx && pushedPicture_.Size().cy ? pushedPicture_ : picture_;
    const plat::SIZE size = look_.picture.DrawnSize(slot.Size(), Scaler());
    const plat::Text title = plat::GetWindowText(item.window);

    ImageDrawDisplay drawer(dc, Context().Classes().GetEdition());
    const int border = drawer.SetBorderKind(look_.style == Surface ? BorderKind::None : BorderKind::Raised);
    drawer.minimumInset = ScaleEvenly(look_.picture.spacing, Scaler());
    const auto cells = ImageDrawBase::ResolveAlignment(
        IntegerOf(DisplayId::HorizontalAlign), IntegerOf(DisplayId::VerticalAlign),
        look_.picture.horzPlacement, look_.picture.vertPlacement, true);
    const auto [picture, caption] = drawer.DrawContent(item.rect, size, cells, title, look_.style == Icon);
    const bool isIcon = look_.style == Icon && !picture.IsEmpty();
    const plat::RECT face = isIcon ? Inset(picture, -border) : item.rect;

    PaintFace(item, face, isIcon);
    {
        const RoundClipScope onFace(dc, face, CornerDiameter(face, CornerRadius()));
        if (look_.mode == Toggles && isPressed && look_.isActive) drawer.DrawInactiveOverlay(face);
        slot.Draw(dc, picture.MovedBy(isPressed, isPressed), size);
        if (!look_.isActive) drawer.DrawInactiveOverlay(face);
    }
    PaintEdge(item, face, isPressed);

    const RoundClipScope inside(dc, item.rect, CornerDiameter(item.rect, CornerRadius()));
    const int shift = isPressed && look_.style != Icon;
    const plat::UINT format = WrappingFormat(*this, dc, title, caption.Width(), cells.Column());
    DrawCaption(*this, dc, title, caption.MovedBy(shift, shift),
                look_.hasNoPrefix ? format | plat::DT_NOPREFIX : format, {look_.fgColor, look_.isActive});
}

// In the designer a button without an edge or a colour of its own would be hard to find.
void OzrImageButton::PaintFace(const plat::DRAWITEMSTRUCT& item, const plat::RECT& face, bool isIcon) {
    const plat::COLORREF plain = plat::GetSysColor(plat::COLOR_BTNFACE),
                         own = ColorOr(look_.bgColor, plat::COLOR_BTNFACE);
    PaintCorners(item);
    FillRounded(item.dc, item.rect, CornerDiameter(item.rect, CornerRadius()), own);
    if (isIcon) FillRounded(item.dc, face, CornerDiameter(face, CornerRadius()), plain);
    if (!IsRunEdition() && own == plain && look_.style != Standard) plat::DrawFocusRect(item.dc, item.rect);
}

void OzrImageButton::PaintEdge(const plat::DRAWITEMSTRUCT& item, const plat::RECT& face,
                               bool isPressed) const {
    constexpr int tooSmallForFocus = 10;
    const int insideEdge = look_.style == Surface || face != item.rect ? 2 : 3;
    const int insideCorners = CornerDiameter(face, CornerRadius()) / 7; // what a corner cuts off the diagonal
    if (item.state & plat::ODS_FOCUS && std::min(item.rect.Width(), item.rect.Height()) > tooSmallForFocus)
        plat::DrawFocusRect(item.dc, Inset(face, insideEdge + insideCorners));
    const bool isFlat = look_.style == Surface;
    if (isFlat && !isPressed && !isHovered_) return;
    const int kind = isFlat ? (isPressed ? BorderKind::FlatSunken : BorderKind::FlatRaised)
                            : (isPressed ? BorderKind::Sunken : BorderKind::Raised);
    ImageDrawDisplay(item.dc).DrawBorder(face, CornerRadius() ? BorderShape::Round : BorderShape::Box, kind,
                                         CornerRadius());
}
