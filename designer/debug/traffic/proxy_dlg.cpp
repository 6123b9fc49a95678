#include "designer/debug/traffic/proxy_dlg.h"

#include "designer/base/texts/texts.h"
#include "designer/base/widgets/dialog_parts.h"
#include "designer/base/widgets/number_field.h"
#include "designer/base/widgets/scrolled_page.h"
#include "designer/debug/traffic/add_redirect_dlg.h"
#include "designer/debug/traffic/redirect_list.h"
#include "designer/project/model/app_root_node.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QFormLayout>
#include <QLineEdit>

CProxyDlg::CProxyDlg(CAppRootNode& root, bool isDeviceConnected)
    : settings_(root.Settings()), redirects_(new RedirectList(root, settings_.redirects)) {
    setWindowTitle(Tr("network.title"));
    auto* page = new QWidget;
    auto* layout = new QVBoxLayout(page);
    layout->setContentsMargins({});
    auto* top = new QHBoxLayout;
    layout->addLayout(top);
    top->addWidget(MakeServerGroup(isDeviceConnected));
    top->addWidget(MakeProxyGroup(), 1);
    layout->addWidget(redirects_, 1);
    layout->addWidget(MakeSignInGroup());
    auto* column = new QVBoxLayout(this);
    column->addWidget(new ScrolledPage(page), 1);
    column->addWidget(MakeDialogButtons(*this));
    GrowToContent(*this);
}

QWidget* CProxyDlg::AddNumber(QFormLayout& form, std::string_view name, int& setting, int least, int most) {
    auto* field = new NumberField(setting, least, most);
    AddField(form, name, field);
    stores_.push_back([field, &setting] { setting = field->Whole(); });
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
    port_ = AddText(*form, "network.proxyPort", settings_.defaultProxyPort, longestPort);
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

QWidget* CProxyDlg::MakeSignInGroup() {
    const auto [group, form] = MakeGroup("network.signIn");
    AddText(*form, "network.user", settings_.defaultUserID, 30);
    AddText(*form, "network.password", settings_.defaultPassword, 30)->setEchoMode(QLineEdit::Password);
    return group;
}

void CProxyDlg::accept() {
    if (RefusesNumber(*this) || !CheckProxy(*host_, *port_)) return;
    for (const auto& store : stores_) store();
    settings_.proxyNoUseList = settings_.ProxyBypassList().join(';');
    settings_.redirects = redirects_->Redirects();
    Q_EMIT settings_.Changed();
    QDialog::accept();
}
