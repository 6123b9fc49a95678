// What scripts start and wait for outside of the engine.
#include "engine/classes/runtime/runtime_messages.h"
#include "platform/base/files/files.h"
#include "platform/base/files/settings.h"
#include "tests/vm/test_host.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <filesystem>
#include <future>

using namespace std::chrono_literals;

namespace {

// Keeps the process that it is asked to watch, and knows the methods with an odd number.
class RuntimeHost : public TestHost {
public:
    using TestHost::TestHost;

    bool PostShellMessage(std::unique_ptr<ShellMessage> message) override {
        if (message->kind == ShellMessageKind::Watch)
            watched.set_value(std::unique_ptr<ShellWatch>(static_cast<ShellWatch*>(message.release())));
        else if (message->kind == ShellMessageKind::VerbConfirm)
            RememberAnswer(static_cast<ShellVerbConfirm&>(*message)),
                TestHost::PostShellMessage(std::move(message));
        else
            return TestHost::PostShellMessage(std::move(message));
        return true;
    }

    std::optional<bool> CallHostMethod(OzrObject& object, int method, std::span<OzrData> arguments,
                                       OzrData& result) override {
        if (method % 2 == 0) return {};
        result.SetString(object.Class().Name() + std::to_string(method) + "/" +
                         std::to_string(arguments.size()));
        return true;
    }

    std::promise<std::unique_ptr<ShellWatch>> watched;

private:
    static void RememberAnswer(ShellVerbConfirm& question) {
        question.settingsKey = "Test\\Verbs";
        question.settingsName = question.verb;
        question.remembers = true;
    }
};

// A desktop on which a small program opens documents that end in "tst".
class Desktop {
public:
    Desktop() {
        const std::string& folder = folder_.Name();
        std::filesystem::create_directories(folder + "/mime");
        std::filesystem::create_directories(folder + "/applications");
        plat::WriteFile(folder + "/mime/globs2", "# comment\n50:text/x-other:*.tsx\n50:text/x-test:*.tst\n");
        plat::WriteFile(folder + "/applications/mimeinfo.cache",
                        "[MIME Cache]\ntext/x-test=other.desktop;\n");
        plat::WriteFile(folder + "/applications/other.desktop", "[Desktop Entry]\nExec=false %f\n");
        plat::WriteFile(folder + "/mimeapps.list",
                        "[Default Applications]\ntext/x-test=missing.desktop;viewer.desktop;\n");
        plat::WriteFile(folder + "/applications/viewer.desktop",
                        "[Desktop Action new]\nExec=false\n[Desktop Entry]\nExec=\"" + folder +
                            "/viewer\" --icon %i --open %F --last\n");
        plat::WriteFile(folder + "/viewer",
                        "#!/bin/sh\nprintf '%s|' \"$@\" > '" + folder + "/new' && mv '" + folder + "/new' '" +
                            Said() + "'\n",
                        0755);
        for (const char* name :
             {"XDG_DATA_HOME", "XDG_DATA_DIRS", "XDG_CONFIG_HOME", "XDG_CONFIG_DIRS", "YOX_SETTINGS_FOLDER"})
            setenv(name, folder.c_str(), 1);
    }

    std::string Said() const { return folder_.Name() + "/said"; }
    std::string WaitForWords() const {
        while (!std::filesystem::exists(Said())) std::this_thread::sleep_for(1ms);
        return *plat::ReadFile(Said());
    }

private:
    plat::TempFolder folder_;
};

constexpr const char* openScript =
    "try { print((new Runtime()).ShellOpen(\"/a b.tst\")); } catch (e) { print(e.method, e.code); }";

} // namespace

TEST(Runtime, StartsProgramsWithoutACommandShellOnceTheUserAgrees) {
    const Desktop desktop;
    RuntimeHost host;
    const char* script = "try { print((new Runtime()).Exec(\"TST\", \"one \\\"two three\\\" $(id);\")); }"
                         "catch (e) { print(e.method, e.code); }";
    host.answer = 22;
    EXPECT_EQ(host.Run(script), "PKG 22\n");
    host.answer = 0;
    EXPECT_EQ(host.Run(script), "1\n");
    const auto watch = host.watched.get_future().get();
    EXPECT_EQ(watch->watch, "0");
    EXPECT_EQ(watch->process->WaitForExit(), 0);
    EXPECT_EQ(*plat::ReadFile(desktop.Said()), "--icon|--open|one|two three|$(id);|--last|");
}

TEST(Runtime, OpensDocumentsOnceTheUserAgreesAndKeepsTheAnswer) {
    const Desktop desktop;
    const plat::TempFolder work;
    RuntimeHost host;
    ASSERT_TRUE(host.context->SetWorkFolder(work.Name()));
    const std::string document = host.context->GetRootFolder() + "/a b.tst";
    host.answer = 0;
    EXPECT_EQ(host.Run(openScript), "RTM 13\n");
    plat::WriteFile(document, "text");
    EXPECT_EQ(host.Run(openScript), "1\n");
    EXPECT_EQ(desktop.WaitForWords(), "--icon|--open|" + document + "|--last|");
    const auto kept = [] { return plat::SettingsKey::Open(u"Test\\Verbs")->GetNumber(u"open"); };
    EXPECT_EQ(kept(), 1);
    host.answer = 1;
    EXPECT_EQ(host.Run(openScript), "RTM 30\n");
    EXPECT_FALSE(kept());
}

TEST(Runtime, AsksTheHostForWhatOnlyItCanDo) {
    RuntimeHost host;
    EXPECT_EQ(host.Run("print((new Runtime()).GetUUID(\"a\"), Runtime.HasNfcFeature(), ClearCoreDump(\"x\"));"
                       "try { syncObject(); } catch (e) { print(e.code); }"),
              "Runtime65/1 Runtime31/0 _sys_GLOBAL119/1\n337\n");
    RuntimeHost designer(Edition::Design);
    EXPECT_EQ(designer.Run("try { ClearCoreDump(\"x\"); } catch (e) { print(e.code); }"), "337\n");
}

TEST(Sleep, EndsWhenTheMachineStops) {
    TestHost host;
    const auto run = host.Start("print(\"on\"); Sleep(3600); print(\"off\");");
    ASSERT_TRUE(host.WaitForPrint("on"));
    host.context->StopVm();
    EXPECT_EQ(run->GetState(), OzrRun::State::Stopped);
    EXPECT_EQ(host.Printed(), "on\n");
}
