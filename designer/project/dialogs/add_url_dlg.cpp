#include "designer/project/dialogs/add_url_dlg.h"

#include "designer/base/files/encodings.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/history_combo.h"
#include "designer/project/dialogs/fields.h"
#include "engine/net/url/ozr_url.h"
#include "engine/net/url/path_parts.h"

#include <QFormLayout>
#include <QLineEdit>

CAddUrlDlg::CAddUrlDlg(const QString& url, QWidget* parent) : QDialog(parent), url_(new CHistoryCombo) {
    url_->SetHistoryName("Default");
    url_->lineEdit()->setMaxLength(1024);
    url_->lineEdit()->setPlaceholderText(Tr("project.urlExample"));
    url_->setMinimumContentsLength(44);
    url_->setEditText(url);
    auto* form = new QFormLayout;
    AddField(*form, "project.urlField", url_);
    LayOutDialog(*this, "project.urlTitle", form);
}

QString CAddUrlDlg::Url() const {
    return url_->currentText();
}

void CAddUrlDlg::accept() {
    url_->setEditText(FromNarrow(NormalizePath(ToNarrow(Url()))));
    if (!IsArchiveUrl(Url())) return Refuse(*url_, "project.badUrl");
    url_->SaveHistory();
    QDialog::accept();
}

bool IsArchiveUrl(const QString& text) {
    const OzrUrl url(ToNarrow(text));
    if (text.size() > 8 && url.GetScheme() == UrlScheme::Plugin) return true;
    return text.size() >= 5 && !text.startsWith('.') && !text.startsWith('\\') &&
           FromNarrow(url.GetExtension()).toLower() == "oza";
}
