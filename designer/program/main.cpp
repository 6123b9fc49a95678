// yoxdesigner: the development environment.
#include "designer/base/services.h"
#include "designer/frame/application/yox_designer_app.h"
#include "designer/frame/window/main_frame.h"
#include "platform/base/system/process.h"
#include "platform/ui/services/end_signals.h"
#include "platform/ui/services/platform_choice.h"

#include <QApplication>
#include <QThread>
#include <clocale>
#include <exception>
#include <utility>

namespace {

CYoxDesignerApp* running = nullptr;

constexpr char usage[] = R"(yoxdesigner [FILE.ypm...]
The development environment. It opens the projects (.ypm) that are named.

  --version, --help    print a text and end
)";

bool Tells(std::string_view word) {
    if (word != "--version" && word != "--help") return false;
    std::printf("%s %s\n%s", designerName, designerVersion, word == "--help" ? usage : "");
    return true;
}

} // namespace

int main(int count, char** words) {
    if (count == 2 && Tells(words[1])) return EXIT_SUCCESS;
    plat::RaiseFileLimit();
    QCoreApplication::setAttribute(Qt::AA_DontCreateNativeWidgetSiblings);
    std::optional<plat::PlatformChoice> platform(std::in_place);
    QApplication application(count, words);
    platform.reset();
    std::setlocale(LC_NUMERIC, "C");
    CYoxDesignerApp designer(QString::fromStdString(plat::ProgramFolder()));
    if (const std::optional<int> code = designer.InitInstance(QApplication::arguments().mid(1))) return *code;
    const plat::EndSignals endSignals([&] { designer.EndAtOnce(); });
    // When the display goes first, Qt calls exit from within its loop.
    running = &designer;
    std::atexit([] {
        if (running) running->EndAtOnce();
    });
    // An exception that nobody catches, such as an extension's, must not take along what is not saved.
    std::set_terminate([] {
        if (running && QThread::currentThread() == running->thread())
            std::exchange(running, nullptr)->Frame().Hooks().prepareToEndAtOnce();
        __gnu_cxx::__verbose_terminate_handler();
    });
    const int code = QApplication::exec();
    running = nullptr;
    return code;
}
