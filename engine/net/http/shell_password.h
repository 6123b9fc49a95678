// Asks the user to sign in at a server. Answer 1: with the name and password that the host has filled in.
// When there are certificates, the server wants one of them: its name, and its passphrase.
#pragma once

#include "engine/net/sockets/client_certificates.h"
#include "engine/vm/context/shell_messages.h"

#include <optional>

struct ShellPasswd : ShellMessage {
    explicit ShellPasswd(OzrUrl asked) : ShellMessage(ShellMessageKind::Password), url(std::move(asked)) {}

    static constexpr int SignedIn = 1;

    const OzrUrl url;
    bool isAtProxy = false;  // the URL is the proxy's
    bool wasRefused = false; // what the user has said last
    std::string userName, password;
    std::vector<ClientCertificates::Offer> certificates;

    std::optional<std::string>
        asker;                 // whose application it is; none: the server's own, empty: this machine's
    bool asksForLeave = false; // to use what the user has at the server: he types nothing
};
