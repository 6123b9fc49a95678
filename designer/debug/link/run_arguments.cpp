#include "designer/debug/link/run_arguments.h"

#include "designer/base/files/encodings.h"
#include "designer/base/services.h"
#include "designer/base/texts/texts.h"
#include "designer/debug/link/local_debug_link.h"
#include "designer/project/model/project_settings.h"
#include "designer/project/model/runtime_targets.h"
#include "engine/lang/runtime_versions.h"
#include "engine/net/url/ozr_url.h"
#include "platform/base/files/file_names.h"
#include "platform/base/files/name_marks.h"
#include "platform/base/text/version_numbers.h"

#include <QUrl>

namespace {

// What only newer runtimes understand.
struct Extras {
    std::map<size_t, QString> imports; // by their places among the references
    int profile = 0;
    std::optional<int> stack;
};

Extras ExtrasOf(const RunPlan& plan, QStringList& warnings) {
    const QString version = QString(plan.runtimeVersion).replace(',', '.');
    const auto knows = [&, numbers = plat::ParseVersion(version.toStdString())](
                           const plat::VersionNumbers& since, std::string_view warning) {
        if (numbers < since) warnings << Tr(warning, version);
        return numbers >= since;
    };
    Extras extras;
    if (version.isEmpty()) return extras;
    for (size_t i = 0; i < plan.project.references.size(); i++) {
        const ARCREFERENCE& each = plan.project.references[i];
        if (each.use && each.loaded)
            extras.imports[i] = (QUrl(each.url).isRelative() ? plan.previewUrl : "") + each.url;
    }
    if (!plan.importScript.isEmpty() && plan.importScript != plan.startFile)
        extras.imports[plan.project.references.size()] = plan.previewUrl + plan.importScript;
    if (!extras.imports.empty() && !knows({4}, "run.noArchives")) extras.imports.clear();
    if (plan.profile && knows({4, 0, 0, 1}, "run.noProfile")) extras.profile = plan.profile;
    if (knows({4, 0, 0, 1}, "run.noStackLimit"))
        extras.stack = plan.maxCallStack + (plan.maxCallStack != 0 && plan.maxCallStack != INT_MAX);
    return extras;
}

QString WithoutMarks(const QString& text) {
    return QString::fromStdString(plat::WithoutMarks(text.toStdString()));
}

// The designer can stand in for http addresses only.
void TellOtherFiles(const RunPlan& plan, QStringList& warnings) {
    if (OzrUrl(ToNarrow(plan.previewUrl)).GetScheme() != UrlScheme::Http)
        warnings << Tr("run.otherFiles", WithoutMarks(plan.previewUrl));
}

// A program gets a file's name as the disk has it: marks are for texts.
QString ForProgram(const QString& url) {
    const std::string text = ToNarrow(url);
    if (url.startsWith('/')) return QString::fromStdString(plat::DiskName(text));
    OzrUrl parsed;
    parsed.Parse(text, UrlUtf8Mode::On); // as file managers write it
    if (parsed.GetScheme() != UrlScheme::File) return url;
    const QString file = QString::fromStdString(plat::DiskName(parsed.GetLocalPath())),
                  query = url.section('?', 1);
    return QUrl::fromLocalFile(file).toEncoded() + (query.isEmpty() ? "" : '?' + query);
}

QString Number(int number) {
    return QString::number(number);
}

QString Factor(double factor) {
    return QString::number(factor, 'f', 1);
}

int ApiVersionOf(uint16_t code) {
    if (!(code & androidCodes)) return std::max<int>(MapCompatibleVersionCode(code), 1);
    const int release = code >> 4 & 0xFF;
    return release >> 4 == 1 ? 4 : release == 0x21 ? 5 : release == 0x22 ? 6 : code - 0x82F9;
}

QStringList DeviceArguments(const PROFILESET& device) {
    QStringList words{
        "-vwidth",    Number(device.verticalWidth),           "-vheight",  Number(device.verticalHeight),
        "-hwidth",    Number(device.horizontalWidth),         "-hheight",  Number(device.horizontalHeight),
        "-barheight", Number(device.commandBarHeight),        "-showmenu", Number(device.menuMode),
        "-ostype",    Number(static_cast<int>(device.osType))};
    if (device.changeable) words << "-dirchange";
    if (device.initialHorizontal) words << "-horizontal";
    // The runtime would take such a name for a switch.
    for (const auto& [name, font] :
         {std::pair("-stdfont", device.standardFont), {"-fixedfont", device.fixedFont}})
        if (!font.startsWith('-')) words << name << font;
    return words;
}

QStringList RemoteSettings(const RunPlan& plan, QStringList& warnings) {
    const ProjectSettings& project = plan.project;
    const uint16_t code = project.compatibleVersion;
    const Extras extras = ExtrasOf(plan, warnings);
    QStringList settings{plan.logsEvents ? "debugEventLog=true" : "debugEventLog=false",
                         "proxyport=" + Number(plan.httpPort)};
    if (!plan.stranger.isEmpty()) settings << "ofStranger=" + plan.stranger;
    for (const auto& [place, url] : extras.imports)
        settings << "import" + QString::number(place) + '=' + QUrl::toPercentEncoding(url);
    if (extras.profile) settings << "profile=" + Number(extras.profile);
    if (extras.stack) settings << "stack=" + Number(*extras.stack);
    settings << "product=" + ProductWordOf(code) << "apiVersion=" + Number(ApiVersionOf(code));
    if (ProductWordOf(code) == "YBVS")
        settings << "version=" + VersionOfCode(code) << "compatibleMode=" + Number(project.compatibleMode);
    return settings << "horzScale=" + Factor(project.horizontalScale)
                    << "vertScale=" + Factor(project.verticalScale)
                    << "fontScale=" + Factor(project.fontScale)
                    << "seclevel=" + Number(project.securityLevel);
}

} // namespace

QStringList LocalArguments(const RunPlan& plan, QStringList& warnings) {
    const ProjectSettings& project = plan.project;
    TellOtherFiles(plan, warnings);
    const Extras extras = ExtrasOf(plan, warnings);
    QStringList words{"-designer", designerVersion, "-debugId", LocalDebugLink::linkId, "-debugWnd", "0"};
    if (plan.logsEvents) words << "-debugEventLog";
    words << "-proxy"
          << "localhost:" + Number(plan.httpPort) << "-debugTemp" << plan.workFolder << "-http11";
    if (!plan.stranger.isEmpty()) words << "-ofStranger" << plan.stranger;
    for (const auto& [place, url] : extras.imports) words << "-I" << url;
    if (extras.profile) words << "-profile" << Number(extras.profile);
    if (extras.stack) words << "-stack" << Number(*extras.stack);
    words << SwitchesOfTarget(project.compatibleVersion);
    if (project.horizontalScale != 1 || project.verticalScale != 1 || project.fontScale != 1)
        words << "-scaling"
              << 'h' + Factor(project.horizontalScale) + ",v" + Factor(project.verticalScale) + ",f" +
                     Factor(project.fontScale);
    if (project.useProfile) words << DeviceArguments(project.profile);
    return words << "-seclevel" << Number(project.securityLevel)
                 << ForProgram(plan.previewUrl + plan.startFile);
}

QString RemoteStartUrl(const RunPlan& plan, QStringList& warnings) {
    TellOtherFiles(plan, warnings);
    QString url = plan.previewUrl + plan.startFile;
    QStringList leftOut;
    for (const QString& setting : RemoteSettings(plan, warnings)) {
        const QString longer = url + (url.contains('?') ? '&' : '?') + setting;
        if (leftOut.isEmpty() && longer.toStdString().size() <= DebugCommand::longestUrl)
            url = longer;
        else
            leftOut << setting.section('=', 0, 0);
    }
    if (!leftOut.isEmpty()) warnings << Tr("run.leftOut", leftOut.join(", "));
    return url;
}
