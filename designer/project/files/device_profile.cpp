#include "designer/project/files/device_profile.h"

#include "designer/base/services.h"
#include "designer/project/files/setting_rows.h"
#include "designer/project/model/message_codes.h"
#include "platform/base/files/plain_files.h"

#include <QDir>
#include <algorithm>

namespace {

constexpr uint16_t firstWithAllBars = 0x310, firstAndroid = 0x8100;
constexpr int oldBars = DeviceBar::command | DeviceBar::status;

void LimitSides(int& width, int& height) {
    for (int* side : {&width, &height})
        *side = std::clamp(*side, ProfileLimits::smallestSide, ProfileLimits::largestSide);
}

// Old files know two bars only; the others show wherever the runtime has them.
int MenuMode(int stored, bool isOldFile, int highest) {
    if (!isOldFile) return std::clamp(stored, 0, highest);
    return std::clamp(stored, 0, oldBars) | (highest & (DeviceBar::task | DeviceBar::input));
}

} // namespace

int HighestMenuMode(uint16_t code) {
    return code >= firstAndroid ? 31 : code >= firstWithAllBars ? 15 : oldBars;
}

bool HasBarHeight(OsType osType, uint16_t code) {
    return AvailableBars(osType, code) & (DeviceBar::command | DeviceBar::title);
}

bool ReadProfile(std::string_view bytes, int highestMenuMode, PROFILESET& profile) {
    const StoredElement top = StoredElement::Parse(bytes).First("profile");
    if (!top) return false;
    // Unlike in a workspace file, what an element lacks counts as empty.
    for (const SettingRow& row : DeviceRows(profile))
        if (const StoredElement element = top.First(row.element))
            for (const auto& [name, field] : row.attributes)
                field.set(name ? element.Value(name) : element.Text());
    if (const StoredElement font = top.First("font")) {
        profile.standardFont = font.Value("standard");
        profile.fixedFont = font.Value("fixed");
    }
    const bool isOldFile = top.Value("version") < "1.0.1.0";
    if (top.First("verticalsize")) LimitSides(profile.verticalWidth, profile.verticalHeight);
    if (top.First("horizontalsize")) LimitSides(profile.horizontalWidth, profile.horizontalHeight);
    if (top.First("showmenu")) profile.menuMode = MenuMode(profile.menuMode, isOldFile, highestMenuMode);
    profile.commandBarHeight = isOldFile && profile.osType != OsType::WindowsCE
                                   ? PROFILESET().commandBarHeight
                                   : std::clamp(profile.commandBarHeight, 0, ProfileLimits::highestBar);
    return true;
}

bool ImportProfile(const QString& path, int highestMenuMode, PROFILESET& profile) {
    if (ReadProfile(plat::ReadPlainFile(path.toStdString()).value_or(""), highestMenuMode, profile))
        return true;
    CErrorMessage::ShowMessage(ProjectMessage::BadFormat, {}, path);
    return false;
}

std::string ProfileText(PROFILESET profile, uint16_t code) {
    const bool isOldFile = code < firstWithAllBars;
    if (isOldFile) profile.menuMode &= oldBars;
    StoredText text;
    text.Open("profile", {{"xmlns", "http://vyrn.example/profile/1.0/"},
                          {"version", isOldFile ? "1.0.0.0" : "1.0.2.0"}});
    WriteRows(text, DeviceRows(profile));
    text.Empty("font", {{"standard", profile.standardFont}, {"fixed", profile.fixedFont}});
    return text.Finish();
}

void FillEmptyFonts(PROFILESET& profile) {
    if (profile.standardFont.isEmpty()) profile.standardFont = "Tahoma";
    if (profile.fixedFont.isEmpty()) profile.fixedFont = "ＭＳ ゴシック";
}

QString ShippedProfileFolder(const Places& places) {
    return places.programFolder + "/settings.v41/profile/";
}

QString UserProfileFolder(const Places& places) {
    return places.dataFolder + "/profile/";
}

std::vector<PROFILESET> ReadAllProfiles(const Places& places) {
    std::vector<PROFILESET> profiles;
    for (const QString& folder : {ShippedProfileFolder(places), UserProfileFolder(places)}) {
        for (const QString& name : QDir(folder).entryList({"*.xml"}, QDir::Files, QDir::Name)) {
            PROFILESET profile;
            profile.verticalWidth = profile.verticalHeight = 0;
            profile.horizontalWidth = profile.horizontalHeight = 0;
            if (!ImportProfile(folder + name, ProfileLimits::wizardMenuMode, profile)) continue;
            FillEmptyFonts(profile);
            profiles.push_back(profile);
        }
    }
    return profiles;
}
