#include "designer/debug/traffic/add_redirect_dlg.h"

#include "designer/base/files/encodings.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/dialog_parts.h"
#include "designer/base/widgets/history_combo.h"
#include "designer/debug/server/redirect_mapper.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/project.h"

#include <QDialogButtonBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QLineEdit>

namespace {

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

CHistoryCombo* MakeCombo(const char* history, const QString& text) {
    auto* combo = new CHistoryCombo;
    combo->SetHistoryName(history);
    combo->lineEdit()->setMaxLength(1024);
    combo->setMinimumWidth(360);
    combo->setEditText(text);
    return combo;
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

std::pair<QGroupBox*, QFormLayout*> MakeGroup(std::string_view title) {
    auto* group = new QGroupBox(Tr(title));
    return {group, new QFormLayout(group)};
}

CAddRedirectDlg::CAddRedirectDlg(const CAppRootNode& root, QStringList takenSources, const REDIRECTMAP& entry)
    : root_(root),
      takenSources_(std::move(takenSources)),
      source_(MakeCombo("RedirectSrc", {})),
      destination_(MakeCombo("RedirectDest", entry.destination)) {
    setWindowTitle(Tr("redirect.title"));
    for (int index = source_->count(); index-- > 0;) // earlier versions kept them with the addresses
        if (NamedProject(source_->itemText(index))) source_->removeItem(index);
    for (const CProject* project : root.Projects())
        source_->insertItem(0, Tr("redirect.project", project->GetName()));
    source_->setEditText(entry.source);
    const QStringList proxy =
        entry.proxy.count(':') == 1 ? entry.proxy.split(':') : QStringList{entry.proxy, ""};
    const auto [group, inner] = MakeGroup("redirect.proxy");
    AddField(*inner, "redirect.host", host_ = MakeEdit(proxy[0], 256));
    AddField(*inner, "redirect.port", port_ = MakeEdit(proxy[1], longestPort));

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
    const QString entered = source_->currentText(), source = ExpandProjectUrl(root_, entered);
    if (source.isEmpty()) return;
    if (!IsHttpAddress(ToNarrow(source))) return void(Refuse(*source_, Tr("redirect.badSource")));
    if (!IsHttpAddress(ToNarrow(destination_->currentText())))
        return void(Refuse(*destination_, Tr("redirect.badDestination")));
    if (takenSources_.contains(source)) return void(Refuse(*source_, Tr("redirect.taken")));
    if (!CheckProxy(*host_, *port_)) return;
    if (source == entered) source_->SaveHistory();
    source_->setEditText(source);
    destination_->SaveHistory();
    QDialog::accept();
}
