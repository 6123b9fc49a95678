// EDIT: the window of an edit field, around its text.
#include "platform/ui/controls/ctl_common.h"
#include "platform/ui/controls/ctl_edit_text.h"
#include "platform/ui/controls/scrollbar.h"
#include "platform/ui/drawing/dc.h"
#include "platform/ui/services/clipboard.h"
#include "platform/ui/services/ime.h"
#include "platform/ui/services/system.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/window_tree.h"

#include <QGuiApplication>
#include <QInputMethod>
#include <QStyleHints>
#include <QVariant>
#include <algorithm>
#include <optional>
#include <utility>

namespace plat {

namespace {

constexpr uintptr_t blinkTimer = 0xED170001; // far from the numbers that subclasses use
constexpr int sideGap = 3, topGap = 1;
constexpr int largestPosition = 32767; // that a scroll message can carry

struct CaretKey {
    int virtualKey;
    QTextCursor::MoveOperation alone, withControl;
};
constexpr CaretKey caretKeys[] = {
    {VK_LEFT, QTextCursor::Left, QTextCursor::WordLeft},
    {VK_RIGHT, QTextCursor::Right, QTextCursor::WordRight},
    {VK_UP, QTextCursor::Up, QTextCursor::Up},
    {VK_DOWN, QTextCursor::Down, QTextCursor::Down},
    {VK_HOME, QTextCursor::StartOfLine, QTextCursor::Start},
    {VK_END, QTextCursor::EndOfLine, QTextCursor::End},
};

class EditField {
public:
    void Create(HWND window);
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam);

private:
    LRESULT HandleOwn(UINT message, WPARAM wParam, LPARAM lParam);
    LRESULT HandleText(UINT message, LPARAM lParam);
    LRESULT HandleMouse(UINT message, WPARAM wParam, LPARAM lParam);

    bool Has(DWORD style) const { return (GetStyle(window_) & style) != 0; }
    bool IsReadOnly() const { return Has(ES_READONLY); }

    void FollowStyle();
    void FollowSize();
    void SetFormat(const RECT& area);
    void SetFocused(bool has);
    void Blink();

    bool TakeKey(int key);
    bool TakeCommandKey(int key, bool shift, bool control);
    void TakeCharacter(char16_t character);
    void Type(char16_t unit);
    void TakeComposition(LPARAM flags);
    void Replace(TextView text);
    void Remove(bool forward);
    bool Copy();
    void Cut();
    void Press(POINT point);
    bool Wheel(WPARAM wParam);

    void SelectTo(POINT point);
    void AfterChange(); // of the text, the caret or the layout
    void ScrollToCaret();
    void Scroll(QPoint to);
    void ScrollBy(bool vertical, WPARAM wParam);
    QPoint LargestScroll();
    void UpdateBars();

    QPoint Origin() const { return QPoint(format_.left, format_.top) - scroll_; }
    RECT ShownArea() const;
    void PaintBelowSelection(HDC dc);
    void Paint(WPARAM wParam);
    bool AnswerIme(Qt::InputMethodQuery query, QVariant& answer);

    HWND window_;
    EditText text_;
    RECT client_, format_;
    QPoint scroll_;
    WheelLines wheel_;
    char16_t firstHalf_ = 0;
    bool hasFocus_ = false, isCaretOn_ = false, selects_ = false;
    std::optional<POINT> pressedAt_; // until the pointer selects
};

void EditField::Create(HWND window) {
    window_ = window;
    text_.SetFont(GetLogFont(GetMessageFont()));
    FollowStyle();
    FollowSize();
    if (const Text text = PlainWindowText(window); !text.empty()) text_.Set(text);
    AfterChange();
}

void EditField::FollowStyle() {
    EditText::Rules rules;
    rules.isMultiLine = Has(ES_MULTILINE);
    rules.isPassword = Has(ES_PASSWORD);
    rules.wraps = rules.isMultiLine && !Has(ES_AUTOHSCROLL) && !Has(WS_HSCROLL);
    rules.alignment = Has(ES_CENTER) ? Qt::AlignHCenter : Has(ES_RIGHT) ? Qt::AlignRight : Qt::AlignLeft;
    text_.SetRules(rules);
}

// The gaps around the text stay as they are.
void EditField::FollowSize() {
    const RECT client = GetClientRect(window_);
    RECT format{sideGap, topGap, client.right - sideGap, client.bottom - topGap};
    if (!client_.IsEmpty()) {
        format = {format_.left, format_.top, client.right - (client_.right - format_.right),
                  client.bottom - (client_.bottom - format_.bottom)};
    }
    client_ = client;
    SetFormat(format);
}

void EditField::SetFormat(const RECT& area) {
    format_ = area;
    text_.SetRoom(std::max(0, area.Width() - 1)); // the caret stands behind the last character
    Scroll(scroll_);
    AfterChange();
}

void EditField::SetFocused(bool has) {
    hasFocus_ = isCaretOn_ = has;
    const int flash = QGuiApplication::styleHints()->cursorFlashTime();
    if (has && flash > 0) {
        SetTimer(window_, blinkTimer, flash / 2);
    } else {
        KillTimer(window_, blinkTimer);
    }
    if (!has) text_.Compose({});
    InvalidateRect(window_, nullptr, false);
}

void EditField::Blink() {
    isCaretOn_ = !isCaretOn_;
    const RECT caret = FromQRect(text_.CaretBox().translated(Origin()));
    InvalidateRect(window_, &caret, false);
}

bool EditField::TakeKey(int key) {
    const bool shift = IsKeyDown(VK_SHIFT), control = IsKeyDown(VK_CONTROL);
    if (TakeCommandKey(key, shift, control)) return true;
    if (key == VK_PRIOR || key == VK_NEXT) {
        const int lines = std::max(1, format_.Height() / text_.LineHeight());
        text_.Move(key == VK_PRIOR ? QTextCursor::Up : QTextCursor::Down, shift, lines);
    } else {
        const auto found = std::find_if(std::begin(caretKeys), std::end(caretKeys),
                                        [key](const CaretKey& row) { return row.virtualKey == key; });
        if (found == std::end(caretKeys)) return false;
        text_.Move(control ? found->withControl : found->alone, shift);
    }
    ScrollToCaret();
    return true;
}

// As messages to the field itself, so that a subclass sees them.
bool EditField::TakeCommandKey(int key, bool shift, bool control) {
    if (key == VK_DELETE && !control) {
        if (shift) {
            SendMessage(window_, WM_CUT);
        } else {
            Remove(true);
        }
        return true;
    }
    if (key != VK_INSERT || shift == control) return false;
    SendMessage(window_, shift ? WM_PASTE : WM_COPY);
    return true;
}

void EditField::TakeCharacter(char16_t character) {
    constexpr char16_t ctrlC = 3, ctrlV = 22, ctrlX = 24, ctrlZ = 26;
    switch (character) {
    case ctrlC: SendMessage(window_, WM_COPY); return;
    case ctrlV: SendMessage(window_, WM_PASTE); return;
    case ctrlX: SendMessage(window_, WM_CUT); return;
    case ctrlZ: SendMessage(window_, WM_UNDO); return;
    case u'\b': Remove(false); return;
    case u'\r':
        if (Has(ES_MULTILINE)) Replace(u"\r\n");
        return;
    case u'\t':
        if (Has(ES_MULTILINE)) Replace(u"\t");
        return;
    default:
        if (character >= u' ' && character != u'\x7F') Type(character);
    }
}

// A character of two units comes in two messages, but goes into the text as a whole or not at all.
void EditField::Type(char16_t unit) {
    const char16_t first = std::exchange(firstHalf_, QChar::isHighSurrogate(unit) ? unit : u'\0');
    if (firstHalf_) return;
    if (!QChar::isLowSurrogate(unit)) {
        Replace(TextView(&unit, 1));
    } else if (first) {
        Replace(Text{first, unit});
    }
}

// A finished text comes as characters while this message is handled: a subclass filters the whole text right
// after it.
void EditField::TakeComposition(LPARAM flags) {
    const Composition composition = GetComposition(window_);
    const HWND window = window_;
    if (flags & GCS_RESULTSTR) {
        text_.Compose({});
        for (const char16_t character : composition.result) SendMessage(window, WM_CHAR, character);
        if (!IsWindow(window)) return;
    }
    if ((flags & GCS_COMPSTR) && !IsReadOnly()) {
        text_.Compose(composition);
    }
    ScrollToCaret();
}

void EditField::Replace(TextView text) {
    if (!IsReadOnly() && text_.Insert(text)) ScrollToCaret();
}

void EditField::Remove(bool forward) {
    if (IsReadOnly()) return;
    text_.Delete(forward);
    ScrollToCaret();
}

bool EditField::Copy() {
    const Text selected = text_.SelectedText();
    return !selected.empty() && !Has(ES_PASSWORD) && SetClipboardText(selected);
}

// What the clipboard did not take stays in the text.
void EditField::Cut() {
    if (!IsReadOnly() && Copy()) Remove(true);
}

void EditField::Press(POINT point) {
    const bool isExtended = hasFocus_ && IsKeyDown(VK_SHIFT);
    ForgetInInputMethod(); // or it would take its last word back from where the caret is then
    if (!FocusOn(window_)) return;
    selects_ = true;
    pressedAt_ = point;
    SetCapture(window_);
    text_.MoveTo(QPoint(point.x, point.y) - Origin(), isExtended);
    ScrollToCaret();
}

void EditField::SelectTo(POINT point) {
    // A finger slides while it taps, and the next key would replace what it selects. Who marks a single
    // letter by the mouse takes longer.
    constexpr int slack = 12, longestTap = 200;
    if (pressedAt_) {
        const POINT way{point.x - pressedAt_->x, point.y - pressedAt_->y};
        const bool isClose = std::abs(way.x) <= slack && std::abs(way.y) <= slack;
        if (way == POINT{} || (isClose && MillisecondsSincePress() < longestTap)) return;
    }
    pressedAt_.reset();
    text_.MoveTo(QPoint(point.x, point.y) - Origin(), true);
    ScrollToCaret();
}

bool EditField::Wheel(WPARAM wParam) {
    if (LargestScroll().y() <= 0) return false;
    Scroll(scroll_ - QPoint(0, wheel_.Take(wParam) * text_.LineHeight()));
    return true;
}

void EditField::AfterChange() {
    if (hasFocus_) isCaretOn_ = true;
    UpdateBars();
    InvalidateRect(window_, nullptr, false);
    if (hasFocus_) QGuiApplication::inputMethod()->update(Qt::ImQueryInput);
}

QPoint EditField::LargestScroll() {
    const QSize size = text_.Size();
    const int line = text_.LineHeight(), visible = std::max(1, format_.Height() / line) * line;
    // Room for the caret behind the last character.
    return QPoint(std::max(0, size.width() + 1 - format_.Width()), std::max(0, size.height() - visible));
}

void EditField::ScrollToCaret() {
    const QRect caret = text_.CaretBox();
    const int line = text_.LineHeight(), lines = std::max(1, format_.Height() / line);
    QPoint to = scroll_;
    // Sideways it jumps by a part of the room, so that the next characters show too.
    const int jump = format_.Width() / 4;
    if (caret.left() < to.x()) to.setX(caret.left() - jump);
    if (caret.right() >= to.x() + format_.Width()) to.setX(caret.right() + 1 - format_.Width() + jump);
    if (caret.top() < to.y()) to.setY(caret.top());
    if (caret.top() >= to.y() + lines * line) to.setY(caret.top() - (lines - 1) * line);
    Scroll(to);
    AfterChange();
}

void EditField::Scroll(QPoint to) {
    if (to.isNull() && scroll_.isNull()) return; // without laying out the text
    const QPoint largest = LargestScroll();
    const int line = text_.LineHeight();
    to = QPoint(std::clamp(to.x(), 0, largest.x()), std::clamp(to.y(), 0, largest.y()) / line * line);
    if (std::exchange(scroll_, to) == to) return;
    UpdateBars();
    InvalidateRect(window_, nullptr, false);
}

void EditField::ScrollBy(bool vertical, WPARAM wParam) {
    const int line = vertical ? text_.LineHeight() : text_.LineHeight() / 2;
    const int page = std::max(line, (vertical ? format_.Height() : format_.Width()) - line);
    const int unit = vertical ? line : 1;
    int place = vertical ? scroll_.y() : scroll_.x();
    switch (LOWORD(wParam)) {
    case SB_LINEUP: place -= line; break;
    case SB_LINEDOWN: place += line; break;
    case SB_PAGEUP: place -= page; break;
    case SB_PAGEDOWN: place += page; break;
    case SB_TOP: place = 0; break;
    case SB_BOTTOM: place = vertical ? LargestScroll().y() : LargestScroll().x(); break;
    case SB_THUMBTRACK:
    case SB_THUMBPOSITION: place = HIWORD(wParam) * unit; break;
    default: return;
    }
    Scroll(vertical ? QPoint(scroll_.x(), place) : QPoint(place, scroll_.y()));
}

// The vertical bar counts lines, the other pixels.
void EditField::UpdateBars() {
    if (!Has(WS_VSCROLL | WS_HSCROLL)) return;
    const QPoint largest = LargestScroll();
    const int line = text_.LineHeight();
    const auto set = [this](bool vertical, int largestPlace, int page, int place) {
        const int most = std::min(largestPlace, largestPosition);
        SetScrollInfo(window_, vertical, {0, most + page, page, std::min(place, most)}, true, true);
    };
    if (Has(WS_VSCROLL))
        set(true, largest.y() / line, std::max(1, format_.Height() / line), scroll_.y() / line);
    if (Has(WS_HSCROLL)) set(false, largest.x(), std::max(1, format_.Width()), scroll_.x());
}

// A line that shows only in part is left out, unless it is the only one.
RECT EditField::ShownArea() const {
    RECT area = format_;
    const int lines = area.Height() / text_.LineHeight();
    if (lines > 0) area.bottom = area.top + lines * text_.LineHeight();
    return area;
}

// Underscores lie on the last row of a line: selected, they would be white beside white.
void EditField::PaintBelowSelection(HDC dc) {
    constexpr int depth = 2;
    const RECT box = FromQRect(text_.SelectionBox().translated(Origin()));
    const int middle = box.top + box.Height() / 2; // the text's own highlight can end short of the line
    const RECT below{std::max(box.left, format_.left), middle, std::min(box.right, format_.right),
                     box.bottom + depth};
    if (!below.IsEmpty()) FillRect(dc, below, GetSysColorBrush(COLOR_HIGHLIGHT));
}

void EditField::Paint(WPARAM wParam) {
    const bool isQuiet = IsReadOnly() || !IsWindowEnabled(window_);
    ControlPaint paint(window_, wParam, isQuiet ? WM_CTLCOLORSTATIC : WM_CTLCOLOREDIT,
                       isQuiet ? COLOR_BTNFACE : COLOR_WINDOW);
    paint.FillBackground();
    if (hasFocus_ && !Has(ES_MULTILINE)) PaintBelowSelection(paint.Dc());
    const RECT shown = ShownArea();
    IntersectClipRect(paint.Dc(), shown.left, shown.top, shown.right, shown.bottom);
    QPainter* painter = paint.Dc()->Begin();
    if (!painter) return;
    const QPoint origin = Origin();
    painter->save();
    painter->translate(origin);
    text_.Draw(*painter, ToQRect(shown).translated(-origin), {GetTextColor(paint.Dc()), hasFocus_});
    if (hasFocus_ && isCaretOn_) painter->fillRect(text_.CaretBox(), ToQColor(GetTextColor(paint.Dc())));
    painter->restore();
}

bool EditField::AnswerIme(Qt::InputMethodQuery query, QVariant& answer) {
    switch (query) {
    case Qt::ImEnabled: answer = !IsReadOnly() && !Has(ES_PASSWORD); return true;
    case Qt::ImCursorRectangle: answer = QRectF(text_.CaretBox().translated(Origin())); return true;
    default:
        if (!Has(ES_PASSWORD)) answer = text_.LineOfCaret().Answer(query);
        return answer.isValid();
    }
}

LRESULT EditField::HandleOwn(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case EM_SETSEL:
        text_.Select(static_cast<int>(wParam), static_cast<int>(lParam));
        AfterChange();
        return 0;
    case EM_GETSEL: {
        const auto [start, end] = text_.Selection();
        if (wParam) *reinterpret_cast<int*>(wParam) = start;
        if (lParam) *reinterpret_cast<int*>(lParam) = end;
        return 0;
    }
    case EM_SCROLLCARET: ScrollToCaret(); return 0;
    case EM_GETRECT: *reinterpret_cast<RECT*>(lParam) = format_; return 0;
    case EM_SETRECT: SetFormat(*reinterpret_cast<const RECT*>(lParam)); return 0;
    case EM_REPLACESEL: Replace(*reinterpret_cast<const Text*>(lParam)); return 0;
    case EM_LIMITTEXT: text_.SetLimit(static_cast<int>(wParam)); return 0;
    case EM_SETREADONLY: {
        const DWORD style = GetStyle(window_);
        SetStyle(window_, wParam ? style | ES_READONLY : style & ~DWORD(ES_READONLY));
        AfterChange();
        return 1;
    }
    case EM_CANUNDO: return text_.CanUndo() && !IsReadOnly();
    default: return 0;
    }
}

LRESULT EditField::HandleText(UINT message, LPARAM lParam) {
    switch (message) {
    case WM_SETTEXT:
        text_.Set(*reinterpret_cast<const Text*>(lParam));
        scroll_ = {};
        AfterChange();
        return 1;
    case WM_GETTEXT: *reinterpret_cast<Text*>(lParam) = text_.Get(); [[fallthrough]];
    case WM_GETTEXTLENGTH: return static_cast<LRESULT>(text_.Get().size());
    case WM_UNDO:
        if (!IsReadOnly()) text_.Undo();
        ScrollToCaret();
        return 1;
    case WM_COPY: Copy(); return 1;
    case WM_CUT: Cut(); return 1;
    case WM_CLEAR:
        if (const auto [start, end] = text_.Selection(); start != end) Remove(true);
        return 1;
    default: // WM_PASTE
        if (const auto text = GetClipboardText()) Replace(*text);
        return 1;
    }
}

LRESULT EditField::HandleMouse(UINT message, WPARAM wParam, LPARAM lParam) {
    const POINT point{GetX(lParam), GetY(lParam)};
    switch (message) {
    case WM_LBUTTONDOWN: Press(point); return 0;
    case WM_LBUTTONDBLCLK:
        text_.SelectWord();
        AfterChange();
        return 0;
    case WM_MOUSEMOVE:
        if (selects_) SelectTo(point);
        return 0;
    case WM_LBUTTONUP: // moves are dropped while a script runs
        if (selects_) SelectTo(point);
        selects_ = false;
        LetMouseGo(window_);
        return 0;
    case WM_MOUSEWHEEL:
        if (Wheel(wParam)) return 0;
        break;
    default: break;
    }
    return DefWindowProc(window_, message, wParam, lParam);
}

LRESULT EditField::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message >= EM_GETSEL && message <= EM_REPLACESEL) return HandleOwn(message, wParam, lParam);
    if (message >= WM_MOUSEMOVE && message <= WM_MOUSEWHEEL) return HandleMouse(message, wParam, lParam);
    if ((message >= WM_SETTEXT && message <= WM_GETTEXTLENGTH) || (message >= WM_CUT && message <= WM_UNDO))
        return HandleText(message, lParam);
    switch (message) {
    case WM_KEYDOWN:
        if (TakeKey(static_cast<int>(wParam))) return 0;
        break;
    case WM_CHAR:
    case WM_IME_CHAR: TakeCharacter(static_cast<char16_t>(wParam)); return 0;
    case WM_IME_COMPOSITION: TakeComposition(lParam); return 0;
    case WM_IME_QUERY:
        return AnswerIme(static_cast<Qt::InputMethodQuery>(wParam), *reinterpret_cast<QVariant*>(lParam));
    case WM_VSCROLL: ScrollBy(true, wParam); return 0;
    case WM_HSCROLL: ScrollBy(false, wParam); return 0;
    case WM_SETFOCUS: SetFocused(true); return 0;
    case WM_KILLFOCUS: SetFocused(false); return 0;
    case WM_CAPTURECHANGED: selects_ = false; return 0;
    case WM_TIMER:
        if (wParam != blinkTimer) break;
        Blink();
        return 0;
    case WM_SIZE: FollowSize(); return 0;
    case WM_STYLECHANGED: FollowStyle(); break;
    case WM_SETFONT: {
        const HFONT font = reinterpret_cast<HFONT>(wParam);
        text_.SetFont(GetLogFont(font ? font : GetMessageFont()));
        AfterChange();
        break;
    }
    case WM_ERASEBKGND: return 1; // painted with the text
    case WM_PAINT: Paint(wParam); return 0;
    default: break;
    }
    return DefWindowProc(window_, message, wParam, lParam);
}

} // namespace

LRESULT EditProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    const auto field = StateOf<EditField>(window); // held, as handlers can destroy the window
    if (!field) return 0;
    if (message == WM_CREATE) field->Create(window);
    return field->Handle(message, wParam, lParam);
}

} // namespace plat
