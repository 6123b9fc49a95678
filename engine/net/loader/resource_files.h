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
    struct File {
        std::string address; // as people name it
        Document document;   // null: it could not be read
    };
    std::optional<File> FileFor(const OzrUrl& script, std::string_view language);
    Document Read(const OzrUrl& script, const OzrUrl& file);

    OzrRequestLoader& loader_;
    std::mutex lock_;                   // several threads compile; never held during a request
    std::map<std::string, File> files_; // by URL
};
