// yoxdesigner: the development environment.
#include "designer/frame/application/yox_designer_app.h"
#include "platform/base/system/process.h"
#include "platform/ui/services/end_signals.h"

#include <QApplication>
#include <clocale>

namespace {

CYoxDesignerApp* running = nullptr;

} // namespace

int main(int count, char** words) {
    QApplication application(count, words);
    std::setlocale(LC_NUMERIC, "C");
    CYoxDesignerApp designer(QString::fromStdString(plat::ProgramFolder()));
    if (const std::optional<int> code = designer.InitInstance(QApplication::arguments().mid(1))) return *code;
    const plat::EndSignals endSignals([&] { designer.EndAtOnce(); });
    // When the display goes first, Qt calls exit from within its loop.
    running = &designer;
    std::atexit([] {
        if (running) running->EndAtOnce();
    });
    const int code = QApplication::exec();
    running = nullptr;
    return code;
}
