#include "device/device_application.h"

#include "device/ozr_root_wnd.h"
#include "engine/classes/member_rows.h"
#include "engine/controls/standard_package.h"
#include "engine/flexview/script/flex_package.h"
#include "engine/io/ozr_plugin_loader.h"
#include "engine/net/loader/package_loader.h"
#include "engine/text/ignore_case.h"
#include "platform/base/codepage.h"
#include "platform/base/file_names.h"
#include "platform/base/files.h"

#include <QStandardPaths>

namespace {

constexpr OzrClassCatalog::Override factories[] = {{.className = "root", .factory = MakeObject<OzrRootWnd>}};

bool IsUrl(const std::string& name) {
    return EqualsIgnoreCaseN(name, "http:", 5) || EqualsIgnoreCaseN(name, "https:", 6) ||
           EqualsIgnoreCaseN(name, "file:", 5);
}

std::string UsersWorkFolder() {
    return QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation).toStdString() +
           "/yox/yoxbrowser";
}

} // namespace

DeviceApplication::DeviceApplication(const StartOptions& options)
    : options_(options),
      classes_(OzrClassCatalog::Get(options.edition, options.apiWord, VisiblePackages(), factories)) {
    language_.Load(); // without installed files it stays English
    RegisterControlClasses();
    context_ = std::make_unique<OzrContext>(shell_, classes_, language_);
    context_->SetWorkFolder(options.workFolder.empty() ? UsersWorkFolder() : options.workFolder);
    LoadByUrl();
    shell_.Forms().scale.ReadSwitch(options.scaling);
    shell_.Attach(*context_, frame_.View());
    shell_.onTitle = [this](const std::string& title) {
        frame_.setWindowTitle(title.empty() ? QString("yoxbrowser")
                                            : QString::fromStdString(plat::Utf8FromNarrow(title)));
    };
    shell_.onEnd = [this] { frame_.close(); };
}

// Other scripts, packages, archives and data.
void DeviceApplication::LoadByUrl() {
    requests_ = std::make_unique<ContextRequestHost>(*context_);
    resolver_ = std::make_unique<OzrPlainResolver>(*shell_.GetSessionRegistry(), *requests_);
    context_->resolver = resolver_.get();
    auto loader = std::make_unique<OzrPackageLoader>(*context_);
    loader->loadPlugin = [plugins = std::make_shared<OzrPluginLoader>(*context_)](const OzrUrl& url) {
        return plugins->LoadPlugin(url.GetPath());
    };
    context_->loader = std::move(loader);
}

// The views go with the context, so the frame must still be there.
DeviceApplication::~DeviceApplication() {
    context_->StopVm();
    context_.reset();
}

bool DeviceApplication::Start() {
    frame_.show();
    if (IsUrl(options_.url))
        return context_->StartUrl({.url = plat::NarrowFromUtf8(options_.url), .prefix = {}}) != nullptr;
    const auto bytes = plat::ReadFile(options_.url);
    if (!bytes) return false;
    const std::string url = plat::FileUrl(options_.url).value_or(options_.url);
    if (IsArchiveExtension(OzrUrl(url).GetExtension())) // it says itself what to run
        return context_->StartUrl({.url = url, .prefix = {}}) != nullptr;
    context_->RunFile(*bytes, {.url = url, .resourceId = {}});
    return true;
}
