#include "device/dialogs/own_dialogs.h"
#include "device/root/device_settings.h"
#include "engine/vm/context/start_url.h"

#include <QComboBox>

namespace {

class ServerDialog : public ShellDialog {
public:
    ServerDialog(const DialogPlace& itsPlace, const DeviceSettings& settings)
        : ShellDialog(itsPlace, Say::ServerTitle) {
        servers_->setEditable(true);
        servers_->setCompleter(nullptr);
        servers_->setInsertPolicy(QComboBox::NoInsert);
        servers_->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
        for (const Bookmark& each : settings.GetBookmarks())
            servers_->addItem(TextFromNarrow(each.url + " - " + each.title));
        servers_->setEditText(TextFromNarrow(settings.GetServer()));
        AddField(Say::ServerName, servers_);
        servers_->setFocus();
    }

    QString Server() const { return servers_->currentText().trimmed().section(' ', 0, 0); }

private:
    bool TakeInput() override {
        if (Server().isEmpty()) Complain(place.texts(Say::NoServerName), place.texts(Say::Error));
        return !Server().isEmpty();
    }

    QComboBox* servers_ = new QComboBox;
};

} // namespace

std::optional<std::string> RunServerDialog(const DialogPlace& place, const DeviceSettings& settings) {
    ServerDialog dialog(place, settings);
    return dialog.Run() ? std::optional(NarrowUrl(dialog.Server().toStdString())) : std::nullopt;
}
