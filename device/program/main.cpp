// yoxbrowser: shows the forms of an application.
#include "device/device_application.h"
#include "platform/base/allocator.h"
#include "platform/ui/drawing/text.h"
#include "platform/ui/window/host.h"

#include <QApplication>

namespace {

enum ExitCode { Done = 0, NoSuchFile = 2, WrongSwitches = 64 };

} // namespace

int main(int count, char** words) {
    plat::KeepFreedMemory();
    // The engine counts pixels and scales by itself.
    qputenv("QT_ENABLE_HIGHDPI_SCALING", "0");
    QApplication application(count, words);
    std::setlocale(LC_NUMERIC, "C");
    QStringList arguments = application.arguments();
    std::string scaling;
    if (arguments.size() > 2 && arguments[1] == "-scaling") {
        scaling = arguments[2].toStdString();
        arguments.remove(1, 2);
    }
    if (arguments.size() != 2 || arguments[1].startsWith('-')) {
        std::fputs("usage: yoxbrowser [-scaling VALUE] FILE|URL\n", stderr);
        return WrongSwitches;
    }
    plat::CheckFonts();
    DeviceApplication device({.url = arguments[1].toStdString(), .scaling = scaling});
    if (!device.Start()) {
        std::fprintf(stderr, "%s: cannot be read\n", arguments[1].toUtf8().constData());
        return NoSuchFile;
    }
    return application.exec();
}
