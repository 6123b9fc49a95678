#include "designer/frame/options/option_page.h"

#include "designer/base/texts/texts.h"
#include "designer/base/widgets/dialog_parts.h"
#include "designer/base/widgets/number_field.h"

#include <QCheckBox>
#include <QSpinBox>
#include <algorithm>

QCheckBox* OptionPage::MakeCheck(std::string_view name, bool& value) {
    auto* box = new QCheckBox(Tr(name));
    NameField(*box, name);
    box->setChecked(value);
    OnStore([box, &value] { value = box->isChecked(); });
    return box;
}

QSpinBox* OptionPage::MakeNumber(std::string_view name, int& value, int least, int most) {
    auto* field = new NumberField<QSpinBox>(least, most);
    field->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    field->setMinimumWidth(fontMetrics().horizontalAdvance('x') * 13);
    NameField(*field, name);
    field->setValue(value);
    numbers_.push_back({field, least, most});
    field->setProperty("limits", Tr("options.limits", least, most));
    OnStore(
        [=, &value] { value = std::clamp(field->value(), least, most); }); // a grey field is not asked about
    return field;
}

QWidget* OptionPage::FindWrongField() const {
    for (const auto& [field, least, most] : numbers_) {
        field->interpretText();
        if (field->isEnabled() && (field->value() < least || field->value() > most)) return field;
    }
    return nullptr;
}

void OptionPage::Store() const {
    for (const auto& store : stores_) store();
}
