#include "designer/base/settings/profile.h"

namespace {

std::u16string PathOf(const QString& section) {
    return u"Software\\Vyrn software\\yoxdesigner\\4.1\\" + section.toStdU16String();
}

template <class Value>
std::optional<Value> Read(const QString& section, const QString& name) {
    const auto key = plat::SettingsKey::Open(PathOf(section));
    const auto setting = key ? key->Get(name.toStdU16String()) : std::nullopt;
    const Value* value = setting ? std::get_if<Value>(&*setting) : nullptr;
    return value ? std::optional(*value) : std::nullopt;
}

} // namespace

int GetProfileInt(const QString& section, const QString& name, int missing) {
    const auto number = Read<uint32_t>(section, name);
    return number ? static_cast<int>(*number) : missing;
}

QString GetProfileString(const QString& section, const QString& name, const QString& missing) {
    const auto text = Read<std::u16string>(section, name);
    return text ? QString::fromStdU16String(*text) : missing;
}

QByteArray GetProfileBytes(const QString& section, const QString& name) {
    const plat::SettingBytes bytes = Read<plat::SettingBytes>(section, name).value_or(plat::SettingBytes());
    return {reinterpret_cast<const char*>(bytes.data()), static_cast<qsizetype>(bytes.size())};
}

void ProfileWriter::SetInt(const QString& section, const QString& name, int value) {
    batch_.items.push_back({PathOf(section), name.toStdU16String(), static_cast<uint32_t>(value)});
}

void ProfileWriter::SetString(const QString& section, const QString& name, const QString& value) {
    batch_.items.push_back({PathOf(section), name.toStdU16String(), value.toStdU16String()});
}

void ProfileWriter::SetBytes(const QString& section, const QString& name, const QByteArray& value) {
    batch_.items.push_back(
        {PathOf(section), name.toStdU16String(), plat::SettingBytes(value.begin(), value.end())});
}

void ProfileWriter::Delete(const QString& section, const QString& name) {
    batch_.items.push_back({PathOf(section), name.toStdU16String(), std::nullopt});
}
