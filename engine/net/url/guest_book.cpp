#include "engine/net/url/guest_book.h"

#include "platform/base/files/settings.h"
#include "platform/base/text/codepage.h"

#include <algorithm>

namespace {

constexpr std::u16string_view guests = u"Guests", fileUsers = u"FileUsers";

std::optional<plat::SettingsKey> OpenPage(std::u16string_view book, const ScriptOrigin& server,
                                          bool creates) {
    return plat::SettingsKey::Open(u"Software\\Vyrn Software\\yoxbrowser\\4.1\\Settings\\" +
                                       std::u16string(book) + u'\\' + plat::WideFromUtf8(server.StoreName()),
                                   creates);
}

std::u16string NameOf(const ScriptOrigin& origin) {
    return plat::WideFromUtf8(origin.StoreName());
}

void Write(std::u16string_view book, const ScriptOrigin& server, const ScriptOrigin& guest) {
    const auto known = OpenPage(book, server, false);
    if (known && known->Get(NameOf(guest))) return;
    if (auto page = OpenPage(book, server, true)) page->Set(NameOf(guest), 1u);
}

std::pair<std::string, std::string> PlaceOf(const OzrUrl& server, const ScriptOrigin& guest) {
    return {ScriptOrigin(server).StoreName(), guest.StoreName()};
}

} // namespace

std::optional<bool> GuestBook::MayUse(const OzrUrl& server, const ScriptOrigin& guest) const {
    {
        const std::lock_guard guard(lock_);
        const auto answer = ofThisRun_.find(PlaceOf(server, guest));
        if (answer != ofThisRun_.end()) return answer->second;
    }
    const auto page = OpenPage(guests, ScriptOrigin(server), false);
    return page && page->Get(NameOf(guest)) ? std::optional(true) : std::nullopt;
}

// What the settings cannot take holds at least for this run.
void GuestBook::Answer(const OzrUrl& server, const ScriptOrigin& guest, bool isAllowed, bool isForGood) {
    if (isAllowed && isForGood) Write(guests, ScriptOrigin(server), guest);
    const std::lock_guard guard(lock_);
    ofThisRun_[PlaceOf(server, guest)] = isAllowed;
}

void GuestBook::SignOut() {
    const std::lock_guard guard(lock_);
    std::erase_if(ofThisRun_, [](const auto& each) { return each.second; });
}

bool GuestBook::HaveOthersUsedFiles(const ScriptOrigin& owner, const ScriptOrigin& application) const {
    const auto page = OpenPage(fileUsers, owner, false);
    return page && std::ranges::any_of(page->Names(), [&](const std::u16string& each) {
               return each != NameOf(application);
           });
}

void GuestBook::NoteFileUser(const ScriptOrigin& owner, const ScriptOrigin& application) const {
    Write(fileUsers, owner, application);
}
