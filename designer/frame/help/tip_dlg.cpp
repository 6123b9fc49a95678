#include "designer/frame/help/tip_dlg.h"

#include "designer/base/files/encodings.h"
#include "designer/base/files/paths.h"
#include "designer/base/settings/profile.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "designer/frame/help/class_pages.h"

#include <QApplication>
#include <QCheckBox>
#include <QDateTime>
#include <QDialog>
#include <QDialogButtonBox>
#include <QFileInfo>
#include <QGridLayout>
#include <QLabel>
#include <QPushButton>
#include <functional>

namespace {

const QString section = "Tip";
constexpr qsizetype longestTip = 1000;

class CTipDlg : public QDialog {
public:
    CTipDlg(QWidget& parent, std::function<QString()> nextTip)
        : QDialog(&parent), atStart(new QCheckBox(Tr("tip.atStart"))) {
        setWindowTitle(Tr("tip.title"));
        auto* text = new QLabel(nextTip());
        auto* buttons = new QDialogButtonBox;
        QPushButton* next = buttons->addButton(Tr("tip.next"), QDialogButtonBox::ActionRole);
        next->setObjectName("tip.next");
        QPushButton* close = buttons->addButton(Tr("tip.close"), QDialogButtonBox::AcceptRole);
        connect(next, &QPushButton::clicked, this, [text, nextTip] { text->setText(nextTip()); });
        connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
        auto* grid = new QGridLayout(this);
        grid->addWidget(MakeCard(text), 0, 0, 1, 2);
        grid->addWidget(atStart, 1, 0);
        grid->addWidget(buttons, 1, 1);
        close->setDefault(true);
        close->setFocus();
    }

    QCheckBox* const atStart;

private:
    QWidget* MakeCard(QLabel* text) {
        auto* card = new QFrame;
        card->setFrameShape(QFrame::StyledPanel);
        card->setBackgroundRole(QPalette::Base);
        card->setAutoFillBackground(true);
        auto* picture = new QLabel;
        picture->setPixmap(Icon("tip").pixmap({48, 48}, devicePixelRatio()));
        text->setObjectName("tip.text");
        text->setTextFormat(Qt::PlainText);
        text->setWordWrap(true);
        text->setAlignment(Qt::AlignTop);
        text->setMinimumSize(fontMetrics().height() * 26, fontMetrics().height() * 6);
        auto* grid = new QGridLayout(card);
        grid->setContentsMargins(16, 16, 16, 16);
        grid->setSpacing(12);
        grid->addWidget(picture, 0, 0, 2, 1, Qt::AlignTop);
        grid->addWidget(new QLabel("<big><b>" + Tr("tip.heading") + "</b></big>"), 0, 1);
        grid->addWidget(text, 1, 1);
        grid->setRowStretch(1, 1);
        grid->setColumnStretch(1, 1);
        return card;
    }
};

} // namespace

std::optional<QString> ReadNextTip(std::string_view tips, size_t& offset) {
    for (size_t seen = 0; seen < tips.size();) {
        if (offset >= tips.size() || (offset > 0 && tips[offset - 1] != '\n')) offset = 0;
        const std::string_view line = tips.substr(offset, tips.find('\n', offset) - offset);
        offset += line.size() + 1;
        seen += line.size() + 1;
        const QString tip = FromUtf8(line);
        if (!tip.isEmpty() && !QString("\t\r ;").contains(tip.front()))
            return tip.trimmed().left(longestTip).replace("\\n", "\n");
    }
    return std::nullopt;
}

void ShowTipOfTheDay(QWidget& parent, const Places& places) {
    const QString path = LanguageFolder(places) + "/tips.ydt";
    const std::string tips = ReadFileToString(path, true).value_or("");
    const QString stamp = QFileInfo(path).lastModified().toString(Qt::TextDate);
    size_t offset = stamp == GetProfileString(section, "TimeStamp")
                        ? static_cast<size_t>(GetProfileInt(section, "FilePos"))
                        : 0;
    if (size_t trial = 0; !ReadNextTip(tips, trial)) return QApplication::beep();
    CTipDlg dialog(parent, [&] { return ReadNextTip(tips, offset).value_or(QString()); });
    dialog.atStart->setChecked(GetProfileInt(section, "StartUp") == 0);
    ProfileWriter writer;
    if (RunDialog(dialog)) writer.SetInt(section, "StartUp", dialog.atStart->isChecked() ? 0 : 1);
    writer.SetString(section, "TimeStamp", stamp);
    writer.SetInt(section, "FilePos", static_cast<int>(offset));
}
