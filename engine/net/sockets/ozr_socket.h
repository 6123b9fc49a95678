// A TCP connection, plain or with TLS. Calls wait, but never longer than their time, and end when a stop
// signal comes.
#pragma once

#include "engine/net/sockets/io_step.h"
#include "platform/base/files/descriptor.h"

#include <array>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

class TlsStream;
struct CertificateDemand;
class TlsTrust;

class OzrSocket {
public:
    using Time = std::optional<std::chrono::milliseconds>; // none: as long as it takes

    enum class State { Closed = 0, Connected = 1, Listening = 2, Accepted = 3 };

    static constexpr size_t longestLine = 65536;
    static constexpr char everyAddress[] = "0.0.0.0", loopback[] = "127.0.0.1";

    OzrSocket();
    ~OzrSocket();
    OzrSocket(const OzrSocket&) = delete;
    OzrSocket& operator=(const OzrSocket&) = delete;

    // The only way to end a call from another thread: it then fails with socket_error::interrupted. The
    // signals must outlive the socket; accepted sockets watch them too.
    void StopOn(const plat::StopSignal* first, const plat::StopSignal* second = nullptr);

    bool Connect(const std::string& host, int port, std::chrono::milliseconds time); // port 0 means 80
    bool StartTls(const std::string& host, const TlsTrust& trust, std::chrono::milliseconds time,
                  CertificateDemand demand);
    const CertificateDemand* GetDemand() const; // null: the server has demanded no certificate
    bool Listen(int port, const std::string& address = everyAddress); // port 0 takes a free one
    std::unique_ptr<OzrSocket> Accept();
    void Close();

    // Says nothing about a peer that closed the connection in good order.
    bool IsAlive() const;
    // Open, with nothing to read: fit for the next request. What it finds is lost.
    bool IsQuiet();

    // A line without its end; the time counts for each wait. Fails without an error when the peer has closed
    // the connection, and with http_error::tooLarge for a longer line.
    bool ReadLine(std::string& line, Time time, size_t longest = longestLine);
    bool WasLineCut() const { return wasLineCut_; } // the last one ended with the connection

    // True with 0 bytes: the peer has closed the connection, or the time is over and the error says so.
    bool Receive(char* bytes, size_t size, size_t& count, Time time);
    bool SendAll(std::string_view bytes, Time time = std::nullopt);

    int GetError() const { return error_; }
    std::string GetReason() const; // of an error in TLS, in English
    const std::string& GetPeer() const { return peer_; }
    int GetPort() const { return port_; }
    std::string GetOwnAddress() const; // the one that an accepted peer has called

private:
    bool Fail(int error);
    bool ConnectTo(const struct HostAddress& address, std::chrono::milliseconds time);
    bool WaitUntilReady(short events, Time time);
    bool Try(const std::function<IoStep()>& move, Time time, IoStep& step);
    bool FillBuffer(Time time);
    IoStep ReadOnce(char* bytes, size_t size);
    IoStep WriteOnce(std::string_view bytes);

    plat::Descriptor descriptor_;
    std::unique_ptr<TlsStream> tls_;
    State state_ = State::Closed;
    int error_ = 0;
    bool wasLineCut_ = false;
    int port_ = 0;
    std::string peer_;
    std::array<const plat::StopSignal*, 2> signals_{};
    std::array<char, 8192> buffer_; // received, not yet asked for
    size_t bufferStart_ = 0, bufferEnd_ = 0;
};
