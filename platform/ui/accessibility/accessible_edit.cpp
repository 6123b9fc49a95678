#include "platform/ui/accessibility/accessible_window.h"

#include "platform/ui/controls/controls.h"
#include "platform/ui/window/window.h"

#include <QVariant>

namespace plat {

namespace {

class AccessibleEdit : public AccessibleWindow,
                       public QAccessibleTextInterface,
                       public QAccessibleEditableTextInterface {
public:
    using AccessibleWindow::AccessibleWindow;

    QString text(QAccessible::Text kind) const override {
        return kind == QAccessible::Value ? Content() : AccessibleWindow::text(kind);
    }
    void setText(QAccessible::Text kind, const QString& text) override {
        if (kind == QAccessible::Value) replaceText(0, characterCount(), text);
    }
    QAccessible::State state() const override {
        QAccessible::State state = AccessibleWindow::state();
        state.readOnly = Has(ES_READONLY);
        state.editable = !state.readOnly;
        state.multiLine = Has(ES_MULTILINE);
        state.passwordEdit = Has(ES_PASSWORD);
        state.selectableText = true;
        return state;
    }
    void* interface_cast(QAccessible::InterfaceType type) override {
        if (type == QAccessible::TextInterface) return static_cast<QAccessibleTextInterface*>(this);
        if (type == QAccessible::EditableTextInterface)
            return static_cast<QAccessibleEditableTextInterface*>(this);
        return AccessibleWindow::interface_cast(type);
    }

    void selection(int place, int* start, int* end) const override {
        *start = *end = 0;
        if (place == 0) Edit_GetSel(window_, *start, *end);
    }
    int selectionCount() const override {
        int start = 0, end = 0;
        Edit_GetSel(window_, start, end);
        return start != end;
    }
    void addSelection(int start, int end) override { Edit_SetSel(window_, start, end); }
    void removeSelection(int) override { setCursorPosition(cursorPosition()); }
    void setSelection(int, int start, int end) override { Edit_SetSel(window_, start, end); }
    int cursorPosition() const override {
        int start = 0, end = 0;
        Edit_GetSel(window_, start, end);
        return end;
    }
    void setCursorPosition(int place) override { Edit_SetSel(window_, place, place); }

    QString text(int start, int end) const override { return Content().mid(start, end - start); }
    int characterCount() const override { return static_cast<int>(SendMessage(window_, WM_GETTEXTLENGTH)); }
    // Magnifiers follow the caret; the other characters have no place of their own.
    QRect characterRect(int place) const override {
        QVariant caret;
        if (place != cursorPosition() ||
            !SendMessage(window_, WM_IME_QUERY, Qt::ImCursorRectangle, reinterpret_cast<LPARAM>(&caret))) {
            return {};
        }
        const POINT corner = MapPoint(window_, HWND{}, {0, 0});
        return caret.toRectF().toRect().translated(corner.x, corner.y);
    }
    int offsetAtPoint(const QPoint&) const override { return -1; }
    void scrollToSubstring(int start, int) override {
        setCursorPosition(start);
        Edit_ScrollCaret(window_);
    }
    QString attributes(int, int* start, int* end) const override {
        *start = 0;
        *end = characterCount();
        return {};
    }

    void deleteText(int start, int end) override { replaceText(start, end, {}); }
    void insertText(int place, const QString& text) override { replaceText(place, place, text); }
    // Typed into the field, so that its filters and limits hold.
    void replaceText(int start, int end, const QString& text) override {
        if (state().disabled || state().invisible) return;
        SetFocus(window_);
        Edit_SetSel(window_, start, end);
        if (text.isEmpty() && start != end) SendMessage(window_, WM_CHAR, u'\b');
        QString typed = text;
        typed.replace("\r\n", "\n");
        for (const QChar c : std::as_const(typed)) {
            SendMessage(window_, WM_CHAR, c == u'\n' ? u'\r' : c.unicode());
        }
    }

private:
    bool Has(DWORD style) const { return (GetStyle(window_) & style) != 0; }
    QString Content() const {
        if (Has(ES_PASSWORD)) return QString(characterCount(), QChar(0x25CF));
        return QString::fromStdU16String(GetWindowText(window_));
    }
};

} // namespace

QAccessibleInterface* MakeAccessibleEdit(HWND edit) {
    return new AccessibleEdit(edit);
}

} // namespace plat
