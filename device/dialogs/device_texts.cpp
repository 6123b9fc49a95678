#include "device/dialogs/device_texts.h"

#include "engine/lang/ozr_lang_context.h"
#include "platform/base/text/codepage.h"

QString TextFromNarrow(std::string_view narrow) {
    return QString::fromStdU16String(plat::FromNarrow(narrow));
}

std::string NarrowFromText(const QString& text) {
    return plat::ToNarrow(text.toStdU16String());
}

std::string DeviceTexts::Find(std::string_view catalogue, int code, MessageArguments arguments) const {
    const std::string* format = language_.FindMessage(catalogue, code);
    return format ? FormatMessage(*format, arguments) : std::string();
}

std::string DeviceTexts::Narrow(Say what, MessageArguments arguments) const {
    return Find("device", static_cast<int>(what), arguments);
}

QString DeviceTexts::operator()(Say what, MessageArguments arguments) const {
    return TextFromNarrow(Narrow(what, arguments)).remove('\r');
}

QString DeviceTexts::OfEngine(int code, MessageArguments arguments) const {
    return TextFromNarrow(Find("OZR", code, arguments)).remove('\r');
}
