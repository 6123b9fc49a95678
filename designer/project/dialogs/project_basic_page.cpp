#include "designer/project/dialogs/project_basic_page.h"

#include "designer/base/programs/launcher.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/file_dialogs.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/project.h"
#include "designer/project/model/runtime_targets.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QSlider>

namespace {

constexpr int highestSecurityLevel = 4;

// A text that can be selected, and scrolled when it is long, but does not look as if it could be changed.
QLineEdit* NewFact(const QString& text) {
    QLineEdit* fact = NewLine(text, 0);
    fact->setReadOnly(true);
    fact->setFrame(false);
    QPalette palette;
    palette.setBrush(QPalette::Base, Qt::NoBrush);
    fact->setPalette(palette);
    return fact;
}

QString ScriptPath(const QLineEdit& line) {
    return line.text().replace('\\', '/');
}

} // namespace

CProjectBasicPage::CProjectBasicPage(CProject& project) : SettingsPage(project) {
    auto* column = new QVBoxLayout(this);
    auto* form = new QFormLayout;
    column->addLayout(form);
    AddProjectFields(*form);
    AddSwitches(*form);
    AddTargetFields(*form);
    AddLimits(*form);
    column->addWidget(NewScaling());
    column->addStretch();
    setFocusProxy(name_);
}

void CProjectBasicPage::AddProjectFields(QFormLayout& form) {
    const ProjectSettings& settings = project_.Settings();
    AddField(form, "project.settingsName", name_ = NewLine(project_.GetName(), 100));
    AddField(form, "project.settingsFolder", NewFact(project_.Folder()),
             NewButton("project.showFolder", [this] { OpenWithDesktop(project_.Folder()); }));
    AddField(form, "project.mappedUrl", url_ = NewLine(settings.targetServerUrl, 1024));
    form.addRow("", isStartup_ = NewCheck("project.isStartupProject", project_.IsActive()));
    form.addRow("", useStartupScript_ = NewCheck("project.useStartupScript", settings.useStartupScript));
    useStartupScript_->setEnabled(project_.IsActive());
    connect(isStartup_, &QCheckBox::toggled, useStartupScript_, &QWidget::setEnabled);
    startupScript_ = AddScriptField(form, "project.startupScript", settings.startupScript);
    importScript_ = AddScriptField(form, "project.importScript", settings.importScript);
}

QLineEdit* CProjectBasicPage::AddScriptField(QFormLayout& form, const char* text, const QString& script) {
    QLineEdit* line = NewLine(script, 1024);
    const auto browse = [this, line] {
        FileRequest request =
            RequestFor("project.chooseScript", {{"project.ozrScripts", "ozr"}}, project_.Folder());
        request.filters = {Tr("project.ozrScripts") + " (*.ozr* *.ozx*)"};
        request.staysInFolder = true;
        if (const auto path = AskFileToOpen(request)) line->setText(RelativePath(project_.Folder(), *path));
    };
    AddField(form, text, line, NewIconButton("browse", "project.chooseScript", browse));
    return line;
}

void CProjectBasicPage::AddSwitches(QFormLayout& form) {
    form.addRow("", useVersioning_ = NewCheck("project.useVersioning", project_.Settings().useVersioning));
    useVersioning_->setEnabled(project_.GetWorkingCopy().Kind() != VersioningKind::None);
    filePreview_ = NewCheck("project.useFilePreview", project_.Settings().filePreview);
    form.addRow("", NewRow({filePreview_, nullptr,
                            NewButton("project.clearPreviewCache", [this] { project_.ClearImageCache(); })}));
}

void CProjectBasicPage::AddTargetFields(QFormLayout& form) {
    const uint16_t code = project_.Settings().compatibleVersion;
    compatibleMode_ = NewCheck("project.compatibleMode", project_.Settings().compatibleMode);
    AddField(form, "project.targetProduct", product_ = new QComboBox, compatibleMode_);
    AddField(form, "project.targetVersion", version_ = new QComboBox);
    product_->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);

    securityLevel_ = new QSlider(Qt::Horizontal);
    securityLevel_->setRange(0, highestSecurityLevel);
    securityLevel_->setPageStep(1);
    securityLevel_->setTickPosition(QSlider::TicksBelow);
    securityLevel_->setValue(project_.Settings().securityLevel);
    shownLevel_ = new QLabel(QString::number(securityLevel_->value()));
    connect(securityLevel_, &QSlider::valueChanged, shownLevel_, qOverload<int>(&QLabel::setNum));
    AddField(form, "project.securityLevel", securityLevel_, shownLevel_);

    for (const RuntimeProduct& product : RuntimeProducts()) product_->addItem(product.name);
    product_->setCurrentIndex(static_cast<int>(ProductOfCode(code)));
    FillVersionList();
    // A target that the list lacks stays the project's until another is chosen.
    if (version_->findData(code) < 0) version_->addItem(TitleOfTarget(code), code);
    version_->setCurrentIndex(version_->findData(code));
    connect(product_, &QComboBox::currentIndexChanged, this, &CProjectBasicPage::FillVersionList);
}

void CProjectBasicPage::AddLimits(QFormLayout& form) {
    const ProjectSettings& settings = project_.Settings();
    objectWarning_ = new NumberField(settings.objectWarningThreshold, 0, UINT_MAX);
    scrollBarSize_ = new NumberField(settings.scrollBarSize, 10, 100);
    scrollBarSize_->setSuffix(' ' + Tr("project.pixels"));
    auto* beside = new QWidget;
    auto* besideForm = new QFormLayout(beside);
    besideForm->setContentsMargins({});
    AddField(*besideForm, "project.scrollBarSize", scrollBarSize_);
    AddField(form, "project.objectWarning", objectWarning_, beside);
}

QWidget* CProjectBasicPage::NewScaling() {
    auto* row = new QHBoxLayout;
    const auto add = [&](const char* text, double value) {
        auto* form = new QFormLayout;
        row->addLayout(form);
        auto* scale = new NumberField(value, 0.1, 10, 1);
        AddField(*form, text, scale);
        return scale;
    };
    horizontalScale_ = add("project.horizontalScale", project_.Settings().horizontalScale);
    verticalScale_ = add("project.verticalScale", project_.Settings().verticalScale);
    fontScale_ = add("project.fontScale", project_.Settings().fontScale);
    return NewGroup("project.initialScaling", row);
}

void CProjectBasicPage::FillVersionList() {
    const RuntimeProduct& product = RuntimeProducts()[product_->currentIndex()];
    version_->clear();
    for (const OfferedTarget& target : product.targets) version_->addItem(target.title, target.code);
    securityLevel_->setEnabled(product.hasSecurityLevel);
    shownLevel_->setEnabled(product.hasSecurityLevel);
    compatibleMode_->setEnabled(product.hasCompatibleMode);
}

uint16_t CProjectBasicPage::ChosenCode() const {
    return static_cast<uint16_t>(version_->currentData().toInt());
}

bool CProjectBasicPage::CanLeave() {
    const bool lacksScript = useStartupScript_->isChecked() && startupScript_->text().isEmpty();
    const bool lacksName = name_->text().isEmpty();
    if (lacksName || lacksScript || !IsGoodFileName(name_->text())) {
        Refuse(lacksScript ? *startupScript_ : *name_,
               lacksName || lacksScript ? "project.missingInput" : "project.badProjectName");
        return false;
    }
    const ProjectSettings& settings = project_.Settings();
    const bool compilesAlike =
        ChosenCode() == settings.compatibleVersion && scrollBarSize_->value() == settings.scrollBarSize;
    return compilesAlike || project_.CloseDocuments();
}

void CProjectBasicPage::Store() {
    ProjectSettings& settings = project_.Settings();
    project_.SetName(name_->text());
    settings.useStartupScript = useStartupScript_->isChecked();
    settings.startupScript = ScriptPath(*startupScript_);
    if (isStartup_->isChecked()) project_.Root().SetActiveProject(&project_);
    settings.targetServerUrl = url_->text().trimmed();
    settings.importScript = ScriptPath(*importScript_);
    settings.useVersioning = useVersioning_->isChecked();
    settings.filePreview = filePreview_->isChecked();
    settings.securityLevel = securityLevel_->value();
    settings.objectWarningThreshold = static_cast<unsigned>(objectWarning_->value());
    settings.scrollBarSize = static_cast<unsigned>(scrollBarSize_->value());
    settings.horizontalScale = horizontalScale_->value();
    settings.verticalScale = verticalScale_->value();
    settings.fontScale = fontScale_->value();
    project_.SetCompatibleVersion(ChosenCode(), compatibleMode_->isChecked());
}
