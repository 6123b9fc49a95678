#include "designer/base/settings/system_proxy.h"

#include <QUrl>

namespace {

QString Variable(const QByteArray& name) {
    return qEnvironmentVariable(name.constData(), qEnvironmentVariable(name.toUpper().constData())).trimmed();
}

} // namespace

std::optional<HttpProxy> GetIEProxySettings(const char* variable) {
    const QString text = Variable(variable);
    const QUrl url(text.contains("://") ? text : "http://" + text);
    if (url.host().isEmpty()) return std::nullopt;
    HttpProxy proxy{.isUsed = true,
                    .address = {url.host().toStdString(), url.port(80)},
                    .bypassList = BypassListOf(Variable("no_proxy").toStdString()),
                    .signIn = {url.userName().toStdString(), url.password().toStdString()}};
    proxy.bypassesLocal = std::erase(proxy.bypassList, "<local>") > 0;
    return proxy;
}
