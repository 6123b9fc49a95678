#include "designer/vcs/views/history_page.h"

#include "designer/base/files/encodings.h"
#include "designer/base/files/paths.h"
#include "designer/base/settings/designer_settings.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/dialog_parts.h"
#include "designer/project/model/project.h"
#include "designer/vcs/client/cvs_root.h"
#include "designer/vcs/views/repository_dialogs.h"

#include <QBoxLayout>
#include <QHelpEvent>
#include <QPainter>
#include <QPushButton>
#include <QStyledItemDelegate>
#include <QTextDocument>
#include <QTimeZone>
#include <QToolTip>
#include <QTreeWidget>

namespace {

constexpr struct {
    const char* title;
    int digits; // its width
} columns[] = {
    {"cvs.revision", 12}, {"cvs.date", 20}, {"cvs.author", 12}, {"cvs.tags", 18}, {"cvs.logComment", 20}};

// Lines between the cells, and the whole text as a tip where it is cut.
class RuledCells : public QStyledItemDelegate {
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    void paint(QPainter* painter, const QStyleOptionViewItem& cell, const QModelIndex& index) const override {
        QStyledItemDelegate::paint(painter, cell, index);
        painter->setPen(cell.palette.color(QPalette::Midlight));
        painter->drawPolyline(
            QPolygon({cell.rect.topRight(), cell.rect.bottomRight(), cell.rect.bottomLeft()}));
    }

    bool helpEvent(QHelpEvent* event, QAbstractItemView* view, const QStyleOptionViewItem& cell,
                   const QModelIndex& index) override {
        if (sizeHint(cell, index).width() <= cell.rect.width()) return false;
        const QString tip = Qt::convertFromPlainText(index.data().toString(), Qt::WhiteSpaceNormal);
        QToolTip::showText(event->globalPos(), tip, view);
        return true;
    }
};

QTreeWidget* MakeList() {
    auto* list = new QTreeWidget;
    list->setItemDelegate(new RuledCells(list));
    list->setObjectName("cvs.revisions");
    list->setRootIsDecorated(false);
    list->setUniformRowHeights(true);
    list->setAllColumnsShowFocus(true);
    list->setSelectionMode(QAbstractItemView::ExtendedSelection);
    for (int column = 0; const auto& [title, digits] : columns) {
        list->headerItem()->setText(column, Tr(title));
        list->setColumnWidth(column++, list->fontMetrics().horizontalAdvance('0') * digits);
    }
    return list;
}

class HintedOutput : public CCVSEditView {
public:
    using CCVSEditView::CCVSEditView;

private:
    void paintEvent(QPaintEvent* event) override {
        CCVSEditView::paintEvent(event);
        if (GetLength() == 0) PaintHint(*viewport(), Tr("cvs.historyHint"));
    }
};

} // namespace

CCVSListView::CCVSListView(const CvsClient& client, CPjFile& file, CCVSEditView& output)
    : client_(client), file_(file), output_(output), list_(MakeList()) {
    auto* buttons = new QHBoxLayout;
    buttons->addStretch();
    for (const auto& [name, action] :
         {std::pair{"cvs.diff", &CCVSListView::OnDiff}, {"cvs.viewSource", &CCVSListView::OnViewSource}}) {
        auto* button = new QPushButton(Tr(name));
        NameField(*button, name);
        connect(button, &QPushButton::clicked, this, action);
        buttons->addWidget(button);
    }
    auto* column = new QVBoxLayout(this);
    column->addWidget(list_);
    column->addLayout(buttons);
    setFocusProxy(list_);
}

bool CCVSListView::LoadLog() {
    list_->clear();
    if (!file_.HasPath() || !EnsureCvsLogin(client_, file_.Project().FilePath())) return false;
    const QString& path = file_.Path();
    const CapturedRun run = client_.Collect(LogLine(GetFileNameOfPath(path)), GetFolderOfPath(path));
    if (run.exitCode == 0) {
        ShowRevisions(ReadCvsLog(run.text));
    } else if (run.hasStarted) {
        ShowFailure(run);
        client_.ReportFailure(run); // this page stays hidden
    }
    return run.exitCode == 0;
}

void CCVSListView::ShowRevisions(const std::vector<CvsRevision>& revisions) {
    const int bias = QTimeZone::systemTimeZone().standardTimeOffset(QDateTime::currentDateTimeUtc());
    const QIcon currentIcon = Icon("revision-current"), otherIcon = Icon("revision");
    const QString& sticky = file_.Version().revision;
    QList<QTreeWidgetItem*> rows;
    for (const CvsRevision& revision : revisions) {
        const QString time = revision.time.addSecs(bias).toString(u"yyyy/MM/dd HH:mm:ss");
        auto* row =
            new QTreeWidgetItem({revision.number, time, revision.author, revision.tags, revision.comment});
        const bool isCurrent = sticky.isEmpty() ? &revision == &revisions.back() : revision.number == sticky;
        row->setIcon(0, isCurrent ? currentIcon : otherIcon);
        rows << row;
    }
    list_->addTopLevelItems(rows);
    list_->scrollToBottom();
}

QStringList CCVSListView::SelectedRevisions() const {
    QStringList revisions;
    for (QTreeWidgetItemIterator row(list_, QTreeWidgetItemIterator::Selected); *row; ++row)
        revisions << (*row)->text(0);
    return revisions;
}

void CCVSListView::ShowFailure(const CapturedRun& run) {
    output_.AppendText(run.text + '\n', CvsStyle::Red);
}

void CCVSListView::OnDiff() {
    const QStringList revisions = SelectedRevisions();
    if (revisions.size() > 2) {
        ShowBox(Tr("cvs.tooManySelected"));
        return;
    }
    const QString& path = file_.Path();
    const CapturedRun run =
        client_.Collect(DiffLine(GetFileNameOfPath(path), revisions), GetFolderOfPath(path));
    if (run.exitCode == 0) {
        output_.AppendText(Tr("cvs.noDifferences") + '\n', CvsStyle::Maroon);
    } else if (run.exitCode == 1 && run.text.startsWith("Index:")) {
        for (const auto& [text, style] : ReadCvsDiff(run.text)) output_.AppendText(text, style);
    } else if (run.exitCode == 1) {
        ShowFailure(run);
    }
}

QString CCVSListView::FetchRevisionText() {
    const QStringList revisions = SelectedRevisions();
    if (revisions.size() != 1) {
        ShowBox(Tr(revisions.isEmpty() ? "cvs.selectOne" : "cvs.tooManySelected"));
        return {};
    }
    const QString repository = ReadCvsRepository(file_.Path());
    if (repository.isEmpty()) return {};
    const CvsLine line = RevisionTextLine(repository + '/' + GetFileNameOfPath(file_.Path()), revisions[0]);
    const CapturedRun run = client_.Collect(line, file_.Project().Folder());
    if (run.exitCode == 0) return FromUtf8(ConvertTextToUtf8(run.bytes).utf8);
    if (run.hasStarted) ShowFailure(run);
    return {};
}

void CCVSListView::OnViewSource() {
    const QString text = FetchRevisionText();
    if (text.isEmpty()) return;
    output_.AppendText(QString(28, '-') + '\n', CvsStyle::Green);
    output_.AppendText(text.endsWith('\n') ? text : text + '\n', CvsStyle::Navy);
}

HistoryPage::HistoryPage(const CvsClient& client, CPjFile& file) : QSplitter(Qt::Vertical) {
    const DesignerSettings& settings = client.GetServices().settings;
    auto* output = new HintedOutput(client.GetServices().commands);
    output->setObjectName("cvs.output");
    output->Send(Sci::SCI_SETCARETLINEVISIBLE, true);
    const auto followEditor = [output, &settings] {
        output->SetFont(settings.Font(PaneFont::ScriptEditor));
        output->SetColor(Sci::SCI_SETSELFORE, true, settings.editor.Color(EditorColor::SelectedText));
        output->SetColor(Sci::SCI_SETSELBACK, true, settings.editor.Color(EditorColor::SelectionBackground));
    };
    connect(&settings, &DesignerSettings::Changed, output, followEditor);
    followEditor();
    list_ = new CCVSListView(client, file, *output);
    addWidget(list_);
    addWidget(output);
    setChildrenCollapsible(false);
    setStretchFactor(1, 1);
    setSizes({220, 220});
    setFocusProxy(list_);
}
