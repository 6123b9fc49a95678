// What scripts get when they run inside the designer and ask for a URL.
#pragma once

#include "designer/debug/server/archive_source.h"
#include "engine/net/loader/request_resolver.h"

class SourceFiles;

// Files of the disk and of the projects, and what has been fetched before. All else is empty, with a warning.
class CRequestResolver : public IOzrRequestResolver {
public:
    // For the scripts of that project, which may be gone before they are.
    CRequestResolver(std::shared_ptr<ServedWorkspace> workspace, const CProject* project,
                     std::shared_ptr<SourceFiles> sources = {});

    std::unique_ptr<IOzrRequestTarget> Resolve(const std::string& method, const OzrUrl& url,
                                               OzrContext* context) override;

protected:
    virtual void ReadFile(const QString& path, IOzrResponse& response);
    virtual void AnswerOutside(const std::string& method, IOzrResponse& response, OzrContext* context);

    const std::shared_ptr<ServedWorkspace> workspace_;

private:
    void Answer(const std::string& method, IOzrResponse& response, OzrContext* context);

    const CProject* const project_;
    const std::shared_ptr<SourceFiles> sources_; // that it has read; null: nobody asks
    const QString warning_;
};

// For the archives whose classes a project uses: it asks the network, and keeps what it gets for the others.
class CRequestResolverP : public CRequestResolver {
public:
    CRequestResolverP(ArchiveSource source, const CProject* project)
        : CRequestResolver(source.workspace, project), source_(std::move(source)) {}

private:
    void ReadFile(const QString& path, IOzrResponse& response) override;
    void AnswerOutside(const std::string& method, IOzrResponse& response, OzrContext* context) override;

    const ArchiveSource source_;
};
