#include "designer/project/model/project_consent.h"

#include "designer/base/settings/profile.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/project.h"
#include "designer/project/model/project_reach.h"
#include "engine/net/url/ozr_url.h"
#include "platform/base/files/name_marks.h"
#include "platform/ui/services/guarded_question.h"

#include <QCryptographicHash>
#include <QFileInfo>
#include <QStorageInfo>
#include <algorithm>

namespace {

QString KeyOf(const QString& folder) {
    return QCryptographicHash::hash(folder.toUtf8(), QCryptographicHash::Sha1).toHex();
}

QString SectionOf(const QString& folder) {
    return "AllowedProjects\\" + KeyOf(folder);
}

// Another folder can have got the name of one that is gone. Empty: this disk does not tell.
QString BirthOf(const QString& folder) {
    return QFileInfo(folder).birthTime().toUTC().toString(Qt::ISODateWithMs);
}

// Windows shares can tell another birth at each look. One that is mounted on demand is "autofs".
bool IsOnShare(const QString& folder) {
    return QByteArrayList{"cifs", "smb3", "autofs"}.contains(QStorageInfo(folder).fileSystemType());
}

} // namespace

ProjectConsent::ProjectConsent(const QString& folder) : folder_(FileKey(folder)) {
    const QString section = SectionOf(folder_);
    isKnown_ = !GetProfileString(section, "Folder").isEmpty();
    isOwn_ = GetProfileString(section, "IsOwn") == "1";
    answer_ = GetProfileString(section, "Answer");
    // Earlier versions asked about each wish, also in the user's own projects.
    if (answer_.isEmpty() && !GetProfileString(section, "Refused").isEmpty()) answer_ = no;
    const QString birth = GetProfileString(section, "Birth");
    if (!birth.isEmpty() && birth != BirthOf(folder_) && !IsOnShare(folder_)) isOwn_ = false, answer_.clear();
}

bool ProjectConsent::Ask(const QString& projectName) {
    if (IsGiven()) return true;
    constexpr int longestName = 100; // it must not push the question out of sight
    const QString name =
        projectName.size() > longestName ? projectName.left(longestName) + u'…' : projectName;
    enum { allow, refuse };
    const int answer = AskChoice(Tr("consent.question", OnOneLine(name)),
                                 {Tr("consent.allow"), Tr("consent.refuse")}, refuse);
    Store(answer == allow ? yes : no);
    return IsGiven();
}

void ProjectConsent::AskAtOpening(CProject& project, bool isRecent) {
    if (!isKnown_) isOwn_ = isRecent;
    Store(answer_); // earlier versions kept no birth
    if (!IsGiven() && WantsMore(project)) AskOnce(project.GetName());
}

QString ProjectConsent::StrangerKey() const {
    constexpr int length = 16; // a device has little room for it
    return isOwn_ ? QString() : KeyOf(folder_).left(length);
}

void ProjectConsent::TakeAsOwn() {
    isOwn_ = true;
    Store(yes);
}

void ProjectConsent::Store(const QString& answer) {
    answer_ = answer;
    ProfileWriter writer;
    const QString section = SectionOf(folder_);
    writer.SetString(section, "Folder", folder_);
    writer.SetString(section, "IsOwn", isOwn_ ? "1" : "");
    writer.SetString(section, "Answer", answer_);
    writer.SetString(section, "Birth", BirthOf(folder_));
}

bool HasOwnAddress(const CProject& project) {
    const OzrUrl url(project.GetPreviewUrl().toStdString());
    const bool isServer = url.GetScheme() == UrlScheme::Http || url.GetScheme() == UrlScheme::Https;
    return !isServer || url.GetHost() != virtualHost;
}

bool HasTools(const CProject& project) {
    const std::vector<USERTOOL>& known = project.Root().Settings().userTools;
    return std::ranges::any_of(project.Settings().preTestTools,
                               [&](const PreTestTool& tool) { return tool.PlaceIn(known) >= 0; });
}

bool HasFilesOutside(CProject& project) {
    const ProjectReach own(project.Folder(), false);
    return std::ranges::any_of(project.Files(), [&](const CPjFile* file) {
        return QFileInfo(file->Path()).isFile() && !own.MayHave(file->Path());
    });
}

bool WantsMore(CProject& project) {
    return std::ranges::any_of(project.Settings().references, &ARCREFERENCE::use) || project.IsVersioned() ||
           HasOwnAddress(project) || HasTools(project) || HasFilesOutside(project);
}

bool MayHaveFile(const CProject& project, const QString& path) {
    return ProjectReach(project.Folder(), ProjectConsent(project.Folder()).IsGiven()).MayHave(path);
}

QString OnOneLine(const QString& name) {
    return QString::fromStdU16String(plat::WithSigns(name.toStdU16String()));
}
