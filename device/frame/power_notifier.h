// The machine's power: how the battery stands, and when the machine wakes from its sleep.
#pragma once

#include <QObject>

#include <functional>
#include <string>

// -1: not known.
struct PowerState {
    int isOnMains = 1;
    int percent = -1;
    int secondsLeft = -1;

    static PowerState Read(const std::string& folder = "/sys/class/power_supply");
};

// Hears the login service. Without a system bus nothing is heard.
class PowerNotifier : public QObject {
    Q_OBJECT

public:
    explicit PowerNotifier(std::function<void()> onResume) : onResume_(std::move(onResume)) {}
    bool Start();

private Q_SLOTS:
    void OnPrepareForSleep(bool fallsAsleep);

private:
    std::function<void()> onResume_;
};
