// A class that a plug-in library describes, as the class manager wants it.
#pragma once

#include "engine/io/plugins/plugin_api.h"

#include <deque>

class PluginClass {
public:
    // The library's functions and texts stay where they are: whoever registers the class keeps the library.
    // Null when the library has no value for one of its constants.
    static std::shared_ptr<const PluginClass> Read(const OzrPluginClass& description,
                                                   std::shared_ptr<PluginApi> api);
    // The one that a script's class derives from, or the class's own.
    static const PluginClass& Of(const OzrClassDescriptor& descriptor);

    const OzrClassEntry& Row() const { return row_; }
    const OzrPluginClass& Library() const { return library_; }
    PluginApi* Api() const { return api_.get(); }
    bool HasStaticMethods() const { return !staticMethods_.empty(); }

private:
    PluginClass(const OzrPluginClass& description, std::shared_ptr<PluginApi> api)
        : library_(description), api_(std::move(api)) {}
    bool ReadProperties();
    bool AddConstant(const OzrPluginPropertyRow& from);
    void ReadMethods();
    void ReadEvents();

    const OzrPluginClass& library_;
    const std::shared_ptr<PluginApi> api_;
    OzrClassEntry row_{};
    std::vector<OzrPropertyEntry> properties_;
    std::vector<OzrConstantEntry> constants_;
    std::deque<std::string> constantTexts_;
    std::vector<OzrMethodEntry> methods_, staticMethods_;
    std::vector<OzrEventEntry> events_;
};
