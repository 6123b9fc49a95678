// yoxbrowser: shows the forms of an application.
#include "device/debug/designer_link.h"
#include "device/frame/power_notifier.h"
#include "device/program/device_application.h"
#include "device/program/single_instance.h"
#include "device/root/system_values.h"
#include "platform/base/files/files.h"
#include "platform/base/system/allocator.h"
#include "platform/base/system/devicescreen.h"
#include "platform/base/system/process.h"
#include "platform/ui/drawing/text.h"
#include "platform/ui/services/end_signals.h"
#include "platform/ui/services/ime_turn.h"
#include "platform/ui/services/platform_choice.h"
#include "platform/ui/services/system.h"

#include <QApplication>
#include <QLibraryInfo>
#include <QSessionManager>
#include <QTranslator>

#include <csignal>

using namespace std::chrono_literals;

namespace {

constexpr int runsAlready = 255;

// For the boxes and the file dialog, which are not ours.
void TranslateQt(QTranslator& translator) {
    plat::SetLocaleId(LanguageId::OfUser());
    if (LanguageId::OfUser() == LanguageId::Japanese &&
        translator.load("qtbase_ja", QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
        QApplication::installTranslator(&translator);
}

int TellVersion() {
    std::printf("%s %s\n", productTitle, ProductVersionText(',').c_str());
    return EXIT_SUCCESS;
}

int TellUsage() {
    std::printf("%s %s\n%s", productTitle, ProductVersionText('.').c_str(), UsageText().c_str());
    return EXIT_SUCCESS;
}

// The window that comes to the front shows another application than the one that was asked for.
int LeaveToOther(const StartOptions& options) {
    if (!options.forces && !options.url.empty())
        std::fprintf(stderr, "yoxbrowser: one runs already, and has not opened this; with -force it does\n");
    return runsAlready;
}

int Run(const StartOptions& options, SingleInstance& instance, OzrdbReciver* debugger) {
    QTranslator translator;
    TranslateQt(translator);
    if (const DeviceProfile& profile = options.testRun.device; profile.IsGiven())
        plat::DeviceScreen::Get().size = profile.ViewSize(false, options.apiWord);
    DeviceApplication device(options, debugger);
    device.onEnding = [&] { instance.StopListening(); };
    device.onEnded = QApplication::exit;
    if (!debugger) instance.Listen([&](const std::string& line) { device.OnLine(line); });
    const plat::EndSignals endSignals([&] { device.OnEndSignal(); });
    PowerNotifier power([&] { device.OnResume(); });
    QTimer::singleShot(0, &power, [&] { device.Start(); });
    // Nobody should wait for these.
    QTimer::singleShot(500ms, &power, [&] {
        power.Start();
        plat::CheckFonts();
    });
    return QApplication::exec();
}

constexpr std::pair<const char*, const char*> waysOfQt[] = {
    {"QT_ENABLE_HIGHDPI_SCALING", "0"}, // the engine counts pixels and scales by itself
    {"IBUS_ENABLE_SYNC_MODE", "1"}, // the input method answers each key before the next one (ime_turn.cpp)
    {"FCITX_QT_USE_SYNC", "1"},
};

} // namespace

int main(int count, char** words) {
    plat::KeepFreedMemory();
    plat::RaiseFileLimit();
    std::signal(SIGPIPE, SIG_IGN); // a reader of our output may go before us
    if (qEnvironmentVariableIsEmpty("HOME"))
        qputenv("HOME", plat::HomeFolder().c_str()); // Qt asks only there
    StartOptions options = ParseCommandLine({words + 1, words + count});
    if (options.tellsVersion) return TellVersion();
    if (options.tellsUsage) return TellUsage();
    std::unique_ptr<OzrdbReciver> debugger;
    if (options.testRun.HasLink() && !(debugger = OpenDesignerLink(options))) return EXIT_FAILURE;
    int ownWords = 1;                        // the others are not for Qt
    std::optional<QApplication> application; // outlives the instance, but a second start needs none
    SingleInstance instance(SingleInstance::UsualName());
    if (!debugger &&
        !instance.ClaimOrSend(options.forces && !options.url.empty() ? "open " + options.url : "raise"))
        return LeaveToOther(options);
    for (const auto& [name, value] : waysOfQt) qputenv(name, value);
    {
        const plat::PlatformChoice platform;
        application.emplace(ownWords, words);
        plat::PutQueueBeforeInputMethod();
    }
    for (const auto& [name, value] : waysOfQt) qunsetenv(name); // programs that scripts start have their own
    application->setQuitOnLastWindowClosed(false);
    // Qt would have the desktop start it again at the next login, with a session's number in place of the
    // address.
    QObject::connect(&*application, &QApplication::saveStateRequest,
                     [](QSessionManager& session) { session.setRestartHint(QSessionManager::RestartNever); });
    std::setlocale(LC_NUMERIC, "C");
    const int exitCode = Run(options, instance, debugger.get());
    // Windows that were still open went after the last turn of the event loop.
    QApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    return exitCode;
}
