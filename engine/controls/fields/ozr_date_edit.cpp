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
    .kind = ClassKind::Control,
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
    // "01/05" is in the year that it is now, or of the wrong date that it corrects. Times stay on their day.
    const bool isEmpty = !ValueOf(PropertyId::Value).ToBoolean() && !IntegerOf(ControlId::InvalidDate);
    if (isEmpty && mask_.Has(DateLetters::date)) reference_ = ReferenceDate(0);
    DateFieldEditor editor(Context().Locale(), mask_, ValueOf(ControlId::ShowFormat).ToBoolean(), reference_);
    editor.ParseText(state.text);
    editor.SelectFieldAt(state.start, state.end);
    return editor;
}

void OzrDateEdit::Show(const DateFieldEditor& editor) {
    undoText_.reset();
    typed_ = {};
    isRefused_ = false;
    ShowState(editor.State());
}

void OzrDateEdit::ShowValue(const OzrData& value) {
    DateFieldEditor editor = EditorOf({});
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
    DateFieldEditor editor = ShownEditor(), unchanged = EditorOf({});
    const double value = ValueOf(PropertyId::Value).ToDateValue(&Context().Locale());
    unchanged.Load(value); // it stays as long as it shows, for the fields can show less than it has
    const bool shows = (!IsTyping() || typed_.Fits()) && unchanged.State().text == ReadState().text;
    const std::optional<double> serial = shows ? value : ReadDate(value);
    const int style = serial ? 0 : IntegerOf(ControlId::UndecidedStyle);
    const bool isHalfShown = !serial && IsTyping() && !typed_.Fits(); // as "2:30" of "2:30 PM"
    SetInputState(style);
    SetPropertyFromView(ControlId::InvalidDate, OzrData::OfInteger(!serial));
    if (!IsStillTyping()) {
        if (serial) editor.Load(*serial);
        if (style == emptiesField || isHalfShown) editor.ClearAll();
        if (IsTyping()) editor.SelectFieldAt(mask_.Length(), mask_.Length()); // where the next date begins
        Show(editor);
        isRefused_ = !serial;
    }
    return serial ? std::optional(DateOf(*serial)) : std::nullopt;
}

// Whoever has only begun a year has typed no date yet, and the old one stays.
std::optional<double> OzrDateEdit::ReadDate(double old) {
    if (!IsTyping()) return ShownEditor().Read(editedLetter_);
    if (old > 0 && typed_.Fits() && ShownEditor().IsYearBegun()) return old;
    plat::TextView text = typed_.text;
    const bool endsWithKey = typed_.fitting && std::ranges::find_if(text, IsLetter) == text.end() - 1;
    if (endsWithKey && !mask_.Has(DateLetters::typedName)) text.remove_suffix(1); // the form has heard it
    if (typed_.fitting == text.size())
        if (const std::optional<double> shown = ShownEditor().Read(editedLetter_)) return shown;
    DateFieldEditor editor = EditorOf(typed_.before); // "2026" over the year of "26/02/05" shows none
    if (editor.Enter(plat::Text(text) + DateFieldEditor::endOfEntry))
        if (const std::optional<double> date = editor.Read(editedLetter_)) return date;
    const TypedValueReader reader(Context().Locale(), ValueOf(DisplayId::Format).GetText(), reference_);
    const double date = reader.ReadDate(plat::ToNarrow(text)), shown = Fitted(date);
    return date != 0 && std::floor(date) == std::floor(shown) ? std::optional(shown) : std::nullopt;
}

// In a date that is being typed a blank is a separator, however late it comes.
bool OzrDateEdit::OpensHelper() {
    return !IsTyping() || ShownEditor().IsLastFilled();
}

bool OzrDateEdit::WantsKey(const KeyEventArgs& key) {
    if (key.message != plat::WM_KEYDOWN) return EditWantsKey(key);
    const int code = key.virtualKey;
    if (code == plat::VK_HOME || code == plat::VK_END ||
        (code >= 'A' && code <= 'Z' && mask_.Has(DateLetters::typedName)))
        return !key.ctrl && !key.alt;
    const bool isArrow = code >= plat::VK_LEFT && code <= plat::VK_DOWN;
    const auto isOfDate = [&](char16_t each) {
        return IsDigit(each) || (each > u' ' && !IsLetter(each) && IsTyping()); // what stands between them
    };
    return (IsAlone(key) && (IsDigitKey(code) || code == plat::VK_SPACE || isArrow)) ||
           std::ranges::any_of(plat::CharactersOfKey(), isOfDate);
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
    default: // the form hears of a letter, but "2:30 PM" is not half past two in the night
        if (IsTyping() && key.virtualKey >= 'A' && key.virtualKey <= 'Z' && !key.ctrl && !key.alt &&
            !mask_.Has(DateLetters::typedName))
            Type(typed_.text + static_cast<char16_t>(key.virtualKey));
        return false;
    }
}

void OzrDateEdit::ChangeField(int virtualKey) {
    if (virtualKey == plat::VK_BACK && IsTyping() && typed_.text.size() > 1)
        return Type(typed_.text.substr(0, typed_.text.size() - 1));
    DateFieldEditor editor = ShownEditor();
    if (virtualKey == plat::VK_BACK && !ReadState().HasSelection() && !editor.MoveLeft(false)) return;
    editedLetter_ = editor.CurrentLetter();
    if (virtualKey == plat::VK_BACK || virtualKey == plat::VK_DELETE)
        editor.ClearSelectedFields();
    else if (!editor.Spin(virtualKey == plat::VK_UP ? 1 : -1))
        return;
    Show(editor);
}

bool OzrDateEdit::ConsumeChar(char16_t character) {
    if (character >= u' ' && (!IsLetter(character) || mask_.Has(DateLetters::typedName)))
        Type((IsTyping() ? typed_.text : plat::Text()) + character);
    return true;
}

// Each character can change what those before it mean: "5.1.20" goes on as "5.1.2026". What finds no place
// does not show. What has its place only at the beginning, as an era, begins the date anew, and so does what
// is no date here, but a whole one in itself.
void OzrDateEdit::Type(const plat::Text& text) {
    EditState before = IsTyping() ? typed_.before : ReadState();
    const auto isDateIn = [&](const EditState& state) {
        return EditorOf(state).ReadText(text).value_or(0) > 0;
    };
    // A lone number is one, too, such as an hour, but over the minutes it stands for these.
    const bool isWhole = (text.size() > 2 || before.start < mask_.RunAt(0).end) && isDateIn({});
    if ((isWhole && !isDateIn(before)) || (!IsTyping() && !EditorOf(before).Enter(text)))
        before = {before.text, 0, before.Length()};
    DateFieldEditor editor = EditorOf(before);
    const bool fits = editor.Enter(text);
    if (!fits && !IsTyping()) return;
    if (fits) {
        editedLetter_ = ShownEditor().CurrentLetter();
        Show(editor);
    }
    typed_ = {text, before, ReadState(), fits ? text.size() : std::min(typed_.fitting, text.size() - 1)};
    if (fits && editor.IsLastFilled() && editor.Read(editedLetter_).value_or(0) > 0) AutoTabToNext();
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
    const bool lives = WhileHelperIsOpen(
        [&] { chosen = RunCalendar(GetWindowHandle(), PopupScale(), texts, {day, first, last}); });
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
    if (line.empty()) return;
    typed_ = {line, EditState(), ReadState()};
    const std::optional<double> date = ReadDate(0);
    DateFieldEditor editor = EditorOf({});
    editor.Load(date.value_or(0));
    if (!date && !editor.Enter(line)) editor.ClearAll();
    editor.SelectFieldAt(0, mask_.Length());
    editedLetter_ = 0;
    Show(editor);
}

// Back and forth between what was typed and the value.
bool OzrDateEdit::UndoEdit() {
    isRefused_ = false;
    if (undoText_) return ShowState({*std::exchange(undoText_, {})}), true;
    const plat::Text typed = ReadState().text;
    DateFieldEditor editor = EditorOf({});
    editor.Load(ValueOf(PropertyId::Value).ToDateValue(&Context().Locale()));
    Show(editor);
    undoText_ = typed;
    return true;
}
