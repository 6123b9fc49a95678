#include "designer/editor/search/search_dialog.h"

#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/dialog_parts.h"
#include "designer/base/widgets/history_combo.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QFormLayout>
#include <QLineEdit>
#include <QPushButton>
#include <QScreen>
#include <algorithm>

namespace {

constexpr int fieldCharacters = 28;

// In the order in which the layouts hold them.
void CollectFields(QLayout& layout, QWidgetList& fields) {
    for (int i = 0; i < layout.count(); ++i) {
        QWidget* widget = layout.itemAt(i)->widget();
        if (QLayout* inner = widget ? widget->layout() : layout.itemAt(i)->layout())
            CollectFields(*inner, fields);
        else if (widget && widget->focusPolicy() != Qt::NoFocus)
            fields << widget;
    }
}

} // namespace

SearchDialog::SearchDialog(QWidget& parent, std::string_view title, const QString& text,
                           const History& history, const SearchOptions& options)
    : QDialog(parent.window()),
      fields_(new QFormLayout),
      middle_(new QHBoxLayout),
      boxes_(new QVBoxLayout),
      buttons_(new QVBoxLayout),
      given_(options) {
    setWindowTitle(Tr(title));
    auto* whole = new QHBoxLayout(this);
    auto* left = new QVBoxLayout;
    whole->addLayout(left, 1);
    whole->addSpacing(whole->spacing());
    whole->addLayout(buttons_);
    left->addLayout(fields_);
    left->addLayout(middle_);
    left->addStretch();
    middle_->addLayout(boxes_, 1);

    text_ = AddCombo("search.text", history, text);
    wholeWord_ = AddOption("search.wholeWord", options.wholeWord);
    matchCase_ = AddOption("search.matchCase", options.matchCase);
    isExpression_ = AddOption("search.expression", options.isExpression);
    wraps_ = AddOption("search.wraps", options.wraps);
    hasEscapes_ = AddOption("search.escapes", options.hasEscapes);
    wholeWord_->setEnabled(!options.isExpression);
    connect(isExpression_, &QCheckBox::toggled, this, [this](bool isOn) {
        if (isOn) wholeWord_->setChecked(false);
        wholeWord_->setEnabled(!isOn);
    });
}

CHistoryCombo* SearchDialog::AddCombo(std::string_view name, const History& history, const QString& text) {
    auto* combo = new CHistoryCombo;
    combo->setCompleter(nullptr); // it would lengthen a short text to an earlier one
    combo->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    combo->setMinimumContentsLength(fieldCharacters);
    combo->Fill(history, true);
    if (!text.isEmpty()) combo->setEditText(text);
    combo->lineEdit()->selectAll();
    AddField(*fields_, name, combo);
    return combo;
}

QCheckBox* SearchDialog::AddOption(std::string_view name, bool isChecked) {
    auto* box = new QCheckBox(Tr(name));
    NameField(*box, name);
    box->setChecked(isChecked);
    boxes_->addWidget(box);
    return box;
}

QPushButton* SearchDialog::AddButton(std::string_view name) {
    auto* button = new QPushButton(Tr(name), this);
    NameField(*button, name);
    button->setDefault(buttons_->isEmpty());
    buttons_->addWidget(button);
    return button;
}

void SearchDialog::Finish() {
    connect(AddButton("editor.cancel"), &QPushButton::clicked, this, &QDialog::reject);
    buttons_->addStretch();
    QWidgetList fields;
    CollectFields(*layout(), fields);
    for (qsizetype i = 1; i < fields.size(); ++i) setTabOrder(fields[i - 1], fields[i]);
    text_->setFocus();
}

bool SearchDialog::IsShortEnough(CHistoryCombo& field, int limit) {
    if (field.currentText().size() <= limit) return true;
    ShowBox(Tr("search.tooLong", limit));
    field.setFocus();
    return false;
}

void SearchDialog::KeepClearOf(const QRect& place) {
    constexpr int gap = 8;
    const QRect frame = frameGeometry(), free = screen()->availableGeometry();
    if (!frame.intersects(place)) return;
    const int below = place.bottom() + gap, above = place.top() - gap - frame.height();
    const bool fitsBelow = below + frame.height() <= free.bottom();
    move(frame.x(), fitsBelow ? below : std::max(above, free.top()));
}

QString SearchDialog::Text() const {
    return text_->currentText();
}

SearchOptions SearchDialog::Options() const {
    return {.upwards = given_.upwards,
            .matchCase = matchCase_->isChecked(),
            .isExpression = isExpression_->isChecked(),
            .hasEscapes = hasEscapes_->isChecked(),
            .wholeWord = wholeWord_->isChecked(),
            .wraps = wraps_->isChecked()};
}
