// A runtime's connection to its designer. One thread receives; any may send.
#pragma once

#include "engine/debug/debug_protocol.h"
#include "platform/base/files/descriptor.h"
#include "platform/base/system/stop_signal.h"

#include <memory>
#include <mutex>

class DesignerConnection {
public:
    // Null when nobody listens, or who does is no designer.
    static std::unique_ptr<DesignerConnection> OfLocal(const std::string& path);
    static std::unique_ptr<DesignerConnection> OfHost(const std::string& host, int port);

    explicit DesignerConnection(plat::Descriptor socket) : socket_(std::move(socket)) {}

    std::optional<DebugCommand> Receive(); // no value: the designer has gone, or StopReceiving was called
    void StopReceiving() { stop_.Set(); }
    bool Send(const DebugNotification& notification);

private:
    using Time = std::optional<std::chrono::milliseconds>;

    bool ShakeHands();
    std::optional<std::string> Read(size_t count, Time time);
    bool Write(std::string_view bytes);

    plat::Descriptor socket_;
    plat::StopSignal stop_;
    std::mutex sending_;
};
