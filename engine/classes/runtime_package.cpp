#include "engine/classes/runtime_package.h"

#include "engine/classes/runtime_object.h"
#include "engine/core/object_class.h"

namespace {

constexpr OzrMethodEntry Method(const char* name, int16_t id, const char* returnType, int16_t least,
                                int16_t most, const char* arguments = "") {
    return {.name = name,
            .id = id,
            .returnType = returnType,
            .hasResult = std::string_view(returnType) != "void",
            .minArguments = least,
            .maxArguments = most,
            .keepsObject = true,
            .arguments = arguments};
}

constexpr OzrMethodEntry Changing(OzrMethodEntry method) {
    method.keepsObject = false;
    return method;
}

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
    Newer(Method("ShellOpen", 60, "boolean", 1, 3, "path, mode, verb")),
    Older(Method("ShellOpen", 60, "boolean", 2, 2, "path, mode")),
    Method("ShellEdit", 63, "boolean", 1, 2, "path, mode"),
    Method("ShellExplore", 62, "boolean", 1, 1, "path"),
    Method("ShellLink", 69, "boolean", 1, 1, "url"),
    Newer(Method("Exec", 64, "boolean", 2, 3, "kind, parameters, watch")),
    Older(Method("Exec", 64, "boolean", 2, 2, "kind, parameters")),
    Method("GetUUID", 65, "String", 1, 2, "identifier, key"),
    Method("DeleteUUID", 66, "boolean", 1, 2, "identifier, key"),
    Method("CallDll", 80, "boolean", 1, 10000, "function, value1, value2"),
    Method("StartLocationMeasure", 73, "void", 1, 1),
    Method("StopLocationMeasure", 74, "void", 0, 0),
    Method("ShowImagePicker", 81, "Image", 1, 1),
    Method("ShowCodeScanner", 83, "Record[]", 1, 3),
    Changing(Method("LoadSound", 90, "integer", 1, 1)),
    Changing(Method("UnloadSound", 91, "void", 1, 1)),
    Method("PlaySound", 92, "void", 1, 1),
    Changing(Method("StartCameraCapture", 95, "void", 0, 0)),
    Changing(Method("SetCameraOption", 96, "void", 1, -1)),
    Changing(Method("GetCameraCaptureImage", 97, "Image", 0, 0)),
    Changing(Method("StopCameraCapture", 98, "void", 0, 0)),
};

constexpr OzrMethodEntry staticMethods[] = {
    Method("GetLastKnownLocation", 71, "Record", 1, 1),
    Method("IsProviderEnabled", 75, "boolean", 1, 1),
    Method("ShowLocationSettings", 72, "void", 0, 0),
    Method("GetMaxMemory", 76, "integer", 0, 0),
    Method("Invoke", 82, "Object", 2, -1),
    Method("HasNfcFeature", 31, "boolean", 0, 0),
    Method("IsNfcReaderEnabled", 32, "boolean", 0, 0),
    Method("ShowNfcSettings", 33, "void", 0, 0),
    Changing(Method("DiscoverNfcTag", 38, "NfcTagConnection", 0, 2)),
    Method("IsBluetoothEnabled", 40, "boolean", 0, 0),
    Method("ShowBluetoothSettings", 41, "void", 0, 0),
    Changing(Method("SetBluetoothEnabled", 42, "void", 1, 1)),
    Method("GetBondedDeviceList", 43, "Record[]", 0, 0),
    Changing(Method("StartBluetoothScanning", 44, "void", 1, 2)),
    Changing(Method("CancelBluetoothScanning", 45, "void", 0, 0)),
    Changing(Method("RequestBonding", 46, "void", 1, 1)),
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

OzrObject* CreateRuntime(IOzrContext& context, const OzrClassDescriptor& itsClass, std::string_view name) {
    return new OzrRuntimeObject(context, itsClass, name);
}

constexpr OzrClassEntry runtimeClass{
    .name = "Runtime",
    .baseClass = "Object",
    .factory = CreateRuntime,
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
    .name = "CodeScannerView", .kind = ClassKind::Display, .baseClass = "DisplayObject", .number = 9};

constexpr const OzrClassEntry* classes[] = {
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
