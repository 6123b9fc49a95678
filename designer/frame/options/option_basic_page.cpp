#include "designer/frame/options/option_basic_page.h"

#include "designer/base/extensions/extensions.h"
#include "designer/base/services.h"
#include "designer/base/settings/designer_settings.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/dialog_parts.h"
#include "designer/base/widgets/path_edit.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QLineEdit>
#include <QPushButton>

namespace {

// A number that counts only while its box is checked.
void AddSwitchedNumber(QFormLayout& form, QCheckBox* box, NumberField* number, const char* unit) {
    number->setSuffix(Tr(unit));
    number->setAccessibleName(WithoutMnemonic(box->text()));
    number->setEnabled(box->isChecked());
    QObject::connect(box, &QCheckBox::toggled, number, &QWidget::setEnabled);
    form.addRow(box, number);
}

} // namespace

COptionBasicPage::COptionBasicPage(const Services& services, bool isIdle, std::function<void()> resetLayout) {
    auto* column = new QVBoxLayout(this);
    column->addWidget(MakeRunGroup(services.settings, isIdle));
    column->addWidget(MakeWorkGroup(services));
    column->addWidget(MakeWindowGroup(services.settings, std::move(resetLayout)));
    column->addStretch();
}

QWidget* COptionBasicPage::MakeRunGroup(DesignerSettings& settings, bool isIdle) {
    auto* group = new QGroupBox(Tr("options.runGroup"));
    auto* form = new QFormLayout(group);
    auto* browser = new PathEdit(PathEdit::File);
    browser->Field().setMaxLength(256);
    browser->SetPath(settings.browserPath);
    OnStore([browser, &settings] { settings.browserPath = browser->Path(); });
    AddField(*form, "options.browserPath", browser);
    NumberField* depth = MakeNumber("options.maxCallStack", settings.maxCallStack, 0, 100);
    AddField(*form, "options.maxCallStack", depth);
    QCheckBox* delays = MakeCheck("options.delays", settings.httpServerResponseDelayEnabled);
    AddSwitchedNumber(*form, delays, MakeNumber("options.delay", settings.httpServerResponseDelay, 0, 3000),
                      "options.milliseconds");
    form->addRow(MakeCheck("options.saveAtRun", settings.saveAtRun));
    QCheckBox* remote = MakeCheck("options.remote", settings.useRemoteDebugging);
    remote->setEnabled(isIdle);
    form->addRow(remote);
    return group;
}

QWidget* COptionBasicPage::MakeWorkGroup(const Services& services) {
    DesignerSettings& settings = services.settings;
    auto* group = new QGroupBox(Tr("options.workGroup"));
    auto* form = new QFormLayout(group);
    form->addRow(MakeCheck("options.openProject", settings.openProject));
    QCheckBox* backsUp = MakeCheck("options.autoBackup", settings.autoBackup);
    AddSwitchedNumber(*form, backsUp, MakeNumber("options.interval", settings.bkupInterval, 5, 3600),
                      "options.seconds");
    auto* generators = new QComboBox;
    generators->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    generators->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    generators->setPlaceholderText(Tr("options.noGenerator"));
    for (const DocumentGenerator& generator : services.extensions.generators)
        generators->addItem(generator.description);
    generators->setCurrentIndex(settings.documentExtension);
    generators->setEnabled(generators->count() > 0);
    if (generators->count() > 0)
        OnStore([generators, &settings] { settings.documentExtension = generators->currentIndex(); });
    AddField(*form, "options.generator", generators);
    return group;
}

QWidget* COptionBasicPage::MakeWindowGroup(DesignerSettings& settings, std::function<void()> resetLayout) {
    auto* group = new QGroupBox(Tr("options.windowGroup"));
    auto* reset = new QPushButton(Tr("options.resetLayout"));
    NameField(*reset, "options.resetLayout");
    reset->setAutoDefault(false);
    connect(reset, &QPushButton::clicked, this, std::move(resetLayout));
    auto* row = new QHBoxLayout(group);
    row->addWidget(MakeCheck("options.animation", settings.useAnimation), 1);
    row->addWidget(reset);
    return group;
}
