// yoxbrowser's parts: frame, shell and context, and what it starts with.
#pragma once

#include "device/device_shell.h"
#include "device/main_frame.h"
#include "engine/net/loader/context_request_host.h"

struct StartOptions {
    std::string url; // a file's name, or a URL
    uint16_t apiWord = 0x0452;
    Edition edition = Edition::Run;
    std::string workFolder = {}; // holds the files of scripts; empty: the user's own
    std::string scaling = {};    // "auto", or factors such as "h1.5,v1.5,f1.5"
};

class DeviceApplication {
public:
    explicit DeviceApplication(const StartOptions& options);
    ~DeviceApplication();

    bool Start(); // false: there is no such file

    OzrContext& Context() { return *context_; }
    DeviceShell& Shell() { return shell_; }
    MainFrame& Frame() { return frame_; }

private:
    void LoadByUrl();

    const StartOptions options_;
    OzrLangContext language_;
    OzrClassManager classes_;
    MainFrame frame_;
    DeviceShell shell_;
    std::unique_ptr<ContextRequestHost> requests_;
    std::unique_ptr<OzrPlainResolver> resolver_;
    std::unique_ptr<OzrContext> context_; // goes first
};
