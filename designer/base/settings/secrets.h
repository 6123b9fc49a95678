// The stored forms of passwords. They hide a secret from a glance, no more.
#pragma once

#include <QString>
#include <optional>
#include <string>
#include <string_view>

// A secret is kept in code page 932; dialogs refuse one that has no form there.
bool CanStoreSecret(const QString& secret);

QString EncryptProfileString(const QString& plain, std::optional<std::string_view> key = {});
QString DecryptProfileString(const QString& stored, std::optional<std::string_view> key = {});

// As the CVS password server wants it.
std::string ScrambleCvsPassword(std::string_view password);
