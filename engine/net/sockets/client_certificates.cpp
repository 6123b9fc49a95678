#include "engine/net/sockets/client_certificates.h"

#include "engine/text/ignore_case.h"
#include "platform/base/files/settings.h"
#include "platform/base/text/codepage.h"

#include <algorithm>
#include <iterator>
#include <sstream>

using State = TlsIdentity::State;

namespace {

std::string ChoicePlace(const OzrUrl& server) {
    return LowerCase(server.GetOrigin());
}

std::vector<OzrUrl> ServersIn(const std::string& list) {
    std::istringstream words(list);
    return {std::istream_iterator<std::string>(words), {}};
}

} // namespace

bool ClientCertificates::Entry::Serves(const Peer& peer) const {
    return state != State::Unusable && (server ? server->IsSameServer(peer.server) : !peer.isRedirected);
}

Strangers ClientCertificates::Entry::StrangersIn(const Peer& peer) const {
    Strangers strangers = peer.strangers;
    for (const OzrUrl& each : friends)
        std::erase_if(strangers, [&](const Stranger& one) { return one.origin.Server().IsSameServer(each); });
    return strangers;
}

// What the user has entered comes first.
void ClientCertificates::Read() {
    if (!entries_.empty()) return;
    const std::u16string place = u"Software\\Vyrn Software\\ClientCertificates";
    for (const auto owner : {plat::SettingsOwner::User, plat::SettingsOwner::Machine}) {
        const auto key = plat::SettingsKey::Open(place, false, owner);
        if (!key) continue;
        for (const std::u16string& name : key->Names()) {
            const auto details = plat::SettingsKey::Open(place + u'\\' + name, false, owner);
            const auto detail = [&](const char16_t* what) {
                return plat::Utf8FromWide(details ? details->GetText(what).value_or(u"") : u"");
            };
            Entry entry{.name = plat::Utf8FromWide(name),
                        .file = plat::Utf8FromWide(key->GetText(name).value_or(u"")),
                        .keyFile = detail(u"key"),
                        .server = {},
                        .friends = ServersIn(detail(u"applications"))};
            if (Find(entry.name)) continue;
            if (const std::string server = detail(u"server"); !server.empty()) entry.server = OzrUrl(server);
            entry.state = entry.identity.Load(entry.file, entry.keyFile, {});
            entries_.push_back(std::move(entry));
        }
    }
}

ClientCertificates::Entry* ClientCertificates::Find(const std::string& name) {
    const auto found = std::ranges::find(entries_, name, &Entry::name);
    return found == entries_.end() ? nullptr : &*found;
}

ClientCertificates::Answer ClientCertificates::ShowOn(SSL* connection, const Peer& peer, bool canAsk) {
    const std::lock_guard guard(lock_);
    Read();
    const auto isFinal = [&](const Stranger& each) { return !canAsk || each.isRefused; };
    const auto fits = [&](const Entry& entry) {
        return entry.Serves(peer) && std::ranges::none_of(entry.StrangersIn(peer), isFinal);
    };
    Answer answer;
    std::vector<const Entry*> ready;
    for (const Entry& each : entries_) {
        if (!fits(each) || !each.identity.IsSignedByOneOf(SSL_get0_peer_CA_list(connection))) continue;
        answer.candidates.push_back({each.name, each.state == State::Locked});
        if (each.state == State::Ready) ready.push_back(&each);
    }
    const Entry* entry = nullptr;
    if (const auto chosen = chosen_.find(ChoicePlace(peer.server)); chosen != chosen_.end()) {
        entry = Find(chosen->second);
        if (entry && !fits(*entry)) entry = nullptr;
    } else if (!ready.empty() && (answer.candidates.size() == 1 || !canAsk)) {
        entry = ready.front();
    } else {
        answer.mustAsk = canAsk && !answer.candidates.empty();
    }
    if (entry) answer.strangers = entry->StrangersIn(peer);
    answer.mustAsk |= !answer.strangers.empty();
    if (entry && !answer.mustAsk && entry->identity.ShowOn(connection)) answer.shown = entry->name;
    return answer;
}

bool ClientCertificates::Choose(const OzrUrl& server, const std::string& name,
                                const std::string& passphrase) {
    const std::lock_guard guard(lock_);
    Entry* entry = Find(name);
    if (entry && entry->state == State::Locked)
        entry->state = entry->identity.Load(entry->file, entry->keyFile, passphrase);
    if (entry && entry->state == State::Locked) return false;
    chosen_[ChoicePlace(server)] = name;
    return true;
}

void ClientCertificates::Forget(const OzrUrl& server) {
    const std::lock_guard guard(lock_);
    chosen_.erase(ChoicePlace(server));
}

// Whoever comes next has to know the passphrases himself.
void ClientCertificates::ForgetChoices() {
    const std::lock_guard guard(lock_);
    chosen_.clear();
    entries_.clear();
}

std::string ClientCertificates::UnusableEntries() {
    const std::lock_guard guard(lock_);
    std::string names;
    for (const Entry& each : entries_)
        if (each.state == State::Unusable) names += (names.empty() ? "\"" : ", \"") + each.name + '"';
    return names;
}
