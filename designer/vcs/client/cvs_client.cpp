#include "designer/vcs/client/cvs_client.h"

#include "designer/base/files/encodings.h"
#include "designer/base/files/paths.h"
#include "designer/base/programs/wait.h"
#include "designer/base/settings/designer_settings.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "designer/vcs/client/cvs_output.h"
#include "designer/vcs/client/cvs_root.h"

#include <QFile>

namespace {

const QString client = "cvs";

// What the designer lays beside a project's files; each update would list it as unknown.
constexpr const char* ownFiles = "*.lck *.ylm ~*.bk? ~*_old.ypm _image_cache";

// Scrambled passwords are as good as plain ones.
void KeepPrivate(const QString& path) {
    QFile::setPermissions(path, QFile::ReadOwner | QFile::WriteOwner);
}

bool WritePasswords(const QString& path, std::string_view lines) {
    KeepPrivate(path);
    const QString reason = WriteSafeFile(path, lines, 0600);
    if (!reason.isEmpty()) CErrorMessage::ShowMessage(CvsMessage::CannotOpenFile, path, reason);
    return reason.isEmpty();
}

} // namespace

QStringList CvsClient::Compression(const CvsLine& line) const {
    const CvsSettings& settings = services_.settings.cvs;
    if (!settings.compress || !line.MayCompress()) return {};
    return {"-z" + QString::number(settings.compressRate)};
}

void CvsClient::Echo(const CvsLine& line) const {
    const QStringList words = QStringList(client) + Compression(line) + QStringList(line.Echo());
    services_.output.Line(Tr("cvs.echo", words.join(' ')));
}

CapturedRun CvsClient::Launch(const CvsLine& line, const QString& folder, OutputSource source,
                              const QString& passwordFile) const {
    // "-f", because the options in a user's ~/.cvsrc would change what is printed.
    ProgramCall call{
        client,
        QStringList("-f") + Compression(line) + line.Arguments(),
        folder,
        {{"CVS_PASSFILE", passwordFile}, {"CVSIGNORE", qEnvironmentVariable("CVSIGNORE") + ' ' + ownFiles}}};
    if (const QString& shell = services_.settings.cvs.externalShell; !shell.isEmpty())
        call.environment.emplace_back("CVS_RSH", shell);
    else if (!inheritsShell_)
        call.environment.emplace_back("CVS_RSH", QString()); // which removes it
    CapturedRun run;
    {
        const WaitCursor waiting;
        run = LaunchProcessWithPipe(call, services_.output, source);
    }
    if (!run.hasStarted) CErrorMessage::ShowMessage(CvsMessage::CannotStart, client);
    return run;
}

CapturedRun CvsClient::Run(const CvsLine& line, const QString& folder, Silence silence) const {
    if (!mayRun(line, folder)) return {};
    Echo(line);
    CapturedRun run = Launch(line, folder, OutputSource::VersionControl, services_.places.cvsPasswordFile);
    if (!run.hasStarted) return run;
    if (silence == Silence::Remarked && run.exitCode == 0 && run.text.isEmpty())
        services_.output.Line(Tr("cvs.noMessage"), CvsStyle::Purple);
    ReportExitCode(services_.output, run.exitCode);
    return run;
}

CapturedRun CvsClient::Collect(const CvsLine& line, const QString& folder) const {
    if (!mayRun(line, folder)) return {};
    return Launch(line, folder, OutputSource::None, services_.places.cvsPasswordFile);
}

void CvsClient::ReportFailure(const CapturedRun& run) const {
    services_.output.Line(Tr("cvs.failure", run.text), CvsStyle::Red);
}

void CvsClient::CreateRepository(const QString& folder) const {
    const CvsLine line = InitLine(LocalRoot(folder));
    Echo(line);
    const CapturedRun run = Collect(line, {});
    if (run.exitCode == 0)
        services_.output.Line(Tr("cvs.created", folder));
    else if (run.hasStarted)
        ReportFailure(run);
}

std::optional<std::string> CvsClient::ReadPasswords() const {
    const QString& path = services_.places.cvsPasswordFile;
    if (!QFile::exists(path) && !WritePasswords(path, "")) return std::nullopt;
    return ReadFileToString(path);
}

std::optional<bool> CvsClient::IsLoggedIn(const QString& root) const {
    const std::optional<std::string> passwords = ReadPasswords();
    if (!passwords) return std::nullopt;
    return HoldsLogin(FromUtf8(*passwords), root);
}

bool CvsClient::LogIn(const QString& root, const QString& password) const {
    const std::string login = LoginLine(root, password);
    const QString trialFile = services_.places.workFolder + "/cvstest";
    if (!WritePasswords(trialFile, login)) return false;
    // The client's own "login" asks a terminal, so the password is tried on a harmless command.
    const CvsLine atRoot = CvsLine().AddOption("-d", root).Uncompressed();
    Echo(CvsLine(atRoot).Add({"login"}));
    const CapturedRun run = Launch(CvsLine(atRoot).Add({"history"}), {}, OutputSource::None, trialFile);
    QFile::remove(trialFile);
    if (!run.hasStarted) return false;
    if (run.exitCode != 0 && !(run.exitCode == 1 && run.text.contains("history file"))) {
        ReportFailure(run);
        CErrorMessage::ShowMessage(CvsMessage::LoginFailed);
        return false;
    }
    std::optional<std::string> passwords = ReadPasswords();
    if (!passwords) return false;
    if (!passwords->empty() && !passwords->ends_with('\n')) *passwords += '\n';
    return WritePasswords(services_.places.cvsPasswordFile, *passwords + login);
}

void CvsClient::LogOut(const QString& folder) const {
    Run(CvsLine().Add({"logout"}).Uncompressed(), folder, Silence::Remarked);
    KeepPrivate(services_.places.cvsPasswordFile); // the client has written it anew
}
