#include "device/shell/device_http.h"

#include "device/root/system_values.h"

#include <QUrl>

using namespace std::chrono_literals;

namespace {

QString Variable(const QByteArray& name) {
    return qEnvironmentVariable(name.constData(), qEnvironmentVariable(name.toUpper().constData()));
}

// "http://name:password@host:port", or only the last two.
HttpProxy ReadProxy(const QString& text) {
    const QUrl url(text.contains("://") ? text : "http://" + text);
    return {.isUsed = true,
            .bypassesLocal = false,
            .address = {url.host().toStdString(), url.port(80)},
            .signIn = {url.userName().toStdString(), url.password().toStdString()}};
}

HttpProxy ProxyOfEnvironment(const char* variable) {
    const QString text = Variable(variable);
    if (text.isEmpty()) return {};
    HttpProxy proxy = ReadProxy(text);
    proxy.bypassList = BypassListOf(Variable("no_proxy").toStdString());
    return proxy;
}

} // namespace

OzrHttpSettings DeviceHttpSettings(const ProxySwitch& proxy, const std::atomic<int>& usesSystemProxy) {
    OzrHttpSettings settings(productTitle);
    settings.accept = "application/ozr, image/jpeg, image/png, */*";
    settings.followsRedirects = settings.canAskForCertificate = true;
    settings.sendTime = 300s;
    settings.lineTime = settings.bodyTime = 3600s;
    if (!proxy.value.empty() && proxy.value != "*") {
        settings.proxy = ReadProxy(QString::fromStdString(proxy.value));
        if (proxy.isTestServer)
            settings.chooseProxy = [server = settings.proxy,
                                    secure = ProxyOfEnvironment("https_proxy")](const OzrUrl& url) {
                return url.GetScheme() == UrlScheme::Https ? secure : server;
            };
        return settings;
    }
    settings.chooseProxy = [&usesSystemProxy, plain = ProxyOfEnvironment("http_proxy"),
                            secure = ProxyOfEnvironment("https_proxy")](const OzrUrl& url) {
        return !usesSystemProxy ? HttpProxy() : url.GetScheme() == UrlScheme::Https ? secure : plain;
    };
    return settings;
}
