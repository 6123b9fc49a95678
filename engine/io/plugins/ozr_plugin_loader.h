// Plug-in libraries: found in the machine's settings, loaded when a script imports them, and kept until the
// context starts anew.
#pragma once

#include "engine/io/plugins/ozr_plugin_object.h"
#include "platform/base/system/library.h"

class OzrPluginLoader {
public:
    explicit OzrPluginLoader(OzrContext& context)
        : api(std::make_shared<PluginApi>(context)), context_(context) {}

    // The path of a "plugin:" URL: a name, perhaps below the folders of its maker. True when the plug-in's
    // package is there afterwards; else an error is pending.
    bool LoadPlugin(std::string_view path);

    const std::shared_ptr<PluginApi> api;
    OzrObjectFactory factory = CreatePluginObject; // of all classes that are loaded from now on

private:
    std::shared_ptr<plat::Library> OpenLibrary(const std::string& file, const OzrPluginInfo*& info);
    bool HasFreeNames(const OzrPluginInfo& info);
    bool AddClass(const OzrPluginClass& description, const OzrPackageDescriptor& package);
    void AddMessages(const std::string& plugin, const std::string& file);
    bool Fail(int error, MessageArguments arguments = {});

    OzrContext& context_;
};
