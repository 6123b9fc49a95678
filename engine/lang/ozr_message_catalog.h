// The messages that one context can show: those of its language and those of its plug-ins.
#pragma once

#include "engine/lang/ozr_lang_context.h"

class OzrMessageCatalog : public IOzrMessages {
public:
    explicit OzrMessageCatalog(const OzrLangContext& language) : language_(language) {}

    // The text of a message; one that says so when there is none.
    std::string Format(std::string_view catalogue, int code, MessageArguments arguments = {}) override;

    // A plug-in's message file, read when a text is first asked for. A name that has a file keeps it.
    void AddCatalogue(std::string_view name, const std::string& diskName);
    void RemovePackageCatalogues();

private:
    struct Catalogue {
        std::string name, file;
        std::unique_ptr<MessageTexts> texts; // null until first used
    };

    Catalogue* FindCatalogue(std::string_view name);
    const std::string* FindPluginMessage(std::string_view catalogue, int code);

    const OzrLangContext& language_;
    std::mutex mutex_; // guards the plug-ins' files
    std::vector<Catalogue> catalogues_;
};
