#include "engine/io/plugins/ozr_plugin_loader.h"

#include "engine/core/value/ozr_errors.h"
#include "platform/base/files/file_names.h"
#include "platform/base/files/settings.h"
#include "platform/base/text/codepage.h"

#include <algorithm>
#include <filesystem>

namespace {

// Where the settings list a library.
struct Listing {
    std::string key = "SOFTWARE\\Vyrn Software\\OzrPlugins";
    std::string name;
};

Listing ListingOf(std::string_view path) {
    Listing listing;
    const size_t slash = path.rfind('/');
    if (slash == 0 || slash == path.npos) {
        listing.name = path;
        return listing;
    }
    if (path[0] != '/' && path[0] != '\\') listing.key += '\\';
    listing.key += path.substr(0, slash);
    std::replace(listing.key.begin(), listing.key.end(), '/', '\\');
    listing.name = path.substr(slash + 1);
    return listing;
}

} // namespace

bool OzrPluginLoader::Fail(int error, MessageArguments arguments) {
    context_.Errors().SetError("OZR", error, arguments);
    return false;
}

bool OzrPluginLoader::LoadPlugin(std::string_view path) {
    const Listing listing = ListingOf(path);
    const std::string& name = listing.name;
    if (name.empty()) return Fail(OzrErrors::WrongUrl);
    OzrClassManager& classes = context_.Classes();
    if (const OzrPackageDescriptor* known = classes.FindPackage(name))
        return !known->IsBuiltIn() || Fail(OzrErrors::BuiltInPackage, {name});

    // Libraries run with all rights of their user, so only an administrator may list them.
    const auto key =
        plat::SettingsKey::Open(plat::FromNarrow(listing.key), false, plat::SettingsOwner::Machine);
    if (!key) return Fail(OzrErrors::PluginNotInstalled, {path});
    const auto listed = key->Get(plat::FromNarrow(name));
    const auto* fileName = listed ? std::get_if<std::u16string>(&*listed) : nullptr;
    if (!fileName) return Fail(OzrErrors::PluginNotListed, {name});
    const std::string file = plat::Utf8FromWide(*fileName);

    const OzrPluginInfo* info = nullptr;
    const auto library = OpenLibrary(file, info);
    if (!library || !HasFreeNames(*info)) return false;
    auto package = std::make_unique<OzrPackageDescriptor>();
    package->name = name;
    package->isPlugin = true;
    package->library = library;
    const OzrPackageDescriptor& registered = classes.RegisterPackage(std::move(package));
    for (uint32_t i = 0; i < info->classCount; i++)
        if (!AddClass(info->classes[i], registered)) return false;
    AddMessages(name, file);
    return true;
}

std::shared_ptr<plat::Library> OzrPluginLoader::OpenLibrary(const std::string& file,
                                                            const OzrPluginInfo*& info) {
    const std::string shown = plat::NarrowName(file);
    const auto refuse = [&](int error) { return Fail(error, {shown}), nullptr; };
    std::string whyNot;
    auto library = plat::Library::Load(file, &whyNot);
    if (!library) return Fail(OzrErrors::PluginDoesNotLoad, {shown, plat::NarrowFromUtf8(whyNot)}), nullptr;
    const auto describe = library->Find<const OzrPluginInfo*()>("GetPluginInfo");
    if (!describe) return refuse(OzrErrors::PluginWithoutDescription);
    info = describe();
    if (!info || info->version != OZR_PLUGIN_VERSION) return refuse(OzrErrors::OtherPluginVersion);
    return library;
}

bool OzrPluginLoader::HasFreeNames(const OzrPluginInfo& info) {
    const OzrClassManager& classes = context_.Classes();
    for (uint32_t i = 0; i < info.classCount; i++) {
        const char* name = info.classes[i].name;
        if (classes.FindClass(name)) return Fail(OzrErrors::ClassExists, {name});
        if (classes.FindPackage(name)) return Fail(OzrErrors::PackageExists, {name});
    }
    return true;
}

bool OzrPluginLoader::AddClass(const OzrPluginClass& description, const OzrPackageDescriptor& package) {
    OzrClassManager& classes = context_.Classes();
    const auto plugin = PluginClass::Read(description, api);
    if (!plugin) return Fail(OzrErrors::ClassExists, {description.name});
    const OzrClassEntry* line[] = {&plugin->Row(), &classes.FindClass("Object")->Row()};
    auto made = std::make_unique<OzrClassDescriptor>(line, classes.GetEdition(), classes.ApiWord());
    made->origin = ClassOrigin::Plugin;
    made->owned = plugin;
    made->factory = factory;
    if (context_.HasDebugger()) {
        const SourcePosition position = context_.CurrentPosition();
        made->definedIn = position.resourceId;
        made->definedAt = position.offset;
    }
    const OzrClassDescriptor& added = classes.RegisterClass(package, std::move(made));
    if (!plugin->HasStaticMethods()) return true;

    // Static methods are called on an object that has its class's name.
    const auto object = NodeRef<OzrObject>::Adopt(context_.Objects().CreateObject(added, added.Name()));
    return object && context_.Global() && context_.Global()->InsertBefore(*object, nullptr);
}

// In the language of all other messages, or else in English.
void OzrPluginLoader::AddMessages(const std::string& plugin, const std::string& file) {
    const std::string folder = file.substr(0, file.rfind('/')) + "/lang/";
    for (const int language : {context_.Language().Id(), LanguageId::English}) {
        const std::string texts =
            folder + std::to_string(language) + "/" + plat::Utf8FromNarrow(plugin) + "_msg.xml";
        std::error_code ignored;
        if (std::filesystem::is_regular_file(texts, ignored))
            return context_.Messages().AddCatalogue(plugin, texts);
    }
}
