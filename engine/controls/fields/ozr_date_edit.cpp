#include "engine/controls/fields/ozr_date_edit.h"

#include "engine/classes/errors/pkg_errors.h"
#include "engine/controls/entry/input_text.h"
#include "engine/controls/entry/typed_value.h"
#include "engine/controls/event_batch.h"
#include "engine/controls/fields/field_members.h"
#include "engine/controls/popups/popups.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/base/text/codepage.h"
#include "platform/ui/window/input.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int emptiesField = 4; // of UndecidedStyle

constexpr auto properties = JoinRows(
    std::array{
        ValueProperty(OzrDataType::Date),
        Declared(formatProperty),
        Declared(IntegerProperty("UndecidedStyle", ControlId::UndecidedStyle, nullptr, undecidedLooks)),
        InvalidMark("InvalidDate", ControlId::InvalidDate),
        Declared(FlagProperty("ShowFormat", ControlId::ShowFormat, falseTrue)),
        autoTabProperty,
        // Other devices have these three.
        FlagProperty("DisableToday", ControlId::DisableToday, falseTrue),
        editTextProperty,
        useHelperProperty,
    },
    fieldProperties);
constexpr OzrMethodEntry methods[] = {showHelperMethod, setMarginsMethod};
constexpr auto events = JoinRows(doubleClickedEvent, lineFieldEvents);

OzrData DateOf(double serial) {
    OzrData date;
    date.SetDateSerial(serial);
    return date;
}

} // namespace

const OzrClassEntry dateEditClass{
    .name = "DateEdit",
    .kind = ClassKind::Display,
    .flags = focusControlFlags,
    .baseClass = "EditObject",
    .factory = MakeObject<OzrDateEdit>,
    .properties = properties,
    .methods = methods,
    .events = events,
};

bool OzrDateEdit::SetProperty(int id, const OzrData& value, bool notify) {
    if (id == DisplayId::Format && !DateMask::Of(Context().Locale(), value.GetText())) {
        Context().Errors().SetError("PKG", PkgErrors::WrongFormat);
        return false;
    }
    if (id != PropertyId::Value || notify) return OzrEditBase::SetProperty(id, value, notify);
    const double fitted = Fitted(value.ToDateValue(&Context().Locale()));
    reference_ = ReferenceDate(fitted);
    editedLetter_ = 0;
    MarkValuePending();
    OzrEditBase::SetProperty(ControlId::InvalidDate, OzrData::OfInteger(0), false);
    return OzrEditBase::SetProperty(id, DateOf(fitted), false);
}

// What the fields would give back for it, once the format is settled.
double OzrDateEdit::Fitted(double serial) {
    if (serial < 1 || mask_.Length() == 0 || !IsRunEdition()) return serial;
    DateFieldEditor editor(Context().Locale(), mask_, false, serial);
    editor.Load(serial);
    return editor.Read().value_or(serial);
}

plat::HWND OzrDateEdit::CreateOwnWindow(plat::HWND parent) {
    mask_ = DateMask::Of(Context().Locale(), ValueOf(DisplayId::Format).GetText()).value_or(DateMask());
    OzrData& value = GetPropertyEntry(PropertyId::Value)->value;
    const double declared = value.ToDateValue(&Context().Locale());
    const double fitted = Fitted(declared);
    reference_ = ReferenceDate(fitted);
    if (fitted != declared) {
        value = DateOf(fitted);
        EventBatch(Context()).Notice(*this, PropertyId::Value);
    }
    return OzrEditBase::CreateOwnWindow(parent);
}

DateFieldEditor OzrDateEdit::EditorOf(const EditState& state) {
    DateFieldEditor editor(Context().Locale(), mask_, ValueOf(ControlId::ShowFormat).ToBoolean(), reference_);
    editor.ParseText(state.text);
    editor.SelectFieldAt(state.start, state.end);
    return editor;
}

void OzrDateEdit::Show(const DateFieldEditor& editor) {
    undoText_.reset();
    typed_ = {};
    letters_ = 0;
    isRefused_ = false;
    ShowState(editor.State());
}

void OzrDateEdit::ShowValue(const OzrData& value) {
    DateFieldEditor editor = EmptyEditor();
    editor.Load(value.ToDateValue(&Context().Locale()));
    Show(editor);
    SetInputState(0);
}

void OzrDateEdit::BeginEditText() {
    editedLetter_ = 0;
    isRefused_ = false;
}

// A key commits, and so does leaving the field after it: the text may have been emptied in between.
std::optional<OzrData> OzrDateEdit::ReadInputValue() {
    if (isRefused_) return {};
    DateFieldEditor editor = ShownEditor(), unchanged = EmptyEditor();
    const double value = ValueOf(PropertyId::Value).ToDateValue(&Context().Locale());
    unchanged.Load(value); // it stays as long as it shows, for the fields can show less than it has
    const std::optional<double> serial = unchanged.State().text == ReadState().text ? value : ReadDate(value);
    const int style = serial ? 0 : IntegerOf(ControlId::UndecidedStyle);
    SetInputState(style);
    SetPropertyFromView(ControlId::InvalidDate, OzrData::OfInteger(!serial));
    if (!IsStillTyping()) {
        if (serial) editor.Load(*serial);
        if (style == emptiesField) editor.ClearAll();
        Show(editor);
        isRefused_ = !serial;
    }
    return serial ? std::optional(DateOf(*serial)) : std::nullopt;
}

// Whoever has only begun a year has typed no date yet, and the old one stays. One letter may be a key of the
// form, but "2:30 PM" is not half past two in the night.
std::optional<double> OzrDateEdit::ReadDate(double old) {
    if (!IsTyping()) return ShownEditor().Read(editedLetter_);
    DateFieldEditor editor = EditorOf(typed_.before);
    if (letters_ > 1 || !editor.Enter(typed_.text)) return {};
    const std::optional<double> date = editor.Read(editedLetter_);
    return !date && old > 0 && editor.IsYearBegun() ? old : date;
}

// In a date that is being typed a blank is a separator, however late it comes.
bool OzrDateEdit::OpensHelper() {
    return !IsTyping() || ShownEditor().IsLastFilled();
}

bool OzrDateEdit::WantsKey(const KeyEventArgs& key) {
    if (key.message != plat::WM_KEYDOWN) return EditWantsKey(key);
    const int code = key.virtualKey;
    if (code == plat::VK_HOME || code == plat::VK_END || (code >= 'A' && code <= 'Z' && TakesLetters()))
        return !key.ctrl && !key.alt;
    const bool isArrow = code >= plat::VK_LEFT && code <= plat::VK_DOWN;
    return (IsAlone(key) && (IsDigitKey(code) || code == plat::VK_SPACE || isArrow)) ||
           std::ranges::any_of(plat::CharactersOfKey(), IsDigit);
}

bool OzrDateEdit::HandleEditKey(const KeyEventArgs& key) {
    switch (key.virtualKey) {
    case plat::VK_LEFT:
    case plat::VK_RIGHT: {
        if (key.ctrl || key.alt) return false;
        DateFieldEditor editor = ShownEditor();
        if (key.virtualKey == plat::VK_LEFT ? editor.MoveLeft(key.shift) : editor.MoveRight(key.shift))
            ShowState(editor.State());
        return true;
    }
    case plat::VK_BACK:
    case plat::VK_DELETE:
    case plat::VK_UP:
    case plat::VK_DOWN:
        if (IsAlone(key) && IsEditable()) ChangeField(key.virtualKey);
        return IsAlone(key);
    case plat::VK_SPACE: return IsAlone(key) && OpensHelper() && OpenCalendar();
    default: letters_ += key.virtualKey >= 'A' && key.virtualKey <= 'Z' && !TakesLetters(); return false;
    }
}

void OzrDateEdit::ChangeField(int virtualKey) {
    if (virtualKey == plat::VK_BACK && TakeBackTyped()) return;
    DateFieldEditor editor = ShownEditor();
    if (virtualKey == plat::VK_BACK && !ReadState().HasSelection() && !editor.MoveLeft(false)) return;
    editedLetter_ = editor.CurrentLetter();
    if (virtualKey == plat::VK_BACK || virtualKey == plat::VK_DELETE)
        editor.ClearSelectedFields();
    else if (!editor.Spin(virtualKey == plat::VK_UP ? 1 : -1))
        return;
    Show(editor);
}

// Whoever types behind the date means a whole one, or goes on with one that he has begun.
EditState OzrDateEdit::StateForTyping() {
    EditState state = ReadState();
    if (!ShownEditor().IsLastFilled()) return state;
    const auto gap = static_cast<int>(state.text.find(u'_')); // -1: the date is whole
    state.start = std::max(gap, 0);
    state.end = gap > 0 ? gap : mask_.Length();
    return state;
}

// Each character can change what those before it mean: "5.1.20" goes on as "5.1.2026". What finds no place
// does not show, but makes it no date.
bool OzrDateEdit::ConsumeChar(char16_t character) {
    if (character < u' ' || (IsLetter(character) && !TakesLetters())) return true;
    const bool goesOn = IsTyping();
    Typed typed = goesOn ? typed_ : Typed{{}, StateForTyping(), {}};
    DateFieldEditor editor = EditorOf(typed.before);
    const bool corrects = !goesOn && editor.ReplaceDigit(character);
    if (!corrects) typed.text += character;
    if (!corrects && !editor.Enter(typed.text)) {
        if (goesOn) typed_ = typed;
        return true;
    }
    editedLetter_ = ShownEditor().CurrentLetter();
    ShowTyped(editor, typed);
    if (editor.IsLastFilled() && editor.Read(editedLetter_).value_or(0) > 0) AutoTabToNext();
    return true;
}

void OzrDateEdit::ShowTyped(const DateFieldEditor& editor, const Typed& typed) {
    const int letters = letters_;
    Show(editor);
    letters_ = letters;
    typed_ = typed;
    typed_.shown = ReadState();
}

// The last digit or letter, with the separators behind it.
bool OzrDateEdit::TakeBackTyped() {
    if (!IsTyping()) return false;
    Typed typed = typed_;
    typed.text.resize(typed.text.find_last_not_of(u" ,-./:;"));
    DateFieldEditor editor = EditorOf(typed.before);
    if (!editor.Enter(typed.text)) return false;
    ShowTyped(editor, typed);
    return true;
}

bool OzrDateEdit::OnLButtonDblClk() {
    if (!IsEditable()) return true;
    DateFieldEditor editor = ShownEditor();
    editor.Load(CurrentDateSerial());
    Show(editor);
    return true;
}

bool OzrDateEdit::OpenCalendar() {
    if (!mask_.Has("D")) return true;
    if (mask_.Has(DateLetters::year) && !mask_.Has(DateLetters::month)) return false;
    const DateFieldEditor shown = ShownEditor();
    const double typed = shown.Read(editedLetter_).value_or(0), day = typed > 0 ? typed : CurrentDateSerial();
    const auto [first, last] = shown.AllowedDays(day);
    constexpr int todayCaption = 206;
    const std::string language = ContextOf(*this).Language().Code();
    const std::string today = DateOf(std::floor(CurrentDateSerial())).GetText();
    const CalendarTexts texts{language,
                              plat::FromNarrow(Context().Messages().Format("PKG", todayCaption, {today}))};
    std::optional<double> chosen;
    const bool lives = WhileHelperIsOpen([&] {
        chosen = RunCalendar(GetWindowHandle(), PopupScale(), texts, {day, first, last});
    });
    if (!lives || !chosen || !IsEditable()) return true;
    const OzrDateParts parts = SplitDateSerial(*chosen);
    DateFieldEditor editor = ShownEditor();
    editor.LoadDay(parts.year, parts.month, parts.day);
    editedLetter_ = 0;
    Show(editor);
    if (!HasFocus()) Commit(); // a script has moved it meanwhile
    return true;
}

std::optional<plat::Text> OzrDateEdit::GetCopyText(bool /*cuts*/) {
    const EditState state = ReadState();
    return state.HasSelection() ? state.Selected() : state.text;
}

bool OzrDateEdit::ClearSelection() {
    DateFieldEditor editor = ShownEditor();
    editor.ClearRange();
    return Show(editor), true;
}

void OzrDateEdit::PasteText(plat::TextView text) {
    text.remove_prefix(std::min(text.find_first_not_of(u" \t\r\n"), text.size())); // of a page's table
    const plat::Text line = PastedLine(text, OzrDataType::Date);
    const TypedValueReader reader(Context().Locale(), ValueOf(DisplayId::Format).GetText(), reference_);
    DateFieldEditor editor = EmptyEditor();
    editor.Paste(line, reader.ReadDate(plat::ToNarrow(line)));
    editedLetter_ = 0;
    Show(editor);
}

// Back and forth between what was typed and the value.
bool OzrDateEdit::UndoEdit() {
    isRefused_ = false;
    if (undoText_) return ShowState({*std::exchange(undoText_, {})}), true;
    const plat::Text typed = ReadState().text;
    DateFieldEditor editor = EmptyEditor();
    editor.Load(ValueOf(PropertyId::Value).ToDateValue(&Context().Locale()));
    Show(editor);
    undoText_ = typed;
    return true;
}
