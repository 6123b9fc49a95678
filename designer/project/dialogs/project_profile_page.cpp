#include "designer/project/dialogs/project_profile_page.h"

#include "designer/base/texts/texts.h"
#include "designer/base/widgets/file_dialogs.h"
#include "designer/project/files/device_profile.h"
#include "designer/project/files/exchange_files.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/project.h"
#include "designer/project/model/runtime_targets.h"

#include <QBoxLayout>
#include <QButtonGroup>
#include <QCheckBox>
#include <QComboBox>
#include <QFontDatabase>
#include <QFormLayout>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>

namespace {

constexpr std::pair<OsType, const char*> osTexts[] = {
    {OsType::WindowsCE, "Windows CE"},
    {OsType::WindowsMobile, "Windows Mobile"},
    {OsType::Android, "Android/iOS"},
};
constexpr std::pair<int, const char*> barTexts[] = {
    {DeviceBar::command, "project.commandBar"},   {DeviceBar::status, "project.deviceStatusBar"},
    {DeviceBar::task, "project.taskBar"},         {DeviceBar::input, "project.inputBar"},
    {DeviceBar::title, "project.deviceTitleBar"},
};

NumberField* AddSide(QFormLayout& form, const char* text) {
    auto* side = new NumberField(0, ProfileLimits::smallestSide, ProfileLimits::largestSide);
    AddField(form, text, side);
    return side;
}

QComboBox* NewFontList(bool isFixedPitch) {
    auto* list = new QComboBox;
    list->setEditable(true);
    list->setInsertPolicy(QComboBox::NoInsert);
    list->lineEdit()->setMaxLength(100);
    for (const QString& family : QFontDatabase::families())
        if (!family.startsWith('@') && QFontDatabase::isFixedPitch(family) == isFixedPitch)
            list->addItem(family);
    return list;
}

// Its room is kept, so that the fields below stay in their places.
QLabel* NewUnusedNote(const QCheckBox& useProfile) {
    auto* note = new QLabel(Tr("project.profileUnused"));
    QSizePolicy policy = note->sizePolicy();
    policy.setRetainSizeWhenHidden(true);
    note->setSizePolicy(policy);
    note->setHidden(useProfile.isChecked());
    QObject::connect(&useProfile, &QCheckBox::toggled, note, &QWidget::setHidden);
    return note;
}

void Offer(QAbstractButton& option, bool isAvailable) {
    option.setEnabled(isAvailable);
    if (!isAvailable) option.setChecked(false);
}

} // namespace

CProjectProfilePage::CProjectProfilePage(CProject& project)
    : SettingsPage(project), code_(project.Settings().compatibleVersion) {
    auto* column = new QVBoxLayout(this);
    column->addWidget(useProfile_ = NewCheck("project.useProfile", project.Settings().useProfile));
    column->addWidget(NewUnusedNote(*useProfile_));
    column->addLayout(NewDeviceFields());
    column->addLayout(NewSizeFields());
    column->addWidget(NewBarFields());
    column->addLayout(NewFontFields());
    column->addStretch();
    column->addLayout(NewRow({nullptr, NewButton("project.importProfile", [this] { ImportProfile(); }),
                              NewButton("project.exportProfile", [this] { ExportProfile(); })}));

    PROFILESET profile = project.Settings().profile;
    if (!osTypes_->button(static_cast<int>(profile.osType))->isEnabled())
        profile.osType = code_ & androidCodes ? OsType::Android : OsType::WindowsCE;
    Show(profile);
    connect(changeable_, &QCheckBox::toggled, this, &CProjectProfilePage::UpdateLandscape);
    connect(osTypes_, &QButtonGroup::idClicked, this, &CProjectProfilePage::UpdateBarOptions);
    setFocusProxy(useProfile_);
}

QLayout* CProjectProfilePage::NewDeviceFields() {
    auto* form = new QFormLayout;
    AddField(*form, "project.profileName", name_ = NewLine(project_.Settings().profile.name, 32));
    osTypes_ = new QButtonGroup(this);
    auto* row = new QHBoxLayout;
    auto* label = new QLabel(Tr("project.deviceType"));
    for (const auto& [type, text] : osTexts) {
        auto* button = new QRadioButton(text);
        button->setObjectName(text);
        button->setEnabled((type == OsType::Android) == ((code_ & androidCodes) != 0));
        if (button->isEnabled() && !label->buddy()) label->setBuddy(button);
        osTypes_->addButton(button, static_cast<int>(type));
        row->addWidget(button);
    }
    row->addStretch();
    form->addRow(label, row);
    return form;
}

QLayout* CProjectProfilePage::NewSizeFields() {
    auto* portrait = new QFormLayout;
    verticalWidth_ = AddSide(*portrait, "project.portraitWidth");
    verticalHeight_ = AddSide(*portrait, "project.portraitHeight");
    portrait->addRow(changeable_ = NewCheck("project.canTurn", false));
    auto* landscape = new QFormLayout;
    horizontalWidth_ = AddSide(*landscape, "project.landscapeWidth");
    horizontalHeight_ = AddSide(*landscape, "project.landscapeHeight");
    landscape->addRow(initialHorizontal_ = NewCheck("project.startsInLandscape", false));
    return NewRow({NewGroup("project.portraitSize", portrait), NewGroup("project.landscapeSize", landscape)});
}

QWidget* CProjectProfilePage::NewBarFields() {
    bars_ = new QButtonGroup(this);
    bars_->setExclusive(false);
    auto* row = new QHBoxLayout;
    for (const auto& [bit, text] : barTexts) {
        bars_->addButton(NewCheck(text, false), bit);
        row->addWidget(bars_->button(bit));
    }
    auto* form = new QFormLayout;
    form->addRow(row);
    AddField(*form, "project.barHeight", barHeight_ = new NumberField(0, 0, ProfileLimits::highestBar));
    barHeight_->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    return NewGroup("project.barsAtStart", form);
}

QLayout* CProjectProfilePage::NewFontFields() {
    auto* form = new QFormLayout;
    AddField(*form, "project.standardFont", standardFont_ = NewFontList(false));
    AddField(*form, "project.fixedFont", fixedFont_ = NewFontList(true));
    return form;
}

void CProjectProfilePage::Show(const PROFILESET& profile) {
    name_->setText(profile.name);
    osTypes_->button(static_cast<int>(profile.osType))->setChecked(true);
    verticalWidth_->setValue(profile.verticalWidth);
    verticalHeight_->setValue(profile.verticalHeight);
    horizontalWidth_->setValue(profile.horizontalWidth);
    horizontalHeight_->setValue(profile.horizontalHeight);
    changeable_->setChecked(profile.changeable);
    initialHorizontal_->setChecked(profile.initialHorizontal);
    for (QAbstractButton* bar : bars_->buttons()) bar->setChecked(profile.menuMode & bars_->id(bar));
    barHeight_->setValue(profile.commandBarHeight);
    standardFont_->setCurrentText(profile.standardFont);
    fixedFont_->setCurrentText(profile.fixedFont);
    UpdateLandscape();
    UpdateBarOptions();
}

PROFILESET CProjectProfilePage::Shown() const {
    int menuMode = 0;
    for (QAbstractButton* bar : bars_->buttons()) menuMode |= bar->isChecked() ? bars_->id(bar) : 0;
    return {.name = name_->text(),
            .osType = static_cast<OsType>(osTypes_->checkedId()),
            .verticalWidth = verticalWidth_->Whole(),
            .verticalHeight = verticalHeight_->Whole(),
            .horizontalWidth = horizontalWidth_->Whole(),
            .horizontalHeight = horizontalHeight_->Whole(),
            .changeable = changeable_->isChecked(),
            .initialHorizontal = initialHorizontal_->isChecked(),
            .menuMode = menuMode,
            .commandBarHeight = barHeight_->Whole(),
            .standardFont = standardFont_->currentText(),
            .fixedFont = fixedFont_->currentText()};
}

void CProjectProfilePage::UpdateLandscape() {
    horizontalWidth_->setEnabled(changeable_->isChecked());
    horizontalHeight_->setEnabled(changeable_->isChecked());
    Offer(*initialHorizontal_, changeable_->isChecked());
}

void CProjectProfilePage::UpdateBarOptions() {
    const OsType type = Shown().osType;
    barHeight_->setEnabled(HasBarHeight(type, code_));
    for (QAbstractButton* bar : bars_->buttons()) Offer(*bar, AvailableBars(type, code_) & bars_->id(bar));
}

bool CProjectProfilePage::CanLeave() {
    PROFILESET profile = Shown();
    FillEmptyFonts(profile);
    Show(profile);
    const ProjectSettings& settings = project_.Settings();
    const bool hasOtherFonts = profile.standardFont != settings.profile.standardFont ||
                               profile.fixedFont != settings.profile.fixedFont;
    isChanged_ |=
        useProfile_->isChecked() != settings.useProfile || (useProfile_->isChecked() && hasOtherFonts);
    return !isChanged_ || project_.CloseDocuments();
}

void CProjectProfilePage::Store() {
    project_.Settings().useProfile = useProfile_->isChecked();
    project_.Settings().profile = Shown();
}

void CProjectProfilePage::ImportProfile() {
    const QString folder = ShippedProfileFolder(project_.Root().GetServices().places);
    const auto path =
        AskFileToOpen(RequestFor("project.importProfile", {{"project.xmlFiles", "xml"}}, folder));
    PROFILESET profile = Shown();
    if (path && ::ImportProfile(*path, HighestMenuMode(code_), profile)) Show(profile);
}

void CProjectProfilePage::ExportProfile() {
    if (RefusesNumber(*this)) return;
    if (name_->text().isEmpty()) return Refuse(*name_, "project.noProfileName");
    const QString folder = UserProfileFolder(project_.Root().GetServices().places);
    (void)CreateFolderTree(folder); // else the dialog begins elsewhere
    const QString name = ProposedFileName(name_->text(), "profile", "xml");
    if (const auto path =
            AskFileToSave(RequestFor("project.exportProfile", {{"project.xmlFiles", "xml"}}, folder, name)))
        (void)WriteOrReport(*path, ProfileText(Shown(), code_));
}
