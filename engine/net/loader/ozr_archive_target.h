// A mounted archive: it answers requests for its members in place of the host.
#pragma once

#include "engine/archive/arc_extractor.h"
#include "engine/net/loader/request_resolver.h"

#include "xml/dom/xml_document.h"
#include "xml/dom/xml_ref.h"

#include <functional>

// What the archive's "project.xml" says of it.
struct OzaInfo {
    std::string description, company, copyright, ozaVersion, ozrVersion, comment, version;
};

class OzrArchiveResponse : public IOzrResponse {
public:
    using IOzrResponse::IOzrResponse;
};

class OzrArchiveTarget {
public:
    explicit OzrArchiveTarget(OzrUrl url) : url_(std::move(url)) {}
    // Without an image, for hosts that serve the other files one by one.
    OzrArchiveTarget(OzrUrl url, std::string manifest)
        : url_(std::move(url)), manifest_(std::move(manifest)) {}

    bool OpenImage(std::string image); // false for what is no archive

    // Status 404 for a member that is not there; null when the host has to answer.
    std::unique_ptr<OzrArchiveResponse> Send(std::string_view member);

    const OzaInfo* GetInfo(); // null when the archive has none
    const OzrUrl& GetUrl() const { return url_; }

    std::function<void()> onDamaged; // a member cannot be unpacked; on the thread of the request

private:
    void Fill(OzrArchiveResponse& response, std::string_view member);

    OzrUrl url_;
    std::optional<std::string> manifest_;
    std::optional<OzaInfo> info_;
    CArcExtractor extractor_;
};

// Null for text that is no XML.
xmlRef<xmlDocument> ParseXml(const std::string& text);
