#include "engine/net/sockets/name_lookup.h"

#include "engine/net/sockets/socket_errors.h"
#include "platform/base/files/descriptor.h"
#include "platform/base/system/stop_signal.h"

#include <netdb.h>
#include <poll.h>
#include <unistd.h>

#include <cerrno>
#include <climits>
#include <cstring>
#include <memory>
#include <mutex>
#include <thread>

namespace {

NameLookup AskSystem(const std::string& host, int port, int flags) {
    addrinfo wanted{};
    wanted.ai_socktype = SOCK_STREAM;
    wanted.ai_flags = flags | AI_NUMERICSERV;
    addrinfo* found = nullptr;
    const int code = getaddrinfo(host.c_str(), std::to_string(port).c_str(), &wanted, &found);
    if (code != 0)
        return {code == EAI_SYSTEM ? socket_error::FromErrno(errno) : socket_error::FromLookup(code), {}, {}};
    const std::unique_ptr<addrinfo, void (*)(addrinfo*)> owner(found, freeaddrinfo);
    NameLookup answer;
    if (found->ai_canonname) answer.officialName = found->ai_canonname;
    for (const addrinfo* entry = found; entry; entry = entry->ai_next) {
        HostAddress address;
        std::memcpy(&address.socket, entry->ai_addr, entry->ai_addrlen);
        address.length = entry->ai_addrlen;
        answer.addresses.push_back(address);
    }
    return answer;
}

struct PendingLookup {
    plat::StopSignal isDone;
    std::mutex lock;
    NameLookup answer;
};

} // namespace

NameLookup LookUpHost(const std::string& host, int port, std::chrono::milliseconds time,
                      std::initializer_list<const plat::StopSignal*> signals) {
    NameLookup numeric = AskSystem(host, port, AI_NUMERICHOST);
    if (numeric.error == 0) return numeric;
    const auto pending = std::make_shared<PendingLookup>();
    std::thread([pending, host, port] {
        NameLookup answer = AskSystem(host, port, AI_CANONNAME);
        {
            const std::lock_guard guard(pending->lock);
            pending->answer = std::move(answer);
        }
        pending->isDone.Set();
    }).detach();
    const plat::WaitResult result = plat::WaitFor(pending->isDone.Descriptor(), POLLIN, time, signals);
    if (result == plat::WaitResult::TimedOut) return {socket_error::timedOut, {}, {}};
    if (result == plat::WaitResult::Stopped) return {socket_error::interrupted, {}, {}};
    const std::lock_guard guard(pending->lock);
    return pending->answer;
}

const std::string& MachineName() {
    static const std::string name = [] {
        char own[HOST_NAME_MAX + 1] = "";
        gethostname(own, sizeof own);
        const NameLookup lookup = LookUpHost(own, 0, std::chrono::seconds(5));
        return lookup.officialName.empty() ? std::string(own) : lookup.officialName;
    }();
    return name;
}
