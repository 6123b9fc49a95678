// What the system object tells of its host and of the HTTP session in use.
#include "engine/classes/member_rows.h"
#include "engine/classes/system/ozr_sys_object.h"
#include "engine/classes/system/system_package.h"
#include "engine/net/http/ozr_http_session.h"
#include "engine/vm/context/ozr_context.h"

#include <gtest/gtest.h>

using namespace std::chrono_literals;

namespace {

class Silence : public OzrShell {
    bool PostShellMessage(std::unique_ptr<ShellMessage>) override { return true; }
};

std::string proxy, server;
OzrHttpSession session{OzrHttpSettings("test"), OzrUrl()};

class Session : public OzrObject, public IHttpSessionObject {
public:
    using OzrObject::OzrObject;
    OzrHttpSession* NativeSession() override { return &session; }
    bool CallMethod(int, std::span<OzrData>, OzrData& result) override {
        SetProperty(90, OzrData::OfText(proxy), false);
        SetProperty(91, OzrData::OfText(server), false);
        result.SetReference(this);
        return true;
    }
};

constexpr OzrPropertyEntry properties[] = {ReadOnly("proxy", 90, OzrDataType::String),
                                           ReadOnly("server", 91, OzrDataType::String)};
constexpr OzrMethodEntry methods[] = {Reads("getSession", 55, "httpSession")};
constexpr OzrClassEntry sessionClass{.name = "httpSession",
                                     .baseClass = "Object",
                                     .factory = MakeObject<Session>,
                                     .properties = properties,
                                     .staticMethods = methods};
constexpr const OzrClassEntry* classes[] = {&sessionClass};
constexpr OzrPackageEntry package{.name = "http", .classes = classes};

} // namespace

TEST(SystemObject, TellsOfHostAndSession) {
    static constexpr const OzrPackageEntry* packages[] = {&systemPackage, &plainRootPackage, &package};
    Silence shell;
    OzrClassManager manager(OzrClassCatalog::Get(Edition::Run, 0, packages));
    OzrContext context(shell, manager);
    context.SetHostValue(HostValue::Client, OzrData::OfText("tester"));
    context.SetHostValue(HostValue::ClientVersion, OzrData::OfText("4.5"));
    const auto ask = [&] {
        std::string said;
        context.printOutput = [&](std::string_view line) { said = line; };
        context
            .RunSource("print(SYS.CLIENT, SYS.CLIENT_VERSION + 1, SYS.USERNAME, SYS.PROXY, SYS.PROXY_PORT, "
                       "SYS.SERVER, SYS.SERVER_PORT);",
                       {})
            ->WaitFor(0ms);
        return said;
    };
    session.SetCredentials("me", "secret");
    EXPECT_EQ(ask(), "tester 5.5 me  0  0");
    proxy = "inner";
    server = "outer:8080";
    EXPECT_EQ(ask(), "tester 5.5 me inner 0 outer 8080");
    proxy = "inner:12ab";
    server = "outer";
    EXPECT_EQ(ask(), "tester 5.5 me inner 12 outer 80");
    server = "outer:";
    EXPECT_EQ(ask(), "tester 5.5 me inner 12 outer 0");
}

TEST(Print, OnlyFailsWhereSomebodyListens) {
    static constexpr const OzrPackageEntry* packages[] = {&systemPackage, &plainRootPackage};
    Silence shell;
    OzrClassManager manager(OzrClassCatalog::Get(Edition::Run, 0, packages));
    OzrContext context(shell, manager);
    const auto run = [&] {
        const auto started = context.RunSource("print(SYS);", {});
        started->WaitFor(0ms);
        return started->GetState();
    };
    EXPECT_EQ(run(), OzrRun::State::Done);
    context.printOutput = [](std::string_view) {};
    EXPECT_EQ(run(), OzrRun::State::Failed);
}
