#include "engine/display/ozr_form.h"

#include "engine/classes/member_rows.h"
#include "engine/display/container_window.h"
#include "engine/display/ozr_root_base.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/ui/services/system.h"
#include "platform/ui/window/input.h"

namespace {

constexpr char windowClass[] = "OzrForm";

constexpr std::array ownProperties = {
    Declared(FlagProperty("Border", DisplayId::Border, falseTrue)),
    ColorProperty("BgColor", DisplayId::BgColor),
};
constexpr auto properties = JoinRows(ownProperties, displayProperties);

} // namespace

const OzrClassEntry formClass{
    .name = "Form",
    .kind = ClassKind::Container,
    .flags = {.attachable = true, .innerDisplay = true, .arrayedChildren = true},
    .baseClass = "ContainerObject",
    .factory = MakeObject<OzrForm>,
    .properties = properties,
    .events = displayEvents,
};

bool OzrForm::RegisterFormClass() {
    return plat::RegisterClassEx({.style = plat::CS_DBLCLKS,
                                  .hCursor = plat::LoadCursor(plat::CursorKind::Arrow),
                                  .hbrBackground = plat::GetSysColorBrush(plat::COLOR_BTNFACE),
                                  .lpszClassName = windowClass});
}

namespace {

// What a border looks like for the context's target.
plat::DWORD BorderStyle(const OzrClassManager& classes) {
    const uint16_t word = classes.ApiWord();
    const bool isLate = word & 0x8000 ? word >= 0x8200 && word != 0xFFFF : word == 0 || word >= 0x4100;
    return classes.GetEdition() == Edition::Design && isLate ? plat::WS_EX_STATICEDGE
                                                             : plat::WS_EX_CLIENTEDGE;
}

} // namespace

plat::HWND OzrForm::CreateOwnWindow(plat::HWND parent) {
    const OzrData* border = TakeChanged(DisplayId::Border);
    const plat::DWORD exStyle = border && border->ToBoolean() ? BorderStyle(Context().Classes()) : 0;
    const plat::RECT place = PlaceInParent();
    return plat::CreateWindowEx(exStyle, windowClass, u"Form",
                                plat::WS_CHILD | plat::WS_CLIPSIBLINGS | plat::WS_CLIPCHILDREN, place.left,
                                place.top, place.Width(), place.Height(), parent);
}

bool OzrForm::IsPageOfRoot() const {
    return ParentObject() && ParentObject() == Context().Root();
}

// The root says how large its page is.
bool OzrForm::SetProperty(int id, const OzrData& value, bool notify) {
    const bool isSize = id == PropertyId::Width || id == PropertyId::Height;
    const auto page = isSize && IsPageOfRoot() ? Root().GetPageSize() : std::nullopt;
    if (!page) return OzrDisplayObjectMethod::SetProperty(id, value, notify);
    return OzrDisplayObjectMethod::SetProperty(
        id, OzrData::OfInteger(id == PropertyId::Width ? page->cx : page->cy), notify);
}

bool OzrForm::Update() {
    FollowPlace();
    childrenChanged_ = false;
    if (TakeChanged(DisplayId::BgColor)) InvalidateArea(nullptr, nullptr);
    return OzrDisplayObjectMethod::Update();
}

plat::LRESULT OzrForm::WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                                  plat::LPARAM lParam) {
    if (const auto answer = HandleContainerMessage(*this, message, wParam, lParam)) return *answer;
    return OzrDisplayObjectMethod::WindowProc(window, message, wParam, lParam);
}
