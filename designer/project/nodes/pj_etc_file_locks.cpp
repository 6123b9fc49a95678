// The lock of an open file, which also keeps its text, and what happens when somebody else's, or one from
// before a crash, is found.
#include "designer/base/files/paths.h"
#include "designer/base/texts/texts.h"
#include "designer/editor/documents/doc_base.h"
#include "designer/editor/documents/lock_file.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/message_codes.h"
#include "designer/project/model/project.h"
#include "designer/project/model/project_consent.h"
#include "designer/project/nodes/pj_etc_file.h"

#include <QFileInfo>

namespace {

enum LockChoice { unlock, recover, openReadOnly };

QString TimeText(const QDateTime& time) {
    return time.isValid() ? time.toString("yyyy-MM-dd HH:mm:ss") : Tr("project.fileGone");
}

bool MayWriteOutside(const CPjEtcFile& file) {
    const QString place = RealFile(file.Path());
    const CProject& project = file.Project();
    return !place.isEmpty() && ProjectConsent(project.Folder()).Ask(project.GetName(), {{Wish::File, place}});
}

} // namespace

// A colleague who had the lock, or anybody while we asked, may have saved after the first reading.
bool CPjEtcFile::LockAndRead(std::string& bytes) {
    if (!CheckLockOnOpen(bytes)) return false;
    std::optional<std::string> now = ReadFileToString(Path());
    if (!now) return File().Unlock(), false;
    if (*now == bytes) return true;
    bytes = std::move(*now);
    if (File().HoldsLock()) Lock(bytes);
    return true;
}

// The lock comes first and holds the file's text from the start, so recovery never finds it empty.
bool CPjEtcFile::CheckLockOnOpen(std::string& bytes) {
    if (const std::optional<QString> colleague = File().Colleague())
        return CErrorMessage::Ask(ProjectMessage::OpenedByOther, *colleague);
    const LockFile lock = File().GetLock();
    const std::error_code error = File().TryLock(TextForLock(bytes));
    if (error != std::errc::file_exists) return ReportLock(error), true;
    const std::optional<LockFile::Content> found = lock.Read();
    if (found && found->owner != File().UserIdentity())
        return CErrorMessage::Ask(ProjectMessage::OpenedByOther, found->owner);
    if (found && IsUnsaved(found->text, bytes)) return AskAboutOwnLock(found->text, bytes);
    Lock(bytes);
    return true;
}

bool CPjEtcFile::AskAboutOwnLock(const std::string& keptText, std::string& bytes) {
    // Enter must lose nothing: neither the unsaved text, nor what was written into the file after the crash.
    const QDateTime kept = QFileInfo(File().GetLock().Path()).lastModified(), changed = LastChangeOf(Path());
    const bool isFileNewer = changed.isValid() && changed >= kept;
    // The folder may have come with a lock, and with a link to a file that the text would destroy.
    const bool isOutside = !MayHaveFile(Project(), Path());
    const LockChoice safest = isFileNewer || isOutside ? openReadOnly : recover;
    const QString name =
        isOutside ? Tr("project.leadsTo", OnOneLine(RelativeUrlPath()), OnOneLine(RealFile(Path())))
                  : RelativeUrlPath();
    const QString times = Tr("project.lockTimes", TimeText(kept), TimeText(changed));
    const QStringList choices = {Tr("project.unlock"), Tr("project.recover"), Tr("project.openReadOnly"),
                                 Tr("project.cancel")};
    const int choice = AskChoice(name + "\n\n" + Tr("project.locked") + "\n\n" + times, choices, safest);
    std::string now = choice == recover ? ReadFileToString(Path(), true).value_or("") : bytes;
    if (now != bytes) { // written while the question stood
        bytes = std::move(now);
        return AskAboutOwnLock(keptText, bytes);
    }
    if (choice == recover && isOutside && !MayWriteOutside(*this)) return false;
    if (choice == openReadOnly) return File().OpenReadOnly(), true;
    if (choice != unlock && !(choice == recover && Recover(keptText, bytes))) return false;
    Lock(bytes);
    return true;
}

// The lock holds the editor's UTF-8; the file keeps its encoding and its mark.
bool CPjEtcFile::Recover(std::string_view keptText, std::string& bytes) {
    EncodedText recovered{std::string(keptText), {}};
    if (HoldsText(bytes)) {
        const std::string_view mark = ByteOrderMark(encodingUtf8);
        if (keptText.starts_with(mark)) keptText.remove_prefix(mark.size());
        FileText file;
        file.Read(bytes, EncodingOf(bytes));
        const FileForm form = FormFor(keptText, file);
        recovered = file.Encode(keptText, form.encoding, form.hasMark);
        if (recovered.firstLoss) {
            const int choice =
                AskChoice(Tr("project.recoveryLoses", EncodingName(form.encoding)),
                          {Tr("project.recoverAsUtf8"), Tr("project.recoverAnyway"), Tr("project.cancel")});
            if (choice == 0) recovered = file.Encode(keptText, encodingUtf8, true);
            if (choice > 1) return false;
        }
    }
    if (!WriteOrReport(Path(), recovered.bytes)) return false;
    bytes = std::move(recovered.bytes);
    return true;
}

bool CPjEtcFile::HoldsText(std::string_view bytes) const {
    return IsScript() || (GetNodeType() != NodeType::Image && DetectTextEncoding(bytes) != encodingBinary);
}

bool CPjEtcFile::MayShareText() const {
    return MayHaveFile(Project(), Path());
}

std::string CPjEtcFile::TextForLock(const std::string& bytes) const {
    return MayShareText() ? TextOf(bytes) : std::string();
}

// A lock without text only names who has the file: recovery would empty that.
bool CPjEtcFile::IsUnsaved(const std::string& keptText, const std::string& bytes) const {
    return !keptText.empty() && keptText != TextOf(bytes);
}

std::string CPjEtcFile::TextOf(const std::string& bytes) const {
    return HoldsText(bytes) ? FileText().Read(bytes, EncodingOf(bytes)) : bytes;
}

bool CPjEtcFile::HasKeptText() const {
    if (!HasPath() || IsOpen()) return false;
    const std::optional<LockFile::Content> kept = File().GetLock().Read();
    return kept && kept->owner == File().UserIdentity() &&
           IsUnsaved(kept->text, ReadFileToString(Path(), true).value_or(""));
}

void CPjEtcFile::Lock(const std::string& bytes) const {
    ReportLock(File().Lock(TextForLock(bytes)));
}

// One of a colleague stays, and so does one that keeps a text from before a crash.
void CPjEtcFile::KeepLock(const std::string& bytes) const {
    if (File().HoldsLock()) return Lock(bytes);
    const std::error_code error = File().TryLock(TextForLock(bytes));
    if (error != std::errc::file_exists) ReportLock(error);
}

// Nobody misses the lock of a file that cannot be written.
void CPjEtcFile::ReportLock(std::error_code error) const {
    if (error && !File().IsWriteProtected())
        CErrorMessage::ShowMessage(ProjectMessage::CannotOpenFile, File().GetLock().Path(), ReasonOf(error));
}
