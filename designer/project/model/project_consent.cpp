#include "designer/project/model/project_consent.h"

#include "designer/base/files/encodings.h"
#include "designer/base/settings/profile.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "designer/project/model/project.h"
#include "engine/net/url/ozr_url.h"
#include "platform/base/files/plain_files.h"

#include <QCryptographicHash>
#include <QDir>
#include <QRegularExpression>
#include <QSet>
#include <algorithm>

namespace {

constexpr char kindLetters[] = {'a', 'r', 'f'}; // in the order of the kinds

QString SectionOf(const QString& folder) {
    return "AllowedProjects\\" + QCryptographicHash::hash(folder.toUtf8(), QCryptographicHash::Sha1).toHex();
}

Wishes FromStored(const QString& lines) {
    Wishes wishes;
    for (const QString& line : lines.split('\n', Qt::SkipEmptyParts))
        for (const Wish::Kind kind : {Wish::Archive, Wish::Repository, Wish::File})
            if (line[0] == kindLetters[kind]) wishes.push_back({kind, line.mid(1)});
    return wishes;
}

QString ToStored(const Wishes& wishes) {
    QStringList lines;
    for (const Wish& wish : wishes) lines << kindLetters[wish.kind] + wish.name;
    return lines.join('\n');
}

bool Holds(const Wishes& some, const Wish& wish) {
    return std::ranges::count(some, wish) > 0;
}

void Add(Wishes& some, const Wishes& more) {
    for (const Wish& wish : more)
        if (!Holds(some, wish)) some.push_back(wish);
}

// A repository's root can name the program that reaches it.
QStringList ProgramsIn(const QString& root) {
    static const QRegularExpression option("CVS_(?:RSH|SERVER)=([^;:]*)",
                                           QRegularExpression::CaseInsensitiveOption);
    QStringList programs;
    for (const QRegularExpressionMatch& match : option.globalMatch(root)) programs << match.captured(1);
    return programs;
}

QString Question(const QString& projectName, const Wishes& wishes) {
    QStringList archives, actions;
    for (const Wish& wish : wishes)
        if (wish.kind == Wish::Archive) archives << OnOneLine(wish.name);
    if (!archives.isEmpty()) actions << Tr("consent.archives", archives.join(", "));
    for (const Wish& wish : wishes) {
        if (wish.kind != Wish::Repository) continue;
        actions << Tr("consent.repository", OnOneLine(wish.name));
        for (const QString& program : ProgramsIn(wish.name))
            actions << Tr("consent.program", OnOneLine(program));
    }
    return Tr("consent.question", OnOneLine(projectName), actions.join(Tr("consent.and")));
}

// The client goes where a folder "CVS" is, through links too.
void CollectRoots(const QDir& folder, QSet<QString>& seen, Wishes& roots) {
    const QString place = folder.canonicalPath();
    if (place.isEmpty() || seen.contains(place)) return;
    seen << place;
    Add(roots, RepositoryAt(folder.path()));
    for (const QString& name : folder.entryList(QDir::Dirs | QDir::Hidden | QDir::NoDotAndDotDot))
        if (const QDir below(folder.filePath(name)); below.exists("CVS")) CollectRoots(below, seen, roots);
}

} // namespace

ProjectConsent::ProjectConsent(const QString& folder) : folder_(FileKey(folder)) {
    const QString section = SectionOf(folder_);
    isKnown_ = !GetProfileString(section, "Folder").isEmpty();
    allowed_ = FromStored(GetProfileString(section, "Allowed"));
    refused_ = FromStored(GetProfileString(section, "Refused"));
}

bool ProjectConsent::Covers(const Wishes& wishes) const {
    return std::ranges::all_of(wishes, [&](const Wish& wish) { return Holds(allowed_, wish); });
}

bool ProjectConsent::HasAnswered(const Wishes& wishes) const {
    return std::ranges::all_of(
        wishes, [&](const Wish& wish) { return Holds(allowed_, wish) || Holds(refused_, wish); });
}

void ProjectConsent::Give(const Wishes& wishes) {
    if (isKnown_ && Covers(wishes)) return;
    Add(allowed_, wishes);
    std::erase_if(refused_, [&](const Wish& wish) { return Holds(allowed_, wish); });
    Store();
}

bool ProjectConsent::Ask(const QString& projectName, const Wishes& wishes) {
    Wishes missing = wishes;
    std::erase_if(missing, [&](const Wish& wish) { return Holds(allowed_, wish); });
    if (missing.empty()) return true;
    enum { allow, refuse };
    const int answer =
        AskChoice(Question(projectName, missing), {Tr("consent.allow"), Tr("consent.refuse")}, refuse);
    if (answer == allow) return Give(missing), true;
    Add(refused_, missing);
    Store();
    return false;
}

void ProjectConsent::AskAtOpening(const CProject& project, bool isRecent) {
    const Wishes wishes = WishesOf(project);
    if (!isKnown_) Give(isRecent ? wishes : Wishes()); // from now on it is known, and what is new is asked
    if (!HasAnswered(wishes)) Ask(project.GetName(), wishes);
}

void ProjectConsent::Store() const {
    ProfileWriter writer;
    const QString section = SectionOf(folder_);
    writer.SetString(section, "Folder", folder_);
    writer.SetString(section, "Allowed", ToStored(allowed_));
    writer.SetString(section, "Refused", ToStored(refused_));
}

Wish ArchiveOf(const CProject& project, const ARCREFERENCE& reference) {
    const bool hasServer = !project.Settings().targetServerUrl.isEmpty();
    const bool isWhole = OzrUrl(reference.url.toStdString()).GetScheme() != UrlScheme::None;
    const QString name = (hasServer && !isWhole ? project.GetPreviewUrl() : "") + reference.url;
    return {Wish::Archive, QString(name).replace('\n', "%0A")};
}

Wishes ArchivesOf(const CProject& project, bool inUseOnly) {
    Wishes archives;
    for (const ARCREFERENCE& reference : project.Settings().references)
        if (reference.use || !inUseOnly) Add(archives, {ArchiveOf(project, reference)});
    return archives;
}

Wishes RepositoriesOf(const CProject& project) {
    return project.IsVersioned() ? RepositoriesBelow(project.Folder()) : Wishes();
}

Wishes WishesOf(const CProject& project) {
    Wishes wishes = ArchivesOf(project);
    Add(wishes, RepositoriesOf(project));
    return wishes;
}

Wishes RepositoryAt(const QString& folder) {
    const auto root = plat::ReadPlainFile(QDir(folder).filePath("CVS/Root").toStdString());
    if (!root) return {};
    return {{Wish::Repository, FromUtf8OrNarrow(root->substr(0, root->find('\n')))}};
}

Wishes RepositoriesBelow(const QString& folder) {
    QSet<QString> seen;
    Wishes roots;
    CollectRoots(QDir(folder), seen, roots);
    return roots;
}

bool MayLoadArchives(const CProject& project) {
    return ProjectConsent(project.Folder()).Covers(ArchivesOf(project));
}

QString OnOneLine(QString name) {
    for (QChar& letter : name)
        if (!letter.isPrint() && !letter.isSurrogate()) letter = '?';
    return name;
}
