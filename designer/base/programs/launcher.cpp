#include "designer/base/programs/launcher.h"

#include "designer/base/files/encodings.h"
#include "designer/base/files/paths.h"
#include "designer/base/programs/wait.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "platform/base/files/file_associations.h"
#include "platform/base/system/process.h"

#include <QFileInfo>
#include <QProcess>
#include <QUrl>
#include <csignal>
#include <unistd.h>

namespace {

constexpr size_t longestLine = 1 << 20;      // a program that never ends its line shows all the same
constexpr qsizetype mostCollected = 1 << 27; // nor may one that never ends fill the memory
constexpr int codeOfSignals = 128;

// Gathers bytes into whole lines, so that no character is cut in two.
class LineReader {
public:
    LineReader(IOutput& output, OutputSource source, QString& all)
        : output_(output), source_(source), all_(all) {}

    void Add(const QByteArray& bytes) {
        size_t begin = 0, end = rest_.size();
        rest_.append(bytes.constData(), static_cast<size_t>(bytes.size()));
        while ((end = rest_.find('\n', end)) != std::string::npos) {
            Deliver(std::string_view(rest_).substr(begin, ++end - begin));
            begin = end;
        }
        rest_.erase(0, begin);
        if (rest_.size() > longestLine) DeliverWholeCharacters();
    }

    void Finish() {
        if (rest_.empty()) return;
        Deliver(std::exchange(rest_, {}));
        output_.OnOutputLine(source_, "\n");
    }

private:
    // A byte below "0" is part of no longer character, in either encoding.
    void DeliverWholeCharacters() {
        size_t end = rest_.size();
        while (end > 0 && static_cast<unsigned char>(rest_[end - 1]) >= '0') --end;
        if (end == 0) {
            for (end = rest_.size() - 1; end > 1 && (rest_[end] & 0xC0) == 0x80;) --end;
        }
        Deliver(std::string_view(rest_).substr(0, end));
        rest_.erase(0, end);
    }

    void Deliver(std::string_view bytes) {
        const QString line = FromUtf8OrNarrow(bytes);
        if (all_.size() < mostCollected) all_ += line;
        output_.OnOutputLine(source_, line);
    }

    IOutput& output_;
    OutputSource source_;
    QString& all_;
    std::string rest_;
};

void Prepare(QProcess& process, const ProgramCall& call) {
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    for (const auto& [name, value] : call.environment)
        value.isNull() ? environment.remove(name) : environment.insert(name, value);
    process.setProcessEnvironment(environment);
    process.setWorkingDirectory(call.folder);
    process.setProcessChannelMode(QProcess::MergedChannels);
    process.setStandardInputFile(QProcess::nullDevice());
    // In a session of its own it can ask no terminal, and Cancel reaches all that it has started.
    process.setChildProcessModifier([] {
        setsid();
        plat::KeepUsualFileLimit();
    });
}

// First politely: a version-control client takes its locks away.
void End(QProcess& process) {
    const auto group = -static_cast<pid_t>(process.processId());
    if (group == 0) return;
    kill(group, SIGTERM);
    if (process.waitForFinished(300)) return;
    kill(group, SIGKILL);
    process.waitForFinished();
}

std::optional<plat::Opener> OpenerOf(const QString& pathOrUrl) {
    if (!pathOrUrl.startsWith('/'))
        return plat::FindOpenerOfType("x-scheme-handler/" + QUrl(pathOrUrl).scheme().toStdString());
    if (QFileInfo(pathOrUrl).isDir()) return plat::FindOpenerOfType("inode/directory");
    return plat::FindOpenerOfEnding(GetFileExtension(pathOrUrl).toStdString());
}

void Open(const std::optional<plat::Opener>& opener, const QString& document) {
    if (document.startsWith('/') && !QFileInfo::exists(document))
        ShowBox(Tr("path.missing", document));
    else if (!opener ||
             !plat::Process::Start(opener->program, opener->ArgumentsFor({document.toStdString()})))
        ShowBox(Tr("program.noOpener", document));
}

} // namespace

std::shared_ptr<plat::Process> LaunchProcess(const ProgramCall& call) {
    std::vector<std::string> arguments;
    for (const QString& argument : call.arguments) arguments.push_back(argument.toStdString());
    return plat::Process::Start(call.program.toStdString(), arguments, {.folder = call.folder.toStdString()});
}

CapturedRun LaunchProcessWithPipe(const ProgramCall& call, IOutput& output, OutputSource source) {
    CapturedRun run;
    LineReader lines(output, source, run.text);
    QProcess process;
    Prepare(process, call);
    // What SSH says, such as a server's greeting, is no part of the text that is asked for.
    const bool onlyCollects = source == OutputSource::None;
    if (onlyCollects) process.setProcessChannelMode(QProcess::SeparateChannels);
    const auto read = [&] {
        const QByteArray bytes = process.readAll();
        if (onlyCollects && run.text.size() < mostCollected) run.bytes += bytes.toStdString();
        lines.Add(bytes);
    };
    QObject::connect(&process, &QProcess::readyRead, read);
    process.start(call.program, call.arguments);
    if (!process.waitForStarted()) return {.text = process.errorString()};
    run.hasStarted = true;
    run.isCancelled = !WaitUntil([&] { return process.state() == QProcess::NotRunning; },
                                 {.subject = GetFileNameOfPath(call.program)});
    if (run.isCancelled) End(process);
    read();
    if (onlyCollects) lines.Add(process.readAllStandardError());
    lines.Finish();
    run.exitCode = process.exitCode() + (process.exitStatus() == QProcess::CrashExit ? codeOfSignals : 0);
    if (!run.isCancelled) return run;
    output.OnOutputLine(OutputSource::Error, Tr("program.cancelled", GetFileNameOfPath(call.program)));
    if (run.exitCode == 0) run.exitCode = codeOfSignals + SIGTERM; // its work is not done, whatever it says
    return run;
}

void ReportExitCode(IOutput& output, int exitCode) {
    output.Line(Tr("program.ended", exitCode, QString::number(static_cast<unsigned>(exitCode), 16)));
}

void OpenWithDesktop(const QString& pathOrUrl) {
    Open(OpenerOf(pathOrUrl), pathOrUrl);
}

void OpenAsPlainText(const QString& path) {
    Open(plat::FindOpenerOfType("text/plain"), path);
}
