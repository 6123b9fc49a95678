#include "designer/project/files/new_workspace.h"

#include "designer/base/texts/texts.h"
#include "designer/project/files/backups.h"
#include "designer/project/files/exchange_files.h"
#include "designer/project/files/setting_rows.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/message_codes.h"
#include "designer/project/model/project_consent.h"
#include "designer/project/model/project_paths.h"

#include <QDir>
#include <QFileInfo>
#include <algorithm>

namespace {

constexpr uint16_t codeForAndroid = 0x8101, codeForOthers = 0x400;

void WriteDevice(StoredText& text, const PROFILESET& profile) {
    ProjectSettings settings;
    settings.useProfile = true;
    settings.profile = profile;
    settings.compatibleVersion = profile.osType == OsType::Android ? codeForAndroid : codeForOthers;
    const SettingRows rows = SideFileRows(settings);
    text.Outdent(); // these stand level with the project's own element
    for (const std::string_view element : {"profileset", "fontmap", "compatible"})
        WriteRows(text, {*std::ranges::find(rows, element, &SettingRow::element)});
}

// The new project starts without the user's settings of the old one.
bool PutAside(const QString& projectFile, const QString& sideFile) {
    for (const QString& path : {projectFile, sideFile}) {
        const std::error_code error = RotateBackups(path);
        if (error) CErrorMessage::ShowMessage(ProjectMessage::NoBackup, path, ReasonOf(error));
        if (error) return false;
    }
    return !QFileInfo::exists(sideFile) || QFile::remove(sideFile);
}

} // namespace

std::string NewWorkspaceText(const QString& name, const PROFILESET* profile) {
    StoredText text;
    text.OpenRoot();
    text.Open("project", {{"name", name}, {"startup", "true"}});
    if (profile) WriteDevice(text, *profile);
    return text.Finish();
}

std::optional<QString> CreateWorkspace(const CAppRootNode& root, const QString& folder, const QString& name,
                                       const PROFILESET* profile) {
    const bool isNew = !QFileInfo(folder).isDir() || QDir(folder).isEmpty();
    const bool isMissing = !QFileInfo(folder).isDir() && !QDir().mkdir(folder);
    if (isMissing || IsReadOnly(folder)) {
        ShowBox(Tr(isMissing ? "project.folderNotMade" : "project.folderReadOnly"), plat::MB_ICONSTOP);
        return {};
    }
    const QString path = WithEndSlash(folder) + name + ".ypm";
    if (root.FindProject(path)) {
        ShowBox(Tr("project.overwritesOpen", path));
        return {};
    }
    constexpr unsigned style = plat::MB_YESNO | plat::MB_ICONQUESTION | plat::MB_DEFBUTTON2;
    if (QFileInfo::exists(path) && ShowBox(Tr("project.overwriteProject"), style) != plat::IDYES) return {};
    if (!PutAside(path, SideFileOf(path, root.UserIdentity()))) return {};
    if (!WriteOrReport(path, NewWorkspaceText(name, profile))) return {};
    if (isNew) ProjectConsent(folder).TakeAsOwn(); // else its files can be a stranger's
    return path;
}
