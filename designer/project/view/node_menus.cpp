#include "designer/project/view/node_menus.h"

#include "designer/base/settings/designer_settings.h"
#include "designer/base/texts/texts.h"
#include "designer/project/model/project.h"

#include <QMenu>

namespace {

using Names = std::vector<std::string_view>;

const Names repositoryCommands = {"-", "vcs.commit", "vcs.update"};

const std::map<NodeType, std::string_view> newCommands = {
    {NodeType::Dialog, "project.newDialogHere"},     {NodeType::Form, "project.newFormHere"},
    {NodeType::OzrFile, "project.newScriptHere"},    {NodeType::EtcFile, "project.newTextHere"},
    {NodeType::Bookmark, "project.newBookmarkHere"}, {NodeType::Package, "project.newPackageHere"},
    {NodeType::Resource, "project.newResourceHere"},
};

Names Joined(std::initializer_list<Names> parts) {
    Names all;
    for (const Names& part : parts) all.insert(all.end(), part.begin(), part.end());
    return all;
}

Names If(bool condition, const Names& names) {
    return condition ? names : Names();
}

Names ProjectMenu() {
    return Joined(
        {{"project.newMenu", "project.addFiles", "-", "project.releaseProject", "project.reloadProject"},
         repositoryCommands,
         {"-", "project.setStartup", "project.editSettings"}});
}

Names FolderMenu(const CPjFolder& folder) {
    const NodeType kind = folder.Kind().type;
    const bool isUsers = folder.GetNodeType() == NodeType::UserFolder;
    return Joined({newCommands.contains(kind) ? Names{newCommands.at(kind)} : Names(),
                   {"project.addFolder"},
                   If(isUsers, {"project.renameFolder"}),
                   If(kind != NodeType::Bookmark, repositoryCommands),
                   If(isUsers, {"-", "project.deleteFolder"})});
}

Names FileMenu(const CPjFile& file) {
    return Joined({If(file.GetNodeType() != NodeType::Archive, {"project.editFile"}),
                   If(file.IsDesign(), {"project.moveLock"}),
                   If(file.Path().endsWith(".xml"), {"project.openXmlAsText", "project.openXml"}),
                   {"project.copyPath"},
                   repositoryCommands,
                   {"-", "vcs.add"},
                   If(!file.IsDesign(), {"vcs.addBinary"}),
                   {"vcs.remove", "-", "project.releaseHere"}});
}

} // namespace

Names MenuOf(CPjNodeBase& node) {
    if (node.IsFolder()) return FolderMenu(static_cast<CPjFolder&>(node));
    if (const CPjFile* file = node.AsFile()) return FileMenu(*file);
    if (node.GetNodeType() == NodeType::Project) return ProjectMenu();
    return {"project.refreshBookmark", "project.showBookmark", "project.editFilter"};
}

void UserToolItems::AddTo(QMenu& menu, const QStringList& paths) const {
    menu.addSeparator();
    if (settings_.userTools.empty() || !run)
        return menu.addAction(Tr("project.noUserTools"))->setEnabled(false);
    for (int tool = 0; tool < std::ssize(settings_.userTools); tool++) {
        const QString name = QString(settings_.userTools[tool].name).replace('&', "&&");
        menu.addAction(Tr("project.runWithTool", name, (tool + 1) % 10), [=, this] { run(tool, paths); });
    }
}
