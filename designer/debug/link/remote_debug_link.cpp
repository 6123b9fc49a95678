#include "designer/debug/link/remote_debug_link.h"

#include "engine/debug/silent_peer.h"

#include <algorithm>
#include <utility>

using namespace std::chrono_literals;

namespace {

constexpr std::chrono::milliseconds longestSilence = 30s;

} // namespace

RemoteDebugLink::RemoteDebugLink() {
    connect(&server_, &QTcpServer::newConnection, this, &RemoteDebugLink::AcceptNext);
    silence_.setSingleShot(true);
    silence_.callOnTimeout(this, &RemoteDebugLink::Disconnect);
}

RemoteDebugLink::~RemoteDebugLink() {
    const QSignalBlocker silent(this);
    Close();
}

bool RemoteDebugLink::Open(int port) {
    Close();
    return port >= 0 && port <= 0xFFFF && server_.listen(QHostAddress::AnyIPv4, static_cast<quint16>(port));
}

void RemoteDebugLink::Close() {
    server_.close();
    answers_.clear();
    if (Terminate() && socket_) socket_->flush();
    Disconnect();
}

bool RemoteDebugLink::AttachRuntime(const QString& url) {
    return Send({.code = DebugCommand::AttachRuntime, .url = EncodeText(url)});
}

// A runtime speaks at once, and waits for its turn for a minute. So who is silent soon makes way for others.
void RemoteDebugLink::AcceptNext() {
    constexpr auto whenAwaited = 3000ms;
    if (stage_ == Stage::Challenge) silence_.start(std::min(silence_.remainingTimeAsDuration(), whenAwaited));
    if (stage_ != Stage::Listening || !server_.hasPendingConnections()) return;
    socket_ = server_.nextPendingConnection();
    socket_->setReadBufferSize(readAhead);
    socket_->setSocketOption(QAbstractSocket::LowDelayOption, 1);
    NoticeSilentPeer(static_cast<int>(socket_->socketDescriptor()));
    stage_ = Stage::Challenge;
    silence_.start(server_.hasPendingConnections() ? whenAwaited : longestSilence);
    UseStream(*socket_);
}

void RemoteDebugLink::ShakeHands() {
    constexpr int wordSize = 4;
    while ((stage_ == Stage::Challenge || stage_ == Stage::Confirmation) &&
           socket_->bytesAvailable() >= wordSize) {
        const uint32_t word = DecodeWord(socket_->read(wordSize).toStdString());
        const bool isChallenge = stage_ == Stage::Challenge;
        if (!isChallenge && word != 1) return Disconnect();
        socket_->write(EncodeWord(isChallenge ? ProofOf(word) : 1).data(), wordSize);
        silence_.start(longestSilence);
        stage_ = isChallenge ? Stage::Confirmation : Stage::Asking;
        if (!isChallenge) AskUser();
    }
}

void RemoteDebugLink::AskUser() {
    silence_.stop();
    const NetworkPeer peer =
        NetworkPeer::Find({socket_->peerAddress().toString().toStdString(), socket_->peerPort()},
                          {socket_->localAddress().toString().toStdString(), socket_->localPort()});
    const QPointer<QTcpSocket> asking = socket_;
    if (!answers_.contains(peer)) {
        const bool answer = mayConnect && mayConnect(peer);
        answers_[peer] = answer;
    }
    if (!asking || asking != socket_) return; // the link was closed behind the question
    if (!answers_[peer]) return Disconnect();
    peer_ = peer;
    stage_ = Stage::Connected;
    ReceiveSoon();
    Q_EMIT Notified({DebugNotification::Connected});
}

void RemoteDebugLink::Attend() {
    if (stage_ == Stage::Asking) return;
    ShakeHands();
    const QPointer<QTcpSocket> attended = socket_;
    const bool isSound = stage_ != Stage::Connected || Receive();
    if (!attended || attended != socket_) return;
    const bool hasMore = stage_ == Stage::Connected && HasUnreadBytes();
    if (!isSound || (socket_->state() != QAbstractSocket::ConnectedState && !hasMore))
        Disconnect();
    else if (hasMore)
        ReceiveSoon();
}

void RemoteDebugLink::CutOff() {
    if (socket_) socket_->abort();
}

void RemoteDebugLink::Disconnect() {
    const bool wasConnected = std::exchange(stage_, Stage::Listening) == Stage::Connected;
    silence_.stop();
    DropStream();
    if (socket_) std::exchange(socket_, nullptr)->abort();
    AcceptNext();
    if (wasConnected) Q_EMIT Notified({DebugNotification::Disconnected});
}
