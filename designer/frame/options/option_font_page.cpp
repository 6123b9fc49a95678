#include "designer/frame/options/option_font_page.h"

#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/dialog_parts.h"
#include "designer/base/widgets/digit_keys.h"

#include <QBoxLayout>
#include <QComboBox>
#include <QFontDatabase>
#include <QFormLayout>
#include <QIntValidator>
#include <QListWidget>
#include <algorithm>
#include <string>

namespace {

constexpr int boldBit = 1, italicBit = 2; // of an index in the list of styles
constexpr int largestSize = 999;

} // namespace

COptionFontPage::COptionFontPage(DesignerSettings& settings)
    : fonts_(settings.fonts),
      categories_(new QListWidget),
      face_(new QComboBox),
      style_(new QComboBox),
      size_(new QComboBox),
      preview_(new QLabel(Tr("options.fontSample"))) {
    FillChoices();
    NameField(*categories_, "options.fontCategory");
    preview_->setFrameShape(QFrame::StyledPanel);
    preview_->setAlignment(Qt::AlignCenter);
    preview_->setBackgroundRole(QPalette::Base);
    preview_->setAutoFillBackground(true);
    preview_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
    auto* row = new QHBoxLayout(this);
    auto* right = new QVBoxLayout;
    auto* form = new QFormLayout;
    row->addWidget(categories_, 1);
    row->addLayout(right, 2);
    right->addLayout(form);
    AddField(*form, "options.fontFace", face_);
    AddField(*form, "options.fontStyle", style_);
    AddField(*form, "options.fontSize", size_);
    right->addWidget(preview_, 1);
    categories_->setCurrentRow(0);
    ShowCategory();
    connect(categories_, &QListWidget::currentRowChanged, this, &COptionFontPage::ShowCategory);
    for (const QComboBox* field : {face_, style_, size_})
        connect(field, &QComboBox::currentTextChanged, this, &COptionFontPage::TakeFields);
    OnStore([this, &settings] { settings.fonts = fonts_; });
}

void COptionFontPage::FillChoices() {
    for (size_t index = 0; index < paneFontCount; ++index)
        categories_->addItem(Tr("options.font" + std::to_string(index)));
    for (QComboBox* field : {face_, size_}) {
        field->setEditable(true);
        field->setInsertPolicy(QComboBox::NoInsert);
    }
    face_->addItems(QFontDatabase::families());
    for (const char* style : {"options.regular", "options.bold", "options.italic", "options.boldItalic"})
        style_->addItem(Tr(style));
    for (const int size : {8, 9, 10, 11, 12, 14, 16, 18, 20, 22, 24, 26, 28, 36, 48})
        size_->addItem(QString::number(size));
    size_->setCompleter(nullptr); // or "1" could not be typed without becoming "10"
    size_->setValidator(new QIntValidator(1, largestSize * 10, size_));
    TakeDigitsFromKeys(*size_);
}

bool COptionFontPage::CanLeave() {
    const auto wrong =
        std::ranges::find_if(fonts_, [](const FONTSETTING& font) { return font.size > largestSize; });
    if (wrong == fonts_.end()) return true;
    categories_->setCurrentRow(static_cast<int>(wrong - fonts_.begin()));
    ShowBox(Tr("number.limits", 1, largestSize));
    size_->setFocus();
    return false;
}

FONTSETTING& COptionFontPage::Current() {
    return fonts_[static_cast<size_t>(std::max(categories_->currentRow(), 0))];
}

void COptionFontPage::ShowCategory() {
    const FONTSETTING font = Current();
    const auto show = [](QComboBox& field, const QString& text) {
        field.setCurrentIndex(field.findText(text));
        field.setEditText(text);
    };
    isShowing_ = true;
    show(*face_, font.face);
    show(*size_, QString::number(font.size));
    style_->setCurrentIndex((font.isBold ? boldBit : 0) | (font.isItalic ? italicBit : 0));
    isShowing_ = false;
    preview_->setFont(font.Font());
}

void COptionFontPage::TakeFields() {
    if (isShowing_) return;
    FONTSETTING& font = Current();
    font.face = face_->currentText();
    if (const int size = size_->currentText().toInt(); size > 0) font.size = size;
    font.isBold = style_->currentIndex() & boldBit;
    font.isItalic = style_->currentIndex() & italicBit;
    preview_->setFont(font.Font());
}
