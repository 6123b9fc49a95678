// The lock of an open file, which also keeps its text, and what happens when somebody else's, or one from
// before a crash, is found.
#include "designer/base/texts/texts.h"
#include "designer/editor/documents/doc_base.h"
#include "designer/project/model/message_codes.h"
#include "designer/project/model/project.h"
#include "designer/project/model/project_consent.h"
#include "designer/project/nodes/pj_etc_file.h"

#include <QFileInfo>

namespace {

enum LockChoice { unlock, recover, openReadOnly, cancel };

QString TimeText(const QDateTime& time) {
    return time.isValid() ? time.toString("yyyy-MM-dd HH:mm:ss") : Tr("project.fileGone");
}

// Enter loses neither the unsaved text, nor what was written into the file, or moved to its place, since.
LockChoice AskAboutOldLock(const CPjFile& file) {
    const QDateTime kept = QFileInfo(file.File().GetLock().Path()).lastModified(),
                    changed = QFileInfo(file.Path()).metadataChangeTime();
    const QString times = Tr("project.lockTimes", TimeText(kept), TimeText(changed));
    const int choice = AskChoice(
        file.RelativeUrlPath() + "\n\n" + Tr("project.locked") + "\n\n" + times,
        {Tr("project.unlock"), Tr("project.recover"), Tr("project.openReadOnly"), Tr("project.cancel")},
        changed.isValid() && changed >= kept ? openReadOnly : recover);
    return static_cast<LockChoice>(choice);
}

} // namespace

// False: the file stays closed. What comes back from before a crash is a change of the document.
bool CPjEtcFile::TakeLock(CDocBase& document) {
    const std::string text = document.TextForLock();
    const std::error_code error = File().TryLock(text);
    if (error != std::errc::file_exists) return ReportLock(error), true;
    if (const std::optional<QString> colleague = File().Colleague())
        return CErrorMessage::Ask(ProjectMessage::OpenedByOther, *colleague);
    // One without text only names who has the file, as all do beside a private one.
    const std::string kept = KeptText();
    if (!kept.empty() && kept != text && MayShareText()) {
        const LockChoice choice = AskAboutOldLock(*this);
        if (choice == cancel) return false;
        if (choice == openReadOnly) return File().OpenReadOnly(), true;
        if (choice == recover) document.SetModified(document.SetText(kept));
    }
    ReportLock(File().Lock(document.TextForLock()));
    return true;
}

bool CPjEtcFile::MayShareText() const {
    return MayHaveFile(Project(), Path());
}

// Another one stays. Nobody misses the lock of a file that cannot be written.
void CPjEtcFile::ReportLock(std::error_code error) const {
    if (error && error != std::errc::file_exists && !File().IsWriteProtected())
        CErrorMessage::ShowMessage(ProjectMessage::CannotOpenFile, File().GetLock().Path(), ReasonOf(error));
}
