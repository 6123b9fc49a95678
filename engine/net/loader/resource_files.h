// The texts that scripts name instead of writing them out: "resource.xml" beside the script, or
// "resource.ja.xml" and the like for the user's language.
#pragma once

#include "engine/net/loader/ozr_archive_target.h"

#include <atomic>
#include <map>
#include <mutex>

class OzrContext;
class OzrRequestLoader;

class ResourceFiles {
public:
    ResourceFiles(OzrRequestLoader& loader, OzrContext& context) : loader_(loader), context_(context) {}

    // "a.b" is the element b in a.
    std::optional<std::string> Find(const OzrUrl& script, std::string_view language, std::string_view name);
    // How many texts were asked for whose file is there, but could not be fetched or read.
    int CountLost() const { return lost_; }
    void Clear();

private:
    using Document = xmlRef<xmlDocument>;
    struct File {
        std::string address; // as people name it
        Document document;   // null: there is none, or it could not be read
        bool isMissing = false;
    };
    std::optional<File> FileFor(const OzrUrl& script, std::string_view language);
    File Read(const OzrUrl& script, const OzrUrl& url);

    OzrRequestLoader& loader_;
    OzrContext& context_;
    std::atomic<int> lost_ = 0;
    std::mutex lock_;                   // several threads compile; never held during a request
    std::map<std::string, File> files_; // by URL
};
