#include "engine/classes/runtime/runtime_package.h"

#include "engine/classes/files/ozr_file_object.h"
#include "engine/classes/files/ozr_file_system_object.h"
#include "engine/classes/member_rows.h"
#include "engine/classes/runtime/runtime_object.h"
#include "engine/core/object/object_class.h"

namespace {

// Of two forms with one name, the older one serves some early targets only.
constexpr OzrMethodEntry Newer(OzrMethodEntry method) {
    method.api = {.low = 0x8FFF0200};
    return method;
}
constexpr OzrMethodEntry Older(OzrMethodEntry method) {
    method.api = {.low = 0x8100FFFF};
    method.isOverload = true;
    return method;
}

constexpr OzrMethodEntry methods[] = {
    Newer(Reads("ShellOpen", 60, "boolean", {1, 3}, "path, mode, verb")),
    Older(Reads("ShellOpen", 60, "boolean", 2, "path, mode")),
    Reads("ShellEdit", 63, "boolean", {1, 2}, "path, mode"),
    Reads("ShellExplore", 62, "boolean", 1, "path"),
    Reads("ShellLink", 69, "boolean", 1, "url"),
    Newer(Reads("Exec", 64, "boolean", {2, 3}, "kind, parameters, watch")),
    Older(Reads("Exec", 64, "boolean", 2, "kind, parameters")),
    Reads("GetUUID", 65, "String", {1, 2}, "identifier, key"),
    Reads("DeleteUUID", 66, "boolean", {1, 2}, "identifier, key"),
    Reads("CallDll", 80, "boolean", {1, 10000}, "function, value1, value2"),
    Reads("StartLocationMeasure", 73, "void", 1),
    Reads("StopLocationMeasure", 74, "void"),
    Reads("ShowImagePicker", 81, "Image", 1),
    Reads("ShowCodeScanner", 83, "Record[]", {1, 3}),
    Acts("LoadSound", 90, "integer", 1),
    Acts("UnloadSound", 91, "void", 1),
    Reads("PlaySound", 92, "void", 1),
    Acts("StartCameraCapture", 95, "void"),
    Acts("SetCameraOption", 96, "void", {1, anyNumber}),
    Acts("GetCameraCaptureImage", 97, "Image"),
    Acts("StopCameraCapture", 98, "void"),
};

constexpr OzrMethodEntry staticMethods[] = {
    Reads("GetLastKnownLocation", 71, "Record", 1),
    Reads("IsProviderEnabled", 75, "boolean", 1),
    Reads("ShowLocationSettings", 72, "void"),
    Reads("GetMaxMemory", 76, "integer"),
    Reads("Invoke", 82, "Object", {2, anyNumber}),
    Reads("HasNfcFeature", 31, "boolean"),
    Reads("IsNfcReaderEnabled", 32, "boolean"),
    Reads("ShowNfcSettings", 33, "void"),
    Acts("DiscoverNfcTag", 38, "NfcTagConnection", {0, 2}),
    Reads("IsBluetoothEnabled", 40, "boolean"),
    Reads("ShowBluetoothSettings", 41, "void"),
    Changes("SetBluetoothEnabled", 42, "void", 1),
    Reads("GetBondedDeviceList", 43, "Record[]"),
    Acts("StartBluetoothScanning", 44, "void", {1, 2}),
    Acts("CancelBluetoothScanning", 45, "void"),
    Changes("RequestBonding", 46, "void", 1),
};

constexpr OzrConstantEntry constants[] = {
    {.name = "MODE_HIDE", .integer = 1},
    {.name = "MODE_MAXIMIZE", .integer = 2},
    {.name = "MODE_MINIMIZE", .integer = 3},
    {.name = "MODE_SHOW", .integer = 4},
    {.name = "MODE_DEFAULT", .integer = 5},
    {.name = "WaitExit", .integer = 1},
    {.name = "SourceTypePhotoAlbum", .integer = 0},
    {.name = "SourceTypePhotoLibrary", .integer = 1},
    {.name = "SourceTypeRearCamera", .integer = 2},
    {.name = "SourceTypeFrontCamera", .integer = 3},
    {.name = "LOCATION_PROV_GPS", .integer = 1},
    {.name = "LOCATION_PROV_NETWORK", .integer = 2},
    {.name = "LOCATION_ACCURACY_HIGH", .integer = 8},
    {.name = "LOCATION_ACCURACY_MEDIUM", .integer = 9},
    {.name = "LOCATION_ACCURACY_LOW", .integer = 10},
    {.name = "CAMERA_OPTION_MODE", .integer = 0},
    {.name = "CAMERA_OPTION_FLASH", .integer = 1},
    {.name = "CAMERA_OPTION_ORIENTATION", .integer = 2},
    {.name = "CAMERA_OPTION_SIZE", .integer = 3},
    {.name = "CAMERA_OPTION_ZOOM", .integer = 4},
    {.name = "CAMERA_MODE_FRONT", .integer = 0},
    {.name = "CAMERA_MODE_BACK", .integer = 1},
    {.name = "CAMERA_ORIENTATION_LEFT", .integer = 0},
    {.name = "CAMERA_ORIENTATION_TOP", .integer = 1},
    {.name = "CAMERA_ORIENTATION_RIGHT", .integer = 2},
    {.name = "CAMERA_ORIENTATION_BOTTOM", .integer = 3},
    {.name = "CAMERA_SIZE_HIGH", .integer = 2},
    {.name = "CAMERA_SIZE_MEDIUM", .integer = 1},
    {.name = "CAMERA_SIZE_LOW", .integer = 0},
    {.name = "CODE_FORMAT_CODE128", .integer = 1},
    {.name = "CODE_FORMAT_CODE39", .integer = 2},
    {.name = "CODE_FORMAT_CODABAR", .integer = 8},
    {.name = "CODE_FORMAT_DATA_MATRIX", .integer = 16},
    {.name = "CODE_FORMAT_EAN13", .integer = 32},
    {.name = "CODE_FORMAT_EAN8", .integer = 64},
    {.name = "CODE_FORMAT_ITF", .integer = 128},
    {.name = "CODE_FORMAT_QR_CODE", .integer = 256},
    {.name = "CODE_FORMAT_UPCA", .integer = 512},
    {.name = "CODE_FORMAT_UPCE", .integer = 1024},
    {.name = "CODE_FORMAT_PDF417", .integer = 2048},
    {.name = "CODE_FORMAT_AZTEC", .integer = 4096},
    {.name = "CODE_FORMAT_ALL", .integer = 65535},
    {.name = "BLUETOOTH_CLASSIC", .integer = 1},
    {.name = "BLUETOOTH_LE", .integer = 2},
};

constexpr OzrPropertyEntry properties[] = {{.name = "Value", .id = PropertyId::Value}};

constexpr OzrEventEntry events[] = {
    {.name = "EndProcess", .code = 21, .handler = "OnEndProcess"},
    {.name = "LocationChanged", .code = 22, .handler = "OnLocationChanged"},
};

constexpr OzrClassEntry runtimeClass{
    .name = "Runtime",
    .baseClass = "Object",
    .factory = MakeObject<OzrRuntimeObject>,
    .number = 2,
    .properties = properties,
    .methods = methods,
    .events = events,
    .constants = constants,
    .staticMethods = staticMethods,
};

// Scripts may name these classes; what they stand for exists on other devices only.
constexpr OzrClassEntry NameOnly(const char* name, int32_t number) {
    return {.name = name, .baseClass = "Object", .factory = CreatePlainObject, .number = number};
}

constexpr OzrClassEntry nfcTagClass = NameOnly("NfcTagConnection", 3);
constexpr OzrClassEntry socketClass = NameOnly("Socket", 4);
constexpr OzrClassEntry socketListenerClass = NameOnly("SocketListener", 5);
constexpr OzrClassEntry bluetoothSocketClass = NameOnly("BluetoothSocket", 7);
constexpr OzrClassEntry bluetoothSocketListenerClass = NameOnly("BluetoothSocketListener", 8);
constexpr OzrClassEntry bluetoothPeripheralClass = NameOnly("BluetoothPeripheral", 6);

constexpr OzrClassEntry codeScannerClass{
    .name = "CodeScannerView", .kind = ClassKind::Control, .baseClass = "DisplayObject", .number = 9};

constexpr const OzrClassEntry* classes[] = {
    &fileSystemClass,
    &fileClass,
    &runtimeClass,
    &nfcTagClass,
    &socketClass,
    &socketListenerClass,
    &bluetoothSocketClass,
    &bluetoothSocketListenerClass,
    &bluetoothPeripheralClass,
    &codeScannerClass,
};

} // namespace

const OzrPackageEntry runtimePackage{
    .name = "Runtime",
    .version = 1,
    .code = 0x5007,
    .messageName = "rtm",
    .messageFile = "rtm_msg.xml",
    .classes = classes,
};
