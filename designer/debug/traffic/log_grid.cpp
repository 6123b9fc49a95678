#include "designer/debug/traffic/log_grid.h"

#include "designer/base/files/paths.h"
#include "designer/base/services.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/dialog_parts.h"
#include "designer/base/widgets/file_dialogs.h"
#include "engine/net/loader/package_loader.h"
#include "platform/base/files/file_names.h"
#include "platform/base/system/library.h"

#include <QFile>
#include <QHeaderView>
#include <QScrollBar>

namespace {

enum Column { Number, Request, Status };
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

QString StatusText(const CAccessLog& log) {
    const int status = log.answer.status;
    if (status == 0) return Tr("traffic.pending");
    const QString text = QString("%1 : %2").arg(status).arg(GetHttpReasonPhrase(status));
    return log.answer.isDropped || log.isSentDropped ? text + ' ' + Tr("traffic.dropped") : text;
}

bool IsCode(const CAccessLog& log) {
    return log.LooksLikeScript() || IsArchiveExtension(log.request.url.GetExtension());
}

// The converter takes only narrow paths, so it writes into a file of ours. No value after a message.
std::optional<std::string> ConvertToTev(const plat::Library& converter, const std::string& log,
                                        const QString& workFolder, const QString& path) {
    constexpr int unknownError = 12, cannotOpen = 13;
    const auto convert = converter.Find<bool(const char*, const char*)>("ConvertXMLToTev");
    if (!convert) return CErrorMessage::ShowMessage(unknownError), std::nullopt;
    const QString draft = workFolder + "/accesslog.tev";
    const auto script = convert(log.c_str(), plat::NarrowName(draft.toStdString()).c_str())
                            ? ReadFileToString(draft, true)
                            : std::nullopt;
    QFile::remove(draft);
    if (!script) CErrorMessage::ShowMessage(cannotOpen, path);
    return script;
}

} // namespace

AccessLogModel::AccessLogModel() {
    gathering_.setSingleShot(true);
    gathering_.setInterval(std::chrono::milliseconds(100));
    gathering_.callOnTimeout(this, &AccessLogModel::ShowChanges);
}

std::shared_ptr<CAccessLog> AccessLogModel::Find(const std::string& id) const {
    const auto found = rows_.find(id);
    return found == rows_.end() ? nullptr : logs_[found->second];
}

void AccessLogModel::Add(std::shared_ptr<CAccessLog> log) {
    rows_[log->id] = int(logs_.size());
    logs_.push_back(std::move(log));
    ShowChangesSoon();
}

void AccessLogModel::ShowChangesSoon() {
    if (!gathering_.isActive()) gathering_.start();
}

// Answers with data go first: the debugger opens the scripts and archives from here, and what was sent can be
// sent again.
void AccessLogModel::DropOldBodies() {
    size_t total = 0;
    for (const auto& log : logs_) total += log->request.body.size() + log->answer.body.size();
    const auto drop = [&total](std::string& body, bool& isDropped) {
        isDropped |= !body.empty();
        total -= body.size();
        std::string().swap(body); // an empty text that is assigned keeps the memory
    };
    for (const bool dropsAll : {false, true})
        for (const auto& log : logs_) {
            if (total <= room) return;
            if (log->answer.status == 0) continue;
            if (dropsAll || !IsCode(*log)) drop(log->answer.body, log->answer.isDropped);
            if (!dropsAll || log->request.body.empty()) continue;
            drop(log->request.body, log->isSentDropped);
            std::vector<OzrUrlParam>().swap(log->request.formFields); // the same once more
        }
}

void AccessLogModel::ShowChanges() {
    DropOldBodies();
    if (shownRows_ > 0) Q_EMIT dataChanged(index(0, Request), index(shownRows_ - 1, Status));
    if (shownRows_ == std::ssize(logs_)) return;
    beginInsertRows({}, shownRows_, int(logs_.size()) - 1);
    shownRows_ = int(logs_.size());
    endInsertRows();
}

void AccessLogModel::Clear() {
    beginResetModel();
    logs_.clear();
    rows_.clear();
    shownRows_ = 0;
    endResetModel();
}

QVariant AccessLogModel::data(const QModelIndex& index, int role) const {
    const CAccessLog& log = *logs_[index.row()];
    if (index.column() == Number) {
        if (role == Qt::TextAlignmentRole) return int(Qt::AlignRight | Qt::AlignVCenter);
        return role == Qt::DisplayRole ? QString::number(index.row() + 1) : QVariant();
    }
    switch (role) {
    case Qt::ToolTipRole: return "<nobr>" + index.data().toString().toHtmlEscaped(); // the pane may be narrow
    case Qt::DisplayRole: return index.column() == Request ? log.RowText() : StatusText(log);
    case Qt::BackgroundRole: return Background(log);
    case Qt::ForegroundRole: return Ink(log.answer.status);
    default: return {};
    }
}

QVariant AccessLogModel::headerData(int section, Qt::Orientation, int role) const {
    if (role != Qt::DisplayRole || section == Number) return {};
    return Tr(section == Request ? "traffic.request" : "traffic.status");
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
    header()->resizeSection(Number, 40);
    header()->resizeSection(Status, 130);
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
    const QStringList filters = Tr("traffic.filters").split('\n'); // Tev, access log, all files
    QString filter;
    const std::optional<QString> path = AskFileToSave({.title = WithoutMnemonic(Tr("traffic.export")),
                                                       .name = "accesslog",
                                                       .filters = filters.mid(converter ? 0 : 1),
                                                       .defaultExtension = converter ? "tev" : "yal"},
                                                      &filter);
    if (!path) return;
    const QString ending = GetFileExtension(*path).toLower();
    const bool isTev = converter && (ending == "tev" || (ending != "yal" && filter != filters[1]));
    std::optional<std::string> bytes = HttpLogText(logs_.Logs());
    if (isTev) bytes = ConvertToTev(*converter, *bytes, services_.places.workFolder, *path);
    if (const QString reason = bytes ? WriteSafeFile(*path, *bytes, ownerOnly) : QString(); !reason.isEmpty())
        ShowBox(Tr("profiling.cannotWrite", *path, reason));
}
