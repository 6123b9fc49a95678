#include "device/dialogs/shell_dialog.h"

#include "platform/ui/services/boxes.h"
#include "platform/ui/services/guarded_question.h"
#include "platform/ui/window/host.h"

#include <QBoxLayout>
#include <QDialogButtonBox>
#include <QKeyEvent>
#include <QLabel>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QStyle>
#include <algorithm>

namespace {

constexpr int narrowest = 400;

QLabel* PlainLabel(const QString& text) {
    auto* label = new QLabel;
    label->setTextFormat(Qt::PlainText);
    label->setWordWrap(true);
    label->setText(text);
    return label;
}

} // namespace

ShellDialog::ShellDialog(const DialogPlace& itsPlace, Say title, bool hasCancel)
    : place(itsPlace), column_(new QVBoxLayout(this)), buttons_(new QDialogButtonBox(this)) {
    setWindowTitle(place.texts(title));
    buttons_->addButton(place.texts(Say::Ok), QDialogButtonBox::AcceptRole)->setDefault(true);
    if (hasCancel) buttons_->addButton(place.texts(Say::Cancel), QDialogButtonBox::RejectRole);
    connect(buttons_, &QDialogButtonBox::accepted, this, &ShellDialog::accept);
    connect(buttons_, &QDialogButtonBox::rejected, this, &QDialog::reject);
    if (!place.fillsScreen) {
        column_->addStrut(narrowest);
        return;
    }
    // Nobody else shows its title there.
    QLabel* heading = AddText(windowTitle());
    QFont font = heading->font();
    font.setBold(true);
    font.setPointSizeF(font.pointSizeF() * 1.3);
    heading->setFont(font);
}

bool ShellDialog::Run() {
    if (!stretches_) column_->addStretch();
    column_->addWidget(buttons_);
    return plat::RunModal(*this, place.owner) == Accepted;
}

bool ShellDialog::RunGuarded() {
    const plat::GuardedQuestion guard(*this);
    return Run();
}

void ShellDialog::accept() {
    if (TakeInput()) QDialog::accept();
}

// Also from widgets that would pass it on to nobody. A button that has the focus takes Enter itself.
void ShellDialog::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) return OnEnter();
    QDialog::keyPressEvent(event);
}

void ShellDialog::Add(QWidget* widget, int stretch) {
    stretches_ |= stretch > 0;
    column_->addWidget(widget, stretch);
}

QLabel* ShellDialog::AddText(const QString& text) {
    QLabel* label = PlainLabel(text);
    Add(label);
    return label;
}

void ShellDialog::AddField(Say name, QWidget* field) {
    field->setAccessibleName(AddText(place.texts(name))->text());
    Add(field);
}

void ShellDialog::AddValue(Say name, const QString& value) {
    constexpr int margins = 12, mostLines = 8;
    const QString shown = QString::fromStdU16String(plat::WithSigns(value.toStdU16String()));
    auto* view = new QPlainTextEdit(shown);
    view->setReadOnly(true);
    view->setFocusPolicy(Qt::NoFocus);
    view->setWordWrapMode(QTextOption::WrapAnywhere);
    view->setVerticalScrollBarPolicy(Qt::ScrollBarAsNeeded);
    const QFontMetrics metrics = view->fontMetrics();
    const int lines = 1 + metrics.horizontalAdvance(shown) / (narrowest - 4 * margins);
    view->setFixedHeight(std::min(lines, mostLines) * metrics.lineSpacing() + margins);
    AddField(name, view);
}

void ShellDialog::AddAsker(const std::string& origin) {
    constexpr int localApplication = 9005;
    AddValue(Say::Application,
             origin.empty() ? place.texts.OfEngine(localApplication) : TextFromNarrow(origin));
}

void ShellDialog::AddWarning(const QString& text) {
    constexpr int iconSize = 32;
    auto* icon = new QLabel;
    icon->setPixmap(style()->standardIcon(QStyle::SP_MessageBoxWarning).pixmap(iconSize));
    auto* row = new QHBoxLayout;
    row->addWidget(icon);
    row->addWidget(PlainLabel(text), 1);
    column_->addLayout(row);
}

QPushButton* ShellDialog::AddButton(Say title, std::function<void()> action) {
    auto* button = new QPushButton(place.texts(title));
    connect(button, &QPushButton::clicked, this, std::move(action));
    column_->addWidget(button, 0, Qt::AlignLeft);
    return button;
}

void ShellDialog::Complain(const QString& text, const QString& title, plat::UINT icon) const {
    plat::MessageBox(place.owner, text.toStdU16String(), title.toStdU16String(), plat::MB_OK | icon);
}

WarningDialog::WarningDialog(const DialogPlace& itsPlace, const QString& warning)
    : ShellDialog(itsPlace, Say::SecurityWarning) {
    AddWarning(warning);
    for (QAbstractButton* button : Buttons()->buttons()) {
        if (Buttons()->buttonRole(button) != QDialogButtonBox::RejectRole) continue;
        static_cast<QPushButton*>(button)->setDefault(true);
        button->setFocus();
    }
}
