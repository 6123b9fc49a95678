#include "device/debug/designer_link.h"

#include "device/program/start_options.h"
#include "engine/net/url/host_and_port.h"

namespace {

std::nullptr_t Fail(const std::string& reason) {
    std::fprintf(stderr, "yoxbrowser: %s\n", reason.c_str());
    return nullptr;
}

std::unique_ptr<OzrdbReciver> OpenLocal(const TestRunOptions& run) {
    const std::string path = DebugSocketPath(run.tempFolder, run.linkId);
    auto connection = DesignerConnection::OfLocal(path);
    if (!connection) return Fail("no designer listens at " + path);
    return std::make_unique<OzrdbReciver>(
        std::move(connection), OzrdbReciver::Options{run.designerVersion, run.tempFolder, run.securityLevel});
}

std::unique_ptr<OzrdbReciver> OpenRemote(StartOptions& options) {
    constexpr int usualPort = 44080;
    HostAndPort designer{"", usualPort};
    designer.Parse(options.testRun.host);
    auto connection = DesignerConnection::OfHost(designer.host, designer.port ? designer.port : usualPort);
    if (!connection) return Fail("no designer answers at " + options.testRun.host);
    std::optional<DebugCommand> command;
    do command = connection->Receive();
    while (command && command->code != DebugCommand::AttachRuntime &&
           command->code != DebugCommand::Terminate);
    if (!command || command->code == DebugCommand::Terminate)
        return Fail("the designer has ended the connection");
    if (!TakeRemoteStart(command->url, designer.host, options)) {
        connection->Send({DebugNotification::WrongTarget});
        return Fail("the project is made for another runtime");
    }
    return std::make_unique<OzrdbReciver>(
        std::move(connection), OzrdbReciver::Options{.securityLevel = options.testRun.securityLevel});
}

} // namespace

std::unique_ptr<OzrdbReciver> OpenDesignerLink(StartOptions& options) {
    return options.testRun.host.empty() ? OpenLocal(options.testRun) : OpenRemote(options);
}
