#include "device/program/single_instance.h"

#include "platform/base/files/files.h"

#include <QCryptographicHash>
#include <QSocketNotifier>
#include <QTimer>
#include <filesystem>
#include <thread>

#include <fcntl.h>
#include <sys/file.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

using namespace std::chrono_literals;

namespace {

struct Address {
    explicit Address(const std::string& name) {
        fits = (name + ".sock").copy(socket.sun_path, sizeof socket.sun_path) < sizeof socket.sun_path;
    }
    const sockaddr* Get() const { return reinterpret_cast<const sockaddr*>(&socket); }

    sockaddr_un socket{.sun_family = AF_UNIX};
    bool fits;
};

plat::Descriptor NewSocket() {
    return plat::Descriptor(socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0));
}

bool MakePrivateFolder(const std::string& folder) {
    mkdir(folder.c_str(), 0700);
    struct stat status{};
    return lstat(folder.c_str(), &status) == 0 && S_ISDIR(status.st_mode) && status.st_uid == getuid() &&
           (status.st_mode & (S_IWGRP | S_IWOTH)) == 0;
}

bool Send(const Address& address, const std::string& line) {
    const plat::Descriptor connection = NewSocket();
    return connect(connection.Get(), address.Get(), sizeof address.socket) == 0 &&
           plat::IsSameUser(connection.Get()) &&
           send(connection.Get(), line.data(), line.size(), MSG_NOSIGNAL) == std::ssize(line);
}

} // namespace

struct SingleInstance::Caller {
    explicit Caller(plat::Descriptor accepted)
        : connection(std::move(accepted)), notifier(connection.Get(), QSocketNotifier::Read) {}

    plat::Descriptor connection;
    QSocketNotifier notifier;
    std::string received;
};

std::string SingleInstance::UsualName() {
    const std::string runtime = qgetenv("XDG_RUNTIME_DIR").toStdString();
    const std::string folder =
        runtime.empty() ? plat::TempRoot() + "/yox-" + std::to_string(getuid()) : runtime + "/yox";
    if (!MakePrivateFolder(folder)) return {};
    std::error_code error;
    const QByteArray identity = QByteArray(std::filesystem::read_symlink("/proc/self/exe", error).c_str()) +
                                '\n' + qgetenv("DISPLAY") + '\n' + qgetenv("WAYLAND_DISPLAY");
    return folder + "/yoxbrowser-" +
           QCryptographicHash::hash(identity, QCryptographicHash::Sha256).toHex().left(16).toStdString();
}

SingleInstance::SingleInstance(std::string name) : name_(std::move(name)) {}

SingleInstance::~SingleInstance() {
    StopListening();
}

void SingleInstance::StopListening() {
    notifier_.reset();
    if (listener_) unlink(Address(name_).socket.sun_path);
    listener_.Close();
}

// The lock goes with its process however that ends, so a socket without it is a leftover.
bool SingleInstance::Claim() {
    lock_ = plat::Descriptor(open((name_ + ".lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600));
    if (lock_ && flock(lock_.Get(), LOCK_EX | LOCK_NB) != 0) return false;
    const Address address(name_);
    unlink(address.socket.sun_path);
    listener_ = NewSocket();
    if (bind(listener_.Get(), address.Get(), sizeof address.socket) != 0 ||
        listen(listener_.Get(), SOMAXCONN) != 0)
        listener_.Close();
    return true;
}

bool SingleInstance::ClaimOrSend(const std::string& line) {
    constexpr int searches = 40;
    const Address address(name_);
    if (name_.empty() || !address.fits) return true;
    for (int i = 0; i < searches; i++) {
        if (Claim()) return true;
        if (Send(address, line + '\n')) return false;
        std::this_thread::sleep_for(250ms);
    }
    return true;
}

void SingleInstance::Listen(std::function<void(const std::string& line)> onLine) {
    onLine_ = std::move(onLine);
    if (!listener_) return;
    notifier_ = std::make_unique<QSocketNotifier>(listener_.Get(), QSocketNotifier::Read);
    QObject::connect(notifier_.get(), &QSocketNotifier::activated, [this] { Accept(); });
}

void SingleInstance::Accept() {
    plat::Descriptor accepted(accept4(listener_.Get(), nullptr, nullptr, SOCK_CLOEXEC | SOCK_NONBLOCK));
    if (!accepted || !plat::IsSameUser(accepted.Get())) return;
    Caller& caller = callers_.emplace_back(std::move(accepted));
    QObject::connect(&caller.notifier, &QSocketNotifier::activated, [this, &caller] { Read(caller); });
    Read(caller); // most have spoken already, and so they are heard in their order
}

void SingleInstance::Read(Caller& caller) {
    constexpr size_t longest = 1 << 20;
    char piece[4096];
    ssize_t count = 0;
    while (caller.received.size() < longest &&
           (count = read(caller.connection.Get(), piece, sizeof piece)) > 0)
        caller.received.append(piece, static_cast<size_t>(count));
    const size_t end = caller.received.find_first_of("\r\n");
    if (end == std::string::npos && count < 0 && (errno == EAGAIN || errno == EINTR)) return;
    caller.notifier.setEnabled(false);
    // Later: this runs inside the caller's notifier, and the line may open a dialog.
    QTimer::singleShot(0, notifier_.get(), [this, &caller, end] {
        const std::string line = caller.received.substr(0, end);
        callers_.remove_if([&caller](const Caller& each) { return &each == &caller; });
        if (line.size() < longest) onLine_(line);
    });
}
