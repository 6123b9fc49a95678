#include "designer/formdesign/properties/color_panel.h"

#include "designer/base/files/encodings.h"
#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/dialog_parts.h"
#include "designer/script/run/edited_script.h"

#include <QBoxLayout>
#include <QTabBar>

namespace {

QIcon TabIconOf(const OzrPropCount& property) {
    constexpr const char* icons[] = {"color-text",          "color-ground",       "color-bar",
                                     "color-title-text",    "color-title-ground", "color-number",
                                     "color-number-ground", "color-thumb"};
    const size_t picture = property.designerWord & 0xFF;
    return Icon(icons[picture < std::size(icons) ? picture : 0]);
}

} // namespace

CColorPanel::CColorPanel()
    : swatches_(new ColorSwatches), tabs_(new QTabBar), hint_(new HintLabel(Tr("design.noColors"))) {
    constexpr int narrowestSwatch = 8, lowestSwatch = 3, largestSwatch = 18;
    setObjectName("design.colors");
    swatches_->setMinimumSize(ColorSwatches::rows * narrowestSwatch, ColorSwatches::columns * lowestSwatch);
    swatches_->setMaximumSize(QSize(ColorSwatches::rows, ColorSwatches::rows) * largestSwatch);
    swatches_->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
    tabs_->setObjectName("design.colorTabs");
    tabs_->setShape(QTabBar::RoundedSouth);
    tabs_->setExpanding(false);
    tabs_->setDrawBase(false);
    tabs_->setFocusPolicy(Qt::TabFocus);
    hint_->setAutoFillBackground(false);
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(5, 5, 5, 2);
    column->setSpacing(0);
    column->addWidget(swatches_, 1);
    column->addWidget(tabs_);
    column->addWidget(hint_, 1);
    column->addStretch();
    connect(tabs_, &QTabBar::currentChanged, this, &CColorPanel::MarkCurrent);
    connect(swatches_, &ColorSwatches::Picked, this, &CColorPanel::Assign);
}

void CColorPanel::Reset() {
    script_ = nullptr;
}

void CColorPanel::Fill(EditedScript& script, const std::vector<OzrPropCount>& rows, const ColorList& colors) {
    script_ = &script;
    const std::string shown = Current() ? Current()->name : "";
    std::vector<OzrPropCount> properties;
    for (const OzrPropCount& row : rows)
        if (row.designerWord & DesignerWord::colorTab && !row.choices.empty()) properties.push_back(row);
    std::ranges::stable_sort(properties, {},
                             [](const OzrPropCount& each) { return each.designerWord & 0xFF; });
    const bool hasSameTabs =
        std::ranges::equal(properties, properties_, {}, &OzrPropCount::name, &OzrPropCount::name);
    properties_ = std::move(properties);
    if (!hasSameTabs) {
        const QSignalBlocker quiet(tabs_);
        while (tabs_->count()) tabs_->removeTab(0);
        for (const OzrPropCount& property : properties_) {
            const int tab = tabs_->addTab(TabIconOf(property), FromUtf8(property.name));
            tabs_->setTabToolTip(tab, FromUtf8(property.name));
            if (property.name == shown) tabs_->setCurrentIndex(tab);
        }
    }
    swatches_->SetColors(colors);
    swatches_->setVisible(!properties_.empty());
    tabs_->setVisible(!properties_.empty());
    hint_->setVisible(properties_.empty());
    MarkCurrent();
}

const OzrPropCount* CColorPanel::Current() const {
    const auto tab = size_t(tabs_->currentIndex());
    return tab < properties_.size() ? &properties_[tab] : nullptr;
}

void CColorPanel::MarkCurrent() {
    const QString text = Current() ? FromUtf8(Current()->text) : QString();
    swatches_->Mark(text.isEmpty() ? -1 : NumberOfName(swatches_->Colors(), text).value_or(text.toInt()));
}

void CColorPanel::Assign(const QString& color) {
    if (!script_ || !Current()) return;
    const OzrPropCount property = *Current(); // the edit fills this pane again
    script_->SetSelectionProperty(property.name, {color.toStdString(), property.isBound});
}
