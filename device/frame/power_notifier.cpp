#include "device/frame/power_notifier.h"

#include <QDBusConnection>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <algorithm>
#include <optional>

namespace {

// One folder of the kernel's, with a file for each value.
class Supply {
public:
    explicit Supply(QString folder) : folder_(std::move(folder)) {}

    QByteArray Text(const char* name) const {
        QFile file(folder_ + '/' + name);
        return file.open(QIODevice::ReadOnly) ? file.readAll().trimmed() : QByteArray();
    }
    int64_t Number(const char* name) const {
        bool isNumber = false;
        const int64_t number = Text(name).toLongLong(&isNumber);
        return isNumber ? std::abs(number) : -1; // some count a current that leaves as negative
    }

    // That of a mouse has the scope "Device".
    bool IsOwnBattery() const {
        return Text("type") == "Battery" && Text("scope") != "Device" && Number("present") != 0;
    }

    int SecondsLeft() const {
        constexpr int hour = 3600;
        if (const int64_t told = Number("time_to_empty_now"); told > 0) return static_cast<int>(told);
        for (const auto& [store, drain] :
             {std::pair("energy_now", "power_now"), {"charge_now", "current_now"}})
            if (const int64_t left = Number(store), use = Number(drain); left >= 0 && use > 0)
                return static_cast<int>(std::min<int64_t>(left * hour / use, INT_MAX));
        return -1;
    }

private:
    QString folder_;
};

} // namespace

PowerState PowerState::Read(const std::string& folder) {
    std::optional<Supply> battery;
    std::optional<bool> isPluggedIn;
    for (const QFileInfo& each : QDir(folder.c_str()).entryInfoList(QDir::Dirs | QDir::NoDotAndDotDot)) {
        const Supply supply(each.filePath());
        if (supply.IsOwnBattery() && !battery) battery = supply;
        if (const int64_t online = supply.Number("online"); online >= 0 && supply.Text("type") != "Battery")
            isPluggedIn = isPluggedIn.value_or(false) || online > 0;
    }
    if (!battery) return {};
    const bool isOnMains = isPluggedIn.value_or(battery->Text("status") != "Discharging");
    return {isOnMains, static_cast<int>(battery->Number("capacity")),
            isOnMains ? -1 : battery->SecondsLeft()};
}

bool PowerNotifier::Start() {
    return QDBusConnection::systemBus().connect("org.freedesktop.login1", "/org/freedesktop/login1",
                                                "org.freedesktop.login1.Manager", "PrepareForSleep", this,
                                                SLOT(OnPrepareForSleep(bool)));
}

void PowerNotifier::OnPrepareForSleep(bool fallsAsleep) {
    if (!fallsAsleep) onResume_();
}
