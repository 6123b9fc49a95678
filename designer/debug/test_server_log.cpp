// The logged exchanges as documents: showing them, and sending them again.
#include "designer/base/documents/document_area.h"
#include "designer/base/programs/wait.h"
#include "designer/base/texts/error_message.h"
#include "designer/debug/test_server_room.h"
#include "designer/debug/traffic/log_doc.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/project.h"

#include <QCoreApplication>
#include <QEvent>
#include <QPushButton>
#include <future>

using namespace std::chrono_literals;

namespace {

enum LogMessage { NoAnswer = 405, NoSuchFile = 407 };

} // namespace

std::vector<CLogDoc*> TestServerRoom::LogDocuments() const {
    std::vector<CLogDoc*> found;
    for (Document* document : services_.documents.Documents())
        if (auto* log = dynamic_cast<CLogDoc*>(document)) found.push_back(log);
    return found;
}

void TestServerRoom::ClearAccessLogs() {
    for (CLogDoc* document : LogDocuments()) services_.documents.CloseWithoutAsking(*document);
    logs_.Clear();
}

void TestServerRoom::ShowAccessLogSource(const std::string& id, TextPosition position) {
    QCoreApplication::sendPostedEvents(this, QEvent::MetaCall);
    const std::shared_ptr<CAccessLog> log = logs_.Find(id);
    if (!log) return;
    const QString& path = log->answer.servedPath;
    if (CPjFile* file = path.isEmpty() ? nullptr : root_.FindFileNode(path))
        return file->ShowPosition(position);
    MarkPosition(ShowLog(log, !position.isLine), position);
}

CLogDoc& TestServerRoom::ShowLog(const std::shared_ptr<CAccessLog>& log, bool hasRun) {
    for (CLogDoc* open : LogDocuments()) {
        if (open->Log() != log) continue;
        if (!hasRun || open->Editor().EditsText()) return open->ActivateFrame(), *open;
        services_.documents.CloseWithoutAsking(*open); // its viewer cannot show a stop
    }
    CLogDoc& document = CLogDoc::Open(root_.Editors(), log, hasRun);
    connect(document.View().reload, &QPushButton::clicked, &document,
            [this, &document] { Resend(document); });
    connect(document.View().reveal, &QPushButton::clicked, &document,
            [this, log] { OpenFileOfUrl(log->Url()); });
    connect(&logs_, &QAbstractItemModel::dataChanged, &document, [this] { EnableLogButtons(); });
    EnableLogButtons();
    return document;
}

void TestServerRoom::EnableLogButtons() {
    for (const CLogDoc* document : LogDocuments()) {
        const CAccessLog& log = *document->Log();
        document->View().reload->setEnabled(server_ && !log.isSentDropped &&
                                            server_->FindSession(log.request.url));
        document->View().reveal->setEnabled(FindLocalPlace(log.Url()).project);
    }
}

void TestServerRoom::Resend(CLogDoc& document) {
    const QPointer<CLogDoc> shown(&document);
    const std::shared_ptr<CAccessLog> log = document.Log();
    const std::shared_ptr<OzrHttpSession> session =
        server_ ? server_->FindSession(log->request.url) : nullptr;
    if (!session) return;
    plat::StopSignal cancelled;
    auto sending = std::async(std::launch::async, [&, request = log->request] {
        return SendOn(*session, request, request.url, cancelled);
    });
    if (!WaitUntil([&] { return sending.wait_for(0s) == std::future_status::ready; },
                   {.subject = log->Url()}))
        return cancelled.Set();
    auto sent = sending.get();
    auto* answer = std::get_if<LoggedAnswer>(&sent);
    if (!answer) return void(CErrorMessage::ShowMessage(NoAnswer));
    log->answer = std::move(*answer);
    log->resent = true;
    log->RemoveAllBreakpoints();
    logs_.ShowChangesSoon();
    if (shown) shown->FillFromAccessLog();
}

void TestServerRoom::OpenFileOfUrl(const QString& url) {
    CProject* project = FindLocalPlace(url).project;
    if (!project || !project->RevealInBookmarks(url.section('/', -1))) CErrorMessage::ShowMessage(NoSuchFile);
}
