#include "designer/base/settings/system_proxy.h"

#include <QUrl>

std::optional<SystemProxy> GetIEProxySettings() {
    const QString text = qEnvironmentVariable("http_proxy").trimmed();
    const QUrl url(text.contains("://") ? text : "http://" + text);
    if (url.host().isEmpty()) return std::nullopt;
    SystemProxy proxy{.hostAndPort = url.host() + ':' + QString::number(url.port(80))};
    for (const QString& piece :
         qEnvironmentVariable("no_proxy", qEnvironmentVariable("NO_PROXY")).split(',')) {
        const QString entry = piece.trimmed();
        if (entry == "<local>") {
            proxy.bypassesLocal = true;
        } else if (entry.startsWith('.')) {
            proxy.bypassList.append('*' + entry);
        } else if (!entry.isEmpty()) {
            proxy.bypassList.append(entry);
            if (!entry.contains('*'))
                proxy.bypassList.append("*." + entry); // a name stands for its domain, too
        }
    }
    return proxy;
}
