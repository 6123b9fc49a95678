#include "designer/base/documents/child_frame_base.h"

#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"

#include <QApplication>
#include <QBoxLayout>
#include <QStackedWidget>
#include <QTabBar>
#include <algorithm>

namespace {

constexpr struct {
    const char* text;
    const char* icon;
} tabs[] = {{"page.design", "form"},
            {"page.script", "script"},
            {"page.file", "text-file"},
            {"page.history", "history"}};

} // namespace

CChildFrameBase::CChildFrameBase(std::unique_ptr<Document> document)
    : document_(std::move(document)), stack_(new QStackedWidget), tabs_(new QTabBar) {
    document_->frame_ = this;
    tabs_->setObjectName("pages");
    tabs_->setShape(QTabBar::RoundedSouth);
    tabs_->setDocumentMode(true);
    tabs_->setExpanding(false);
    tabs_->setAutoHide(true);
    tabs_->setFocusPolicy(Qt::NoFocus);
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addWidget(stack_);
    column->addWidget(tabs_);
    connect(tabs_, &QTabBar::currentChanged, this, [this](int index) {
        if (index >= 0 && !SwitchTo(pages_[static_cast<size_t>(index)].kind)) ShowTab(current_);
    });
}

CChildFrameBase::~CChildFrameBase() {
    tabs_->disconnect(this);
    pages_.clear();
    delete stack_; // the pages go before their document
}

int CChildFrameBase::IndexOf(PageKind kind) const {
    const auto page = std::ranges::find(pages_, kind, &FramePage::kind);
    return page == pages_.end() ? -1 : static_cast<int>(page - pages_.begin());
}

void CChildFrameBase::AddPage(FramePage page) {
    const PageKind kind = page.kind;
    stack_->addWidget(page.widget);
    if (pages_.empty()) current_ = kind;
    pages_.insert(std::ranges::upper_bound(pages_, kind, {}, &FramePage::kind), std::move(page));
    const auto& tab = tabs[static_cast<size_t>(kind)];
    const QSignalBlocker quiet(tabs_);
    tabs_->insertTab(IndexOf(kind), Icon(tab.icon), Tr(tab.text));
    ShowTab(current_);
}

QWidget* CChildFrameBase::Page(PageKind kind) const {
    const int index = IndexOf(kind);
    return index < 0 ? nullptr : pages_[static_cast<size_t>(index)].widget;
}

void CChildFrameBase::ShowTab(PageKind kind) {
    const QSignalBlocker quiet(tabs_);
    tabs_->setCurrentIndex(IndexOf(kind));
    stack_->setCurrentWidget(Page(kind));
}

bool CChildFrameBase::SwitchTo(PageKind kind) {
    if (!Page(kind)) return false;
    const auto prepare = pages_[static_cast<size_t>(IndexOf(kind))].prepare;
    if (kind != current_ && prepare && !prepare()) return TakeKeys(), false;
    SelectPage(kind);
    return true;
}

void CChildFrameBase::TakeKeys() {
    QWidget* page = Page(current_);
    if (page && !page->isAncestorOf(QApplication::focusWidget())) page->setFocus();
}

void CChildFrameBase::SelectPage(PageKind kind, bool takesFocus) {
    if (!Page(kind)) return;
    current_ = kind;
    ShowTab(kind);
    if (takesFocus) Page(kind)->setFocus();
    if (const auto activate = pages_[static_cast<size_t>(IndexOf(kind))].activate) activate();
    Q_EMIT PageChanged();
}

std::optional<PageKind> CChildFrameBase::PageOfCommand(std::string_view command) const {
    if (command == "view.designPage") return PageKind::Design;
    if (command == "view.scriptPage") return Page(PageKind::File) ? PageKind::File : PageKind::Script;
    if (command == "view.historyPage") return PageKind::SourceControl;
    return std::nullopt;
}

std::optional<CommandState> CChildFrameBase::StateOf(std::string_view command) {
    const std::optional<PageKind> kind = PageOfCommand(command);
    if (kind) return CommandState{.isEnabled = Page(*kind) != nullptr};
    // The page in front answers wherever the focus is, but Cut and its kin belong to the focus.
    auto* page = dynamic_cast<ICommandTarget*>(Page(current_));
    return page && !command.starts_with("edit.") ? page->StateOf(command) : std::nullopt;
}

void CChildFrameBase::Execute(std::string_view command) {
    if (const std::optional<PageKind> kind = PageOfCommand(command))
        SwitchTo(*kind);
    else
        dynamic_cast<ICommandTarget&>(*Page(current_)).Execute(command);
}
