#include "designer/frame/options/option_dlg.h"

#include "designer/base/services.h"
#include "designer/base/texts/error_message.h"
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
}

void COptionDlg::AddPage(const char* title, OptionPage* page) {
    tabs_->addTab(page, Tr(title));
    pages_.push_back(page);
}

void COptionDlg::accept() {
    for (OptionPage* page : pages_) {
        QWidget* wrong = page->FindWrongField();
        if (!wrong) continue;
        tabs_->setCurrentWidget(page);
        wrong->setFocus(Qt::TabFocusReason);
        ShowBox(wrong->property("limits").toString());
        return;
    }
    for (const OptionPage* page : pages_) page->Store();
    QDialog::accept();
    Q_EMIT services_.settings.Changed();
}
