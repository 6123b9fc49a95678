#include "engine/display/container/ozr_dialog.h"

#include "engine/classes/member_rows.h"
#include "engine/display/container/dialog_frame.h"
#include "engine/display/container/dialog_host.h"
#include "engine/display/object/display_host.h"
#include "engine/display/object/root_members.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/base/text/codepage.h"
#include "platform/ui/services/system.h"
#include "platform/ui/window/message.h"

namespace {

constexpr OzrConstantEntry usualTitle[] = {{.name = "0", .type = OzrDataType::String, .text = "Dialog"}};

constexpr std::array ownProperties = {
    OzrPropertyEntry{.name = "Value", .id = PropertyId::Value},
    OzrPropertyEntry{
        .name = "Title", .id = DisplayId::Title, .type = OzrDataType::String, .constants = usualTitle},
    ColorProperty("BgColor", DisplayId::BgColor),
    Declared(FlagProperty("Border", DisplayId::Border, falseTrue)),
    Declared(IntegerProperty("Scroll", DisplayId::Scroll, nullptr, scrollModes)),
};
constexpr auto properties = JoinRows(ownProperties, displayProperties, tabKeyProperties);

constexpr std::array ownEvents = {
    clickEvents[0], clickEvents[2],
    OzrEventEntry{.name = "Close", .code = RootEvent::Close, .handler = "OnClose"}};
constexpr auto events = JoinRows(displayEvents, ownEvents);

// Along one axis: inside the screen, or at its beginning when it is too small.
int KeptInside(int place, int size, int room) {
    return std::max(0, std::min(place, room - size));
}

} // namespace

const OzrClassEntry dialogClass{
    .name = "Dialog",
    .kind = ClassKind::Container,
    .flags = {.attachable = true,
              .topLevel = true,
              .notAsElement = true,
              .notInArrays = true,
              .arrayedChildren = true,
              .singleChild = true},
    .itemClass = "+Form",
    .baseClass = "ContainerObject",
    .factory = MakeObject<OzrDialog>,
    .properties = properties,
    .events = events,
};

OzrDialog::~OzrDialog() {
    if (plat::IsWindow(frame_)) plat::RunOnUiThread([this] { plat::DestroyWindow(frame_); });
}

IDialogHost* OzrDialog::DialogHost() const {
    return dynamic_cast<IDialogHost*>(&ContextOf(*this).Shell());
}

plat::SIZE OzrDialog::GetFrameExtent(int, bool) {
    const int frame =
        DialogHost() ? DialogHost()->DialogFrameSize() : plat::GetSystemMetrics(plat::SM_CXDLGFRAME);
    const int edge = ValueOf(DisplayId::Border).ToBoolean() ? plat::GetSystemMetrics(plat::SM_CXEDGE) : 0;
    return {2 * (frame + edge), 2 * (frame + edge) + plat::GetSystemMetrics(plat::SM_CYCAPTION)};
}

int OzrDialog::GetScrollMode() {
    return IntegerOf(DisplayId::Scroll) == ScrollMode::Static ? ScrollMode::Static : ScrollMode::None;
}

// A form whose size changes hands that on to its dialog; while the dialog leads, that is not heard.
bool OzrDialog::SetProperty(int id, const OzrData& value, bool notify) {
    const bool isSize = id == PropertyId::Width || id == PropertyId::Height;
    if (isSize && isFitting_) return true;
    if (!OzrContainer::SetProperty(id, value, notify)) return false;
    if (isSize || id == DisplayId::Border) FitForm(notify);
    if (id == DisplayId::Visible) isUsersWork_ = plat::UsersWork::IsNow();
    if (id == PropertyId::X || id == PropertyId::Y) {
        (id == PropertyId::X ? hasX_ : hasY_) = true;
        MarkChanged(); // the user may have moved it away from the place that it still says
    }
    return true;
}

bool OzrDialog::OnChildAdded(OzrNode& child) {
    if (AsObject(&child)->Class().IsDisplay()) FitForm(false);
    return OzrContainer::OnChildAdded(child);
}

void OzrDialog::FitForm(bool notify) {
    static const NameKey formName("Form");
    for (OzrNode* child = FirstChild(); child; child = child->NextSibling()) {
        OzrObject& form = *AsObject(child);
        if (form.IsDeleted() || !form.IsKindOfClassName(formName)) continue;
        const plat::SIZE extra = GetFrameExtent(0, false);
        isFitting_ = true;
        form.SetProperty(PropertyId::Width, OzrData::OfInteger(std::max(Width() - extra.cx, 0)), notify);
        form.SetProperty(PropertyId::Height, OzrData::OfInteger(std::max(Height() - extra.cy, 0)), notify);
        isFitting_ = false;
        return;
    }
}

int OzrDialog::FrameScale() const {
    return DialogHost()->HasDesktopFrames() ? 0 : Host().scale.resolution;
}

// Scripts scale the content alone. Without a place from them a new window is centred, and an old one stays.
plat::RECT OzrDialog::PlaceOnScreen() {
    const plat::SIZE extra = GetFrameExtent(0, false), inner = plat::FrameSize(0, EdgeStyle());
    const plat::FrameEdges outer = DialogFrameEdges(FrameScale());
    const plat::POINT content =
        Scaler().ScalePoint({std::max(Width() - extra.cx, 0), std::max(Height() - extra.cy, 0)});
    const int width = content.x + inner.cx + outer.left + outer.right;
    const int height = content.y + inner.cy + outer.top + outer.bottom;
    const plat::RECT screen = DialogHost()->DialogScreen();
    plat::POINT corner{(screen.Width() - width) / 2, (screen.Height() - height) / 2};
    if (frame_) {
        const plat::RECT now = plat::GetWindowRect(frame_);
        corner = {now.left - screen.left, now.top - screen.top};
    }
    const plat::POINT given = Scaler().ScalePoint({X(), Y()});
    if (hasX_ || !frame_) corner.x = KeptInside(hasX_ ? given.x : corner.x, width, screen.Width());
    if (hasY_ || !frame_) corner.y = KeptInside(hasY_ ? given.y : corner.y, height, screen.Height());
    hasX_ = hasY_ = false;
    return plat::RECT{0, 0, width, height}.MovedBy(screen.left + corner.x, screen.top + corner.y);
}

plat::RECT OzrDialog::PlaceInParent() const {
    return frame_ ? DialogFrameInside(frame_) : OzrContainer::PlaceInParent();
}

plat::HWND OzrDialog::CreateOwnWindow(plat::HWND parent) {
    const IDialogHost* host = DialogHost();
    if (!host) return {};
    const plat::RECT place = PlaceOnScreen(), screen = host->DialogScreen();
    // The script sees where it has landed.
    OzrContainer::SetProperty(PropertyId::X, OzrData::OfInteger(place.left - screen.left), true);
    OzrContainer::SetProperty(PropertyId::Y, OzrData::OfInteger(place.top - screen.top), true);
    frame_ = CreateDialogFrame(plat::GetTopLevel(parent), place, FrameScale(), [this] {
        DialogHost()->FinishInput();
        RaiseEvent(RootEvent::Close);
    });
    return frame_ ? OzrContainer::CreateOwnWindow(frame_) : plat::HWND{};
}

bool OzrDialog::Create() {
    const plat::UsersWork work(isUsersWork_);
    if (!OzrContainer::Create()) return false;
    if (frame_ && IsVisible()) DialogHost()->PushForm(*this);
    return true;
}

bool OzrDialog::OnCreate() {
    if (!OzrContainer::OnCreate()) return false;
    plat::SetWindowText(frame_, plat::FromNarrow(ValueOf(DisplayId::Title).GetText()));
    plat::ShowWindow(frame_, IsVisible());
    return true;
}

bool OzrDialog::Update() {
    if (!frame_) return OzrContainer::Update();
    if (const OzrData* title = TakeChanged(DisplayId::Title))
        plat::SetWindowText(frame_, plat::FromNarrow(title->GetText()));
    if (hasX_ || hasY_ || IsPending(SizeX | SizeY)) {
        const plat::RECT place = PlaceOnScreen();
        plat::MoveWindow(frame_, place.left, place.top, place.Width(), place.Height(), true);
    }
    return OzrContainer::Update();
}

bool OzrDialog::OnUpdate() {
    const plat::UsersWork work(isUsersWork_);
    if (frame_ && IsPending(Visibility)) {
        IsVisible() ? DialogHost()->PushForm(*this) : DialogHost()->PopForm(*this);
        plat::ShowWindow(frame_, IsVisible());
    }
    return OzrContainer::OnUpdate();
}

bool OzrDialog::Destroy() {
    const plat::UsersWork work(isUsersWork_);
    if (frame_) DialogHost()->PopForm(*this);
    const bool isDone = OzrContainer::Destroy();
    plat::DestroyWindow(std::exchange(frame_, {}));
    return isDone;
}
