// The texts that scripts name instead of writing them out: "resource.xml" beside the script, or
// "resource.ja.xml" and the like for the user's language.
#pragma once

#include "engine/net/loader/ozr_archive_target.h"

#include <map>
#include <mutex>

class OzrRequestLoader;

class ResourceFiles {
public:
    explicit ResourceFiles(OzrRequestLoader& loader) : loader_(loader) {}

    // "a.b" is the element b in a.
    std::optional<std::string> Find(const OzrUrl& script, std::string_view language, std::string_view name);
    void Clear();

private:
    using Document = xmlRef<xmlDocument>;
    Document FileFor(const OzrUrl& script, std::string_view language);

    OzrRequestLoader& loader_;
    std::mutex lock_;                       // several threads compile; never held during a request
    std::map<std::string, Document> files_; // by URL; null for those that could not be read
};
