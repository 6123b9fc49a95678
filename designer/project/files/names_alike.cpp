#include "designer/project/files/names_alike.h"

#include "designer/base/texts/texts.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/project.h"
#include "platform/base/text/letter_case.h"

#include <filesystem>

namespace {

// The names in a folder, each with those that are like it.
using Names = std::map<std::u16string, QStringList, decltype(&plat::LessInAnyCase)>;

Names NamesIn(const QString& folder) {
    Names names(plat::LessInAnyCase);
    std::error_code error;
    for (std::filesystem::directory_iterator at(folder.toStdString(), error), end; !error && at != end;
         at.increment(error)) {
        const QString name = QString::fromStdString(at->path().filename().string());
        names[name.toStdU16String()] << name;
    }
    return names;
}

} // namespace

void ReportNamesAlike(CProject& project) {
    std::map<QString, Names> folders;
    for (const CPjFile* file : project.Files()) {
        for (QString path = file->Path(); path.startsWith(project.Folder());) {
            const QString folder = GetFolderOfPath(path);
            if (!folders.contains(folder)) folders.emplace(folder, NamesIn(folder));
            QStringList& alike = folders.at(folder)[GetFileNameOfPath(path).toStdU16String()];
            if (alike.size() > 1) {
                alike.sort();
                const QString place = folder.mid(project.Folder().size());
                project.Root().Output().Line(Tr("project.namesAlike", place + alike.join(", " + place)),
                                             OutputStyle::Failure);
            }
            alike.clear(); // named once
            path = folder.chopped(1);
        }
    }
}
