// The designer's part of the settings store. A section is a path with "\": "Settings\\ProjectView".
#pragma once

#include "platform/base/files/settings_batch.h"

#include <QByteArray>
#include <QString>

int GetProfileInt(const QString& section, const QString& name, int missing = 0);
QString GetProfileString(const QString& section, const QString& name, const QString& missing = {});
QByteArray GetProfileBytes(const QString& section, const QString& name);

// Gathers changes, and writes the file once when it goes.
class ProfileWriter {
public:
    ProfileWriter() = default;
    ~ProfileWriter() { batch_.Write(); }
    ProfileWriter(const ProfileWriter&) = delete;
    ProfileWriter& operator=(const ProfileWriter&) = delete;

    void SetInt(const QString& section, const QString& name, int value);
    void SetString(const QString& section, const QString& name, const QString& value);
    void SetBytes(const QString& section, const QString& name, const QByteArray& value);
    void Delete(const QString& section, const QString& name);

private:
    plat::SettingsBatch batch_;
};
