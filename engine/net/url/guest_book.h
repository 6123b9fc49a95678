// The applications of other servers that use what the user has at one: his sign-in, his certificate, and the
// files that its scripts keep for him. What he allows holds for good, and what he refuses until the program
// ends: a stray Enter may have done that.
#pragma once

#include "engine/net/url/script_origin.h"

#include <map>
#include <mutex>
#include <optional>

class GuestBook {
public:
    // None: the user has not been asked.
    std::optional<bool> MayUse(const OzrUrl& server, const ScriptOrigin& guest) const;
    void Answer(const OzrUrl& server, const ScriptOrigin& guest, bool isAllowed, bool isForGood);
    void SignOut(); // ends what was allowed for this run only

    // Of the files that the scripts of one server keep.
    bool HaveOthersUsedFiles(const ScriptOrigin& owner, const ScriptOrigin& application) const;
    void NoteFileUser(const ScriptOrigin& owner, const ScriptOrigin& application) const;

private:
    mutable std::mutex lock_;
    std::map<std::pair<std::string, std::string>, bool> ofThisRun_; // by server and guest
};
