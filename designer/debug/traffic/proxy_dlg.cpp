#include "designer/debug/traffic/proxy_dlg.h"

#include "designer/base/files/encodings.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/dialog_parts.h"
#include "designer/base/widgets/history_combo.h"
#include "designer/base/widgets/scrolled_page.h"
#include "designer/debug/server/redirect_mapper.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/project.h"

#include <QGroupBox>
#include <QHeaderView>
#include <QSpinBox>
#include <QTreeWidget>

namespace {

constexpr int highestPort = 65535;

// Settings outlive a change of the language.
std::optional<QString> NamedProject(const QString& text) {
    for (const QString prefix : {"プロジェクト:", "Project:"})
        if (text.startsWith(prefix)) return text.mid(prefix.size());
    return {};
}

bool Refuse(QWidget& field, const QString& why) {
    ShowBox(why);
    field.setFocus();
    return false;
}

bool CheckProxy(QLineEdit& host, QLineEdit& port) {
    if (port.text().isEmpty()) return true;
    bool isNumber = false;
    if (port.text().toUInt(&isNumber) > highestPort || !isNumber) return Refuse(port, Tr("network.badPort"));
    return !host.text().isEmpty() || Refuse(host, Tr("network.noHost"));
}

QLineEdit* MakeEdit(const QString& text, int longest) {
    auto* edit = new QLineEdit(text);
    edit->setMaxLength(longest);
    return edit;
}

CHistoryCombo* MakeCombo(const char* history, const QString& text) {
    auto* combo = new CHistoryCombo;
    combo->SetHistoryName(history);
    combo->lineEdit()->setMaxLength(1024);
    combo->setMinimumWidth(360);
    combo->setEditText(text);
    return combo;
}

std::pair<QGroupBox*, QFormLayout*> MakeGroup(std::string_view title) {
    auto* group = new QGroupBox(Tr(title));
    return {group, new QFormLayout(group)};
}

} // namespace

bool NamesProject(const QString& text, const QString& name) {
    return NamedProject(text) == name;
}

QString ExpandProjectUrl(const CAppRootNode& root, const QString& text) {
    constexpr int noSuchProject = 408;
    const std::optional<QString> name = NamedProject(text);
    if (!name) return text;
    for (const CProject* project : root.Projects())
        if (project->GetName() == *name) return project->GetPreviewUrl();
    CErrorMessage::ShowMessage(noSuchProject, *name);
    return {};
}

// One redirection

CAddRedirectDlg::CAddRedirectDlg(const CAppRootNode& root, QStringList takenSources, const REDIRECTMAP& entry)
    : root_(root),
      takenSources_(std::move(takenSources)),
      source_(MakeCombo("RedirectSrc", {})),
      destination_(MakeCombo("RedirectDest", entry.destination)) {
    setWindowTitle(Tr("redirect.title"));
    for (const CProject* project : root.Projects())
        source_->insertItem(0, Tr("redirect.project", project->GetName()));
    source_->setEditText(entry.source);
    const QStringList proxy =
        entry.proxy.count(':') == 1 ? entry.proxy.split(':') : QStringList{entry.proxy, ""};
    const auto [group, inner] = MakeGroup("redirect.proxy");
    AddField(*inner, "redirect.host", host_ = MakeEdit(proxy[0], 256));
    AddField(*inner, "redirect.port", port_ = MakeEdit(proxy[1], 5));

    auto* form = new QFormLayout(this);
    AddField(*form, "redirect.source", source_);
    AddField(*form, "redirect.destination", destination_);
    form->addRow(group);
    QDialogButtonBox* buttons = MakeDialogButtons(*this);
    form->addRow(buttons);
    setTabOrder(destination_, host_);
    const auto enableOk = [this, ok = buttons->button(QDialogButtonBox::Ok)] {
        ok->setEnabled(!source_->currentText().isEmpty() && !destination_->currentText().isEmpty());
    };
    for (QComboBox* combo : {source_, destination_})
        connect(combo, &QComboBox::editTextChanged, this, enableOk);
    enableOk();
}

REDIRECTMAP CAddRedirectDlg::Entry() const {
    return {source_->currentText(), destination_->currentText(),
            host_->text() + (port_->text().isEmpty() ? "" : ':' + port_->text())};
}

void CAddRedirectDlg::accept() {
    const QString source = ExpandProjectUrl(root_, source_->currentText());
    if (source.isEmpty()) return;
    source_->setEditText(source);
    if (!IsHttpAddress(ToNarrow(source))) return void(Refuse(*source_, Tr("redirect.badSource")));
    if (!IsHttpAddress(ToNarrow(destination_->currentText())))
        return void(Refuse(*destination_, Tr("redirect.badDestination")));
    if (takenSources_.contains(source)) return void(Refuse(*source_, Tr("redirect.taken")));
    if (!CheckProxy(*host_, *port_)) return;
    source_->SaveHistory();
    destination_->SaveHistory();
    QDialog::accept();
}

// All settings

CProxyDlg::CProxyDlg(CAppRootNode& root, bool isDeviceConnected)
    : root_(root), settings_(root.Settings()), redirects_(settings_.redirects) {
    setWindowTitle(Tr("network.title"));
    auto* page = new QWidget;
    auto* layout = new QVBoxLayout(page);
    layout->setContentsMargins({});
    auto* top = new QHBoxLayout;
    layout->addLayout(top);
    top->addWidget(MakeServerGroup(isDeviceConnected));
    top->addWidget(MakeProxyGroup(), 1);
    layout->addWidget(MakeRedirectGroup(), 1);
    layout->addWidget(MakeSignInGroup());
    auto* column = new QVBoxLayout(this);
    column->addWidget(new ScrolledPage(page), 1);
    column->addWidget(MakeDialogButtons(*this));
    ShowRedirects(0);
    GrowToContent(*this);
}

QWidget* CProxyDlg::AddNumber(QFormLayout& form, std::string_view name, int& setting, int least, int most) {
    auto* field = new QSpinBox;
    field->setRange(least, most);
    field->setValue(setting);
    AddField(form, name, field);
    stores_.push_back([field, &setting] { setting = field->value(); });
    return field;
}

QLineEdit* CProxyDlg::AddText(QFormLayout& form, std::string_view name, QString& setting, int longest) {
    QLineEdit* field = MakeEdit(setting, longest);
    AddField(form, name, field);
    stores_.push_back([field, &setting] { setting = field->text(); });
    return field;
}

QCheckBox* CProxyDlg::AddCheck(QFormLayout& form, std::string_view name, bool& setting) {
    auto* field = new QCheckBox(Tr(name));
    NameField(*field, name);
    field->setChecked(setting);
    form.addRow(field);
    stores_.push_back([field, &setting] { setting = field->isChecked(); });
    return field;
}

QWidget* CProxyDlg::MakeServerGroup(bool keepsDebugPort) {
    const auto [group, form] = MakeGroup("network.server");
    AddNumber(*form, "network.port", settings_.httpPort, 1, highestPort);
    AddNumber(*form, "network.timeout", settings_.proxyTimeout, 0, 3600);
    AddNumber(*form, "network.bandLimit", settings_.bandLimit, 0, 1 << 20);
    AddNumber(*form, "network.debugPort", settings_.debugPort, 1, highestPort)->setDisabled(keepsDebugPort);
    AddCheck(*form, "network.replaceHost", settings_.replaceHost);
    return group;
}

QWidget* CProxyDlg::MakeProxyGroup() {
    constexpr int roomForAHost = 200;
    const auto [group, form] = MakeGroup("network.proxy");
    QCheckBox* ofSystem = AddCheck(*form, "network.systemProxy", settings_.useIEProxy);
    host_ = AddText(*form, "network.proxyHost", settings_.defaultProxyHost, 128);
    host_->setMinimumWidth(roomForAHost);
    port_ = AddText(*form, "network.proxyPort", settings_.defaultProxyPort, 5);
    QCheckBox* bypassesLocal = AddCheck(*form, "network.bypassLocal", settings_.proxyIsNoUse);
    QLineEdit* bypassList = AddText(*form, "network.bypassList", settings_.proxyNoUseList, 1024);
    const auto enable = [=, this] {
        const bool isOwn = !ofSystem->isChecked();
        for (QWidget* field : std::initializer_list<QWidget*>{host_, port_, bypassesLocal})
            field->setEnabled(isOwn);
        bypassList->setEnabled(isOwn && !bypassesLocal->isChecked());
    };
    for (QCheckBox* box : {ofSystem, bypassesLocal}) connect(box, &QCheckBox::toggled, this, enable);
    enable();
    return group;
}

QWidget* CProxyDlg::MakeRedirectGroup() {
    auto* group = new QGroupBox(Tr("network.redirects"));
    list_ = new QTreeWidget;
    NameField(*list_, "network.redirects");
    list_->setHeaderLabels(Tr("network.columns").split('\n'));
    list_->setRootIsDecorated(false);
    list_->header()->setDefaultSectionSize(230);
    list_->header()->resizeSection(2, 120);
    list_->setMinimumWidth(600);
    auto* buttons = new QVBoxLayout;
    auto* layout = new QHBoxLayout(group);
    layout->addWidget(list_);
    layout->addLayout(buttons);

    const auto add = [&](std::string_view name, std::function<void()> action) {
        auto* button = new QPushButton(Tr(name));
        NameField(*button, name);
        button->setAutoDefault(false);
        connect(button, &QPushButton::clicked, this, std::move(action));
        buttons->addWidget(button);
        return button;
    };
    add("network.add", [this] { AddRedirect(); });
    QPushButton* edit = add("network.edit", [this] { EditRedirect(); });
    QPushButton* remove = add("network.remove", [this] {
        redirects_.erase(redirects_.begin() + SelectedRow());
        ShowRedirects(SelectedRow());
    });
    QPushButton* up = add("network.up", [this] { MoveRedirect(-1); });
    QPushButton* down = add("network.down", [this] { MoveRedirect(1); });
    buttons->addStretch();
    enableButtons_ = [=, this] {
        const int row = SelectedRow();
        edit->setEnabled(row >= 0);
        remove->setEnabled(row >= 0);
        up->setEnabled(row > 0);
        down->setEnabled(row >= 0 && row + 1 < std::ssize(redirects_));
    };
    connect(list_, &QTreeWidget::currentItemChanged, this, enableButtons_);
    connect(list_, &QTreeWidget::itemDoubleClicked, this, [this] { EditRedirect(); });
    return group;
}

QWidget* CProxyDlg::MakeSignInGroup() {
    const auto [group, form] = MakeGroup("network.signIn");
    AddText(*form, "network.user", settings_.defaultUserID, 30);
    AddText(*form, "network.password", settings_.defaultPassword, 30)->setEchoMode(QLineEdit::Password);
    return group;
}

int CProxyDlg::SelectedRow() const {
    return list_->currentIndex().row();
}

void CProxyDlg::ShowRedirects(int selected) {
    list_->clear();
    for (const auto& [source, destination, proxy] : redirects_)
        list_->addTopLevelItem(new QTreeWidgetItem({source, destination, proxy}));
    list_->setCurrentItem(list_->topLevelItem(std::min(selected, list_->topLevelItemCount() - 1)));
    enableButtons_();
}

void CProxyDlg::AddRedirect() {
    QStringList sources;
    for (const REDIRECTMAP& entry : redirects_) sources << entry.source;
    CAddRedirectDlg dialog(root_, sources);
    if (!RunDialog(dialog)) return;
    const int row = std::max(SelectedRow(), 0);
    redirects_.insert(redirects_.begin() + row, dialog.Entry());
    ShowRedirects(row);
}

void CProxyDlg::EditRedirect() {
    const int row = SelectedRow();
    CAddRedirectDlg dialog(root_, {}, redirects_[row]);
    if (RunDialog(dialog)) redirects_[row] = dialog.Entry();
    ShowRedirects(row);
}

void CProxyDlg::MoveRedirect(int by) {
    const int row = SelectedRow();
    std::swap(redirects_[row], redirects_[row + by]);
    ShowRedirects(row + by);
}

void CProxyDlg::accept() {
    if (!CheckProxy(*host_, *port_)) return;
    for (const auto& store : stores_) store();
    settings_.proxyNoUseList = settings_.ProxyBypassList().join(';');
    settings_.redirects = redirects_;
    Q_EMIT settings_.Changed();
    QDialog::accept();
}
