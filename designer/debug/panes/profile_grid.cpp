#include "designer/debug/panes/profile_grid.h"

#include "designer/base/files/paths.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/dialog_parts.h"
#include "designer/base/widgets/file_dialogs.h"
#include "designer/debug/link/debug_reply.h"

#include <QHeaderView>

namespace {

enum Column { Name, Calls, Time };

class Cell : public QStandardItem {
public:
    Cell(const QString& text, Qt::Alignment side) : QStandardItem(text) {
        setTextAlignment(side | Qt::AlignVCenter);
    }
    bool operator<(const QStandardItem& other) const override {
        return CompareCells(text(), other.text()) < 0;
    }
};

QStringList Titles() {
    return {Tr("profiling.function"), Tr("profiling.calls"), Tr("profiling.time")};
}

} // namespace

CProfileGrid::CProfileGrid(Commands& commands)
    : COutputGrid(commands, {"grid.copyRows", "edit.selectAll", "-", "profiling.export"}) {
    NameField(*this, "profiling");
    SetHint(Tr("profiling.hint"));
    rows_.setHorizontalHeaderLabels(Titles());
    setModel(&rows_);
    setSortingEnabled(true);
    sortByColumn(Time, Qt::DescendingOrder);
    header()->setStretchLastSection(false);
    header()->setDefaultAlignment(Qt::AlignCenter);
    header()->setDefaultSectionSize(120);
    header()->resizeSection(Name, 400);
}

bool CProfileGrid::LoadProfileResult(std::string_view xml) {
    Clear();
    const std::optional<ReplyNode> reply = ReadDebugReply(xml);
    const ReplyNode* profile = reply ? reply->Find("profile") : nullptr;
    if (!profile) return reply.has_value();
    for (const ReplyNode& entry : profile->children)
        if (entry.name == "entry")
            rows_.appendRow({new Cell(entry["name"], Qt::AlignLeft),
                             new Cell(entry["call_count"], Qt::AlignRight),
                             new Cell(entry["exec_times"], Qt::AlignRight)});
    sortByColumn(Time, Qt::DescendingOrder);
    return true;
}

void CProfileGrid::OnExport() {
    const std::optional<QString> path = AskFileToSave({.title = WithoutMnemonic(Tr("profiling.export")),
                                                       .folder = {},
                                                       .name = "profiling",
                                                       .filters = Tr("profiling.filters").split('\n'),
                                                       .defaultExtension = "txt"});
    if (!path) return;
    QString text = Titles().join('\t') + '\n';
    for (int row = 0; row < RowCount(); row++) text += RowText(row) + '\n';
    if (const QString reason = WriteSafeFile(*path, text.toStdString()); !reason.isEmpty())
        ShowBox(Tr("profiling.cannotWrite", *path, reason));
}
