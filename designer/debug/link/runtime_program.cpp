#include "designer/debug/link/runtime_program.h"

#include <QProcess>

ProgramVersion ProgramVersionOfLine(const QString& line) {
    const QString product = line.section(' ', 0, 0);
    const QString file = line.section(' ', 1).remove(' ').trimmed();
    if (product == "yoxbrowser") {
        const bool isOurs = file.section(',', 0, 0).toInt() >= 5;
        return {isOurs ? file : "4,1,0,0", isOurs};
    }
    if (product == "Marrowick") return {file.startsWith('2') ? "5,1,0,0" : "5,0,0,0"};
    return {product == "Tessaline" ? "5,1,0,0" : file};
}

ProgramVersion AskProgramVersion(const QString& program) {
    constexpr int patienceMs = 2000;
    QProcess process;
    process.setStandardInputFile(QProcess::nullDevice());
    process.setStandardErrorFile(QProcess::nullDevice());
    process.start(program, {"--version"});
    if (process.waitForFinished(patienceMs)) return ProgramVersionOfLine(process.readLine(256).trimmed());
    process.kill();
    process.waitForFinished();
    return {};
}
