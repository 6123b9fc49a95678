#include "designer/debug/server/local_connections.h"

#include "platform/base/files/files.h"

#include <arpa/inet.h>
#include <unistd.h>
#include <vector>

#include <cstdio>
#include <sstream>

namespace {

struct Connection {
    std::string address, otherAddress; // such as "0100007F:1F90"
    unsigned long user = 0, inode = 0; // no inode: its program has let go of it
};

std::vector<Connection> ReadTable(const char* name) {
    std::istringstream table(plat::ReadFile(name).value_or(""));
    std::vector<Connection> connections;
    std::string line, skipped;
    for (std::getline(table, line); std::getline(table, line);) {
        std::istringstream fields(line);
        Connection each;
        fields >> skipped >> each.address >> each.otherAddress >> skipped >> skipped >> skipped >> skipped >>
            each.user >> skipped >> each.inode;
        if (fields) connections.push_back(std::move(each));
    }
    return connections;
}

std::string PortEnding(int port) {
    char ending[8];
    std::snprintf(ending, sizeof ending, ":%04X", static_cast<unsigned>(port) & 0xFFFF);
    return ending;
}

std::string Ending(const std::string& address, int port) {
    char text[16];
    std::snprintf(text, sizeof text, "%08X", static_cast<unsigned>(inet_addr(address.c_str())));
    return text + PortEnding(port);
}

} // namespace

bool IsOfThisUser(const std::string& peerAddress, int peerPort, int ownPort) {
    const std::string peer = Ending(peerAddress, peerPort), own = PortEnding(ownPort);
    bool knowsServer = false, isFound = false;
    for (const char* name : {"/proc/net/tcp", "/proc/net/tcp6"}) { // the second has the peers of both kinds
        for (const Connection& each : ReadTable(name)) {
            knowsServer |= each.address.ends_with(own);
            if (!each.address.ends_with(peer) || !each.otherAddress.ends_with(own)) continue;
            if (each.user != getuid() || each.inode == 0) return false;
            isFound = true;
        }
    }
    // A peer that has gone again may have been anybody.
    return isFound || !knowsServer;
}
