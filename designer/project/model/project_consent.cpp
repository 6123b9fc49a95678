#include "designer/project/model/project_consent.h"

#include "designer/base/files/encodings.h"
#include "designer/base/settings/profile.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/project.h"
#include "engine/archive/folder_list.h"
#include "engine/net/url/ozr_url.h"
#include "platform/base/files/name_marks.h"
#include "platform/base/files/plain_files.h"
#include "platform/ui/services/guarded_question.h"

#include <QCryptographicHash>
#include <QFileInfo>
#include <QRegularExpression>
#include <algorithm>
#include <climits>
#include <filesystem>
#include <set>

namespace fs = std::filesystem;

namespace {

constexpr int today = 3;

struct KindRow {
    char letter;
    int since; // the version that first asked about it
    const char* text;
};

// In the order of the kinds.
constexpr KindRow kinds[] = {{'a', 1, "consent.archives"}, {'r', 1, "consent.repository"},
                             {'F', 2, "consent.files"},    {'l', 2, "consent.localAddress"},
                             {'s', 3, "consent.server"},   {'t', 3, "consent.tools"},
                             {'o', 3, "consent.others"}};

QString KeyOf(const QString& folder) {
    return QCryptographicHash::hash(folder.toUtf8(), QCryptographicHash::Sha1).toHex();
}

QString SectionOf(const QString& folder) {
    return "AllowedProjects\\" + KeyOf(folder);
}

Wishes FromStored(const QString& lines) {
    Wishes wishes;
    for (const QString& line : lines.split('\n', Qt::SkipEmptyParts))
        for (int kind = Wish::Archive; kind <= Wish::Others; kind++)
            if (line[0] == kinds[kind].letter) wishes.push_back({Wish::Kind(kind), line.mid(1)});
    return wishes;
}

QString ToStored(const Wishes& wishes) {
    QStringList lines;
    for (const Wish& wish : wishes) lines << kinds[wish.kind].letter + wish.name;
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

// An address is shown with the letters that its marks stand for.
QString Shown(const Wish& wish) {
    const bool isAddress =
        wish.kind == Wish::Archive || wish.kind == Wish::LocalAddress || wish.kind == Wish::Server;
    return OnOneLine(isAddress ? QString::fromStdString(plat::WithoutMarks(wish.name.toStdString()))
                               : wish.name);
}

QString Question(const QString& projectName, const Wishes& wishes) {
    constexpr int longestName = 100; // it must not push what is asked out of sight
    QStringList actions;
    for (int kind = Wish::Archive; kind <= Wish::Others; kind++) {
        QStringList names;
        for (const Wish& wish : wishes)
            if (wish.kind == kind && kind != Wish::Repository) names << Shown(wish);
        if (!names.isEmpty()) actions << Tr(kinds[kind].text, names.join(", "));
    }
    for (const Wish& wish : wishes) {
        if (wish.kind != Wish::Repository) continue;
        actions << Tr(kinds[wish.kind].text, OnOneLine(wish.name));
        for (const QString& program : ProgramsIn(wish.name))
            actions << Tr("consent.program", OnOneLine(program));
    }
    const QString name =
        projectName.size() > longestName ? projectName.left(longestName) + u'…' : projectName;
    return Tr("consent.question", OnOneLine(name), actions.join(Tr("consent.and")));
}

// Empty: there is none. No value: only the client could read it.
std::optional<std::string> ReadForClient(const fs::path& folder, const char* name) {
    const fs::path file = folder / "CVS" / name;
    std::optional<std::string> text = plat::ReadPlainFile(file);
    std::error_code error;
    return text || fs::exists(file, error) ? text : "";
}

Wishes RepositoryIn(const std::string& root) {
    if (root.empty()) return {};
    return {{Wish::Repository, FromUtf8OrNarrow(root.substr(0, root.find('\n')))}};
}

bool HasEntries(const fs::path& folder) {
    std::error_code error;
    return fs::exists(folder / "CVS", error);
}

// The client goes where a folder "CVS" is, through links too, and whatever bytes the name has. It needs no
// right to list such a folder, and no whole path, and follows an entry ".." that nobody but a stranger would
// write.
class RepositorySearch {
public:
    void Enter(const fs::path& folder) {
        constexpr size_t longestPath = PATH_MAX - NAME_MAX - sizeof "//CVS/Entries.Log";
        std::error_code error;
        const fs::path place = fs::canonical(folder, error);
        if (!error && !seen_.insert(place).second) return;
        const auto root = ReadForClient(folder, "Root"), entries = ReadForClient(folder, "Entries"),
                   newer = ReadForClient(folder, "Entries.Log");
        const auto below = ListFolder(folder);
        if (error || !root || !entries || !newer || !below || folder.native().size() > longestPath) {
            if (HasEntries(folder)) hidden = folder;
            return;
        }
        Add(roots, RepositoryIn(*root));
        if ((*entries + *newer).find("D/../") != std::string::npos) EnterBelow(folder / "..");
        for (const FolderEntry& entry : *below)
            if (entry.kind == FolderEntry::Kind::Folder) EnterBelow(folder / entry.name);
    }

    Wishes roots;
    fs::path hidden;

private:
    void EnterBelow(const fs::path& folder) {
        if (HasEntries(folder)) Enter(folder);
    }

    std::set<fs::path> seen_;
};

Wish WishFor(const PreTestTool& tool) {
    const QString command = tool.command.isEmpty() ? "" : " (" + tool.command + ')';
    return {Wish::Tool, QString(tool.name + command).replace('\n', ' ')};
}

} // namespace

ProjectConsent::ProjectConsent(const QString& folder) : folder_(FileKey(folder)) {
    const QString section = SectionOf(folder_);
    const bool isKnown = !GetProfileString(section, "Folder").isEmpty();
    version_ = isKnown ? std::max(GetProfileString(section, "Version").toInt(), 1) : 0;
    isOwn_ = GetProfileString(section, "IsOwn") == "1";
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
    if (version_ == today && Covers(wishes)) return;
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
    if (version_ < today) {
        isOwn_ = isOwn_ || ((isRecent || version_ == today - 1) && refused_.empty()); // else a stranger's
        Give(isOwn_ ? Known(project) : Wishes());
    }
    const Wishes wishes = WishesOf(project);
    if (!HasAnswered(wishes)) Ask(project.GetName(), wishes);
}

Wishes ProjectConsent::Known(CProject& project) const {
    Wishes wishes = WishesOf(project);
    Add(wishes, FilesOutside(project));
    std::erase_if(wishes, [&](const Wish& wish) { return kinds[wish.kind].since <= version_; });
    return wishes;
}

QString ProjectConsent::StrangerKey() const {
    constexpr int length = 16; // a device has little room for it
    return isOwn_ ? QString() : KeyOf(folder_).left(length);
}

void ProjectConsent::TakeAsOwn() {
    isOwn_ = true;
    Store();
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
    writer.SetString(section, "Version", QString::number(today));
    writer.SetString(section, "IsOwn", isOwn_ ? "1" : "");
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

Wishes AddressOf(const CProject& project) {
    const QString address = project.GetPreviewUrl();
    const OzrUrl url(address.toStdString());
    const bool isServer = url.GetScheme() == UrlScheme::Http || url.GetScheme() == UrlScheme::Https;
    if (isServer && url.GetHost() == virtualHost) return {};
    return {{isServer ? Wish::Server : Wish::LocalAddress, QString(address).replace('\n', "%0A")}};
}

// As the project has them: the user may rename his tools.
Wishes ToolsOf(const CProject& project) {
    const std::vector<USERTOOL>& known = project.Root().Settings().userTools;
    Wishes tools;
    for (PreTestTool tool : project.Settings().preTestTools) {
        tool.TakeNameFrom(known);
        if (tool.PlaceIn(known) >= 0) Add(tools, {WishFor(tool)});
    }
    return tools;
}

Wishes WishesOf(const CProject& project) {
    Wishes wishes = ArchivesOf(project);
    for (const Wishes& more : {RepositoriesOf(project), AddressOf(project), ToolsOf(project)})
        Add(wishes, more);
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

Wishes RepositoryAt(const QString& folder, QString* hidden) {
    const std::optional<std::string> root = ReadForClient(folder.toStdString(), "Root");
    if (!root) *hidden = folder;
    return RepositoryIn(root.value_or(""));
}

Wishes RepositoriesBelow(const QString& folder, QString* hidden) {
    RepositorySearch search;
    search.Enter(folder.toStdString());
    if (hidden) *hidden = QString::fromStdString(search.hidden.string());
    return search.roots;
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
