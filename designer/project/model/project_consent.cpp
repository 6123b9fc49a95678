#include "designer/project/model/project_consent.h"

#include "designer/base/files/encodings.h"
#include "designer/base/settings/profile.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "designer/project/model/project.h"
#include "engine/archive/folder_list.h"
#include "engine/net/url/ozr_url.h"
#include "platform/base/files/plain_files.h"
#include "platform/ui/services/guarded_question.h"

#include <QCryptographicHash>
#include <QFileInfo>
#include <QRegularExpression>
#include <algorithm>
#include <filesystem>
#include <set>

namespace fs = std::filesystem;

namespace {

constexpr char kindLetters[] = {'a', 'r', 'F', 'l'}; // in the order of the kinds
constexpr char today[] = "2";

QString SectionOf(const QString& folder) {
    return "AllowedProjects\\" + QCryptographicHash::hash(folder.toUtf8(), QCryptographicHash::Sha1).toHex();
}

Wishes FromStored(const QString& lines) {
    Wishes wishes;
    for (const QString& line : lines.split('\n', Qt::SkipEmptyParts))
        for (const Wish::Kind kind : {Wish::Archive, Wish::Repository, Wish::File, Wish::LocalAddress})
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
    QStringList actions;
    for (const auto& [kind, text] : {std::pair(Wish::Archive, "consent.archives"),
                                     {Wish::File, "consent.files"},
                                     {Wish::LocalAddress, "consent.localAddress"}}) {
        QStringList names;
        for (const Wish& wish : wishes)
            if (wish.kind == kind) names << OnOneLine(wish.name);
        if (!names.isEmpty()) actions << Tr(text, names.join(", "));
    }
    for (const Wish& wish : wishes) {
        if (wish.kind != Wish::Repository) continue;
        actions << Tr("consent.repository", OnOneLine(wish.name));
        for (const QString& program : ProgramsIn(wish.name))
            actions << Tr("consent.program", OnOneLine(program));
    }
    return Tr("consent.question", OnOneLine(projectName), actions.join(Tr("consent.and")));
}

Wishes RootAt(const std::string& folder) {
    const auto root = plat::ReadPlainFile(folder + "/CVS/Root");
    if (!root) return {};
    return {{Wish::Repository, FromUtf8OrNarrow(root->substr(0, root->find('\n')))}};
}

// The client goes where a folder "CVS" is, through links too, and whatever bytes the name has.
void CollectRoots(const fs::path& folder, std::set<fs::path>& seen, Wishes& roots) {
    std::error_code error;
    const fs::path place = fs::canonical(folder, error);
    if (error || !seen.insert(place).second) return;
    Add(roots, RootAt(folder));
    for (const FolderEntry& entry : ListFolder(folder).value_or(std::vector<FolderEntry>()))
        if (entry.kind == FolderEntry::Kind::Folder && fs::exists(folder / entry.name / "CVS", error))
            CollectRoots(folder / entry.name, seen, roots);
}

} // namespace

ProjectConsent::ProjectConsent(const QString& folder) : folder_(FileKey(folder)) {
    const QString section = SectionOf(folder_);
    isKnown_ = !GetProfileString(section, "Folder").isEmpty();
    isOfToday_ = GetProfileString(section, "Version") == today;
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
    if (isKnown_ && isOfToday_ && Covers(wishes)) return;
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

void ProjectConsent::AskAtOpening(CProject& project, bool isRecent) {
    // From now on it is known, and what is new is asked.
    if (!isKnown_ || !isOfToday_) Give(isRecent ? Known(project) : Wishes());
    const Wishes wishes = WishesOf(project);
    if (!HasAnswered(wishes)) Ask(project.GetName(), wishes);
}

Wishes ProjectConsent::Known(CProject& project) const {
    if (!refused_.empty()) return {}; // it was a stranger's even then
    Wishes wishes = isKnown_ ? LocalAddressOf(project) : WishesOf(project);
    Add(wishes, FilesOutside(project));
    return wishes;
}

ProjectReach ProjectConsent::Reach() const {
    QSet<QString> files;
    for (const Wish& wish : allowed_)
        if (wish.kind == Wish::File) files << wish.name;
    return {folder_, std::move(files)};
}

void ProjectConsent::Store() const {
    ProfileWriter writer;
    const QString section = SectionOf(folder_);
    writer.SetString(section, "Folder", folder_);
    writer.SetString(section, "Version", today);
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

// Whatever the runtime would not ask a server for.
Wishes LocalAddressOf(const CProject& project) {
    const QString address = project.GetPreviewUrl();
    const UrlScheme scheme = OzrUrl(address.toStdString()).GetScheme();
    if (scheme == UrlScheme::Http || scheme == UrlScheme::Https) return {};
    return {{Wish::LocalAddress, QString(address).replace('\n', "%0A")}};
}

Wishes WishesOf(const CProject& project) {
    Wishes wishes = ArchivesOf(project);
    Add(wishes, RepositoriesOf(project));
    Add(wishes, LocalAddressOf(project));
    return wishes;
}

Wishes FilesOutside(CProject& project) {
    const ProjectReach own(project.Folder(), {});
    Wishes files;
    for (const CPjFile* file : project.Files()) {
        if (!QFileInfo(file->Path()).isFile() || own.MayHave(file->Path())) continue;
        if (const QString place = RealFile(file->Path()); !place.isEmpty()) Add(files, {{Wish::File, place}});
    }
    return files;
}

Wishes RepositoryAt(const QString& folder) {
    return RootAt(folder.toStdString());
}

Wishes RepositoriesBelow(const QString& folder) {
    std::set<fs::path> seen;
    Wishes roots;
    CollectRoots(folder.toStdString(), seen, roots);
    return roots;
}

bool MayLoadArchives(const CProject& project) {
    return ProjectConsent(project.Folder()).Covers(ArchivesOf(project));
}

bool MayHaveFile(const CProject& project, const QString& path) {
    return ProjectConsent(project.Folder()).Reach().MayHave(path);
}

// Not through a link in the project's folder: whoever chose that may not know where it leads.
void AllowChosenFile(const CProject& project, const QString& path) {
    const QString place = RealFile(path);
    if (place.isEmpty() || !RelativePath(project.Folder(), path).startsWith("../")) return;
    ProjectConsent(project.Folder()).Give({{Wish::File, place}});
}

QString OnOneLine(const QString& name) {
    return QString::fromStdU16String(plat::WithSigns(name.toStdU16String()));
}
