#include "designer/debug/link/runtime_program.h"

#include <algorithm>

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

RuntimeProgram::RuntimeProgram() {
    question_.setStandardInputFile(QProcess::nullDevice());
    question_.setStandardErrorFile(QProcess::nullDevice());
    connect(&question_, &QProcess::finished, this, &RuntimeProgram::OnFinished);
    patience_.setSingleShot(true);
    patience_.setInterval(2000);
    patience_.callOnTimeout(&question_, &QProcess::kill);
}

RuntimeProgram::~RuntimeProgram() {
    StopAsking();
}

void RuntimeProgram::StopAsking() {
    question_.kill();
    question_.waitForFinished(); // no program outlives that for long
}

void RuntimeProgram::Use(const QString& path) {
    StopAsking();
    path_ = path;
    version_ = {};
    if (path.isEmpty()) return;
    question_.start(path, {"--version"});
    patience_.start();
}

void RuntimeProgram::AwaitVersion() {
    question_.waitForFinished(std::max(patience_.remainingTime(), 0));
}

void RuntimeProgram::OnFinished(int, QProcess::ExitStatus status) {
    if (status != QProcess::NormalExit) return; // it was given up
    version_ = ProgramVersionOfLine(question_.readLine(256).trimmed());
    Q_EMIT Answered();
}
