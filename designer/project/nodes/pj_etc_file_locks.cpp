// The lock of an open file, which also keeps its text, and what happens when somebody else's, or one from
// before a crash, is found.
#include "designer/base/texts/texts.h"
#include "designer/editor/documents/doc_base.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/message_codes.h"
#include "designer/project/nodes/lock_file.h"
#include "designer/project/nodes/pj_etc_file.h"
#include "designer/project/nodes/unsaved_files.h"

#include <QFileInfo>

namespace {

enum LockChoice { unlock, recover, openReadOnly };

QString TimeOf(const QFileInfo& file) {
    return file.exists() ? file.lastModified().toString("yyyy-MM-dd HH:mm:ss") : Tr("project.fileGone");
}

} // namespace

// A colleague who had the lock, or anybody while we asked, may have saved after the first reading.
bool CPjEtcFile::LockAndRead(std::string& bytes) {
    if (!CheckLockOnOpen(bytes)) return false;
    std::optional<std::string> now = ReadFileToString(Path());
    if (!now) {
        if (std::exchange(holdsLock_, false)) DeleteLockFile();
        return false;
    }
    if (*now == bytes) return true;
    bytes = std::move(*now);
    if (holdsLock_) WriteLockFile(LockTextOf(bytes));
    return true;
}

// The lock comes first and holds the file's text from the start, so recovery never finds it empty.
bool CPjEtcFile::CheckLockOnOpen(std::string& bytes) {
    const LockFile lock(Path());
    const std::error_code error = lock.Create({Root().UserIdentity(), LockTextOf(bytes)});
    holdsLock_ = !error;
    if (error != std::errc::file_exists) {
        if (error) CErrorMessage::ShowMessage(ProjectMessage::CannotOpenFile, lock.Path(), ReasonOf(error));
        return true;
    }
    const std::optional<LockFile::Content> found = lock.Read();
    if (found && found->owner != Root().UserIdentity())
        return isWriteProtected_ = CErrorMessage::Ask(ProjectMessage::OpenedByOther, found->owner);
    if (found) return AskAboutOwnLock(found->text, bytes);
    WriteLockFile(LockTextOf(bytes));
    return true;
}

bool CPjEtcFile::AskAboutOwnLock(const std::string& keptText, std::string& bytes) {
    // Enter must lose nothing: neither the unsaved text, nor what was written into the file after the crash.
    const QFileInfo file(Path()), lock(LockFile(Path()).Path());
    const bool isFileNewer = file.exists() && file.lastModified() > lock.lastModified();
    const LockChoice safest = keptText == LockTextOf(bytes) ? unlock : isFileNewer ? openReadOnly : recover;
    const QString times = Tr("project.lockTimes", TimeOf(lock), TimeOf(file));
    const QStringList choices = {Tr("project.unlock"), Tr("project.recover"), Tr("project.openReadOnly"),
                                 Tr("project.cancel")};
    const int choice =
        AskChoice(RelativeUrlPath() + "\n\n" + Tr("project.locked") + "\n\n" + times, choices, safest);
    if (choice == recover && ReadFileToString(Path(), true).value_or("") != bytes) {
        bytes = ReadFileToString(Path(), true).value_or(""); // written while the question stood
        return AskAboutOwnLock(keptText, bytes);
    }
    if (choice == openReadOnly) return isWriteProtected_ = true;
    if (choice != unlock && !(choice == recover && Recover(keptText, bytes))) return false;
    WriteLockFile(LockTextOf(bytes));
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
        recovered = file.Encode(keptText, file.Encoding(), file.HasMark());
        if (recovered.firstLoss) {
            const int choice =
                AskChoice(Tr("project.recoveryLoses", EncodingName(file.Encoding())),
                          {Tr("project.recoverAsUtf8"), Tr("project.recoverAnyway"), Tr("project.cancel")});
            if (choice == 0) recovered = file.Encode(keptText, encodingUtf8, true);
            if (choice > 1) return false;
        }
    }
    if (!WriteFileData(Path(), recovered.bytes)) return false;
    bytes = std::move(recovered.bytes);
    return true;
}

bool CPjEtcFile::HoldsText(std::string_view bytes) const {
    return IsScript() || (GetNodeType() != NodeType::Image && DetectFileEncoding(bytes) != encodingBinary);
}

std::string CPjEtcFile::LockTextOf(const std::string& bytes) const {
    return HoldsText(bytes) ? FileText().Read(bytes, EncodingOf(bytes)) : bytes;
}

bool CPjEtcFile::HasKeptText() const {
    if (!HasPath() || IsOpen()) return false;
    const std::optional<LockFile::Content> kept = LockFile(Path()).Read();
    return kept && kept->owner == Root().UserIdentity() &&
           kept->text != LockTextOf(ReadFileToString(Path(), true).value_or(""));
}

void CPjEtcFile::ReleaseForRestart() {
    if (document_ && document_->IsModified())
        KeepText();
    else if (holdsLock_)
        DeleteLockFile();
}

void CPjEtcFile::RenewLock() {
    if (const std::error_code error = KeepText())
        CErrorMessage::ShowMessage(ProjectMessage::CannotOpenFile,
                                   HasPath() ? LockFile(Path()).Path() : GetName(), ReasonOf(error));
}

// In the lock or, without one and on a full disk, among the unsaved files.
std::error_code CPjEtcFile::KeepText() {
    // A viewer changes nothing, and has no text to give.
    if (!document_ || !document_->Editor().IsSavable()) return {};
    const LockFile lock(Path());
    const std::string text = document_->GetText();
    const bool isText = document_->Editor().EditsText();
    if (HasPath() && holdsLock_ && lock.IsOwnedBy(Root().UserIdentity()) &&
        !lock.Write({Root().UserIdentity(), isText ? text : LockTextOf(text)})) {
        unsaved_.reset();
        return {};
    }
    if (!document_->IsModified()) return {};
    // As saving would write it, unless it would be read as another text.
    std::string bytes = document_->GetContent();
    if (isText && (HasPath() || LockTextOf(bytes) != text))
        bytes = std::string(ByteOrderMark(encodingUtf8)) + text;
    return KeepUnsavedFile(unsaved_, *this, HasPath() && holdsLock_ ? Path() : GetName(), bytes);
}

void CPjEtcFile::WriteLockFile(std::string text) {
    const LockFile lock(Path());
    const std::error_code error = lock.Write({Root().UserIdentity(), std::move(text)});
    holdsLock_ = true;
    if (error) CErrorMessage::ShowMessage(ProjectMessage::CannotOpenFile, lock.Path(), ReasonOf(error));
}

void CPjEtcFile::DeleteLockFile() const {
    const LockFile lock(Path());
    if (HasPath() && lock.IsOwnedBy(Root().UserIdentity())) lock.Delete();
}
