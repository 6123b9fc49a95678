#include "engine/io/plugins/ozr_plugin_loader.h"
#include "platform/base/files/files.h"
#include "platform/base/files/settings.h"
#include "tests/net/script_host.h"
#include "tests/places.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>

TEST(Plugins, StayUntilTheirContextStartsAnew) {
    const plat::TempFolder folder;
    setenv("YOX_SETTINGS_FOLDER", folder.Name().c_str(), 1);
    std::ofstream(plat::SettingsFileName(plat::SettingsOwner::Machine))
        << "[Software\\Vyrn Software\\OzrPlugins]\n\"Bank\" = \"" + BuildPath("plugins/bank.so") + "\"\n";
    Site site({{"/first.ozr", "import \"plugin:Bank\"; new Account(\"Ann\"); print(Account.LIMIT);"},
               {"/second.ozr", "print(Account.Count() >= 0, new Account(\"Bob\").Owner);"}});
    {
        ScriptHost host;
        OzrContext& context = *host.context;
        const auto plugins = std::make_shared<OzrPluginLoader>(context);
        OzrPackageLoader::Of(context)->loadPlugin = [plugins](const OzrUrl& url) {
            return plugins->LoadPlugin(url.GetPath());
        };
        EXPECT_EQ(host.RunUrl(site.Url("/first.ozr")), "1000\n");
        EXPECT_EQ(host.RunUrl(site.Url("/second.ozr")), "1 Bob\n");

        // A host may hold an object for longer than the library stays.
        NodeRef<OzrObject> held;
        {
            const OzrContext::Locked locked(context);
            const OzrContext::RunningHere here(&context);
            held = NodeRef<OzrObject>::Adopt(context.Objects().CreateObjectByClassName("Account", {}));
            OzrData arguments[] = {OzrData::OfText("Cid")};
            ASSERT_TRUE(held && held->Initialize(arguments));
        }
        context.Cleanup();
        EXPECT_FALSE(context.Classes().FindPackage("Bank"));
        held = {};
        EXPECT_EQ(host.RunUrl(site.Url("/first.ozr")), "1000\n");
    }
    unsetenv("YOX_SETTINGS_FOLDER");
}
