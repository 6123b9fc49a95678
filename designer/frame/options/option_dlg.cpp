#include "designer/frame/options/option_dlg.h"

#include "designer/base/services.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/dialog_parts.h"
#include "designer/frame/options/option_basic_page.h"
#include "designer/frame/options/option_editor_page.h"
#include "designer/frame/options/option_font_page.h"
#include "designer/frame/options/option_tool_page.h"

#include <QBoxLayout>
#include <QDialogButtonBox>
#include <QTabWidget>

COptionDlg::COptionDlg(const Services& services, bool isIdle, std::function<void()> resetLayout)
    : QDialog(&services.window), services_(services), tabs_(new QTabWidget) {
    setWindowTitle(Tr("options.title"));
    tabs_->setMinimumWidth(fontMetrics().height() * 44);
    auto* column = new QVBoxLayout(this);
    column->addWidget(tabs_);
    AddPage("options.basic", new COptionBasicPage(services, isIdle, std::move(resetLayout)));
    AddPage("options.editor", new COptionEditorPage(services.settings.editor));
    AddPage("options.fonts", new COptionFontPage(services.settings));
    AddPage("options.tools", new COptionToolPage(services.settings.userTools));
    column->addWidget(MakeDialogButtons(*this));
    connect(tabs_, &QTabWidget::currentChanged, this, &COptionDlg::TurnTo);
}

void COptionDlg::AddPage(const char* title, OptionPage* page) {
    tabs_->addTab(page, Tr(title));
    pages_.push_back(page);
}

// The page that complains is to be seen behind its message.
void COptionDlg::TurnTo(int index) {
    const QSignalBlocker quiet(tabs_);
    tabs_->setCurrentIndex(shown_);
    if (pages_[shown_]->CanLeave()) tabs_->setCurrentIndex(shown_ = index);
}

void COptionDlg::accept() {
    if (!pages_[shown_]->CanLeave()) return;
    for (const OptionPage* page : pages_) page->Store();
    QDialog::accept();
    Q_EMIT services_.settings.Changed();
}
