#include "designer/debug/link/local_debug_link.h"

#include <QLocalSocket>

using namespace std::chrono_literals;

LocalDebugLink::LocalDebugLink() {
    connect(&server_, &QLocalServer::newConnection, this, &LocalDebugLink::Accept);
    watch_.setInterval(50ms);
    watch_.callOnTimeout(this, [this] {
        if (process_->ExitCode()) ReceiveSoon();
    });
}

LocalDebugLink::~LocalDebugLink() {
    const QSignalBlocker silent(this);
    TerminateAndWait();
}

bool LocalDebugLink::Open(const QString& folder) {
    TerminateAndWait();
    Close();
    hasConnected_ = false;
    badEnd_.reset();
    const QString path = QString::fromStdString(DebugSocketPath(folder.toStdString(), linkId));
    QLocalServer::removeServer(path);
    return server_.listen(path);
}

void LocalDebugLink::Close() {
    server_.close();
    DropStream();
}

bool LocalDebugLink::AttachRuntime(std::shared_ptr<plat::Process> process) {
    process_ = std::move(process);
    if (!process_) return false;
    output_ = std::make_unique<RuntimeOutput>(process_);
    watch_.start();
    return true;
}

void LocalDebugLink::Accept() {
    QLocalSocket* socket = server_.nextPendingConnection();
    if (!socket) return;
    hasConnected_ = true;
    socket->setReadBufferSize(readAhead);
    UseStream(*socket);
    server_.close();
}

// The last words of a process come before the news of its end.
void LocalDebugLink::Attend() {
    const auto process = process_;
    const bool hasEnded = process && process->ExitCode();
    if (server_.isListening()) server_.waitForNewConnection(0);
    bool isSound = Receive();
    if (!isSound) CutOff();
    if (!hasEnded) return;
    while (isSound && process_ == process && (AwaitBytes(0ms), HasUnreadBytes())) isSound = Receive();
    if (process_ != process) return; // told meanwhile, behind a box
    if (const int code = *process->ExitCode(); !hasConnected_ || code > firstSignal)
        badEnd_ = {code, output_->TakeBeginning(), hasConnected_};
    output_.reset();
    process_.reset();
    watch_.stop();
    Close();
    Q_EMIT Notified({DebugNotification::ProcessEnded});
}

void LocalDebugLink::CutOff() {
    if (process_) process_->Terminate();
}
