#pragma once

#include "engine/net/http/http_proxy.h"

#include <QStringList>
#include <optional>

struct SystemProxy {
    QString hostAndPort;
    bool bypassesLocal = false;
    QStringList bypassList; // names and patterns with "*"
    HttpSignIn signIn = {};
};

// What the variables http_proxy and no_proxy say; no value when there is no proxy.
std::optional<SystemProxy> GetIEProxySettings();
