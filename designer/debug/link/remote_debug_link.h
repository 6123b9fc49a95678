// To a runtime on a device, which connects over TCP. One at a time; others wait for their turn.
#pragma once

#include "designer/base/programs/network_peer.h"
#include "designer/debug/link/debug_link.h"

#include <QTcpServer>
#include <QTcpSocket>
#include <functional>
#include <map>

class RemoteDebugLink : public DebugLink {
public:
    RemoteDebugLink();
    ~RemoteDebugLink() override;

    bool Open(int port); // 0: any free one
    void Close();
    int Port() const { return server_.serverPort(); } // 0 while closed

    // Asked once for each peer while the link is open. Until it says yes, nothing but the handshake
    // passes.
    std::function<bool(const NetworkPeer& peer)> mayConnect;
    const NetworkPeer& Peer() const { return peer_; } // the last that was connected

    bool AttachRuntime(const QString& url);

    bool IsRemote() const override { return true; }
    bool IsReady() const override { return IsRunning(); }
    bool IsRunning() const override { return stage_ == Stage::Connected; }

private:
    enum class Stage { Listening, Challenge, Confirmation, Asking, Connected };

    void AcceptNext();
    void ShakeHands();
    void AskUser();
    void Disconnect();
    void Attend() override;
    void CutOff() override;

    QTcpServer server_;
    QPointer<QTcpSocket> socket_;
    Stage stage_ = Stage::Listening;
    QTimer silence_; // of a peer in the handshake
    NetworkPeer peer_;
    std::map<NetworkPeer, bool> answers_;
};
