#include "designer/script/objects/declared_members.h"

#include "engine/classes/member_rows.h"
#include "engine/display/object/display_members.h"
#include "engine/display/object/root_members.h"
#include "engine/display/scale/scale_properties.h"

#include <algorithm>
#include <deque>

namespace {

// No object answers the numbers from here on.
constexpr int firstId = 2000;

template <size_t count>
constexpr auto Settings(OzrDataType type, int firstNumber, const char* const (&names)[count]) {
    std::array<OzrPropertyEntry, count> rows{};
    for (size_t i = 0; i < count; i++)
        rows[i] = {.name = names[i], .id = static_cast<int16_t>(firstNumber + i), .type = type};
    return rows;
}
template <size_t count>
constexpr auto Methods(const char* returnType, int firstNumber, const char* const (&names)[count]) {
    std::array<OzrMethodEntry, count> rows{};
    for (size_t i = 0; i < count; i++)
        rows[i] = Changes(names[i], firstNumber + static_cast<int>(i), returnType, {0, anyNumber});
    return rows;
}

constexpr auto rootProperties =
    JoinRows(std::array{ReadOnly("ReLoggedIn", firstId, OzrDataType::Boolean)},
             Settings(OzrDataType::Integer, firstId + 1, {"ScrollBarSize", "CacheMode", "BackKeyMode"}),
             Settings(OzrDataType::String, firstId + 4, {"UserLanguage"}),
             std::array{FlagProperty("DirectInput", firstId + 5, falseTrue),
                        FlagProperty("SelectAllOnFocus", firstId + 6, falseTrue),
                        FlagProperty("ShowSIPOnFocus", firstId + 7, falseTrue),
                        FlagProperty("AllowUntrustCertificate", firstId + 8, falseTrue)});

constexpr auto rootMethods = JoinRows(
    std::array{
        Reads("GetFocus", RootMethod::GetFocus, "Object"),
        Changes("SetReLoginURL", RootMethod::SetReLoginUrl, "void", {0, anyNumber}),
        Changes("SetMemoryLimitThreshold", RootMethod::SetMemoryLimitThreshold, "void", {0, anyNumber})},
    Methods("void", firstId,
            {"SLogin", "SetCompatibleMode", "RemapKeyName", "SetFullScreenMode", "ImportClientCertificate",
             "SetClientCertificate"}),
    Methods("integer", firstId + 10,
            {"GetDesktopWidth", "GetDesktopHeight", "IsNetworkAccessible", "IsClientCertificateAutoSelect"}),
    Methods("Image", firstId + 20, {"ScreenShot"}),
    Methods("Record", firstId + 30, {"GetUsingClientCertificate"}),
    Methods("Record[]", firstId + 40, {"GetClientCertificateList"}));

constexpr OzrEventEntry rootEvents[] = {
    {.name = "ExternalIntent", .code = firstId, .handler = "OnExternalIntent"},
    {.name = "ExternalMessage", .code = firstId + 1, .handler = "OnExternalMessage"},
    {.name = "MemoryLimitExceeded", .code = firstId + 2, .handler = "OnMemoryLimitExceeded"},
    {.name = "BluetoothScanStarted", .code = firstId + 3, .handler = "OnBluetoothScanStarted"},
    {.name = "BluetoothScanFinished", .code = firstId + 4, .handler = "OnBluetoothScanFinished"},
    {.name = "BluetoothDeviceFound", .code = firstId + 5, .handler = "OnBluetoothDeviceFound"},
    {.name = "BluetoothBondingFinished", .code = firstId + 6, .handler = "OnBluetoothBondingFinished"},
};

constexpr auto rootConstants =
    JoinRows(NumberedNames({"Unspecified", "Landscape", "Portrait", "Landscape_Fix", "Portrait_Fix",
                            "Landscape_Reverse_Fix", "Portrait_Reverse_Fix"}),
             NumberedNames({"CacheOff", "CacheNetwork", "CacheLocalFile"}),
             NumberedNames({"ConfirmClose", "RaiseKeyDown"}),
             NumberedNames({"FullScreenMode_NotFullScreen", "FullScreenMode_ImmersiveSticky"}),
             std::array{OzrConstantEntry{.name = "TitleBar", .integer = 16}}); // beside those of ShowMenu

constexpr std::array dialogProperties = {IntegerProperty("Opacity", firstId, nullptr, hundred),
                                         FlagProperty("TitleBar", firstId + 1, trueFalse)};
constexpr OzrConstantEntry dialogConstants[] = {
    {.name = "CLOSE_ON_BACK_KEY", .integer = 1},
    {.name = "CLOSE_ON_TOUCH_OUTSIDE", .integer = 2},
    {.name = "CLOSE_ON_CLOSE_BUTTON", .integer = 4},
};

constexpr OzrPropertyEntry nfcTagProperties[] = {
    ReadOnly("IsMifareClassicTag", firstId, OzrDataType::Boolean)};
constexpr auto nfcTagMethods = JoinRows(
    Methods("boolean", firstId, {"Mifare_AuthenticateSectorWithKeyA", "Mifare_AuthenticateSectorWithKeyB"}),
    Methods(
        "integer", firstId + 10,
        {"Mifare_BlockCountInSector", "Mifare_BlockToSector", "Mifare_SectorCount", "Mifare_SectorToBlock"}),
    Methods("ByteArray", firstId + 20, {"Mifare_ReadBlock"}),
    Methods(
        "void", firstId + 30,
        {"Mifare_Decrement", "Mifare_Increment", "Mifare_Restore", "Mifare_Transfer", "Mifare_WriteBlock"}));

constexpr auto globalConstants =
    JoinRows(NumberedNames({"$WINDOWS", "$ANDROID", "$iOS", "$Marrowick", "$Tessaline", "$Vosstrel"}),
             NumberedNames({"$UNSPECIFIED", "$LANDSCAPE", "$PORTRAIT", "$LANDSCAPE_FIX", "$PORTRAIT_FIX",
                            "$LANDSCAPE_REVERSE_FIX", "$PORTRAIT_REVERSE_FIX"}),
             NumberedNames({"$ACTIVITY_ON_START", "$ACTIVITY_ON_RESUME", "$ACTIVITY_ON_PAUSE",
                            "$ACTIVITY_ON_STOP", "$ACTIVITY_ON_RESTART"}),
             NumberedNames({"$SIP_ACCESSORY_BUTTON_CLOSE"}));

// What a class has on other devices besides its own, and what only the runtime's has.
struct Difference {
    std::string_view className;
    std::span<const OzrPropertyEntry> properties{};
    std::span<const OzrMethodEntry> methods{};
    std::span<const OzrEventEntry> events{};
    std::span<const OzrConstantEntry> constants{};
    std::span<const OzrPropertyEntry> absent{};
};
constexpr Difference differences[] = {
    {"root", rootProperties, rootMethods, rootEvents, rootConstants},
    {"Dialog", dialogProperties, {}, {}, dialogConstants},
    {"NfcTagConnection", nfcTagProperties, nfcTagMethods},
    {.className = "Form", .absent = scaleProperties}, // second names of three that it has
};

// The catalogue keeps pointers to its rows.
template <class Row>
Row& Keep(Row row) {
    static std::deque<Row> kept;
    return kept.emplace_back(std::move(row));
}

template <class Row>
std::span<const Row> Joined(std::span<const Row> own, std::span<const Row> added) {
    std::vector<Row> all(own.begin(), own.end());
    all.insert(all.end(), added.begin(), added.end());
    return Keep(std::move(all));
}

std::span<const OzrPropertyEntry> Without(std::span<const OzrPropertyEntry> absent,
                                          std::span<const OzrPropertyEntry> own) {
    std::vector<OzrPropertyEntry> left;
    std::ranges::copy_if(own, std::back_inserter(left), [&](const OzrPropertyEntry& row) {
        return std::ranges::none_of(absent,
                                    [&](const auto& each) { return NameKey(row.name).Names(each.name); });
    });
    return Keep(std::move(left));
}

const OzrClassEntry* AsDesigned(const OzrClassEntry* own) {
    const auto found = std::ranges::find(differences, std::string_view(own->name), &Difference::className);
    if (found == std::end(differences)) return own;
    OzrClassEntry row = *own;
    row.properties = Joined(Without(found->absent, row.properties), found->properties);
    row.methods = Joined(row.methods, found->methods);
    row.events = Joined(row.events, found->events);
    row.constants = Joined(row.constants, found->constants);
    return &Keep(row);
}

} // namespace

std::vector<const OzrPackageEntry*> WithDeclaredMembers(std::span<const OzrPackageEntry* const> packages) {
    std::vector<const OzrPackageEntry*> designed;
    for (const OzrPackageEntry* package : packages) {
        std::vector<const OzrClassEntry*> classes;
        std::ranges::transform(package->classes, std::back_inserter(classes), AsDesigned);
        OzrPackageEntry row = *package;
        row.classes = Keep(std::move(classes));
        if (std::string_view(row.name) == "Standard")
            row.constants = Joined<OzrConstantEntry>(row.constants, globalConstants);
        designed.push_back(&Keep(row));
    }
    return designed;
}
