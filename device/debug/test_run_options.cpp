#include "device/debug/test_run_options.h"

#include "device/program/start_options.h"
#include "engine/lang/device_bars.h"
#include "engine/lang/runtime_versions.h"
#include "engine/vm/context/ozr_context.h"
#include "engine/vm/context/start_url.h"
#include "platform/base/text/number_text.h"

#include <QUrlQuery>

namespace {

std::optional<uint16_t> AndroidApiWord(int apiVersion) {
    constexpr uint16_t older[] = {0x8102, 0x8210, 0x8220};
    constexpr int first = 4, last = 19, wordOfZero = 0x82F9;
    if (apiVersion < first || apiVersion > last) return std::nullopt;
    return apiVersion - first < std::ssize(older) ? older[apiVersion - first] : wordOfZero + apiVersion;
}

std::optional<uint16_t> RemoteApiWord(const QUrlQuery& settings, uint16_t own) {
    const QString product = settings.queryItemValue("product");
    const int apiVersion = settings.queryItemValue("apiVersion").toInt();
    if (product.isEmpty() || product == "YBQ") return own;
    if (product == "YBMW") return AndroidApiWord(apiVersion);
    const uint16_t word = CompatibleCodeFromApiVersion(static_cast<uint16_t>(apiVersion));
    return product == "YBVS" && word != runtimeCodes ? std::optional(word) : std::nullopt;
}

} // namespace

plat::SIZE DeviceProfile::ViewSize(bool isTurned, uint16_t apiWord) const {
    plat::SIZE size = startsInLandscape != (isTurned && turns) ? landscape : portrait;
    size.cy += RoomOfHiddenBars(OsType(system), apiWord, shownBars, barHeight);
    return size;
}

std::optional<uint16_t> TestRunOptions::ApiWord() const {
    unsigned a = 0, b = 0, c = 0;
    if (std::sscanf(compatible.c_str(), "%2u.%2u.%2u", &a, &b, &c) != 3 || (a | b | c) > 15)
        return std::nullopt;
    return (product == "YBVS" ? runtimeCodes : product == "YBMW" ? androidCodes : 0) | a << 8 | b << 4 | c;
}

void ApplyTestRun(const TestRunOptions& options, StartRequest& request) {
    for (const std::string& url : options.imports)
        request.prefix += "import " + QuotedForScript(NarrowUrl(url)) + ";\n";
    request.maxCallDepth = std::max(options.stack, 0);
    if (options.profile == 1) request.profile = ProfileMode::ByClass;
    if (options.profile == 2) request.profile = ProfileMode::ByPath;
}

// The settings begin with the one for the event log; what stands before it is the application's own.
bool TakeRemoteStart(std::string url, const std::string& designerHost, StartOptions& options) {
    const size_t first = url.rfind("debugEventLog=");
    const bool hasSettings = first != url.npos && first > 0;
    const QUrlQuery settings(QString::fromStdString(hasSettings ? url.substr(first) : ""));
    options.url = hasSettings ? url.substr(0, first - 1) : url;
    TestRunOptions& run = options.testRun;
    for (const auto& [key, text] : settings.queryItems(QUrl::FullyEncoded)) {
        const std::string value = text.toStdString();
        if (key == "debugEventLog") run.logsEvents = value == "true";
        if (key == "proxyport") options.proxy = designerHost + ':' + value;
        if (key == "ofStranger") run.stranger = value;
        if (key == "profile") run.profile = plat::ParseInt(value);
        if (key == "stack") run.stack = plat::ParseInt(value);
        if (key == "seclevel") run.securityLevel = plat::ParseInt(value);
        if (key.startsWith("import"))
            run.imports.push_back(QByteArray::fromPercentEncoding(value.c_str()).toStdString());
        if (key.endsWith("Scale")) options.scaling += ',' + key.left(1).toStdString() + value; // h, v or f
    }
    const std::optional<uint16_t> word = RemoteApiWord(settings, options.apiWord);
    options.apiWord = word.value_or(options.apiWord);
    return word.has_value();
}
