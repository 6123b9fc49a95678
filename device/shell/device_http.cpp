#include "device/shell/device_http.h"

#include "device/root/system_values.h"
#include "engine/net/sockets/ozr_socket.h"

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
    const bool isGiven = !proxy.value.empty() && proxy.value != "*";
    if (isGiven) settings.proxy = ReadProxy(QString::fromStdString(proxy.value));
    settings.proxy.isTestServer = proxy.isTestServer;
    // The designer holds its port at this address only. At "::1", which comes first, anybody could listen.
    if (proxy.isTestServer && settings.proxy.address.host == "localhost")
        settings.proxy.address.host = OzrSocket::loopback;
    if (isGiven && !proxy.isTestServer) return settings;
    settings.chooseProxy = [&usesSystemProxy, testServer = settings.proxy,
                            plain = ProxyOfEnvironment("http_proxy"),
                            secure = ProxyOfEnvironment("https_proxy")](const OzrUrl& url) {
        const bool isSecure = url.GetScheme() == UrlScheme::Https;
        if (testServer.isUsed && !isSecure) return testServer;
        return !usesSystemProxy ? HttpProxy() : isSecure ? secure : plain;
    };
    return settings;
}
