// The certificates by which this side can prove to servers who it is. An administrator or the user names
// their files in the settings under "Software\Vyrn Software\ClientCertificates"; passphrases stay in memory.
#pragma once

#include "engine/net/sockets/tls_identity.h"
#include "engine/net/url/script_origin.h"

#include <map>
#include <mutex>
#include <optional>
#include <vector>

// Somebody from another server without leave to use what the user is to this one: a name and password that he
// has typed, or a certificate.
struct Stranger {
    ScriptOrigin origin;
    bool isRefused = false; // else the user can be asked
};
using Strangers = std::vector<Stranger>;

class ClientCertificates {
public:
    // A connection to which no certificate for all servers is shown when a redirect has led there.
    struct Peer {
        OzrUrl server;
        bool isRedirected = false;
        Strangers strangers = {}; // whom it serves
    };
    struct Offer {
        std::string name; // in the settings
        bool isLocked = false;
    };
    struct Answer {
        std::string shown;             // the name; empty: none
        std::vector<Offer> candidates; // more than one, or a locked one
        bool mustAsk = false;          // the user, before the connection can go on
        Strangers strangers;           // and that for them
    };

    // While the connection waits.
    Answer ShowOn(SSL* connection, const Peer& peer, bool canAsk);

    // What the user says; false when the passphrase is wrong. No name: this server gets none.
    bool Choose(const OzrUrl& server, const std::string& name, const std::string& passphrase);
    void Forget(const OzrUrl& server); // what was chosen
    void ForgetChoices();

    std::string UnusableEntries(); // their names, for people

private:
    struct Entry {
        std::string name, file, keyFile;
        std::optional<OzrUrl> server; // none: for all
        std::vector<OzrUrl> friends;  // other servers whose applications need no leave
        TlsIdentity identity = {};
        TlsIdentity::State state = TlsIdentity::State::Locked;

        bool Serves(const Peer& peer) const;
        Strangers StrangersIn(const Peer& peer) const;
    };
    void Read();
    Entry* Find(const std::string& name);

    std::mutex lock_;
    std::vector<Entry> entries_;
    std::map<std::string, std::string> chosen_; // by the server's origin
};

// What a connection does when its server demands a certificate. Servers may do so at any time.
struct CertificateDemand {
    std::shared_ptr<ClientCertificates> known; // null: it shows none
    ClientCertificates::Peer peer;
    bool canAsk = false;
    std::optional<ClientCertificates::Answer> answer = {}; // none: nothing was demanded
};
