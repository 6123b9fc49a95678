#include "designer/vcs/views/cvs_filter_dlg.h"

#include "designer/base/files/file_kinds.h"
#include "designer/base/files/paths.h"
#include "designer/base/settings/profile.h"
#include "designer/base/texts/texts.h"
#include "designer/project/model/project.h"
#include "engine/archive/private_files.h"

#include <QComboBox>
#include <QDir>
#include <QDirIterator>
#include <QHeaderView>
#include <QTreeWidget>
#include <algorithm>

namespace {

const QString section = "CVSFilterDlg";
enum Column { CheckColumn, TypeColumn, ModeColumn };

// Neither an upload nor an export takes these along.
bool IsLeftOut(const QString& pathInProject) {
    const QStringList folders = GetFolderOfPath(pathInProject).split('/', Qt::SkipEmptyParts);
    return pathInProject.endsWith(".ylm") || std::ranges::any_of(folders, [](const QString& name) {
               return name == "_image_cache" ||
                      IsVersionControl({name.toStdString(), FolderEntry::Kind::Folder});
           });
}

} // namespace

CCVSFilterDlg::CCVSFilterDlg(Mode mode, CProject& project, QWidget* parent)
    : CvsDialog(mode == Upload ? "cvs.filterTitle" : "cvs.exportTitle", parent, {}),
      mode_(mode),
      projectName_(project.GetName()),
      projectFolder_(QDir::cleanPath(project.Folder())),
      types_(new QTreeWidget) {
    AddFact("cvs.filterProject", projectName_);
    AddFact("cvs.filterFolder", projectFolder_);
    Form().addRow(new QLabel(Tr(mode == Upload ? "cvs.chooseUploadTypes" : "cvs.chooseExportTypes")));
    NameField(*types_, "cvs.fileType");
    types_->setRootIsDecorated(false);
    types_->setAllColumnsShowFocus(true);
    types_->setMinimumHeight(fontMetrics().height() * 14);
    types_->setHeaderLabels(mode == Upload
                                ? QStringList{Tr("cvs.uploadColumn"), Tr("cvs.fileType"), Tr("cvs.mode")}
                                : QStringList{Tr("cvs.exportColumn"), Tr("cvs.fileType")});
    types_->header()->setSectionResizeMode(QHeaderView::Stretch);
    Form().addRow(types_);
    for (const CPjFile* file : project.Files()) ownTypes_.insert(GetFileExtension(file->Path()).toLower());
    FillFileTypes();
    if (mode == Upload) return;
    outFolder_ = AddPath("cvs.outFolder", PathEdit::Folder, GetProfileString(section, "OutFolder"), 255);
    cutsComments_ = AddCheck("cvs.cutComments", GetProfileInt(section, "CutComment") != 0);
}

void CCVSFilterDlg::FillFileTypes() {
    QDirIterator files(projectFolder_, QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
    while (files.hasNext()) {
        const QString path = files.next().mid(projectFolder_.size()), extension = GetFileExtension(path);
        if (!extension.isEmpty() && !IsLeftOut(path)) spellings_[extension.toLower()].insert(extension);
    }
    for (const auto& type : spellings_) AddFileType(type.first);
}

void CCVSFilterDlg::AddFileType(const QString& extension) {
    std::optional<bool> isText = IsTextExtension(extension);
    if (ownTypes_.contains(extension)) isText = isText.value_or(false); // or colleagues would miss the file
    auto* row = new QTreeWidgetItem(types_, {QString(), "*." + extension});
    row->setCheckState(CheckColumn, isText.has_value() ? Qt::Checked : Qt::Unchecked);
    if (mode_ == Export) return;
    auto* modes = new QComboBox;
    modes->addItems({QString(), Tr("cvs.text"), Tr("cvs.binary")}); // by CVSUPLOADFILTER::Mode
    if (isText) modes->setCurrentIndex(*isText ? CVSUPLOADFILTER::Text : CVSUPLOADFILTER::Binary);
    modes->setEnabled(extension != "ypm"); // a merged project file could not be read
    types_->setItemWidget(row, ModeColumn, modes);
}

UploadFilter CCVSFilterDlg::Rows() const {
    UploadFilter rows;
    for (int index = 0; index < types_->topLevelItemCount(); ++index) {
        QTreeWidgetItem* row = types_->topLevelItem(index);
        const auto* modes = qobject_cast<QComboBox*>(types_->itemWidget(row, ModeColumn));
        rows.push_back({row->checkState(CheckColumn) == Qt::Checked, row->text(TypeColumn),
                        static_cast<CVSUPLOADFILTER::Mode>(modes ? modes->currentIndex() : 0)});
    }
    return rows;
}

QStringList CCVSFilterDlg::ArchiverArguments() const {
    QStringList arguments = {"-v", "-e", "-o",
                             QDir::cleanPath(QDir(outFolder_->Path()).absolutePath() + '/' + projectName_)};
    if (cutsComments_->isChecked()) arguments << "-c";
    QStringList leftOut;
    for (const CVSUPLOADFILTER& row : Rows()) {
        if (row.isSelected) continue;
        // The archiver minds the case.
        for (const QString& spelling : spellings_.at(row.fileType.mid(2))) leftOut << spelling;
    }
    if (!leftOut.isEmpty()) arguments << "-i" << leftOut.join(',');
    return arguments << projectFolder_;
}

bool CCVSFilterDlg::OnOK() {
    if (mode_ == Upload) {
        for (const CVSUPLOADFILTER& row : Rows()) {
            if (row.isSelected && row.mode == CVSUPLOADFILTER::None)
                return Refuse(Tr("cvs.chooseMode", row.fileType), types_);
        }
        return true;
    }
    if (!CheckFolder(*outFolder_)) return false;
    ProfileWriter profile;
    profile.SetInt(section, "CutComment", cutsComments_->isChecked());
    profile.SetString(section, "OutFolder", outFolder_->Path());
    return true;
}
