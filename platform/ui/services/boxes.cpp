#include "platform/ui/services/boxes.h"

#include "platform/base/files/file_names.h"
#include "platform/ui/drawing/fonts.h"
#include "platform/ui/services/guarded_question.h"
#include "platform/ui/services/line_spacing.h"
#include "platform/ui/services/system.h"
#include "platform/ui/window/host.h"
#include "platform/ui/window/message.h"
#include "platform/ui/window/qt_text.h"

#include <QDialog>
#include <QFileDialog>
#include <QFileInfo>
#include <QHeaderView>
#include <QLabel>
#include <QLayout>
#include <QLineEdit>
#include <QMessageBox>
#include <QMimeDatabase>
#include <QPushButton>
#include <QRegularExpression>
#include <QScreen>
#include <QSplitter>
#include <QTreeView>
#include <algorithm>
#include <optional>

namespace plat {

namespace {

constexpr UINT buttonBits = 0x0F, iconBits = 0xF0, defaultBits = 0xF00;

struct BoxButton {
    int answer;
    QMessageBox::ButtonRole role;
    const char16_t *english, *japanese;
};
constexpr BoxButton boxButtons[] = {
    {IDOK, QMessageBox::AcceptRole, u"OK", u"OK"},
    {IDCANCEL, QMessageBox::RejectRole, u"Cancel", u"キャンセル"},
    {IDABORT, QMessageBox::RejectRole, u"&Abort", u"中止(&A)"},
    {IDRETRY, QMessageBox::AcceptRole, u"&Retry", u"再試行(&R)"},
    {IDIGNORE, QMessageBox::AcceptRole, u"&Ignore", u"無視(&I)"},
    {IDYES, QMessageBox::YesRole, u"&Yes", u"はい(&Y)"},
    {IDNO, QMessageBox::NoRole, u"&No", u"いいえ(&N)"},
};

struct ButtonSet {
    int answers[3]; // in their order, 0: none
    int closed;     // of a box that is closed without a button
};
constexpr ButtonSet sets[] = {
    // by the number in the style
    {{IDOK}, IDOK},
    {{IDOK, IDCANCEL}, IDCANCEL},
    {{IDABORT, IDRETRY, IDIGNORE}, IDABORT},
    {{IDYES, IDNO, IDCANCEL}, IDCANCEL},
    {{IDYES, IDNO}, IDNO},
    {{IDRETRY, IDCANCEL}, IDCANCEL},
};

QMessageBox::Icon IconOf(UINT style) {
    switch (style & iconBits) {
    case MB_ICONSTOP: return QMessageBox::Critical;
    case MB_ICONQUESTION: return QMessageBox::Question;
    case MB_ICONEXCLAMATION: return QMessageBox::Warning;
    case MB_ICONINFORMATION: return QMessageBox::Information;
    default: return QMessageBox::NoIcon;
    }
}

QPushButton* AddButton(QMessageBox& box, int answer) {
    const auto row = std::find_if(std::begin(boxButtons), std::end(boxButtons),
                                  [answer](const BoxButton& each) { return each.answer == answer; });
    return box.addButton(QString::fromUtf16(IsUserJapanese() ? row->japanese : row->english), row->role);
}

int RunBox(HWND owner, TextView text, TextView caption, UINT style) {
    const UINT number = style & buttonBits;
    const ButtonSet& set = sets[number < std::size(sets) ? number : 0];
    const UINT standard = (style & defaultBits) / MB_DEFBUTTON2;
    QMessageBox box(IconOf(style), ToQString(caption), ToShown(text));
    box.setTextFormat(Qt::PlainText);
    std::vector<std::pair<const QAbstractButton*, int>> buttons;
    for (const int answer : set.answers) {
        if (!answer) continue;
        QPushButton* button = AddButton(box, answer);
        if (buttons.size() == standard || buttons.empty()) box.setDefaultButton(button);
        if (answer == set.closed) box.setEscapeButton(button);
        buttons.emplace_back(button, answer);
    }
    SpaceLines(box);
    FitIntoScreen(box);
    std::optional<GuardedQuestion> guard;
    if (style & MB_GUARDED) guard.emplace(box);
    RunModal(box, owner);
    for (const auto& [button, answer] : buttons) {
        if (button == box.clickedButton()) return answer;
    }
    return set.closed;
}

QStringList FiltersOf(const FileQuestion& question) {
    QStringList filters;
    for (const auto& [name, patterns] : question.filters) {
        filters.append(ToQString(name) + " (" + ToQString(patterns).replace(';', ' ') + ")");
    }
    return filters;
}

// A new file gets the name that the user sees, so that no letter of a stranger hides its ending.
QString Proposal(const FileQuestion& question, const QString& extension) {
    const QString path = QString::fromStdString(DiskName(question.fileName));
    if (question.asker.empty() || !question.save) return path;
    const qsizetype start = path.lastIndexOf('/') + 1;
    QString name = ToQString(NameWithSigns(path.mid(start).toStdU16String()));
    if (!name.isEmpty() && !name.contains('.') && !extension.isEmpty())
        name += '.' + extension; // the dialog would add it in silence
    return path.left(start) + name;
}

class FileDialog : public QFileDialog {
public:
    using QFileDialog::QFileDialog;

    // A name that the script has proposed stays as it is.
    void accept() override {
        const auto* field = findChild<QLineEdit*>("fileNameEdit");
        if (field && field->isModified()) AddMissingEnding(*this);
        QFileDialog::accept();
    }
};

// The desktop's own dialog would have neither a place for it nor a guard.
void ShowAsker(QFileDialog& dialog, TextView asker) {
    dialog.setOption(QFileDialog::DontUseNativeDialog);
    auto* label = new QLabel(ToQString(WithSigns(asker)));
    label->setTextFormat(Qt::PlainText);
    label->setWordWrap(true);
    auto* rows = qobject_cast<QGridLayout*>(dialog.layout());
    if (rows) rows->addWidget(label, rows->rowCount(), 0, 1, -1);
}

} // namespace

int MessageBox(HWND owner, TextView text, TextView caption, UINT style) {
    int answer = 0;
    RunOnUiThread([&] { answer = RunBox(owner, text, caption, style); });
    return answer;
}

void TidyUp(QFileDialog& dialog) {
    enum Column { name, size, type, date };
    const auto* list = dialog.findChild<QTreeView*>("treeView");
    auto* splitter = dialog.findChild<QSplitter*>();
    if (!list || !splitter) return;
    constexpr int narrow = 480; // has no room beside the names
    dialog.resize(dialog.size().boundedTo(dialog.screen()->availableSize()));
    splitter->setSizes({dialog.width() / 4, dialog.width() * 3 / 4});
    QHeaderView& header = *list->header();
    header.hideSection(type);
    header.setStretchLastSection(false);
    header.setSectionResizeMode(name, QHeaderView::Stretch);
    for (const Column column : {size, date}) {
        header.setSectionResizeMode(column, QHeaderView::ResizeToContents);
        header.setSectionHidden(column, dialog.width() <= narrow);
    }
}

// Quotes keep a name as it is.
void AddMissingEnding(QFileDialog& dialog) {
    auto* field = dialog.findChild<QLineEdit*>("fileNameEdit");
    const bool mayLackOne =
        dialog.acceptMode() == QFileDialog::AcceptSave && !dialog.defaultSuffix().isEmpty();
    if (!field || !mayLackOne || field->text().contains('"')) return;
    const QFileInfo file(dialog.directory(), field->text());
    const QString known = dialog.nameFilters().join(' ').replace(')', ' ');
    // "dat" and "mt940" are in no list, but "v2" is no ending.
    static const QRegularExpression word("^(?![Vv]\\d)[A-Za-z]\\w*$");
    const bool isKnown = file.suffix().contains(word) ||
                         known.contains("*." + file.suffix() + ' ', Qt::CaseInsensitive) ||
                         !QMimeDatabase().suffixForFileName(file.fileName()).isEmpty();
    if (!file.suffix().isEmpty() && !isKnown && !file.exists())
        field->setText(field->text() + '.' + dialog.defaultSuffix());
}

bool AskFile(HWND owner, FileQuestion& question) {
    bool isChosen = false;
    RunOnUiThread([&] {
        FileDialog dialog(nullptr, ToQString(question.title));
        dialog.setAcceptMode(question.save ? QFileDialog::AcceptSave : QFileDialog::AcceptOpen);
        dialog.setFileMode(question.save ? QFileDialog::AnyFile : QFileDialog::ExistingFile);
        dialog.setOption(QFileDialog::HideNameFilterDetails);
        if (!question.filters.empty()) dialog.setNameFilters(FiltersOf(question));
        dialog.setDefaultSuffix(ToQString(question.defaultExtension));
        const QString proposal = Proposal(question, dialog.defaultSuffix());
        if (!proposal.isEmpty()) dialog.selectFile(proposal);
        std::optional<GuardedQuestion> guard;
        if (!question.asker.empty()) {
            ShowAsker(dialog, question.asker);
            guard.emplace(dialog);
        }
        TidyUp(dialog);
        isChosen = RunModal(dialog, owner) == QDialog::Accepted && !dialog.selectedFiles().isEmpty();
        if (isChosen) question.fileName = dialog.selectedFiles().first().toStdU16String();
    });
    return isChosen;
}

} // namespace plat
