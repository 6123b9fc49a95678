#include "designer/project/dialogs/project_dlg.h"

#include "designer/base/texts/texts.h"
#include "designer/base/widgets/scrolled_page.h"
#include "designer/project/dialogs/project_basic_page.h"
#include "designer/project/dialogs/project_info_page.h"
#include "designer/project/dialogs/project_obj_name_page.h"
#include "designer/project/dialogs/project_package_page.h"
#include "designer/project/dialogs/project_palette_page.h"
#include "designer/project/dialogs/project_profile_page.h"
#include "designer/project/dialogs/project_tool_page.h"

#include <QAbstractButton>
#include <QBoxLayout>
#include <QDialogButtonBox>
#include <QTabBar>
#include <QTabWidget>

namespace {

template <class Page>
SettingsPage* Make(CProject& project) {
    return new Page(project);
}

struct PageRow {
    const char* title;
    SettingsPage* (*make)(CProject&);
};
constexpr PageRow pageRows[] = {
    {"project.basicPage", Make<CProjectBasicPage>},     {"project.infoPage", Make<CProjectInfoPage>},
    {"project.namingPage", Make<CProjectObjNamePage>},  {"project.toolPage", Make<CProjectToolPage>},
    {"project.palettePage", Make<CProjectPalettePage>}, {"project.referencePage", Make<CProjectPackagePage>},
    {"project.profilePage", Make<CProjectProfilePage>},
};

} // namespace

CProjectDlg::CProjectDlg(CProject& project, QWidget* parent)
    : QDialog(parent), project_(project), tabs_(new QTabWidget), pages_(std::size(pageRows)) {
    for (const PageRow& row : pageRows) {
        auto* holder = new QWidget;
        (new QVBoxLayout(holder))->setContentsMargins({});
        tabs_->addTab(holder, Tr(row.title));
    }
    tabs_->setUsesScrollButtons(false);
    TurnTo(0);
    LayOutDialog(*this, "project.projectSettingsTitle", NewColumn({tabs_}));
    connect(tabs_, &QTabWidget::currentChanged, this, &CProjectDlg::TurnTo);
    pages_[0]->setFocus();
}

void CProjectDlg::accept() {
    if (RefusesNumber(*pages_[shown_]) || !pages_[shown_]->CanLeave()) return;
    for (SettingsPage* page : pages_)
        if (page) page->Store();
    QDialog::accept();
}

void CProjectDlg::reject() {
    for (SettingsPage* page : pages_)
        if (page) page->Cancel();
    QDialog::reject();
}

void CProjectDlg::TurnTo(int index) {
    const QSignalBlocker quiet(tabs_);
    if (index != shown_) {
        // The page that complains is to be seen behind its message.
        tabs_->setCurrentIndex(shown_);
        if (RefusesNumber(*pages_[shown_]) || !pages_[shown_]->CanLeave()) return;
    }
    const bool isNew = !pages_[index];
    if (isNew) {
        pages_[index] = pageRows[index].make(project_);
        tabs_->widget(index)->layout()->addWidget(new ScrolledPage(pages_[index]));
    }
    tabs_->setCurrentIndex(shown_ = index);
    if (!isNew || !isVisible()) return;
    tabs_->updateGeometry(); // or Qt would measure the new page later
    layout()->activate();
    GrowToContent(*this);
    // New widgets join the chain of Tab at its end, so the buttons move behind them.
    for (QAbstractButton* button : findChild<QDialogButtonBox*>({}, Qt::FindDirectChildrenOnly)->buttons()) {
        QWidget* last = previousInFocusChain();
        while (!(last->focusPolicy() & Qt::TabFocus) || last->focusProxy())
            last = last->previousInFocusChain();
        setTabOrder(last, button);
    }
    if (!tabs_->tabBar()->hasFocus()) pages_[index]->setFocus();
}
