#include "designer/vcs/client/cvs_root.h"

#include "designer/base/files/encodings.h"
#include "designer/base/files/paths.h"
#include "designer/base/settings/designer_settings.h"
#include "designer/base/settings/secrets.h"
#include "designer/base/texts/error_message.h"
#include "designer/vcs/client/cvs_output.h"

#include <QDir>
#include <QFileInfo>
#include <algorithm>

namespace {

const QString passwordMethod = ":pserver:";

std::optional<QString> ReadFirstLine(const QString& path, const QString& name) {
    const auto text = ReadFileToString(GetFolderOfPath(path) + "CVS/" + name, true);
    if (!text || text->empty()) return std::nullopt;
    return SplitLines(FromUtf8OrNarrow(*text)).value(0);
}

// As the client writes a root when it rewrites the password file.
QString WithPort(const QString& root) {
    const RootAccount account = AccountOf(root);
    const QString path = root.mid(root.indexOf('/', root.indexOf('@')));
    return passwordMethod + account.user + '@' + account.host + (account.host.contains(':') ? "" : ":2401") +
           path;
}

} // namespace

QString LocalRoot(const QString& folder) {
    return ":local:" + QDir::cleanPath(QFileInfo(folder).absoluteFilePath());
}

QString RootOf(const CvsSettings& settings) {
    if (settings.localOrServer == 0) return LocalRoot(settings.localRoot);
    return (settings.useExternalShell ? ":ext:" : passwordMethod) + settings.user + '@' + settings.pserver +
           (settings.pserver.contains(':') ? "" : ":") + settings.pserverRoot;
}

bool IsPasswordRoot(const QString& root) {
    return root.startsWith(passwordMethod);
}

RootAccount AccountOf(const QString& passwordRoot) {
    const QString rest = passwordRoot.mid(passwordMethod.size());
    QString host = rest.section('@', 1).section('/', 0, 0);
    while (host.endsWith(':')) host.chop(1);
    return {rest.section('@', 0, 0), host};
}

std::optional<QString> ReadCvsRoot(const QString& path) {
    return ReadFirstLine(path, "Root");
}

QString ReadCvsRepository(const QString& path) {
    const QString repository = ReadFirstLine(path, "Repository").value_or(QString());
    if (repository.isEmpty()) CErrorMessage::ShowMessage(CvsMessage::NoRepositoryInformation);
    return repository;
}

std::string LoginLine(const QString& root, const QString& password) {
    return root.toStdString() + ' ' + ScrambleCvsPassword(ToNarrow(password)) + '\n';
}

bool HoldsLogin(const QString& passwordFileText, const QString& root) {
    const QString plain = root + ' ', clientsOwn = "/1 " + WithPort(root) + ' ';
    return std::ranges::any_of(SplitLines(passwordFileText), [&](const QString& line) {
        return line.startsWith(plain) || line.startsWith(clientsOwn);
    });
}
