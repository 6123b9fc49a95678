#include "designer/vcs/views/working_copy_dialogs.h"

#include "designer/base/texts/texts.h"
#include "designer/base/widgets/plain_text_field.h"

#include <QShortcut>
#include <algorithm>

CCVSCommitDlg::CCVSCommitDlg(QWidget* parent)
    : CvsDialog("cvs.commitTitle", parent), comment_(new PlainTextField) {
    Form().setRowWrapPolicy(QFormLayout::WrapAllRows);
    comment_->setTabChangesFocus(true);
    comment_->setPlaceholderText(Tr("cvs.comment.tip")); // Enter alone does not confirm here
    AddField(Form(), "cvs.comment", comment_);
    connect(comment_, &QPlainTextEdit::textChanged, this, &CCVSCommitDlg::KeepLimit);
    connect(new QShortcut(QKeySequence("Ctrl+Return"), this), &QShortcut::activated, this, &QDialog::accept);
}

QString CCVSCommitDlg::Comment() const {
    return comment_->toPlainText();
}

// What has just come in gives way, wherever in the text that was.
void CCVSCommitDlg::KeepLimit() {
    constexpr int longest = 200;
    if (Comment().size() <= longest) return;
    const QSignalBlocker quiet(comment_);
    QTextCursor cursor = comment_->textCursor();
    if (cursor.atStart()) cursor.movePosition(QTextCursor::End);
    const int surplus = static_cast<int>(Comment().size()) - longest;
    int begin = std::max(0, cursor.position() - surplus);
    if (Comment().at(begin).isLowSurrogate()) --begin;
    cursor.setPosition(begin, QTextCursor::KeepAnchor);
    cursor.removeSelectedText();
}

CCVSUpdateDlg::CCVSUpdateDlg(QWidget* parent) : CvsDialog("cvs.updateTitle", parent) {
    modes_ = {AddRadio("cvs.merge", true), AddRadio("cvs.overwrite"), AddRadio("cvs.pastRevision"),
              AddRadio("cvs.release")};
    revision_ = {AddText("cvs.updateTag", 256), AddText("cvs.updateDate", 256), AddCheck("cvs.updateForce")};
    revision_.date->setPlaceholderText(Tr("cvs.dateForm"));
    const auto enable = [this](bool isPast) {
        EnableRows({revision_.tag, revision_.date, revision_.force}, isPast);
    };
    connect(modes_[static_cast<size_t>(UpdateMode::PastRevision)], &QRadioButton::toggled, this, enable);
    enable(false);
}

UpdateMode CCVSUpdateDlg::Mode() const {
    return static_cast<UpdateMode>(std::ranges::find_if(modes_, &QRadioButton::isChecked) - modes_.begin());
}

bool CCVSUpdateDlg::OnOK() {
    if (Mode() != UpdateMode::PastRevision) return true;
    const RevisionChoice choice = revision_.Choice();
    if (choice.tag.isEmpty() && choice.date.isEmpty()) return Refuse(Tr("cvs.tagOrDate"), revision_.tag);
    return revision_.Check();
}

CCVSTagDlg::CCVSTagDlg(Mode mode, QWidget* parent)
    : CvsDialog("cvs.tagTitle", parent, mode == Delete ? "cvs.deleteTag" : "cvs.run"),
      tag_(AddText("cvs.tagName", 64)) {
    if (mode == Delete) return;
    overwrites_ = AddCheck("cvs.overwriteTag");
    checksFirst_ = AddCheck("cvs.checkFirst", true);
}

CvsLine CCVSTagDlg::Line() const {
    if (!overwrites_) return DeleteTagLine(tag_->text());
    return TagLine(tag_->text(), overwrites_->isChecked(), checksFirst_->isChecked());
}

bool CCVSTagDlg::OnOK() {
    return !tag_->text().isEmpty() || Refuse(Tr("cvs.missingInput"), tag_);
}
