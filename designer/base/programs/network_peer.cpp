#include "designer/base/programs/network_peer.h"

#include "platform/base/files/descriptor.h"
#include "platform/base/files/files.h"

#include <arpa/inet.h>
#include <linux/inet_diag.h>
#include <linux/netlink.h>
#include <linux/sock_diag.h>
#include <pwd.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstdio>
#include <set>
#include <sstream>
#include <vector>

namespace {

struct Owner {
    uid_t user = 0;
    unsigned long inode = 0; // none: its program has let go of it

    std::optional<uid_t> User() const { return inode ? std::optional(user) : std::nullopt; }
};

struct Connection {
    std::string address, otherAddress; // such as "0100007F:1F90"
    Owner owner;
};

struct Question {
    nlmsghdr header{sizeof(Question), SOCK_DIAG_BY_FAMILY, NLM_F_REQUEST, 0, 0};
    inet_diag_req_v2 socket{};
};

struct Answer {
    nlmsghdr header;
    inet_diag_msg socket;
};

// Asks for the peer's socket alone: the table of all takes the system ten times as long.
std::optional<Owner> AskForOwner(const SocketAddress& peer, const SocketAddress& own) {
    Question question;
    question.socket.sdiag_family = AF_INET;
    question.socket.sdiag_protocol = IPPROTO_TCP;
    inet_diag_sockid& id = question.socket.id;
    id.idiag_src[0] = inet_addr(peer.host.c_str());
    id.idiag_dst[0] = inet_addr(own.host.c_str());
    id.idiag_sport = htons(static_cast<uint16_t>(peer.port));
    id.idiag_dport = htons(static_cast<uint16_t>(own.port));
    id.idiag_cookie[0] = id.idiag_cookie[1] = INET_DIAG_NOCOOKIE;

    const plat::Descriptor link(socket(AF_NETLINK, SOCK_DGRAM | SOCK_CLOEXEC, NETLINK_SOCK_DIAG));
    Answer answer;
    // Without that connection the system names who listens at the peer's port, with no port at the other end.
    if (!link || send(link.Get(), &question, sizeof question, 0) != sizeof question ||
        recv(link.Get(), &answer, sizeof answer, 0) != sizeof answer ||
        answer.header.nlmsg_type != SOCK_DIAG_BY_FAMILY || answer.socket.id.idiag_dport != id.idiag_dport)
        return {};
    return Owner{answer.socket.idiag_uid, answer.socket.idiag_inode};
}

std::vector<Connection> ReadTable(const char* name) {
    std::istringstream table(plat::ReadFile(name).value_or(""));
    std::vector<Connection> connections;
    std::string line, skipped;
    for (std::getline(table, line); std::getline(table, line);) {
        std::istringstream fields(line);
        Connection each;
        fields >> skipped >> each.address >> each.otherAddress >> skipped >> skipped >> skipped >> skipped >>
            each.owner.user >> skipped >> each.owner.inode;
        if (fields) connections.push_back(std::move(each));
    }
    return connections;
}

std::string PortEnding(int port) {
    char ending[8];
    std::snprintf(ending, sizeof ending, ":%04X", static_cast<unsigned>(port) & 0xFFFF);
    return ending;
}

std::string Ending(const SocketAddress& address) {
    char text[16];
    std::snprintf(text, sizeof text, "%08X", static_cast<unsigned>(inet_addr(address.host.c_str())));
    return text + PortEnding(address.port);
}

std::optional<uid_t> FindInTable(const SocketAddress& peer, const SocketAddress& own) {
    const std::string peerEnding = Ending(peer), ownEnding = PortEnding(own.port);
    bool knowsServer = false;
    std::set<std::optional<uid_t>> users;
    for (const char* name : {"/proc/net/tcp", "/proc/net/tcp6"}) { // the second has the peers of both kinds
        for (const Connection& each : ReadTable(name)) {
            knowsServer |= each.address.ends_with(ownEnding);
            if (each.address.ends_with(peerEnding) && each.otherAddress.ends_with(ownEnding))
                users.insert(each.owner.User());
        }
    }
    if (!users.empty()) return users.size() == 1 ? *users.begin() : std::nullopt;
    // Some containers do not tell. A peer that has gone again may have been anybody.
    const bool isUnknown = !knowsServer && peer.host.starts_with("127.");
    return isUnknown ? std::optional(getuid()) : std::nullopt;
}

} // namespace

NetworkPeer NetworkPeer::Find(const SocketAddress& peer, const SocketAddress& own) {
    const std::optional<Owner> owner = AskForOwner(peer, own);
    return {peer.host, owner ? owner->User() : FindInTable(peer, own)};
}

bool NetworkPeer::IsThisUser() const {
    return user == getuid();
}

std::string NetworkPeer::ToString() const {
    if (!user || IsThisUser()) return address;
    const passwd* account = getpwuid(*user);
    return address + " (" + (account ? account->pw_name : std::to_string(*user)) + ')';
}
