#include "device/dialogs/questions.h"
#include "engine/net/http/shell_password.h"

#include <QComboBox>
#include <QLineEdit>

namespace {

class CertificateDialog : public ShellDialog {
public:
    CertificateDialog(const DialogPlace& itsPlace, ShellPasswd& question)
        : ShellDialog(itsPlace, Say::SignInTitle), question_(question) {
        AddText(place.texts(Say::CertificateAsked, {question.url.GetOrigin()}));
        if (question.asker) AddAsker(*question.asker);
        if (question.wasRefused) AddText(place.texts(Say::CertificateRefused));
        for (const auto& each : question.certificates)
            certificates_->addItem(QString::fromStdString(each.name));
        certificates_->setCurrentText(QString::fromStdString(question.userName));
        passphrase_->setEchoMode(QLineEdit::Password);
        AddField(Say::Certificate, certificates_);
        AddField(Say::Passphrase, passphrase_);
        connect(certificates_, &QComboBox::currentIndexChanged, this, [this] { FollowChoice(); });
        FollowChoice();
        (passphrase_->isEnabled() ? static_cast<QWidget*>(passphrase_) : certificates_)->setFocus();
    }

private:
    void FollowChoice() {
        passphrase_->setEnabled(question_.certificates.at(certificates_->currentIndex()).isLocked);
    }

    bool TakeInput() override {
        question_.userName = certificates_->currentText().toStdString();
        question_.password = passphrase_->text().toStdString();
        return true;
    }

    ShellPasswd& question_;
    QComboBox* certificates_ = new QComboBox;
    QLineEdit* passphrase_ = new QLineEdit;
};

} // namespace

void RunCertificateDialog(const DialogPlace& place, ShellPasswd& question) {
    question.answer = CertificateDialog(place, question).RunGuarded() ? ShellPasswd::SignedIn : 0;
}
