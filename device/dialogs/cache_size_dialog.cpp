#include "device/dialogs/own_dialogs.h"
#include "platform/base/text/number_text.h"
#include "platform/ui/services/boxes.h"
#include "platform/ui/services/letter_forms.h"

#include <QLabel>
#include <QLineEdit>

namespace {

class CacheSizeDialog : public ShellDialog {
public:
    CacheSizeDialog(const DialogPlace& itsPlace, std::optional<int> size, std::function<void()> clear)
        : ShellDialog(itsPlace, Say::CacheTitle) {
        constexpr int longest = 100;
        size_->setMaxLength(longest);
        size_->setInputMethodHints(Qt::ImhDigitsOnly);
        size_->setText(QString::number(size.value_or(0)));
        size_->setEnabled(size.has_value());
        AddField(Say::CacheSize, size_);
        AddButton(Say::ClearCache, [this, clear = std::move(clear)] {
            clear();
            outcome_->setText(place.texts(Say::CacheCleared));
        });
        outcome_ = AddText({});
        Edit();
    }

    int Size() const {
        const auto digits = plat::InForm(size_->text().toStdU16String(), plat::LetterForm::HalfWidth);
        return plat::ParseInt(QString::fromStdU16String(digits).toStdString());
    }

private:
    void Edit() {
        size_->setFocus();
        size_->selectAll();
    }

    bool TakeInput() override {
        constexpr int smallest = 2, largest = 15;
        if (Size() == 0 || (Size() >= smallest && Size() <= largest)) return true;
        Complain(place.texts(Say::WrongCacheSize), place.texts(Say::InputError), plat::MB_ICONEXCLAMATION);
        Edit();
        return false;
    }

    QLineEdit* size_ = new QLineEdit;
    QLabel* outcome_ = nullptr;
};

} // namespace

std::optional<int> RunCacheSizeDialog(const DialogPlace& place, std::optional<int> size,
                                      std::function<void()> clear) {
    CacheSizeDialog dialog(place, size, std::move(clear));
    return dialog.Run() ? std::optional(dialog.Size()) : std::nullopt;
}
