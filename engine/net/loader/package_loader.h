// What scripts load and run by URL: other scripts, packages, archives with their start-up, data. Everything
// runs inside the call or instruction that asked for it.
#pragma once

#include "engine/net/http/background_requests.h"
#include "engine/net/loader/import_record.h"
#include "engine/net/loader/ozr_request_loader.h"

class OzrPackageLoader : public IScriptLoader {
public:
    explicit OzrPackageLoader(OzrContext& context) : requests(context), context_(context) {}
    static OzrPackageLoader* Of(OzrContext& context) {
        return dynamic_cast<OzrPackageLoader*>(context.loader.get());
    }

    bool CallMethod(OzrObject& object, int method, std::span<OzrData> arguments, OzrData& result) override;
    bool ImportPackage(std::string_view name) override;
    bool ImportUrl(std::string_view url, std::optional<std::string_view> version) override;
    std::optional<std::string> ResourceText(std::string_view scriptUrl, std::string_view name) override {
        return requests.GetResourceText(scriptUrl, name);
    }
    void Reset() override;

    // Methods of objects. The first argument is the URL; with more of them they are posted. The object is
    // `this` in the script that is loaded.
    bool ExecuteGet(OzrObject& self, std::span<OzrData> arguments, ContentKind scriptKind,
                    bool notifiesAfterSend = false);
    bool RunUrl(OzrObject& self, std::span<OzrData> arguments);      // also an archive is a script
    bool PreloadUrl(OzrObject& self, std::span<OzrData> arguments);  // only compiles it
    bool PrefetchUrl(OzrObject& self, std::span<OzrData> arguments); // only keeps it in the cache
    bool LoadCsv(OzrObject& array, std::span<OzrData> arguments);

    // What those arguments ask for; none with an error pending.
    std::optional<OzrRequest> RequestFor(OzrObject& self, std::span<OzrData> arguments) const;

    bool ImportUrl(const OzrUrl& url, std::optional<std::string_view> version);
    bool ImportPackage(const OzrUrl& url, const std::string& name);

    bool IsArchive(const OzrUrl& url) const;

    OzrRequestLoader requests;
    BackgroundRequests background;                  // of scripts
    std::function<bool(const OzrUrl&)> loadPlugin;  // none: there are no plug-ins
    std::function<void(const OzrUrl&)> onNoStartUp; // an archive that was to be run has named no script

private:
    bool RunScript(const LoadedFile& script, const OzrData& self);
    bool Mount(LoadedFile& archive);
    bool IsMountedAs(const OzrUrl& archive, std::optional<std::string_view> version);
    bool ImportArchive(const OzrUrl& url, std::optional<std::string_view> version);
    std::optional<OzrUrl> AddressOf(const OzrUrl& url);
    bool LoadPackage(const OzrUrl& url, const std::string& name);
    bool RunImportedCode(LoadedFile& script, const std::string& name);
    bool ReadProject(const OzrUrl& archive, bool startsUp);
    bool Fail(int error, MessageArguments arguments = {}) const;

    OzrContext& context_;
    ImportRecord imports_{context_, requests.notices};
};

bool IsArchiveExtension(std::string_view extension);
