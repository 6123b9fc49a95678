#include "engine/flexview/editors/flex_editor.h"

#include "engine/controls/entry/typed_value.h"
#include "engine/display/input/form_keys.h"
#include "engine/display/object/display_host.h"
#include "engine/flexview/view/ozr_flex_view.h"
#include "platform/base/system/users_work.h"
#include "platform/base/text/codepage.h"
#include "platform/ui/window/message_words.h"

FlexEditor::FlexEditor(FlexCellTarget target)
    : entry_(std::move(target)), dateBefore_(View().DateBefore(Target())) {}

bool FlexEditor::Open() {
    window_ = CreateOwnWindow(View().GetWindowHandle());
    if (!window_) return false;
    isOpen_ = true;
    place_ = {};
    // Held during each message, since many of them close the editor.
    classProcedure_ =
        plat::SetWindowProc(window_, [weak = weak_from_this()](plat::HWND window, plat::UINT message,
                                                               plat::WPARAM wParam, plat::LPARAM lParam) {
            const auto editor = weak.lock();
            return editor ? editor->Receive(message, wParam, lParam)
                          : plat::DefWindowProc(window, message, wParam, lParam);
        });
    plat::SetWindowFont(window_, View().GetOwnFont());
    entry_.FollowValue();
    Start();
    Place();
    plat::ShowWindow(window_, true);
    return true;
}

// A cell that does not show takes its editor out of sight, with the focus and what was typed.
void FlexEditor::Place() {
    constexpr plat::RECT nowhere{-10000, -10000, -9900, -9980};
    const plat::RECT cell = View().GetCellRect(Target());
    const plat::RECT place = cell.IsEmpty() ? nowhere : PlaceAt(cell);
    if (std::exchange(place_, place) != place)
        plat::MoveWindow(window_, place.left, place.top, place.Width(), place.Height(), true);
}

// A value that a script has set is not the user's.
bool FlexEditor::TakesNewValue() {
    const bool takes = entry_.TakesNewValue(plat::UsersWork::IsNow());
    if (!takes) return false;
    untold_ = 0;
    dateBefore_ = Target().Cell().prop.value.ToDouble();
    return true;
}

bool FlexEditor::CanGoOn() {
    return Target().IsAlive() && IsAllowed(Target().Cell().prop) && !TakesNewValue();
}

bool FlexEditor::Follow() {
    if (!plat::IsWindow(window_) || !Target().IsAlive() || !IsAllowed(Target().Cell().prop)) return false;
    if (TakesNewValue()) ShowValue(ValueText());
    if (const plat::HFONT font = View().GetOwnFont(); font != plat::GetWindowFont(window_))
        plat::SetWindowFont(window_, font);
    Place();
    return true;
}

void FlexEditor::Commit() {
    StoreValue();
    entry_.FollowValue();
}

void FlexEditor::Tell() {
    entry_.OnDecided();
    const int event = std::exchange(untold_, 0);
    if (event && Target().IsAlive()) View().RaiseRowEvent(Target(), event);
}

plat::Text FlexEditor::ValueText() const {
    return plat::FromNarrow(Target().Cell().prop.value.GetText());
}

void FlexEditor::EnterText(std::string_view text, int event) {
    View().Cursor().OnEntered(Target());
    const TypedValueReader reader(View().Context().Locale(), Target().item->Format(), dateBefore_);
    const std::optional<OzrData> value = reader.Read(text, Target().Cell().prop.value.Type());
    if (value && View().StoreValue(Target(), *value)) untold_ = event; // else the old one shows again
}

bool FlexEditor::HandOnKey(int key) const {
    OzrFlexView& view = View();
    const KeyEventArgs pressed(view.GetWindowHandle(), plat::WM_KEYDOWN, static_cast<plat::WPARAM>(key), 0,
                               &view);
    if (!pressed.direction && !IsKeyOfButton(view, pressed)) return false;
    view.Editing().Close(FlexEnding::Commit);
    view.OnKeyDown(pressed);
    return true;
}

plat::LRESULT FlexEditor::CallClassProc(plat::UINT message, plat::WPARAM wParam, plat::LPARAM lParam) const {
    return plat::IsWindow(window_) ? plat::CallWindowProc(classProcedure_, window_, message, wParam, lParam)
                                   : 0;
}

plat::LRESULT FlexEditor::Receive(plat::UINT message, plat::WPARAM wParam, plat::LPARAM lParam) {
    // A key must not land in a text that a script has already replaced.
    if (IsOpen() && message == plat::WM_KEYDOWN) View().Editing().OnTypedOn();
    if (IsOpen() && message == plat::WM_KILLFOCUS && !showsMenu_)
        View().Editing().OnLeft(plat::HWND::FromParam(wParam));
    return IsOpen() ? WindowProc(message, wParam, lParam) : CallClassProc(message, wParam, lParam);
}
