#include "device/dialogs/questions.h"
#include "engine/net/http/shell_password.h"

#include <QLineEdit>

namespace {

class SignInDialog : public ShellDialog {
public:
    SignInDialog(const DialogPlace& itsPlace, ShellPasswd& question)
        : ShellDialog(itsPlace, Say::SignInTitle), question_(question) {
        const std::string scheme = std::string(UrlSchemeName(question.url.GetScheme())) + "://";
        const std::string server = (question.isAtProxy ? "" : scheme) + question.url.GetHostPort();
        AddText(place.texts(question.isAtProxy ? Say::ProxyAsks : Say::ServerAsks, {server}));
        if (question.wasRefused) AddText(place.texts(Say::SignInRefused));
        name_->setText(TextFromNarrow(question.userName));
        password_->setEchoMode(QLineEdit::Password);
        AddField(Say::UserName, name_);
        AddField(Say::Password, password_);
        (question.userName.empty() ? name_ : password_)->setFocus();
    }

private:
    void OnEnter() override { name_->hasFocus() ? password_->setFocus() : ShellDialog::OnEnter(); }
    bool TakeInput() override {
        question_.userName = NarrowFromText(name_->text());
        question_.password = NarrowFromText(password_->text());
        return true;
    }

    ShellPasswd& question_;
    QLineEdit *name_ = new QLineEdit, *password_ = new QLineEdit;
};

} // namespace

void RunSignInDialog(const DialogPlace& place, ShellPasswd& question) {
    question.answer = SignInDialog(place, question).Run() ? ShellPasswd::SignedIn : 0;
}
