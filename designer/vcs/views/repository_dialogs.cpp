#include "designer/vcs/views/repository_dialogs.h"

#include "designer/base/files/paths.h"
#include "designer/base/settings/secrets.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/number_field.h"
#include "designer/vcs/client/cvs_root.h"

#include <QFileInfo>

namespace {

constexpr const char* importTitles[] = {"cvs.downloadTitle", "cvs.uploadTitle", "cvs.fromRepositoryTitle"};

bool AskForLogin(const CvsClient& client, const QString& root, QWidget* parent) {
    CCVSLoginDlg dialog(client, root, parent);
    return RunDialog(dialog);
}

} // namespace

CCVSInitDlg::CCVSInitDlg(QWidget* parent)
    : CvsDialog("cvs.initTitle", parent), folder_(AddPath("cvs.initFolder", PathEdit::Folder)) {}

CCVSSetupDlg::CCVSSetupDlg(CvsSettings& settings, QWidget* parent)
    : CvsDialog("cvs.setupTitle", parent, {}),
      settings_(settings),
      compress_(AddCheck("cvs.compress", settings.compress)),
      rate_(new NumberField(settings.compressRate, 1, 9)) {
    rate_->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    AddField(Form(), "cvs.compressRate", rate_);
    shell_ = AddPath("cvs.shell", PathEdit::File, settings.externalShell);
    connect(compress_, &QCheckBox::toggled, this, [this](bool isOn) { EnableRows({rate_}, isOn); });
    EnableRows({rate_}, settings.compress);
}

bool CCVSSetupDlg::OnOK() {
    if (RefusesNumber(*this)) return false;
    settings_.compress = compress_->isChecked();
    settings_.compressRate = rate_->Whole();
    settings_.externalShell = shell_->Path();
    return true;
}

CCVSLoginDlg::CCVSLoginDlg(const CvsClient& client, const QString& root, QWidget* parent)
    : CvsDialog("cvs.loginTitle", parent, "cvs.logIn"), client_(client), root_(root) {
    const RootAccount account = AccountOf(root);
    AddFact("cvs.loginHost", account.host);
    AddFact("cvs.loginUser", account.user);
    password_ = AddText("cvs.password", 64);
    password_->setEchoMode(QLineEdit::Password);
}

bool CCVSLoginDlg::OnOK() {
    if (!CanStoreSecret(password_->text())) return Refuse(Tr("cvs.badPassword"), password_);
    if (client_.LogIn(root_, password_->text())) return true;
    password_->selectAll();
    password_->setFocus();
    return false;
}

bool EnsureCvsLogin(const CvsClient& client, const QString& path) {
    const std::optional<QString> root = ReadCvsRoot(path);
    if (!root || !client.mayRun({}, GetFolderOfPath(path))) return false;
    if (!IsPasswordRoot(*root)) return true;
    const std::optional<bool> isLoggedIn = client.IsLoggedIn(*root);
    return isLoggedIn && (*isLoggedIn || AskForLogin(client, *root, &client.GetServices().window));
}

CCVSImportDlg::CCVSImportDlg(Mode mode, const CvsClient& client, const QString& downloadFolder)
    : CvsDialog(importTitles[mode], &client.GetServices().window), mode_(mode), client_(client) {
    const CvsSettings& settings = client.GetServices().settings.cvs;
    AddRadio("cvs.local", settings.localOrServer == 0);
    localRoot_ = AddPath("cvs.localRoot", PathEdit::Folder, settings.localRoot);
    isServer_ = AddRadio("cvs.server", settings.localOrServer != 0);
    host_ = AddText("cvs.host", 200, settings.pserver);
    user_ = AddText("cvs.user", 200, settings.user);
    serverPath_ = AddText("cvs.serverPath", 256, settings.pserverRoot);
    usesShell_ = AddCheck("cvs.useShell", settings.useExternalShell);
    if (mode != Upload) AddDownloadPart(downloadFolder);
    connect(isServer_, &QRadioButton::toggled, this, &CCVSImportDlg::EnableRepositoryFields);
    EnableRepositoryFields();
}

void CCVSImportDlg::AddDownloadPart(const QString& folder) {
    Form().addItem(new QSpacerItem(0, fontMetrics().height() / 2, QSizePolicy::Minimum, QSizePolicy::Fixed));
    module_ = AddText("cvs.module", 256);
    folder_ = AddPath("cvs.downloadFolder", PathEdit::Folder, folder);
    BeginGroup("cvs.options");
    revision_ = {AddText("cvs.downloadTag", 256), AddText("cvs.downloadDate", 256),
                 AddCheck("cvs.downloadForce")};
    revision_.date->setPlaceholderText(Tr("cvs.dateForm"));
}

void CCVSImportDlg::EnableRepositoryFields() {
    EnableRows({localRoot_}, !isServer_->isChecked());
    EnableRows({host_, user_, serverPath_, usesShell_}, isServer_->isChecked());
}

CvsSettings CCVSImportDlg::Entered() const {
    CvsSettings settings = client_.GetServices().settings.cvs;
    settings.localOrServer = isServer_->isChecked();
    settings.localRoot = localRoot_->Path();
    settings.pserver = host_->text();
    settings.user = user_->text();
    settings.pserverRoot = serverPath_->text();
    settings.useExternalShell = usesShell_->isChecked();
    return settings;
}

QString CCVSImportDlg::Root() const {
    return RootOf(Entered());
}

CvsLine CCVSImportDlg::Line() const {
    return (mode_ == Export ? ExportLine : DownloadLine)(Root(), Module(), revision_.Choice());
}

bool CCVSImportDlg::CheckDownloadPart() {
    if (Module().isEmpty()) return Refuse(Tr("cvs.noModule"), module_);
    if (!QFileInfo(Folder()).isDir()) return Refuse(Tr("project.noSuchFolder"), folder_);
    const RevisionChoice choice = revision_.Choice();
    if (mode_ == Export && choice.tag.isEmpty() && choice.date.isEmpty()) revision_.tag->setText("HEAD");
    return revision_.Check();
}

bool CCVSImportDlg::CheckServer() {
    for (QLineEdit* field : {host_, user_, serverPath_}) {
        if (field->text().isEmpty()) return Refuse(Tr("cvs.missingInput"), field);
    }
    for (QLineEdit* field : {host_, user_}) { // the SSH program would take it for an option
        if (field->text().startsWith('-')) return Refuse(Tr("cvs.leadingHyphen"), field);
    }
    if (usesShell_->isChecked() && host_->text().contains(':')) return Refuse(Tr("cvs.portWithShell"), host_);
    if (usesShell_->isChecked() || client_.IsLoggedIn(Root()).value_or(false)) return true;
    return AskForLogin(client_, Root(), this);
}

bool CCVSImportDlg::OnOK() {
    if (mode_ != Upload && !CheckDownloadPart()) return false;
    if (isServer_->isChecked()) {
        if (!CheckServer()) return false;
    } else if (!QFileInfo(localRoot_->Path()).isDir()) {
        return Refuse(Tr("project.noSuchFolder"), localRoot_);
    }
    client_.GetServices().settings.cvs = Entered();
    return true;
}
