#include "designer/frame/panes/output_tab.h"

#include "designer/base/commands/commands.h"
#include "designer/base/settings/designer_settings.h"
#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/dialog_parts.h"
#include "designer/editor/pane/sci_edit.h"

#include <QPainter>
#include <QTabBar>
#include <utility>

namespace {

constexpr int gatherMs = 25, styleCount = 20;
constexpr int longestResult = 32 << 20; // a script can print without end

constexpr struct {
    const char* name;
    const char* icon;
} pages[] = {{"output.result", "pane-output"},
             {"output.search", "find"},
             {"output.accessLog", "network"},
             {"output.profile", "chart"}};

class OutputText : public CSciEdit {
public:
    OutputText(Commands& commands, QString hint, std::function<void()> onDoubleClick)
        : CSciEdit(commands), hint_(std::move(hint)), onDoubleClick_(std::move(onDoubleClick)) {}

protected:
    void paintEvent(QPaintEvent* event) override {
        if (GetLength() > 0) return CSciEdit::paintEvent(event);
        QPainter(viewport()).fillRect(viewport()->rect(), palette().base());
        PaintHint(*viewport(), hint_);
    }

    // Not at the press: the jump takes the focus, and the pane would go on selecting.
    void mouseDoubleClickEvent(QMouseEvent* event) override {
        isDoubleClick_ = event->button() == Qt::LeftButton;
    }
    void mouseReleaseEvent(QMouseEvent* event) override {
        CSciEdit::mouseReleaseEvent(event);
        if (std::exchange(isDoubleClick_, false)) onDoubleClick_();
    }

private:
    QString hint_;
    std::function<void()> onDoubleClick_;
    bool isDoubleClick_ = false;
};

} // namespace

COutputTab::COutputTab(Commands& commands, const DesignerSettings& settings) : settings_(settings) {
    setObjectName("output");
    setTabPosition(South);
    setDocumentMode(true);
    AddTextPage(OutputPage::Result, commands);
    AddTextPage(OutputPage::Search, commands);
    setFocusProxy(currentWidget());
    connect(this, &QTabWidget::currentChanged, this, [this] { setFocusProxy(currentWidget()); });
    flush_.setSingleShot(true);
    connect(&flush_, &QTimer::timeout, this, &COutputTab::Flush);
    connect(&settings, &DesignerSettings::Changed, this, &COutputTab::ApplyFont);
    const auto hasLines = [this] { return CurrentTextPane() && CurrentTextPane()->GetLength() > 0; };
    commands.Bind({
        {"output.jump", [this] { TagJump(0); }, hasLines},
        {"output.next", [this] { TagJump(1); }, hasLines},
        {"output.previous", [this] { TagJump(-1); }, hasLines},
    });
}

void COutputTab::AddTextPage(OutputPage page, Commands& commands) {
    const std::string name = pages[static_cast<size_t>(page)].name;
    auto* text = new OutputText(commands, Tr(name + ".hint"), [this] { TagJump(0); });
    NameField(*text, name);
    text->SetReadOnly(true);
    text->SetContextMenu({"edit.copy", "edit.clear", "edit.selectAll", "-", "output.jump"});
    AddPage(page, text);
}

void COutputTab::AddPage(OutputPage page, QWidget* content) {
    const auto& kind = pages[static_cast<size_t>(page)];
    const auto place = pages_.insert_or_assign(page, content).first;
    insertTab(static_cast<int>(std::distance(pages_.begin(), place)), content, Icon(kind.icon),
              Tr(kind.name));
    ApplyFont();
}

void COutputTab::ApplyFont() {
    const QFont font = settings_.Font(PaneFont::OutputView);
    for (const auto& [page, content] : pages_) {
        if (CSciEdit* text = TextPane(page))
            text->SetFont(font);
        else
            content->setFont(font);
    }
}

CSciEdit* COutputTab::TextPane(OutputPage page) const {
    return page <= OutputPage::Search ? static_cast<CSciEdit*>(pages_.at(page)) : nullptr;
}

CSciEdit* COutputTab::CurrentTextPane() const {
    return currentIndex() <= static_cast<int>(OutputPage::Search) ? static_cast<CSciEdit*>(currentWidget())
                                                                  : nullptr;
}

void COutputTab::ShowPage(OutputPage page) {
    Q_EMIT PaneWanted();
    if (pages_.contains(page)) setCurrentWidget(pages_.at(page));
}

void COutputTab::Output(const OUTPUTMSG& message) {
    if (!TextPane(message.page)) return;
    const int style = message.style >= 0 && message.style < styleCount ? message.style : OutputStyle::Plain;
    if (waiting_.empty() || currentWidget() != TextPane(message.page)) ShowPage(message.page);
    if (waiting_.empty() || waiting_.back().page != message.page || waiting_.back().style != style)
        waiting_.push_back({message.page, style});
    waiting_.back().text += message.text;
    if (message.newline) waiting_.back().text += '\n';
    if (!flush_.isActive()) flush_.start(gatherMs);
}

void COutputTab::Flush() {
    for (const Run& run : std::exchange(waiting_, {})) TextPane(run.page)->AppendText(run.text, run.style);
    TextPane(OutputPage::Result)->DropOldLines(longestResult, Tr("output.dropped"));
}

void COutputTab::Clear(OutputPage page) {
    std::erase_if(waiting_, [page](const Run& run) { return run.page == page; });
    if (CSciEdit* text = TextPane(page)) text->ClearAll();
}

QString COutputTab::GetText(OutputPage page) {
    Flush();
    return TextPane(page)->GetText();
}

void COutputTab::TagJump(int step) {
    CSciEdit* text = CurrentTextPane();
    if (!text) return;
    Flush();
    const int count = text->GetLineCount(), line = (text->GetCurrentLine() + step + count) % count;
    text->MarkerDeleteAll(Marker::Position);
    text->MarkerAdd(line, Marker::Position);
    text->GotoLine(line);
    Q_EMIT JumpWanted(text->GetLine(line));
    if (text == TextPane(OutputPage::Search)) Q_EMIT JumpedToHit(text->GetText().split('\n'), line);
    setCurrentWidget(text); // a script that opens with an error has shown the results
}
