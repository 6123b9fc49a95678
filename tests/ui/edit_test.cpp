#include "platform/ui/controls/scrollbar.h"
#include "platform/ui/drawing/gdi.h"
#include "platform/ui/services/clipboard.h"
#include "platform/ui/services/ime.h"
#include "platform/ui/services/letter_forms.h"
#include "platform/ui/services/system.h"
#include "platform/ui/window/rhythm.h"

#include "tests/ui/control_window.h"

#include <QCoreApplication>
#include <QInputMethodEvent>
#include <QWidget>

using namespace plat;

namespace {

class EditTest : public ControlTest {
protected:
    HWND MakeEdit(DWORD style, TextView text = u"", int height = 60) {
        const HWND edit = Make("EDIT", style, 10, 10, 120, height, text);
        SetFocus(edit);
        return edit;
    }
    static std::pair<int, int> Selection(HWND edit) {
        int start = -1, end = -1;
        Edit_GetSel(edit, start, end);
        return {start, end};
    }
    using Range = std::pair<int, int>;
};

TEST_F(EditTest, TypesAtTheCaretAndDeletes) {
    const HWND edit = MakeEdit(ES_AUTOHSCROLL);
    TypeText(top, u"Abc日本");
    PressKey(top, VK_LEFT);
    PressKey(top, VK_BACK);
    PressKey(top, VK_DELETE);
    TypeText(top, u"\t\n"); // not in a single line
    EXPECT_EQ(GetWindowText(edit), u"Abc");
    PressKey(top, VK_HOME, true);
    EXPECT_EQ(Selection(edit), Range(0, 3));
    TypeText(top, u"x");
    EXPECT_EQ(GetWindowText(edit), u"x");
    EXPECT_TRUE(Edit_CanUndo(edit));
    PressKey(top, 'Z', false, true);
    EXPECT_EQ(GetWindowText(edit), u"Abc");
    PressKey(top, 'Z', false, true); // and back
    EXPECT_EQ(GetWindowText(edit), u"x");
}

TEST_F(EditTest, CountsLineEndsAsTwo) {
    const HWND edit = MakeEdit(ES_MULTILINE, u"ab\r\ncd\r\ne");
    EXPECT_EQ(SendMessage(edit, WM_GETTEXTLENGTH), 9);
    for (const Range& range : {Range(0, 9), Range(2, 4), Range(4, 6), Range(8, 9), Range(5, 5)}) {
        Edit_SetSel(edit, range.first, range.second);
        EXPECT_EQ(Selection(edit), range);
    }
    Edit_SetSel(edit, 0, -1);
    EXPECT_EQ(Selection(edit), Range(0, 9));
    Edit_SetSel(edit, 4, 4);
    PressKey(top, VK_BACK);
    EXPECT_EQ(GetWindowText(edit), u"abcd\r\ne");
    EXPECT_EQ(Selection(edit), Range(2, 2));
    TypeText(top, u"\n\t");
    EXPECT_EQ(GetWindowText(edit), u"ab\r\n\tcd\r\ne");
    EXPECT_EQ(Selection(edit), Range(5, 5));
}

TEST_F(EditTest, UneditedTextStaysAsItWasSet) {
    const Text odd = u"a\nb\rc\r\n\x3000 \xA0";
    const HWND edit = MakeEdit(ES_MULTILINE, odd);
    EXPECT_EQ(GetWindowText(edit), odd);
    TypeText(top, u"x");
    PressKey(top, VK_BACK);
    EXPECT_EQ(GetWindowText(edit), u"a\r\nb\r\nc\r\n\x3000 \xA0");
    SetWindowText(edit, odd);
    EXPECT_EQ(GetWindowText(edit), odd);
    EXPECT_FALSE(Edit_CanUndo(edit));
}

TEST_F(EditTest, KeepsSelectionAndUndoWhileHundredsOfOthersAreLaidOut) {
    const HWND typed = MakeEdit(ES_AUTOHSCROLL, u"one");
    TypeText(top, u"x");
    const HWND edit = MakeEdit(ES_MULTILINE, u"ab\r\ncd\r\nef");
    Edit_SetSel(edit, 4, 6);
    Edit_ScrollCaret(edit);
    for (int i = 0; i < 300; ++i) Edit_ScrollCaret(MakeEdit(0, u"other"));
    EXPECT_EQ(Selection(edit), Range(4, 6));
    SetFocus(edit);
    PressKey(top, VK_DELETE);
    EXPECT_EQ(GetWindowText(edit), u"ab\r\n\r\nef");
    SetFocus(typed);
    PressKey(top, 'Z', false, true);
    EXPECT_EQ(GetWindowText(typed), u"one");
}

TEST_F(EditTest, OneLineKeepsTheLineEndsThatItDoesNotShow) {
    const HWND edit = MakeEdit(0, u"one\r\ntwo\tthree");
    Edit_SetSel(edit, 4, 4); // between the two characters of the line end
    TypeText(top, u"x");
    PressKey(top, VK_BACK);
    PressKey(top, VK_END);
    TypeText(top, u" x");
    EXPECT_EQ(GetWindowText(edit), u"one\r\ntwo\tthree x");
    Edit_SetSel(edit, 3, 5);
    PressKey(top, VK_DELETE);
    EXPECT_EQ(GetWindowText(edit), u"onetwo\tthree x");
    PressKey(top, 'Z', false, true);
    EXPECT_EQ(GetWindowText(edit), u"one\r\ntwo\tthree x");
}

TEST_F(EditTest, LimitStopsTypingAndPastingButNotSetting) {
    const HWND edit = MakeEdit(ES_MULTILINE);
    Edit_LimitText(edit, 5);
    TypeText(top, u"abcdefg");
    EXPECT_EQ(GetWindowText(edit), u"abcde");
    Edit_SetSel(edit, 1, 3);
    SetClipboardText(u"1\r\n2");
    SendMessage(edit, WM_PASTE);
    EXPECT_EQ(GetWindowText(edit), u"a1de"); // half a line end does not fit
    SetWindowText(edit, u"longer than five");
    EXPECT_EQ(GetWindowText(edit), u"longer than five");
    TypeText(top, u"x");
    EXPECT_EQ(GetWindowText(edit), u"longer than five");

    SetWindowText(edit, u"abcd");
    for (const char16_t unit : TextView(u"\xD867\xDE3D")) SendMessage(edit, WM_CHAR, unit);
    EXPECT_EQ(GetWindowText(edit), u"abcd"); // nor half a character
}

TEST_F(EditTest, ReadOnlyTextCanBeCopiedOnly) {
    const HWND edit = MakeEdit(ES_MULTILINE, u"text");
    Edit_SetReadOnly(edit, true);
    EXPECT_TRUE(GetStyle(edit) & ES_READONLY);
    Edit_SetSel(edit, 0, -1);
    SetClipboardText(u"old");
    for (const UINT message : {WM_CUT, WM_PASTE, WM_CLEAR, WM_UNDO}) SendMessage(edit, message);
    TypeText(top, u"x\b");
    PressKey(top, VK_DELETE);
    EXPECT_EQ(GetWindowText(edit), u"text");
    EXPECT_EQ(GetClipboardText(), u"old");
    PressKey(top, 'C', false, true);
    EXPECT_EQ(GetClipboardText(), u"text");
}

TEST_F(EditTest, PasswordsAreNeverShownNorCopied) {
    const HWND edit = MakeEdit(ES_PASSWORD | ES_MULTILINE | ES_AUTOHSCROLL, u"il il");
    const HWND other = Make("EDIT", ES_PASSWORD | ES_AUTOHSCROLL, 10, 90, 120, 60, u"WWWWW");
    SetClipboardText(u"old");
    Edit_SetSel(edit, 0, -1);
    SendMessage(edit, WM_COPY);
    SendMessage(edit, WM_CUT);
    EXPECT_EQ(GetClipboardText(), u"old");
    EXPECT_EQ(GetWindowText(edit), u"il il");
    SetFocus(top);
    Settle();
    EXPECT_EQ(Grab(edit), Grab(other));
    PressKey(top, VK_END);
    SetFocus(edit);
    PressKey(top, VK_END);
    TypeText(top, u"!");
    EXPECT_EQ(GetWindowText(edit), u"il il!");
}

TEST_F(EditTest, SubclassSeesTheClipboardKeys) {
    const HWND edit = MakeEdit(0, u"text");
    Record(edit, "edit", {{WM_CUT, "cut"}, {WM_COPY, "copy"}, {WM_PASTE, "paste"}, {WM_UNDO, "undo"}});
    for (const int key : {'X', 'C', 'V', 'Z', 'A'}) PressKey(top, key, false, true);
    EXPECT_EQ(log, (Log{"edit cut", "edit copy", "edit paste", "edit undo"}));
    EXPECT_EQ(GetWindowText(edit), u"text");
}

TEST_F(EditTest, MessagesActWithoutFocus) {
    const HWND edit = MakeEdit(0);
    SetFocus(top);
    SendMessage(edit, WM_CHAR, u'a');
    SendMessage(edit, WM_IME_CHAR, u'あ');
    EXPECT_EQ(GetWindowText(edit), u"aあ");
    EXPECT_NE(GetFocus(), edit);
}

TEST_F(EditTest, FormatRectangleKeepsItsGaps) {
    const HWND edit = MakeEdit(ES_MULTILINE), single = MakeEdit(0);
    EXPECT_EQ(Edit_GetRect(edit), (RECT{3, 1, 117, 59}));
    Edit_SetRect(edit, {20, 10, 100, 60});
    Edit_SetRect(single, {20, 10, 100, 60});
    MoveWindow(edit, 10, 10, 140, 80, true);
    EXPECT_EQ(Edit_GetRect(edit), (RECT{20, 10, 120, 80}));
    EXPECT_EQ(Edit_GetRect(single), (RECT{20, 10, 100, 60}));
}

TEST_F(EditTest, ScrollsToTheCaretAndSelectsWithTheMouse) {
    const HWND edit = MakeEdit(ES_MULTILINE | WS_VSCROLL);
    Text lines;
    for (int i = 0; i < 100; ++i) lines += u"line\r\n";
    SetWindowText(edit, lines);
    SCROLLINFO info;
    ASSERT_TRUE(GetScrollInfo(edit, true, info));
    EXPECT_EQ(info.nPos, 0);
    Edit_SetSel(edit, 300, 300);
    GetScrollInfo(edit, true, info);
    EXPECT_EQ(info.nPos, 0); // setting does not scroll
    Edit_ScrollCaret(edit);
    GetScrollInfo(edit, true, info);
    EXPECT_EQ(info.nPos + info.nPage, 51);
    SendMessage(edit, WM_VSCROLL, MAKEWPARAM(SB_THUMBTRACK, 10));
    GetScrollInfo(edit, true, info);
    EXPECT_EQ(info.nPos, 10);

    PressMouseAt(edit, 3, 5); // before the eleventh line
    MoveMouseTo(edit, 90, 5, true);
    ReleaseMouseAt(edit, 90, 5);
    EXPECT_EQ(Selection(edit), Range(60, 64));
    PressMouseAt(edit, 3, 5);
    EXPECT_EQ(Selection(edit), Range(60, 60));
    ReleaseMouseAt(edit, 90, 5); // a busy script has kept the moves away
    EXPECT_EQ(Selection(edit), Range(60, 64));
    PressMouseAt(edit, 3, 5);
    MoveMouseTo(edit, 12, 7, true); // a finger that slides while it taps
    ReleaseMouseAt(edit, 14, 7);
    EXPECT_EQ(Selection(edit), Range(60, 60));
    SetTestTime(1000);
    PressMouseAt(edit, 3, 5);
    SetTestTime(1300);
    ReleaseMouseAt(edit, 14, 5); // the mouse, which marks a letter or two
    SetTestTime(0);
    EXPECT_NE(Selection(edit), Range(60, 60));
    DoubleClickAt(edit, 10, 20);
    EXPECT_EQ(Selection(edit), Range(66, 70));
}

TEST_F(EditTest, CompositionShowsAndItsResultComesAsCharacters) {
    const HWND edit = MakeEdit(ES_MULTILINE, u"ab");
    Edit_SetSel(edit, 1, 1);
    Record(edit, "edit",
           {{WM_IME_STARTCOMPOSITION, "start"},
            {WM_IME_COMPOSITION, "composition"},
            {WM_IME_ENDCOMPOSITION, "end"},
            {WM_CHAR, "char"}});
    Compose(top, u"にほん", u"日本");
    EXPECT_EQ(log, (Log{"edit start", "edit composition", "edit composition", "edit char", "edit char",
                        "edit end"}));
    EXPECT_EQ(GetWindowText(edit), u"a日本b");
    EXPECT_EQ(Selection(edit), Range(3, 3));
    Compose(top, u"かな", u"");
    EXPECT_EQ(GetWindowText(edit), u"a日本b");
}

TEST_F(EditTest, CompositionIsCancelledOrFinished) {
    const HWND edit = MakeEdit(0, u"a"), other = Make("EDIT", 0, 10, 100, 100, 20);
    const QInputMethodEvent half(QStringLiteral("かな"), {});
    HandleImeEvent(top, half);
    EXPECT_EQ(GetComposition(edit).text, u"かな");
    HandleImeEvent(top, QInputMethodEvent()); // by Escape
    EXPECT_EQ(GetComposition(edit).text, u"");
    EXPECT_EQ(GetWindowText(edit), u"a");

    HandleImeEvent(top, half);
    ClickAt(edit, 100, 10); // in the same field it stays
    EXPECT_EQ(GetWindowText(edit), u"かなa");
    HandleImeEvent(top, half);
    bool isBusy = true;
    SetPaintGate(top, [&isBusy] { return isBusy ? nullptr : std::make_shared<int>(); });
    QueueClickAt(other, 50, 10);
    QInputMethodEvent aboutNothing;
    QCoreApplication::sendEvent(HostWidget(top), &aboutNothing);
    isBusy = false;
    EXPECT_TRUE(Settle());
    EXPECT_EQ(GetWindowText(edit), u"かなaかな");
    for (const TextView typed : {u"", u"かな"}) { // some say it again, others do not
        QInputMethodEvent word;
        word.setCommitString(QStringLiteral("かな"));
        HandleImeEvent(top, word);
        EXPECT_EQ(GetWindowText(other), typed);
    }
}

TEST_F(EditTest, CompositionTakesThePlaceOfTheSelectionUnlessItIsGivenUp) {
    const HWND edit = MakeEdit(0, u"old text");
    Edit_SetSel(edit, 0, 3);
    HandleImeEvent(top, QInputMethodEvent(QStringLiteral("しん"), {}));
    EXPECT_EQ(GetWindowText(edit), u" text");
    HandleImeEvent(top, QInputMethodEvent());
    EXPECT_EQ(GetWindowText(edit), u"old text");
    EXPECT_EQ(Selection(edit), Range(0, 3));
    EXPECT_FALSE(Edit_CanUndo(edit));
    Compose(top, u"しん", u"新");
    EXPECT_EQ(GetWindowText(edit), u"新 text");
}

TEST(LetterForms, AreThoseOfTheInputMode) {
    constexpr int none = IME_HIRAGANA;
    struct {
        TextView typed;
        int mode;
        TextView result;
    } const cases[] = {
        {u"１２－３　Ａ", IME_HALF_LETTERS, u"12-3 A"},
        {u"やまだ", IME_HALF_LETTERS, u"やまだ"},
        {u"やまダー。", IME_HALF_KATAKANA, u"ﾔﾏﾀﾞｰ｡"},
        {u"ﾊﾟﾋﾞヴ゛", IME_FULL_KATAKANA, u"パビヴ゛"},
        {u"やまだ１a", IME_FULL_KATAKANA, u"ヤマダ１ａ"},
        {u"a 1", IME_FULL_LETTERS, u"ａ　１"},
        {u"食べる", IME_FULL_KATAKANA, u"食べる"},
        {u"山田（株）", IME_HALF_LETTERS, u"山田（株）"},
        {u"ヤマダ１", none, u"ヤマダ１"},
    };
    for (const auto& [typed, mode, result] : cases) EXPECT_EQ(InImeMode(typed, mode), result);
}

TEST_F(EditTest, InputMethodKnowsModeAndCaret) {
    const HWND edit = MakeEdit(0, u"text");
    const QWidget* host = HostWidget(top);
    const auto isOn = [host] { return host->inputMethodQuery(Qt::ImEnabled).toBool(); };
    EXPECT_TRUE(isOn());
    SetImeMode(edit, IME_CLOSE);
    EXPECT_FALSE(isOn());
    SetImeMode(edit, 1); // no mode
    EXPECT_FALSE(isOn());
    SetImeMode(edit, IME_HALF_LETTERS);
    EXPECT_TRUE(isOn());
    EXPECT_TRUE(host->inputMethodQuery(Qt::ImHints).toInt() & Qt::ImhPreferLatin);
    Edit_SetReadOnly(edit, true);
    EXPECT_FALSE(isOn());
    SetFocus(MakeChild(top, 0, 100, 50, 50)); // a button wants the blank itself
    EXPECT_FALSE(isOn());
    SetFocus(edit);
    const QRectF caret = host->inputMethodQuery(Qt::ImCursorRectangle).toRectF();
    const double ratio = host->devicePixelRatioF();
    EXPECT_EQ((caret.topLeft() * ratio).toPoint(), QPoint(10 + 3, 10 + 1));
}

TEST_F(EditTest, InputMethodReadsTheCaretsLineAndDeletesInIt) {
    MakeEdit(ES_PASSWORD, u"secret");
    EXPECT_FALSE(AnswerImeQuery(top, Qt::ImSurroundingText).isValid());
    const HWND edit = MakeEdit(ES_MULTILINE, u"ab\r\ncde\r\nf");
    Edit_SetSel(edit, 5, 6);
    EXPECT_EQ(AnswerImeQuery(top, Qt::ImCurrentSelection), QVariant("d"));
    HandleImeEvent(top, QInputMethodEvent(QStringLiteral("かな"), {}));
    EXPECT_EQ(AnswerImeQuery(top, Qt::ImSurroundingText), QVariant("ce"));
    EXPECT_EQ(AnswerImeQuery(top, Qt::ImCursorPosition), QVariant(1));
    HandleImeEvent(top, QInputMethodEvent());
    QInputMethodEvent replaces;
    replaces.setCommitString(QStringLiteral("x"), -1, 9); // no further than the line
    HandleImeEvent(top, replaces);
    EXPECT_EQ(GetWindowText(edit), u"ab\r\nx\r\nf");
}

TEST_F(EditTest, TextForAWindowWithoutTextGoesToTheEditorItOpens) {
    const HWND grid = MakeChild(top, 0, 100, 50, 50);
    HWND editor;
    SetWindowProc(grid, [&](HWND w, UINT message, WPARAM wParam, LPARAM lParam) {
        if (message == WM_KEYDOWN && wParam == VK_PROCESSKEY) {
            editor = CreateWindowEx(0, "EDIT", u"", WS_CHILD | WS_VISIBLE, 0, 0, 50, 20, w);
            SetFocus(editor);
        }
        return DefWindowProc(w, message, wParam, lParam);
    });
    SetFocus(grid);
    Compose(top, u"に", u"二");
    EXPECT_EQ(GetWindowText(editor), u"二");
    SetWindowProc(grid, DefWindowProc);
}

TEST_F(EditTest, YenSignsStayBackslashesInTheText) {
    const HWND edit = MakeEdit(0, u"\\5");
    PressKey(top, VK_END);
    TypeText(top, u"\\");
    EXPECT_EQ(GetWindowText(edit), u"\\5\\");
    SetFocus(top); // and the caret is gone
    const auto shown = [edit] {
        SetWindowText(edit, u"\\5\\");
        Settle();
        return Grab(edit);
    };
    const QImage yen = shown();
    EXPECT_EQ(shown(), yen);
    SetLocaleId(1033);
    EXPECT_NE(shown(), yen);
    SetLocaleId(1041);
}

TEST_F(EditTest, CaretShowsAtBothEndsOfEveryAlignment) {
    struct {
        DWORD style;
        int empty; // where the caret stands in an empty field
    } const cases[] = {{ES_AUTOHSCROLL, 3}, {ES_CENTER, 59}, {ES_RIGHT, 116}};
    for (const auto& each : cases) {
        const HWND edit = MakeEdit(each.style);
        const auto caretAt = [edit](int x) {
            Settle();
            return Grab(edit).pixel(x, 2) == 0xFF000000;
        };
        EXPECT_TRUE(caretAt(each.empty)) << each.style;
        SetWindowText(edit, Text(100, u'.')); // longer than the field
        PressKey(top, VK_END);
        EXPECT_TRUE(caretAt(116)) << each.style;
        DestroyWindow(edit);
    }
}

TEST_F(EditTest, AsksItsParentForColours) {
    const HWND edit = MakeEdit(0, u"text");
    std::vector<UINT> asked;
    SetWindowProc(top, [&](HWND w, UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
        if (message != WM_CTLCOLOREDIT && message != WM_CTLCOLORSTATIC)
            return DefWindowProc(w, message, wParam, lParam);
        asked.push_back(message);
        return reinterpret_cast<LRESULT>(GetSysColorBrush(COLOR_HIGHLIGHT));
    });
    InvalidateRect(edit, nullptr, true);
    Settle();
    EXPECT_GT(Count(edit, GetSysColor(COLOR_HIGHLIGHT)), 120 * 60 / 2);
    Edit_SetReadOnly(edit, true);
    Settle();
    ASSERT_FALSE(asked.empty());
    EXPECT_EQ(asked.front(), UINT(WM_CTLCOLOREDIT));
    EXPECT_EQ(asked.back(), UINT(WM_CTLCOLORSTATIC));
}

} // namespace
