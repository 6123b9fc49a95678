#include "designer/base/settings/system_proxy.h"

#include <QUrl>

std::optional<SystemProxy> GetIEProxySettings() {
    const QString text = qEnvironmentVariable("http_proxy").trimmed();
    const QUrl url(text.contains("://") ? text : "http://" + text);
    if (url.host().isEmpty()) return std::nullopt;
    SystemProxy proxy{.hostAndPort = url.host() + ':' + QString::number(url.port(80)),
                      .signIn = {url.userName().toStdString(), url.password().toStdString()}};
    const QString exceptions = qEnvironmentVariable("no_proxy", qEnvironmentVariable("NO_PROXY"));
    for (const std::string& entry : BypassListOf(exceptions.toStdString())) {
        if (entry == "<local>")
            proxy.bypassesLocal = true;
        else
            proxy.bypassList.append(QString::fromStdString(entry));
    }
    return proxy;
}
