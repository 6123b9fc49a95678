#include "engine/controls/ozr_button.h"

#include "engine/classes/member_rows.h"
#include "engine/display/drawing/image_draw.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/base/codepage.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/drawing/handles.h"
#include "platform/ui/services/system.h"
#include "platform/ui/window/message_words.h"

namespace {

constexpr std::array ownProperties = {
    OzrPropertyEntry{.name = "Value", .id = PropertyId::Value},
    OzrPropertyEntry{.name = "Title", .id = DisplayId::Title, .type = OzrDataType::String},
    Declared(IntegerProperty("HorizontalAlign", DisplayId::HorizontalAlign, nullptr, horizontalSides)),
    altKeyProperty,
};
constexpr auto properties =
    JoinRows(ownProperties, declaredFontProperties, displayProperties, focusProperties);
constexpr auto events = JoinRows(touchEvents, focusEvents, displayEvents);

} // namespace

const OzrClassEntry buttonClass{
    .name = "Button",
    .kind = ClassKind::Display,
    .flags = {.attachable = true, .focusable = true, .innerDisplay = true, .inForms = true},
    .baseClass = "FocusObject",
    .factory = MakeObject<OzrButton>,
    .properties = properties,
    .events = events,
};

plat::HWND OzrButton::CreateOwnWindow(plat::HWND parent) {
    const OzrData* align = TakeChanged(DisplayId::HorizontalAlign);
    horizontalAlign_ = align ? align->ToInteger() : 0;
    const plat::DWORD side = horizontalAlign_ == Align::Near  ? plat::BS_LEFT
                             : horizontalAlign_ == Align::Far ? plat::BS_RIGHT
                                                              : plat::BS_CENTER;
    const plat::DWORD kind = IsRunEdition() ? plat::BS_PUSHBUTTON : plat::BS_OWNERDRAW | plat::BS_PUSHLIKE;
    const plat::RECT place = PlaceInParent();
    return plat::CreateWindowEx(0, "BUTTON", u"Button",
                                plat::WS_CHILD | plat::WS_CLIPSIBLINGS | plat::BS_NOTIFY |
                                    plat::BS_MULTILINE | side | kind,
                                place.left, place.top, place.Width(), place.Height(), parent);
}

void OzrButton::TakeTitle() {
    const OzrData* title = TakeChanged(DisplayId::Title);
    if (!title) return;
    const std::string text = title->GetText();
    plat::SetWindowText(GetWindowHandle(), text.empty() ? u" " : plat::FromNarrow(text));
}

bool OzrButton::Update() {
    TakeTitle();
    return OzrDisplayObjectMethod::Update();
}

// Further clicks count only when what the first one caused can be seen.
bool OzrButton::OnNotice(int code) {
    switch (code) {
    case plat::BN_CLICKED: return Press();
    case plat::BN_SETFOCUS: return RaiseGetFocus();
    case plat::BN_KILLFOCUS: return RaiseEvent(DisplayEvent::LostFocus);
    default: return false;
    }
}

plat::LRESULT OzrButton::WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                                    plat::LPARAM lParam) {
    switch (message) {
    case WM_OWN_COMMAND: return OnNotice(plat::HIWORD(wParam));
    case WM_OWN_DRAWITEM: DrawButton(plat::DrawItemOf(lParam)); return 1;
    default: return OzrDisplayObjectMethod::WindowProc(window, message, wParam, lParam);
    }
}

void OzrButton::DrawButton(const plat::DRAWITEMSTRUCT& item) {
    constexpr plat::COLORREF face = plat::RGB(225, 225, 225), outline = plat::RGB(173, 173, 173);
    if (Width() <= 0 || Height() <= 0) return;
    const plat::SelectScope look(item.dc, plat::SolidBrush(face), plat::SolidPen(outline),
                                 plat::GetWindowFont(item.window));
    plat::Rectangle(item.dc, 0, 0, Width(), Height());
    const plat::Text text = plat::GetWindowText(item.window);
    if (text.empty()) return;
    DrawCaption(item.dc, text);
}

// Stands in the middle, whatever its height.
void OzrButton::DrawCaption(plat::HDC dc, const plat::Text& text) {
    const plat::ClipScope inside(dc, {1, 1, Width() - 1, Height() - 1});
    plat::RECT room{1, 0, Width() - 1, Height()};
    plat::SetBkMode(dc, plat::TRANSPARENT);
    plat::SetTextColor(dc, plat::GetSysColor(plat::COLOR_WINDOWTEXT));
    const int column = ImageDrawBase::ResolveAlignment(horizontalAlign_, 0, 0, 0, true).Column();
    plat::UINT format = static_cast<plat::UINT>(column) | plat::DT_WORDBREAK | plat::DT_EXPANDTABS;
    if (ImageDrawDisplay::FirstCharFits(dc, text, room.Width())) format |= plat::DT_EDITCONTROL;
    plat::RECT measured = room;
    const int height = plat::DrawText(dc, text, measured, format | plat::DT_CALCRECT);
    room.top = (Height() - height) / 2;
    room.bottom = (Height() + height) / 2;
    plat::DrawText(dc, text, room, format);
}
