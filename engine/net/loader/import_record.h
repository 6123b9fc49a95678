// What scripts have imported, and from where. A name is loaded once; this tells what a later import of the
// same name does not bring.
#pragma once

#include "engine/net/loader/load_notices.h"
#include "engine/net/url/ozr_url.h"

#include <map>
#include <optional>

class ImportRecord {
public:
    ImportRecord(OzrContext& context, LoadNotices& notices) : context_(context), notices_(notices) {}

    void OnBegin(const std::string& name, const OzrUrl& asked);
    void OnAnswered(const std::string& name, const OzrUrl& answering); // a redirect may have led elsewhere
    // With the import's error pending; some of it may have been loaded, and stays.
    void OnFailed(const std::string& name);
    // It is there already, and is not loaded again.
    void OnKnown(const std::string& name, const OzrUrl& asked);
    void Clear();

private:
    struct Import {
        OzrUrl asked, answering;
        std::optional<OzrUrl> failed; // the innermost import that has ended it
    };

    OzrContext& context_;
    LoadNotices& notices_;
    std::map<std::string, Import> imports_; // by names in small letters
    OzrUrl failed_;                         // the innermost import that the last error has ended,
    std::string error_;                     // which goes on to the imports around it
};
