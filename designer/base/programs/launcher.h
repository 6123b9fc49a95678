// Other programs. They get lists of arguments, never a shell.
#pragma once

#include "designer/base/output.h"

#include <QStringList>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace plat {
class Process;
}

struct ProgramCall {
    QString program; // without "/" it is sought in the search path
    QStringList arguments;
    QString folder;
    std::vector<std::pair<QString, QString>> environment; // beside the designer's own; for captured runs
};

// Leaves it running. Null when it cannot be started.
std::shared_ptr<plat::Process> LaunchProcess(const ProgramCall& call);

struct CapturedRun {
    bool hasStarted = false;
    bool isCancelled = false;
    int exitCode = -1;   // 128 + signal when one ended it
    QString text;        // output and errors; or why it could not be started
    std::string bytes{}; // the output alone, undecoded, of a run that only collects
};

// Waits (wait.h) until the program itself has ended, and shows its lines as they come; OutputSource::None
// only collects them.
CapturedRun LaunchProcessWithPipe(const ProgramCall& call, IOutput& output, OutputSource source);

// Writes the line that says with which code a program ended.
void ReportExitCode(IOutput& output, int exitCode);

// Hand a file, a folder or an address to the desktop's program for it. The user is told when there is none.
void OpenWithDesktop(const QString& pathOrUrl);
void OpenAsPlainText(const QString& path);
