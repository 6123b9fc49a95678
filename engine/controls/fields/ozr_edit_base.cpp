#include "engine/controls/fields/ozr_edit_base.h"

#include "engine/classes/errors/func_errors.h"
#include "engine/controls/control_members.h"
#include "engine/controls/entry/input_text.h"
#include "engine/controls/entry/typed_value.h"
#include "engine/vm/context/ozr_context.h"
#include "engine/vm/events/ozr_event_object.h"
#include "engine/vm/machine/ozr_machine.h"
#include "platform/base/system/users_work.h"
#include "platform/base/text/codepage.h"
#include "platform/ui/drawing/handles.h"
#include "platform/ui/drawing/text.h"
#include "platform/ui/services/ime.h"
#include "platform/ui/window/message_words.h"

// Scripts

bool OzrEditBase::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    if (id == ControlMethod::SetMargins) return SetMargins(arguments);
    return OzrDisplayObjectMethod::CallMethod(id, arguments, result);
}

bool OzrEditBase::SetMargins(std::span<OzrData> arguments) {
    for (OzrData& margin : arguments) {
        if (!Context().ToInteger(margin)) return false;
        if (margin.Integer() >= sizeRange.low && margin.Integer() <= sizeRange.high) continue;
        Context().Errors().SetError("FUNC", FuncErrors::WrongValue);
        return false;
    }
    margins_ = {arguments[0].Integer(), arguments[1].Integer()};
    hasNewMargins_ = true;
    MarkChanged();
    return true;
}

// What was typed and not yet committed goes too.
bool OzrEditBase::ClearValue() {
    MarkValuePending();
    return OzrDisplayObjectMethod::ClearValue();
}

// What a script sets behind an ended entry is for the next one, but not what answers the entry itself. In a
// text that stays the same, the user may go on behind saving.
void OzrEditBase::BeginNextEntry() {
    if (stage_ != Stage::Ended || GetPropertyType(PropertyId::Value) == OzrDataType::String) return;
    OzrEventObject* event = ContextOf(*this).Machine().CurrentEvent();
    if (!event || event->Target() != this || event->Code() >= EventCode::User) stage_ = Stage::Next;
}

void OzrEditBase::MarkValuePending() {
    BeginNextEntry();
    GetPropertyEntry(PropertyId::Value)->isPending = true;
    MarkChanged();
}

// The window

plat::DWORD OzrEditBase::EditStyle() {
    const int side = IntegerOf(DisplayId::HorizontalAlign);
    const bool isRight =
        side == Align::Far || (side == Align::Standard && ValueOf(PropertyId::Value).IsNumber());
    return plat::ES_AUTOHSCROLL | (isRight ? plat::ES_RIGHT : side == Align::Center ? plat::ES_CENTER : 0);
}

plat::HWND OzrEditBase::CreateOwnWindow(plat::HWND parent) {
    const plat::DWORD edge = ValueOf(DisplayId::Border).ToBoolean() ? plat::DWORD(plat::WS_EX_CLIENTEDGE) : 0;
    return CreateChildWindow(parent, "EDIT", EditStyle(), edge);
}

bool OzrEditBase::Create() {
    if (!OzrDisplayObjectMethod::Create()) return false;
    plat::Edit_LimitText(GetWindowHandle(), std::max(IntegerOf(DisplayId::MaxLength), 0));
    return true;
}

bool OzrEditBase::Update() {
    // Its word belongs to the text from before the lock, which a new value replaces.
    if (hasFocus_ && !IsEditable()) plat::FinishComposition(GetWindowHandle());
    if (const OzrData* value = TakeChanged(PropertyId::Value)) {
        const EditState before = ReadState();
        owesTouch_ = false; // the script has answered already
        dateBefore_ = value->ToDouble();
        ShowValue(OzrData(*value));
        const bool isBegun = stage_ == Stage::Typed && !before.text.empty();
        const bool isOther = !isBegun && ReadState() != before;
        stage_ = isOther ? Stage::New : std::min(stage_, Stage::Tapped);
        if (isOther && hasFocus_) SelectOnFocus(); // as when somebody enters it
    }
    for (const int look : {DisplayId::FgColor, DisplayId::BgColor, DisplayId::Title})
        if (TakeChanged(look)) Repaint();
    if (TakeChanged(DisplayId::Editable) && IsRunEdition()) {
        if (hasFocus_ && !IsEditable()) { // what was typed while that was still allowed
            StoreTyped();
            TellTouch();
        }
        plat::Edit_SetReadOnly(GetWindowHandle(), !IsEditable());
    }
    const bool needsFormatRect = std::exchange(hasNewMargins_, false) || IsPending(geometry);
    const bool isDone = OzrDisplayObjectMethod::Update();
    if (needsFormatRect) UpdateFormatRect();
    return isDone;
}

// The right margin moves its edge outward.
void OzrEditBase::UpdateFormatRect() {
    constexpr int gap = 5;
    const int side = IntegerOf(DisplayId::VerticalAlign);
    if (!margins_ && side <= Align::Near) return;
    const plat::HWND window = GetWindowHandle();
    const plat::RECT client = plat::GetClientRect(window);
    plat::RECT format = plat::Edit_GetRect(window);
    if (side == Align::Center || side == Align::Far) {
        const plat::OwnedDc dc(plat::CreateCompatibleDC(nullptr));
        plat::SelectObject(dc, GetOwnFont());
        const int spare = client.bottom - plat::GetTextMetrics(dc).height;
        format.top = side == Align::Center ? spare / 2 : spare;
        format.bottom = client.bottom;
    }
    const auto [left, right] = margins_.value_or(Margins());
    format.left = Scaler().ScaleByFirstFactor(left + gap);
    format.right = std::max(client.right + Scaler().ScaleByFirstFactor(right - gap), 0);
    if (format.left > format.right) std::swap(format.left, format.right);
    plat::Edit_SetRect(window, format);
}

plat::LRESULT OzrEditBase::WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                                      plat::LPARAM lParam) {
    if (message == plat::WM_PAINT && PaintWithPlaceholder(plat::DcOf(wParam))) return 0;
    if (HandleInput(message, wParam, lParam)) return 0;
    return OzrDisplayObjectMethod::WindowProc(window, message, wParam, lParam);
}

bool OzrEditBase::PaintWithPlaceholder(plat::HDC given) {
    constexpr plat::COLORREF gray = plat::RGB(176, 176, 176);
    const plat::HWND window = GetWindowHandle();
    const OzrData hint = ValueOf(DisplayId::Title); // only some fields of some targets have one
    const plat::Text title = hint.Type() == OzrDataType::String ? plat::FromNarrow(hint.GetText()) : u"";
    if (title.empty() || !plat::GetWindowText(window).empty() || !plat::GetComposition(window).text.empty())
        return false;
    std::optional<plat::PaintScope> paint;
    const plat::HDC dc = given ? given : plat::HDC(paint.emplace(window));
    if (!dc) return true;
    CallClassProc(plat::WM_PAINT, plat::AsParam(dc), 0);

    const plat::SelectScope look(
        dc, GetCachedFont(IntegerOf(DisplayId::FontKind), 0, IntegerOf(DisplayId::FontSize)));
    plat::SetTextColor(dc, gray);
    plat::SetBkMode(dc, plat::TRANSPARENT);
    plat::RECT area = plat::Edit_GetRect(window);
    const plat::UINT side =
        plat::GetStyle(window) & (plat::ES_CENTER | plat::ES_RIGHT); // the same bits in both
    plat::DrawText(dc, title, area, side | plat::DT_NOPREFIX | plat::DT_EDITCONTROL | plat::DT_END_ELLIPSIS);
    return true;
}

void OzrEditBase::SetInputState(int state) {
    const bool isLook = state >= 0 && state <= static_cast<int>(InputState::Inverted);
    const InputState wanted = isLook ? static_cast<InputState>(state) : InputState::Normal;
    if (std::exchange(inputState_, wanted) != wanted) Repaint();
}

EditState OzrEditBase::ReadState() const {
    EditState state{plat::GetWindowText(GetWindowHandle())};
    plat::Edit_GetSel(GetWindowHandle(), state.start, state.end);
    return state;
}

void OzrEditBase::ShowState(const EditState& state) const {
    const plat::HWND window = GetWindowHandle();
    if (plat::GetWindowText(window) != state.text) plat::SetWindowText(window, state.text);
    plat::Edit_SetSel(window, state.start, state.end);
    if (hasFocus_) plat::Edit_ScrollCaret(window);
}

void OzrEditBase::SelectAll() const {
    plat::Edit_SetSel(GetWindowHandle(), 0, -1);
}

// Digits that are typed in front of it would make tenfold of the number.
bool OzrEditBase::SelectZero() {
    const bool isZero = GetPropertyType(PropertyId::Value) != OzrDataType::String &&
                        plat::GetWindowText(GetWindowHandle()) == u"0";
    if (isZero) SelectAll();
    return isZero;
}

void OzrEditBase::InsertText(plat::TextView text, int flags) {
    const EditState state = ReadState();
    const int longest = std::max(IntegerOf(DisplayId::MaxLength), 0);
    const int room = longest ? longest - state.Length() + (state.end - state.start) : 0;
    if (longest && room < 1) return;
    plat::Edit_ReplaceSel(GetWindowHandle(),
                          NormalizeInputText(text, room, IntegerOf(ControlId::InputMode), flags));
}

// From the text to the value

// What nobody has changed stays: the text of a value can say less than the value.
std::optional<OzrData> OzrEditBase::ReadInputValue() {
    const std::string text = plat::ToNarrow(plat::GetWindowText(GetWindowHandle()));
    const OzrData old = ValueOf(PropertyId::Value);
    if (text == old.GetText()) return old;
    return TypedValueReader(Context().Locale(), ValueOf(DisplayId::Format).GetText(), dateBefore_)
        .Read(text, GetPropertyType(PropertyId::Value));
}

// Values of kinds that do not compare, such as an empty one and a text, differ when they look so.
bool OzrEditBase::IsNewValue(const OzrData& value) {
    const OzrData old = ValueOf(PropertyId::Value);
    return !value.IsEqual(old) && value.GetText() != old.GetText();
}

bool OzrEditBase::CommitInput() {
    stage_ = std::min(stage_, Stage::Ended);
    if (hasFocus_) {
        plat::FinishComposition(GetWindowHandle());
        if (IsEditable()) StoreTyped();
    }
    TellTouch(); // also of what was interrupted
    return true;
}

// One that answers the user hears of it at once, since labels and pictures follow Touch.
void OzrEditBase::TakeInput() {
    StoreWhileTyping();
    const bool isAsked = plat::UsersWork::IsNow();
    stage_ = std::min(stage_, isAsked ? Stage::Ended : Stage::Corrected);
    if (isAsked) TellTouch();
}

// A lock that the window does not show yet is newer than the text.
bool OzrEditBase::WasEditable() {
    return IsEditable() || GetPropertyEntry(DisplayId::Editable)->isPending;
}

void OzrEditBase::StoreWhileTyping() {
    if (!hasFocus_) return;
    plat::FinishComposition(GetWindowHandle());
    isStillTyping_ = true;
    if (WasEditable()) StoreTyped();
    isStillTyping_ = false;
}

void OzrEditBase::Commit() {
    if (IsEditable()) StoreTyped();
    TellTouch();
}

// A value that a script has set, and the window does not show yet, is newer than the text.
bool OzrEditBase::IsOverruled() {
    return IsDeleted() || GetPropertyEntry(PropertyId::Value)->isPending;
}

void OzrEditBase::StoreTyped() {
    if (IsOverruled()) return;
    OzrData empty = ValueOf(PropertyId::Value);
    empty.ResetToTypeDefault();
    const OzrData value = ReadInputValue().value_or(empty);
    if (const double date = value.ToDouble(); date != 0 && !isStillTyping_) dateBefore_ = date;
    if (!IsNewValue(value)) return;
    StoreInputValue(value);
    owesTouch_ = true;
}

void OzrEditBase::TellTouch() {
    if (std::exchange(owesTouch_, false) && !IsOverruled()) RaiseEvent(DisplayEvent::Touch);
}

// Pop-ups

bool OzrEditBase::WhilePopupIsOpen(const std::function<void()>& run) {
    const plat::HWND window = GetWindowHandle();
    const uint32_t generation = ContextOf(*this).Generation();
    isPopupOpen_ = true;
    run();
    const bool lives = plat::IsWindow(window) && ContextOf(*this).Generation() == generation && !IsDeleted();
    const bool hasLostFocus = lives && hasFocus_ && ContextOf(*this).Shell().GetWindowObject() != this;
    if (lives && hasFocus_ && !hasLostFocus) plat::SetFocus(window);
    isPopupOpen_ = false;
    if (hasLostFocus && plat::GetFocus() != window) OnKillFocus(); // a script has moved it meanwhile
    return lives;
}

bool OzrEditBase::WhileHelperIsOpen(const std::function<void()>& run) {
    SetWindowImeMode(GetWindowHandle(), plat::IME_CLOSE << 16);
    return WhilePopupIsOpen(run);
}

double OzrEditBase::PopupScale() const {
    return static_cast<double>(Scaler().FontFactor()) / DeviceScaler::one;
}
