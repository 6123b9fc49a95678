#include "device/dialogs/questions.h"
#include "engine/net/http/shell_password.h"
#include "engine/net/http/typed_sign_in.h"

#include <QAbstractButton>
#include <QDialogButtonBox>
#include <QLineEdit>

namespace {

class SignInDialog : public ShellDialog {
public:
    SignInDialog(const DialogPlace& itsPlace, ShellPasswd& question)
        : ShellDialog(itsPlace, Say::SignInTitle), question_(question) {
        const std::string scheme = std::string(UrlSchemeName(question.url.GetScheme())) + "://";
        const std::string server = (question.isAtProxy ? "" : scheme) + question.url.GetHostPort();
        AddText(place.texts(question.isAtProxy ? Say::ProxyAsks : Say::ServerAsks, {server}));
        if (question.asker) AddAsker(*question.asker);
        if (question.wasRefused) AddText(place.texts(Say::SignInRefused));
        name_->setText(QString::fromStdU16String(ShownUserName(question.userName)));
        password_->setEchoMode(QLineEdit::Password);
        AddField(Say::UserName, name_);
        AddField(Say::Password, password_);
        (question.userName.empty() ? name_ : password_)->setFocus();
    }

private:
    void OnEnter() override { name_->hasFocus() ? password_->setFocus() : ShellDialog::OnEnter(); }
    bool TakeInput() override {
        const HttpSignIn typed =
            TypedSignIn(name_->text().toStdU16String(), password_->text().toStdU16String());
        question_.userName = typed.userName;
        question_.password = typed.password;
        return true;
    }

    ShellPasswd& question_;
    QLineEdit *name_ = new QLineEdit, *password_ = new QLineEdit;
};

// Of what the user has at the server, for applications of others.
class UseDialog : public WarningDialog {
public:
    UseDialog(const DialogPlace& itsPlace, const ShellPasswd& question)
        : WarningDialog(itsPlace,
                        itsPlace.texts(Say::UsesWhatIsThere, {*question.asker, question.url.GetOrigin()})) {
        for (QAbstractButton* button : Buttons()->buttons())
            if (Buttons()->buttonRole(button) == QDialogButtonBox::AcceptRole)
                button->setText(place.texts(Say::Allow));
    }
};

} // namespace

void RunSignInDialog(const DialogPlace& place, ShellPasswd& question) {
    const bool hasAgreed = question.asksForLeave ? UseDialog(place, question).RunGuarded()
                                                 : SignInDialog(place, question).RunGuarded();
    question.answer = hasAgreed ? ShellPasswd::SignedIn : 0;
}
