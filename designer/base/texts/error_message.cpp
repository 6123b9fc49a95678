#include "designer/base/texts/error_message.h"

#include "designer/base/services.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/digit_keys.h"
#include "designer/base/widgets/early_keys.h"
#include "platform/ui/services/guarded_question.h"
#include "platform/ui/services/line_spacing.h"
#include "platform/ui/window/host.h"

#include <QAbstractSpinBox>
#include <QAction>
#include <QApplication>
#include <QDialog>
#include <QMenu>
#include <QMessageBox>
#include <QPointer>
#include <QPushButton>
#include <QShortcut>
#include <QTabWidget>
#include <QWindow>
#include <algorithm>
#include <optional>

using namespace plat;

namespace {

constexpr unsigned buttonBits = 0x0F, iconBits = 0xF0, defaultBits = 0xF00;

// The codes that are no plain errors. A code has a row when it has a text.
unsigned StyleOf(int code) {
    const struct {
        unsigned style;
        std::vector<int> codes;
    } styles[] = {
        {MB_ICONINFORMATION, {9, 10, 11, 412, 413}},
        {MB_ICONEXCLAMATION, {17, 18, 101, 103, 303, 305, 306, 405, 407, 408, 410}},
        {MB_ICONQUESTION | MB_YESNO, {110, 201, 409, 502}},
        {MB_ICONQUESTION | MB_YESNO | MB_GUARDED, {109}}, // it writes into a project that may be a stranger's
        {MB_ICONSTOP | MB_GUARDED, {13}}, // the automatic backup shows it while somebody types
        {MB_ICONEXCLAMATION | MB_YESNO, {404}},
        {MB_ICONEXCLAMATION | MB_YESNO | MB_DEFBUTTON2, {205}}, // it comes up while somebody types
    };
    for (const auto& [style, codes] : styles) {
        if (std::ranges::count(codes, code)) return style;
    }
    return MB_ICONSTOP;
}

int ShowNumbered(int code, const QStringList& inserts, const QString& detail) {
    const std::string name = "message." + std::to_string(code);
    if (!HasText(name)) return IDOK;
    QString text = FillInserts(Tr(name), inserts);
    if (!detail.isEmpty()) text += '\n' + Tr("message.detail", detail.left(512));
    return ShowBox(text, StyleOf(code));
}

QMessageBox::Icon IconOf(unsigned style) {
    constexpr QMessageBox::Icon icons[] = {QMessageBox::NoIcon, QMessageBox::Critical, QMessageBox::Question,
                                           QMessageBox::Warning, QMessageBox::Information};
    const unsigned index = (style & iconBits) / MB_ICONSTOP;
    return icons[index < std::size(icons) ? index : 0];
}

struct BoxButton {
    QMessageBox::StandardButton button;
    int answer;
};

// The last one answers Escape.
std::vector<BoxButton> ButtonsOf(unsigned style) {
    constexpr BoxButton ok{QMessageBox::Ok, IDOK}, cancel{QMessageBox::Cancel, IDCANCEL},
        yes{QMessageBox::Yes, IDYES}, no{QMessageBox::No, IDNO};
    switch (style & buttonBits) {
    case MB_OKCANCEL: return {ok, cancel};
    case MB_YESNOCANCEL: return {yes, no, cancel};
    case MB_YESNO: return {yes, no};
    case MB_RETRYCANCEL: return {{QMessageBox::Retry, IDRETRY}, cancel};
    default: return {ok};
    }
}

size_t RunBox(QMessageBox& box, const std::vector<QPushButton*>& buttons, size_t standard, bool isGuarded) {
    box.setTextFormat(Qt::PlainText);
    plat::SpaceLines(box);
    plat::FitIntoScreen(box);
    box.setDefaultButton(buttons[std::min(standard, buttons.size() - 1)]);
    box.setEscapeButton(buttons.back());
    std::optional<GuardedQuestion> guard;
    if (isGuarded) guard.emplace(box);
    RunDialog(box);
    const auto clicked = std::ranges::find(buttons, box.clickedButton());
    return clicked == buttons.end() ? buttons.size() - 1 : static_cast<size_t>(clicked - buttons.begin());
}

QWidget* FrontWindow() {
    if (QWidget* modal = QApplication::activeModalWidget()) return modal;
    for (QWidget* window : QApplication::topLevelWidgets()) {
        if (window->isVisible() && window->inherits("QMainWindow")) return window;
    }
    return nullptr;
}

// Qt would begin with a row of tabs, or with whatever was made first.
void FocusFirstField(QDialog& dialog) {
    if (dialog.focusWidget() || dialog.inherits("QMessageBox") || dialog.inherits("QFileDialog")) return;
    for (QWidget* each = dialog.nextInFocusChain(); each != &dialog; each = each->nextInFocusChain()) {
        const bool isField = (each->focusPolicy() & Qt::TabFocus) && !each->inherits("QTabBar") &&
                             !each->inherits("QTabWidget") && !each->inherits("QPushButton");
        if (isField && each->isEnabled() && each->isVisibleTo(&dialog))
            return each->setFocus(Qt::TabFocusReason);
    }
}

// Qt's own keys for this do not get past a combo box, nor come from the buttons below the pages.
void TurnPagesByKeys(QDialog& dialog) {
    auto* tabs = dialog.findChild<QTabWidget*>(QString(), Qt::FindDirectChildrenOnly);
    if (!tabs) return;
    for (const auto& [keys, step] : {std::pair("Ctrl+Tab", 1), {"Ctrl+Shift+Tab", -1}}) {
        new QShortcut(QKeySequence(keys), tabs, [tabs, by = step] {
            tabs->setCurrentIndex((tabs->currentIndex() + by + tabs->count()) % tabs->count());
        });
    }
}

// A question in the middle of slow work must not show the waiting pointer.
struct ArrowCursor {
    const bool isNeeded = QApplication::overrideCursor() != nullptr;
    ArrowCursor() {
        if (isNeeded) QApplication::setOverrideCursor(Qt::ArrowCursor);
    }
    ~ArrowCursor() {
        if (isNeeded) QApplication::restoreOverrideCursor();
    }
};

} // namespace

int CErrorMessage::ShowMessage(int code, const QString& argument, const QString& detail) {
    return ShowNumbered(code, {argument}, detail);
}

int CErrorMessage::ShowMessage2(int code, const QString& first, const QString& second) {
    return ShowNumbered(code, {first, second}, {});
}

int ShowBox(const QString& text, unsigned style) {
    QMessageBox box(IconOf(style), designerName, text, QMessageBox::NoButton, FrontWindow());
    const std::vector<BoxButton> rows = ButtonsOf(style);
    std::vector<QPushButton*> buttons;
    for (const BoxButton& row : rows) buttons.push_back(box.addButton(row.button));
    return rows[RunBox(box, buttons, (style & defaultBits) / MB_DEFBUTTON2, style & MB_GUARDED)].answer;
}

bool AskYesNo(const QString& question) {
    return ShowBox(question, MB_YESNO | MB_ICONQUESTION) == IDYES;
}

// Such a choice decides on files, and can come up while somebody types.
int AskChoice(const QString& text, const QStringList& choices, int defaultChoice) {
    QMessageBox box(QMessageBox::Warning, designerName, text, QMessageBox::NoButton, FrontWindow());
    std::vector<QPushButton*> buttons;
    for (const QString& choice : choices) buttons.push_back(box.addButton(choice, QMessageBox::AcceptRole));
    return static_cast<int>(RunBox(box, buttons, static_cast<size_t>(defaultChoice), true));
}

bool RunDialog(QDialog& dialog) {
    const QPointer<QWidget> front = FrontWindow();
    const QPointer<QWidget> asker = qobject_cast<QDialog*>(QApplication::activeWindow());
    if (!dialog.parentWidget() && front && front->windowHandle()) {
        dialog.winId();
        dialog.windowHandle()->setTransientParent(front->windowHandle());
    }
    FocusFirstField(dialog);
    TurnPagesByKeys(dialog);
    for (auto* number : dialog.findChildren<QAbstractSpinBox*>()) TakeDigitsFromKeys(*number);
    std::optional<EarlyKeys> early; // a message is to be read first, and a pop-up has the keys at once
    if (!dialog.inherits("QMessageBox") && dialog.windowType() != Qt::Popup) early.emplace();
    const ArrowCursor cursor;
    const bool isAccepted = RunModal(dialog, {}) == QDialog::Accepted;
    QWidget* heir = asker ? asker : front;
    if (heir && !QApplication::activeWindow()) heir->activateWindow(); // not every window manager does
    return isAccepted;
}

QAction* RunMenu(QMenu& menu, const QPoint& point) {
    const ModalScope scope(&menu);
    return menu.exec(point);
}
