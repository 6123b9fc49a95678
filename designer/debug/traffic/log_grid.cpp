#include "designer/debug/traffic/log_grid.h"

#include "designer/base/files/encodings.h"
#include "designer/base/files/paths.h"
#include "designer/base/services.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/dialog_parts.h"
#include "designer/base/widgets/file_dialogs.h"
#include "platform/base/system/library.h"

#include <QHeaderView>
#include <QScrollBar>

namespace {

enum Column { Request, Status };
constexpr unsigned ownerOnly = 0600; // a log holds passwords and cookies

QColor Background(const CAccessLog& log) {
    if (log.resent) return 0xFFD0E0;
    if (log.answer.status == 0) return Qt::white;
    switch (log.answer.origin) {
    case ContentOrigin::Editor: return Qt::white;
    case ContentOrigin::Manifest: return 0xFAF0E0;
    case ContentOrigin::Cache: return 0xFFD0D0;
    case ContentOrigin::Forwarded: return 0xE0FFE0;
    default: return 0xE0E0FF;
    }
}

QColor Ink(int status) {
    return status == 0 ? QColor(0xC07F00) : status == 200 || status == 201 ? Qt::black : Qt::red;
}

QString StatusText(int status) {
    return status == 0 ? Tr("traffic.pending")
                       : QString("%1 : %2").arg(status).arg(GetHttpReasonPhrase(status));
}

void ExportAsTev(const plat::Library& converter, const std::string& log, const QString& path) {
    constexpr int unknownError = 12, cannotOpen = 13;
    const auto convert = converter.Find<bool(const char*, const char*)>("ConvertXMLToTev");
    if (!convert) return void(CErrorMessage::ShowMessage(unknownError));
    // The converter keeps the rights of a file that is there.
    const bool isNew = !QFileInfo::exists(path) && WriteSafeFile(path, {}, ownerOnly).isEmpty();
    if (convert(log.c_str(), ToNarrow(path).c_str())) return;
    if (isNew) QFile::remove(path);
    CErrorMessage::ShowMessage(cannotOpen, path);
}

} // namespace

std::shared_ptr<CAccessLog> AccessLogModel::Find(const std::string& id) const {
    const auto found = rows_.find(id);
    return found == rows_.end() ? nullptr : logs_[found->second];
}

void AccessLogModel::Add(std::shared_ptr<CAccessLog> log) {
    const int row = rowCount();
    beginInsertRows({}, row, row);
    rows_[log->id] = row;
    logs_.push_back(std::move(log));
    endInsertRows();
}

void AccessLogModel::UpdateAccessLogRow(const CAccessLog& log) {
    if (const auto found = rows_.find(log.id); found != rows_.end())
        Q_EMIT dataChanged(index(found->second, Request), index(found->second, Status));
}

void AccessLogModel::Clear() {
    beginResetModel();
    logs_.clear();
    rows_.clear();
    endResetModel();
}

QVariant AccessLogModel::data(const QModelIndex& index, int role) const {
    const CAccessLog& log = *logs_[index.row()];
    switch (role) {
    case Qt::DisplayRole: return index.column() == Request ? log.RowText() : StatusText(log.answer.status);
    case Qt::BackgroundRole: return Background(log);
    case Qt::ForegroundRole: return Ink(log.answer.status);
    default: return {};
    }
}

QVariant AccessLogModel::headerData(int section, Qt::Orientation, int role) const {
    return role == Qt::DisplayRole ? Tr(section == Request ? "traffic.request" : "traffic.status")
                                   : QVariant();
}

CLogGrid::CLogGrid(const Services& services, AccessLogModel& logs)
    : COutputGrid(services.commands, {"grid.copyRows", "edit.selectAll", "-", "traffic.export"}),
      services_(services),
      logs_(logs) {
    NameField(*this, "traffic");
    SetHint(Tr("traffic.hint"));
    setModel(&logs);
    header()->setStretchLastSection(false);
    header()->setSectionResizeMode(Request, QHeaderView::Stretch);
    header()->resizeSection(Status, 150);
    setTextElideMode(Qt::ElideMiddle);
    // It follows the new rows, unless the user has scrolled away from them.
    QScrollBar* bar = verticalScrollBar();
    connect(bar, &QScrollBar::rangeChanged, this, [bar, end = 0](int, int newEnd) mutable {
        if (bar->value() >= std::exchange(end, newEnd)) bar->setValue(newEnd);
    });
}

void CLogGrid::OnExport() {
    const auto converter =
        plat::Library::Load((services_.places.programFolder + "/tevconv.so").toStdString());
    const std::optional<QString> path =
        AskFileToSave({.title = WithoutMnemonic(Tr("traffic.export")),
                       .name = "accesslog",
                       .filters = Tr("traffic.filters").split('\n').mid(converter ? 0 : 1),
                       .defaultExtension = converter ? "tev" : "yal"});
    if (!path) return;
    const std::string log = HttpLogText(logs_.Logs());
    if (converter && GetFileExtension(*path).toLower() != "yal") return ExportAsTev(*converter, log, *path);
    if (const QString reason = WriteSafeFile(*path, log, ownerOnly); !reason.isEmpty())
        ShowBox(Tr("profiling.cannotWrite", *path, reason));
}
