#include "designer/project/model/runtime_targets.h"

namespace {

constexpr uint16_t tessalineCodes = 0x8300, tessalineApiZero = 0x82F9;

std::vector<OfferedTarget> Targets(const std::vector<uint16_t>& codes) {
    std::vector<OfferedTarget> targets;
    for (const uint16_t code : codes) targets.push_back({TitleOfTarget(code), code});
    return targets;
}

std::vector<uint16_t> VosstrelCodes() {
    std::vector<uint16_t> codes;
    for (const RuntimeVersion& version : runtimeVersions) codes.push_back(runtimeCodes + version.codePart);
    return codes;
}

std::vector<uint16_t> TessalineCodes() {
    std::vector<uint16_t> codes;
    for (uint16_t api = 19; api >= 7; api--) codes.push_back(tessalineApiZero + api);
    return codes;
}

QString ApiTitle(int version) {
    return QString("API Version %1").arg(version);
}

} // namespace

const std::vector<RuntimeProduct>& RuntimeProducts() {
    static const std::vector<RuntimeProduct> products = {
        {"Vosstrel", runtimeCodes, androidCodes - 1, Targets(VosstrelCodes()), true, true},
        {"Tessaline", tessalineCodes, 0xFFFF, Targets(TessalineCodes()), true, false},
        {"Marrowick", androidCodes, tessalineCodes - 1, Targets({0x8220, 0x8210, 0x8102, 0x8101, 0x8100}),
         true, false},
        {"yoxbrowser", 0, runtimeCodes - 1,
         Targets({0x452, 0x451, 0x450, 0x400, 0x322, 0x321, 0x320, 0x310, 0x301, 0x300, 0x200}), false,
         false},
    };
    return products;
}

size_t ProductOfCode(uint16_t code) {
    const auto found = std::ranges::find_if(RuntimeProducts(), [&](const RuntimeProduct& product) {
        return product.firstCode <= code && code <= product.lastCode;
    });
    return static_cast<size_t>(found - RuntimeProducts().begin());
}

QString TitleOfTarget(uint16_t code) {
    if (code < runtimeCodes) return "yoxbrowser " + VersionOfCode(code);
    if (code < androidCodes) return ApiTitle(MapCompatibleVersionCode(code));
    if (code >= tessalineCodes) return ApiTitle(code - tessalineApiZero);
    const QString title = "Marrowick " + VersionOfCode(code);
    const int api = code == 0x8220 ? 6 : code == 0x8210 ? 5 : 0;
    return api ? title + " (" + ApiTitle(api) + ')' : title;
}

QString ProductWordOf(uint16_t code) {
    return code & androidCodes ? "YBMW" : code < runtimeCodes ? "YBQ" : "YBVS";
}

QStringList SwitchesOfTarget(uint16_t code) {
    return {"-product", ProductWordOf(code), "-compatible", VersionOfCode(code) + ".0"};
}

QString VersionOfCode(uint16_t code) {
    return QString("%1.%2.%3").arg(code >> 8 & 15).arg(code >> 4 & 15).arg(code & 15);
}
