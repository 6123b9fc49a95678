#include "device/dialogs/folder_chooser.h"
#include "device/dialogs/questions.h"
#include "engine/classes/files/file_messages.h"
#include "engine/io/files/mount_memory.h"
#include "platform/base/files/file_names.h"

#include <QCheckBox>
#include <QFileInfo>
#include <QLineEdit>

namespace {

enum EngineText { SystemFolder = 9004, PleaseSelect = 9006, CannotAccess = 9009 };

class MountDialog : public WarningDialog {
public:
    MountDialog(const DialogPlace& itsPlace, ShellMountConfirm& question)
        : WarningDialog(itsPlace, itsPlace.texts(Say::MountsFolder)), question_(question) {
        AddAsker(question.origin);
        AddValue(Say::Purpose, TextFromNarrow(question.label));
        folder_->setText(QString::fromStdString(question.folder));
        AddField(Say::Folder, folder_);
        AddButton(Say::OtherFolder, [this] { ChooseAnother(); });
        asksNoMore_->setText(place.texts(Say::AskNoMore));
        Add(asksNoMore_);
        folder_->setFocus();
    }

private:
    bool Accepts(const QString& folder) const {
        const int complaint = folder.isEmpty()                           ? PleaseSelect
                              : !QFileInfo(folder).isDir()               ? CannotAccess
                              : !IsMountableFolder(folder.toStdString()) ? SystemFolder
                                                                         : 0;
        if (complaint)
            Complain(place.texts.OfEngine(complaint, {plat::NarrowName(folder.toStdString())}), "yoxbrowser");
        return !complaint;
    }

    void ChooseAnother() {
        const auto chosen = FolderChooser::Browse(place, place.texts.OfEngine(PleaseSelect), folder_->text());
        if (chosen && Accepts(*chosen)) folder_->setText(*chosen);
        folder_->setFocus();
    }

    bool TakeInput() override {
        if (!Accepts(folder_->text())) return false;
        question_.folder = QFileInfo(folder_->text()).canonicalFilePath().toStdString();
        question_.asksNoMore = asksNoMore_->isChecked();
        return true;
    }

    ShellMountConfirm& question_;
    QLineEdit* folder_ = new QLineEdit;
    QCheckBox* asksNoMore_ = new QCheckBox;
};

} // namespace

void RunMountConfirm(const DialogPlace& place, ShellMountConfirm& question) {
    constexpr int agreed = 0, refused = 17;
    question.answer = MountDialog(place, question).RunGuarded() ? agreed : refused;
}
