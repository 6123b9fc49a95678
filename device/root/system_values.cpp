#include "device/root/system_values.h"

#include "engine/vm/context/ozr_context.h"
#include "platform/base/files/files.h"
#include "platform/base/text/codepage.h"

#include <QMessageAuthenticationCode>
#include <QSysInfo>
#include <QUuid>
#include <QVersionNumber>

namespace {

// The first of the files that says anything.
std::string FirstLineOf(std::initializer_list<const char*> files) {
    for (const char* name : files) {
        const std::string text = plat::ReadFile(name).value_or("");
        const std::string line = QByteArray(text.c_str()).split('\n').first().trimmed().toStdString();
        if (!line.empty()) return line;
    }
    return {};
}

std::string ModelName() {
    const std::string name =
        FirstLineOf({"/sys/class/dmi/id/product_name", "/sys/firmware/devicetree/base/model"});
    return name.empty() ? "Unknown Model" : name;
}

std::string PlatformName() {
    return QSysInfo::productType() == "unknown" ? "Unknown Platform"
                                                : QSysInfo::prettyProductName().toStdString();
}

// The machine's id is a secret of the machine: what servers get must not lead back to it.
std::string DeviceId() {
    const std::string machine = FirstLineOf({"/etc/machine-id", "/var/lib/dbus/machine-id"});
    if (machine.empty()) return "No Device ID";
    const QByteArray hash =
        QMessageAuthenticationCode::hash("yoxbrowser device id", machine.c_str(), QCryptographicHash::Sha256);
    return QUuid::fromRfc4122(hash.left(16)).toString(QUuid::WithoutBraces).toUpper().toStdString();
}

} // namespace

std::string ProductVersionText(char separator) {
    std::string text = "5.1.0.0";
    std::ranges::replace(text, '.', separator);
    return text;
}

std::string HostName() {
    return QSysInfo::machineHostName().toStdString();
}

void InitSystemValues(OzrContext& context) {
    constexpr double clientVersion = 4.521;
    const auto setText = [&](int number, const std::string& utf8) {
        context.SetHostValue(number, OzrData::OfText(plat::NarrowFromUtf8(utf8)));
    };
    const auto setNumber = [&](int number, double value) {
        context.SetHostValue(number, OzrData().AssignDouble(value));
    };
    const QVersionNumber kernel = QVersionNumber::fromString(QSysInfo::kernelVersion());
    const int first = kernel.majorVersion(), second = kernel.minorVersion();
    setText(HostValue::System,
            QString::asprintf("Linux%d.%d(Build%d)", first, second, kernel.microVersion()).toStdString());
    setNumber(HostValue::SystemVersion, (first * 100 + second) / 100.0);
    setText(HostValue::HostName, HostName());
    setText(HostValue::Client, productTitle);
    setNumber(HostValue::ClientVersion, clientVersion);
    setText(HostValue::Model, ModelName());
    setText(HostValue::Platform, PlatformName());
    setText(HostValue::DeviceId, DeviceId());
    setNumber(HostValue::LanguageId, context.Language().Id());
}
