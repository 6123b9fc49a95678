#include "device/device_application.h"

#include "device/ozr_root_wnd.h"
#include "engine/classes/member_rows.h"
#include "engine/controls/standard_package.h"
#include "engine/text/ignore_case.h"
#include "platform/base/codepage.h"
#include "platform/base/file_names.h"
#include "platform/base/files.h"

#include <QCoreApplication>

namespace {

constexpr OzrClassCatalog::Override factories[] = {{.className = "root", .factory = MakeObject<OzrRootWnd>}};

bool IsWebAddress(const std::string& url) {
    return EqualsIgnoreCaseN(url, "http:", 5) || EqualsIgnoreCaseN(url, "https:", 6);
}

} // namespace

DeviceApplication::DeviceApplication(const StartOptions& options)
    : options_(options),
      classes_(OzrClassCatalog::Get(options.edition, options.apiWord, FormPackages(), factories)) {
    language_.Load(); // without installed files it stays English
    RegisterControlClasses();
    context_ = std::make_unique<OzrContext>(shell_, classes_, language_);
    shell_.Attach(*context_, frame_.View());
    shell_.onTitle = [this](const std::string& title) {
        frame_.setWindowTitle(title.empty() ? QString("yoxbrowser")
                                            : QString::fromStdString(plat::Utf8FromNarrow(title)));
    };
    shell_.onEnd = [this] { frame_.close(); };
}

// The views go with the context, so the frame must still be there.
DeviceApplication::~DeviceApplication() {
    context_->StopVm();
    context_.reset();
}

bool DeviceApplication::Start() {
    frame_.show();
    if (IsWebAddress(options_.url))
        return context_->StartUrl({.url = plat::NarrowFromUtf8(options_.url), .prefix = {}}) != nullptr;
    const auto bytes = plat::ReadFile(options_.url);
    if (!bytes) return false;
    context_->RunFile(*bytes, {.url = plat::FileUrl(options_.url).value_or(options_.url), .resourceId = {}});
    return true;
}
