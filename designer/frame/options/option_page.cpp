#include "designer/frame/options/option_page.h"

#include "designer/base/texts/texts.h"
#include "designer/base/widgets/dialog_parts.h"

#include <QCheckBox>

QCheckBox* OptionPage::MakeCheck(std::string_view name, bool& value) {
    auto* box = new QCheckBox(Tr(name));
    NameField(*box, name);
    box->setChecked(value);
    OnStore([box, &value] { value = box->isChecked(); });
    return box;
}

NumberField* OptionPage::MakeNumber(std::string_view name, int& value, int least, int most) {
    auto* field = new NumberField(value, least, most);
    field->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    field->setMinimumWidth(fontMetrics().horizontalAdvance('x') * 13);
    NameField(*field, name);
    OnStore([field, &value] { value = field->Whole(); });
    return field;
}

bool OptionPage::CanLeave() {
    return !RefusesNumber(*this);
}

void OptionPage::Store() const {
    for (const auto& store : stores_) store();
}
