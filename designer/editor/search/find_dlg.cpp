#include "designer/editor/search/find_dlg.h"

#include "designer/base/texts/texts.h"
#include "designer/base/widgets/dialog_parts.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QGroupBox>
#include <QPushButton>
#include <QRadioButton>

CFindDlg::CFindDlg(QWidget& parent, const QString& text, const History& history, const SearchOptions& options)
    : SearchDialog(parent, "search.findTitle", text, history, options) {
    auto* direction = new QGroupBox(Tr("search.direction"));
    auto* choices = new QVBoxLayout(direction);
    const auto addChoice = [&](std::string_view name, bool isChecked) {
        auto* choice = new QRadioButton(Tr(name));
        NameField(*choice, name);
        choices->addWidget(choice);
        choice->setChecked(isChecked);
        return choice;
    };
    upwards_ = addChoice("search.up", options.upwards);
    addChoice("search.down", !options.upwards);
    middle_->addWidget(direction, 0, Qt::AlignTop);

    connect(AddButton("search.findNext"), &QPushButton::clicked, this, [this] { Confirm(false); });
    mark_ = AddButton("search.markLines");
    connect(mark_, &QPushButton::clicked, this, [this] { Confirm(true); });
    Finish();
}

void CFindDlg::OfferPlainTextOnly() {
    for (QWidget* widget : QWidgetList{mark_, isExpression_, hasEscapes_}) widget->setEnabled(false);
}

void CFindDlg::OfferBytesOnly() {
    OfferPlainTextOnly();
    matchCase_->setChecked(true);
    matchCase_->setEnabled(false);
    wholeWord_->setEnabled(false);
}

SearchOptions CFindDlg::Options() const {
    SearchOptions options = SearchDialog::Options();
    options.upwards = upwards_->isChecked();
    return options;
}

void CFindDlg::Confirm(bool marksLines) {
    marksLines_ = marksLines;
    if (!Text().isEmpty() && IsShortEnough(*text_, longestText)) accept();
}
