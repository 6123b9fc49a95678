#include "engine/core/classes/api_availability.h"

#include "engine/core/classes/name_key.h"
#include "engine/text/ignore_case.h"

#include <algorithm>
#include <ranges>
#include <span>
#include <unordered_map>
#include <vector>

using enum ApiEntry;

namespace {

// What came later than its package, or only to some lines. Owners and names are separated by blanks; "*" is
// every class, "xml*" every class whose name begins so.
struct Row {
    uint32_t word;
    ApiEntry kind;
    const char* owners;
    const char* names;
};

constexpr Row lowestWords[] = {
    {0x300, Package, "", "Extension4 XML Converter"},
    {0x310, Package, "", "ExternalObject"},
    {0x8100, Package, "", "Designer"},
    {0x82100451, Package, "", "json"},
    {0x830A4124, Package, "", "speech"},
    {0x210, Property, "root", "httpTimeOut"},
    {0x210, Method, "FileSystem", "Mount Unmount"},
    {0x210, Property, "httpRequest", "timeout"},
    {0x300, Class, "", "TabFrame TabForm"},
    {0x300, Global, "", "$YESNOCANCEL $DEFBUTTON1 $DEFBUTTON2 $DEFBUTTON3"},
    {0x300, Property, "*", "UseTapAndHold"},
    {0x300, Event, "*", "RClicked"},
    {0x300, Method, "Array", "erase"},
    {0x300, Property, "Label", "Transparent"},
    {0x300, Value, "Label.BorderStyle", "$PLANE $DASH $DOT $FLATSUNKEN $FLATRISED"},
    {0x300, Event, "NumberEdit DateEdit", "Clicked"},
    {0x300, Method, "CSVDocument", "parse replace setCells getCells getCellByName setCellByName"},
    {0x300, Method, "httpSession", "toAbsoluteURL"},
    {0x300, Property, "File Decryptor Encryptor Hash", "PathName"},
    {0x301, Method, "FileSystem", "FindFiles"},
    {0x310, Global, "", "$SIP_HIRAKATA $SIP_ROMAJI $SIP_HWINPUT $SIP_HWSEARCH $SIP_CLOSE $SIP_OPEN"},
    {0x310, Property, "root", "DisplayOrient"},
    {0x320, Class, "", "httpAsyncSession"},
    {0x320, Property, "_sys_OBJECT", "MODELNAME PLATFORM"},
    {0x320, Method, "Runtime", "DeleteUUID"},
    {0x321, Global, "", "$MINIMIZE $MAXIMIZE $RESTORE $FRONT $BACK"},
    {0x321, Property, "_sys_OBJECT", "DEVICEID"},
    {0x321, Method, "root", "GetPowerState"},
    {0x322, Class, "", "ByteArray"},
    {0x322, Global, "", "$SIP_KEYBOARD $SIP_ENUMBER $SIP_BUSYU $SIP_SOKAKU"},
    {0x322, Property, "PulldownList", "FgColor BgColor"},
    {0x450, Property, "_sys_OBJECT", "LANGUAGEID"},
    {0x8100, Global, "", "$ANDROID"},
    {0x8100, Method, "httpResponse", "readBinary"},
    {0x81000450, Property, "Form", "HorizontalScale VerticalScale FontScale"},
    {0x81004100, Global, "",
     "$UNSPECIFIED $LANDSCAPE $PORTRAIT $ACTIVITY_ON_START $ACTIVITY_ON_RESUME $ACTIVITY_ON_PAUSE "
     "$ACTIVITY_ON_STOP $ACTIVITY_ON_RESTART"},
    {0x81004100, Method, "*", "FindChild FindObject"},
    {0x81004100, Property, "_sys_OBJECT", "Compatibility"},
    {0x81004100, Method, "_sys_GLOBAL", "StrF syncObject"},
    {0x81004100, Constant, "Object", "FIND_CHILD FIND_ANCESTOR FIND_SCOPEPATH FIND_EVENTPATH"},
    {0x81004100, Method, "String", "equalsIgnoreCase"},
    {0x81004100, Property, "root", "ReLoggedIn ScrollBarSize"},
    {0x81004100, Method, "root",
     "SLogin SetBookMark RemBookMark GetBookMark GetDesktopWidth GetDesktopHeight SetReLoginURL Eval"},
    {0x81004100, Constant, "Dialog", "CLOSE_ON_BACK_KEY CLOSE_ON_TOUCH_OUTSIDE"},
    {0x81004100, Property, "DateEdit", "DisableToday"},
    {0x81004100, Event, "DateEdit", "DoubleClicked"},
    {0x81004100, Property, "TabForm", "TabFgColor TabBgColor"},
    {0x81004100, Method, "FlexView", "SetScrollPos GetScrollPos"},
    {0x81004100, Event, "FlexView", "Scrolled"},
    {0x81004100, Constant, "CSVDocument", "UNICODE"},
    {0x81004100, Event, "CSVDocument", "BeginBreak EndBreak KeyBreak"},
    {0x81004100, Method, "httpSession", "isLoginSession"},
    {0x81004100, Method, "File", "ReadBinary"},
    {0x81004100, Constant, "Decryptor Encryptor", "CALG_BLOWFISH CALG_BLOWFISH2"},
    {0x81004100, Method, "Runtime", "ShellLink"},
    {0x81004100, Property, "ExternalObject", "IsJavaArray JavaArrayLength"},
    {0x81004100, Method, "ExternalObject", "GetAt SetAt Cast IsInstanceOf Unboxing NullRef IsLibraryIdUsed"},
    {0x81004100, Constant, "ExtVal", "Short Int Long Float"},
    {0x81004100, Method, "ExtVal", "Boxing"},
    {0x81010200, Constant, "root", "Hide CommandBar StatusBar"},
    {0x81010200, Method, "root", "ShowMenu"},
    {0x81010210, Method, "*", "ResetCursor"},
    {0x81010322, Class, "", "MaskEdit"},
    {0x81010400, Property, "root", "Indicator"},
    {0x81010400, Constant, "root", "indOff indAll"},
    {0x81014100, Class, "", "Intent"},
    {0x81014100, Constant, "root", "TitleBar Unspecified Landscape Portrait"},
    {0x81014100, Method, "root", "SetMemoryLimitThreshold"},
    {0x81014100, Event, "root", "MemoryLimitExceeded"},
    {0x81014100, Constant, "Runtime", "LOCATION_PROV_GPS LOCATION_PROV_NETWORK"},
    {0x81014100, Method, "Runtime",
     "StartLocationMeasure StopLocationMeasure GetLastKnownLocation IsProviderEnabled ShowLocationSettings "
     "GetMaxMemory"},
    {0x81014100, Event, "Runtime", "LocationChanged"},
    {0x81014100, Method, "ExternalObject", "GetCurrentContext"},
    {0x81024100, Constant, "root", "CacheOff CacheNetwork CacheLocalFile ConfirmClose RaiseKeyDown"},
    {0x81024100, Property, "root", "CacheMode BackKeyMode"},
    {0x81024100, Event, "root", "ExternalIntent ExternalMessage"},
    {0x81024100, Property, "ListBox", "FgColor BgColor"},
    {0x81024100, Method, "EditBox TextBox NumberEdit DateEdit MaskEdit", "SetMargins"},
    {0x81024100, Property, "ExternalObject", "IsNullRef"},
    {0x81024100, Method, "ExternalObject", "GetMessageHandler"},
    {0x82000310, Method, "root", "ShowSIP"},
    {0x82000450, Class, "",
     "FlexRowSet FlexColumnSet FlexGroupHeader FlexTreeHeader FlexGroupHeaderCell FlexTreeHeaderCell"},
    {0x82000450, Global, "", "$OPTIMAL"},
    {0x82004100, Class, "",
     "NullConverter xmlAttr xmlCDATASection xmlCharacterData xmlComment xmlDocumentFragment xmlDOMException "
     "xmlNamedNodeMap xmlProcessingInstruction xmlText"},
    {0x82004100, Global, "", "$Marrowick $iOS"},
    {0x82004100, Property, "xml*", "attributes ownerDocument data length"},
    {0x82004100, Method, "xml*",
     "insertBefore replaceChild removeChild appendChild cloneNode isSupported substringData appendData "
     "insertData deleteData replaceData splitText"},
    {0x82004100, Method, "_sys_GLOBAL", "OR AND XOR"},
    {0x82004100, Property, "root", "DirectInput"},
    {0x82004100, Property, "Form", "UseGesture"},
    {0x82004100, Event, "Form", "LButtonUp RButtonUp Gesture"},
    {0x82004100, Constant, "Dialog", "CLOSE_ON_CLOSE_BUTTON"},
    {0x82004100, Property, "DateEdit", "EditText"},
    {0x82004100, Property, "FlexColumnSet FlexRowSet", "Value"},
    {0x82004100, Property, "CSVDocument xmlDOMImplementation", "value"},
    {0x82004100, Constant, "Runtime",
     "SourceTypePhotoAlbum SourceTypePhotoLibrary SourceTypeRearCamera SourceTypeFrontCamera "
     "LOCATION_ACCURACY_HIGH LOCATION_ACCURACY_MEDIUM LOCATION_ACCURACY_LOW"},
    {0x82004100, Method, "Runtime", "ShowImagePicker"},
    {0x82004100, Method, "xmlDOMImplementation", "hasFeature createDocumentType createDocument"},
    {0x82004100, Property, "xmlDocument", "doctype implementation documentURI"},
    {0x82004100, Method, "xmlDocument",
     "createElement createDocumentFragment createTextNode createComment createCDATASection "
     "createProcessingInstruction createAttribute createEntityReference importNode createElementNS "
     "createAttributeNS getElementsByTagNameNS save"},
    {0x82004100, Method, "xmlElement",
     "setAttribute removeAttribute getAttributeNode setAttributeNode removeAttributeNode getAttributeNS "
     "setAttributeNS removeAttributeNS getAttributeNodeNS setAttributeNodeNS getElementsByTagNameNS "
     "hasAttributeNS"},
    {0x82100300, Property, "PulldownList", "DropdownWidth"},
    {0x82104100, Property, "*", "SIPMode"},
    {0x82104100, Property, "_sys_OBJECT", "LoginParam"},
    {0x82104100, Property, "ListBox", "ItemHeight"},
    {0x82104100, Property, "PulldownList", "TitleHeight"},
    {0x82104100, Constant, "TabFrame", "TurningHorz TurningNone TurningVert"},
    {0x82104100, Property, "TabFrame", "UsePageTurning"},
    {0x82104100, Property, "FlexView", "UseTitleFont TitleFontKind TitleFontFace TitleFontSize"},
    {0x82104100, Constant, "Image", "deg180 deg270 deg90 FORMAT_JPEG FORMAT_PNG"},
    {0x82104100, Method, "Image", "Rotate Save"},
    {0x82200310, Property, "ExternalObject", "ObjectId"},
    {0x82200310, Constant, "ExtVal",
     "Int32 UInt32 Int16 UInt16 SByte Single IntPtr UIntPtr String ByteArray Enume"},
    {0x82200400, Constant, "ExtVal", "Int64 UInt64 ByVal ByRef"},
    {0x82200450, Constant, "ExtVal", "DateTime"},
    {0x82204100, Class, "", "Fixed RegexPattern RegexMatcher"},
    {0x82204100, Global, "", "$WINDOWS"},
    {0x82204100, Method, "root", "GetFocus"},
    {0x82204100, Property, "Dialog", "TitleBar"},
    {0x82204100, Property, "EditBox TextBox NumberEdit DateEdit", "Title"},
    {0x82204100, Constant, "Decryptor Encryptor", "CALG_BLOWFISH3"},
    {0x82204100, Method, "Runtime", "Invoke"},
    {0x83004100, Global, "", "$Tessaline"},
    {0x83004100, Method, "Runtime", "LoadSound UnloadSound PlaySound"},
    {0x83014100, Property, "Dialog", "Opacity"},
    {0x83014100, Method, "Image", "GetInformation"},
    {0x83014100, Constant, "Image", "INFO_LUMINANCE"},
    {0x83014100, Constant, "Runtime",
     "CAMERA_OPTION_MODE CAMERA_OPTION_FLASH CAMERA_OPTION_ORIENTATION CAMERA_OPTION_SIZE CAMERA_OPTION_ZOOM "
     "CAMERA_MODE_FRONT CAMERA_MODE_BACK CAMERA_ORIENTATION_LEFT CAMERA_ORIENTATION_TOP "
     "CAMERA_ORIENTATION_RIGHT CAMERA_ORIENTATION_BOTTOM CAMERA_SIZE_HIGH CAMERA_SIZE_MEDIUM "
     "CAMERA_SIZE_LOW"},
    {0x83014100, Method, "Runtime",
     "StartCameraCapture SetCameraOption GetCameraCaptureImage StopCameraCapture"},
    {0x83024100, Class, "", "HtmlView LocalDB LocalDBStatement"},
    {0x83024100, Global, "", "$SIP_ACCESSORY_BUTTON_CLOSE"},
    {0x83024100, Property, "root", "AllowUntrustCertificate Resize"},
    {0x83024100, Method, "root",
     "IsNetworkAccessible ImportClientCertificate GetClientCertificateList GetUsingClientCertificate "
     "SetClientCertificate IsClientCertificateAutoSelect"},
    {0x83034100, Class, "", "CanvasView"},
    {0x83044110, Constant, "Runtime",
     "CODE_FORMAT_CODE128 CODE_FORMAT_CODE39 CODE_FORMAT_EAN13 CODE_FORMAT_EAN8 CODE_FORMAT_ITF "
     "CODE_FORMAT_QR_CODE CODE_FORMAT_UPCA CODE_FORMAT_UPCE CODE_FORMAT_ALL"},
    {0x83044110, Method, "Runtime", "ShowCodeScanner"},
    {0x83054110, Method, "FileSystem", "MapContentUri"},
    {0x83054110, Constant, "Runtime",
     "CODE_FORMAT_CODABAR CODE_FORMAT_PDF417 CODE_FORMAT_AZTEC CODE_FORMAT_DATA_MATRIX"},
    {0x83054110, Property, "Intent", "Flags"},
    {0x83054110, Method, "Intent",
     "addCategory getCategories hasCategory setClassName startService startServiceForResult stopService "
     "sendBroadcast addBroadcastReceiver clearBroadcastReceiver"},
    {0x83054110, Event, "Intent", "ServiceResult BroadcastReceived"},
    {0x83064100, Class, "", "ExternalService"},
    {0x83074111, Class, "", "ftpSession NfcTagConnection"},
    {0x83074111, Method, "Runtime", "HasNfcFeature IsNfcReaderEnabled ShowNfcSettings DiscoverNfcTag"},
    {0x83084120, Class, "",
     "Socket SocketListener BluetoothSocket BluetoothSocketListener BluetoothPeripheral"},
    {0x83084120, Method, "_sys_GLOBAL", "Sleep"},
    {0x83084120, Event, "root",
     "BluetoothScanStarted BluetoothScanFinished BluetoothDeviceFound BluetoothBondingFinished"},
    {0x83084120, Constant, "Hash", "HALG_SHA_256 HALG_SHA_512 HALG_HMAC_SHA_256 HALG_HMAC_SHA_512"},
    {0x83084120, Constant, "Runtime", "BLUETOOTH_CLASSIC BLUETOOTH_LE"},
    {0x83084120, Method, "Runtime",
     "IsBluetoothEnabled ShowBluetoothSettings SetBluetoothEnabled GetBondedDeviceList "
     "StartBluetoothScanning CancelBluetoothScanning RequestBonding"},
    {0x83094122, Property, "root", "UserLanguage"},
    {0x83094122, Property, "Label Button ImageLabel ImageButton", "CornerRadius"},
    {0x83094122, Property, "httpSession", "preventMultipleURLEncoding"},
    {0x83094122, Property, "NfcTagConnection", "IsMifareClassicTag"},
    {0x83094122, Method, "NfcTagConnection",
     "Mifare_AuthenticateSectorWithKeyA Mifare_AuthenticateSectorWithKeyB Mifare_BlockCountInSector "
     "Mifare_BlockToSector Mifare_Decrement Mifare_Increment Mifare_ReadBlock Mifare_Restore "
     "Mifare_SectorCount Mifare_SectorToBlock Mifare_Transfer Mifare_WriteBlock"},
    {0x830A4124, Property, "SpeechSynthesizer", "IsSpeaking IsPaused Pitch Rate Volume PostUtteranceDelay"},
    {0x830A4124, Method, "SpeechSynthesizer",
     "Load Unload StartSpeaking StopSpeaking PauseSpeaking ResumeSpeaking GetAvailableVoices GetCurrentVoice "
     "SetVoice IsLanguageAvailable AddWordToDictionary AddWordToDictionaryWithCSV RemoveWordFromDictionary "
     "GetAvailableEngines SetEngine GetCurrentEngine"},
    {0x830A4124, Event, "SpeechSynthesizer", "UtteranceStateChanged"},
    {0x830A4124, Constant, "SpeechSynthesizer",
     "UTTERANCE_STARTED UTTERANCE_FINISHED UTTERANCE_CANCELED UTTERANCE_SPEAKING UTTERANCE_PAUSED "
     "UTTERANCE_RESUMED"},
    {0x830A4124, Property, "Voice", "Gender Quality ID VoiceName Language IsNetworkRequired Latency"},
    {0x830A4124, Constant, "Voice",
     "GENDER_UNSPECIFIED GENDER_MALE GENDER_FEMALE QUALITY_VERY_LOW QUALITY_LOW QUALITY_NORMAL QUALITY_HIGH "
     "QUALITY_VERY_HIGH LATENCY_VERY_LOW LATENCY_LOW LATENCY_NORMAL LATENCY_HIGH LATENCY_VERY_HIGH"},
    {0x830A4124, Property, "Utterance", "Pitch Rate Volume PostUtteranceDelay"},
    {0x830C0451, Method, "JSONDocument", "toString"},
    {0x830C4124, Global, "", "$LANDSCAPE_FIX $PORTRAIT_FIX $LANDSCAPE_REVERSE_FIX $PORTRAIT_REVERSE_FIX"},
    {0x830C4124, Constant, "root",
     "Landscape_Fix Landscape_Reverse_Fix Portrait_Fix Portrait_Reverse_Fix FullScreenMode_NotFullScreen "
     "FullScreenMode_ImmersiveSticky"},
    {0x830C4124, Method, "root", "ScreenShot SetFullScreenMode"},
    {0x830C4124, Method, "CodeScannerView", "ShowCamera HideCamera StartCodeScanner StopCodeScanner"},
    {0x830C4124, Method, "ByteArray", "toHexString"},
    {0x8FFF0200, Property, "Form", "UseMouseMove BgHighQuality BgPattern"},
    {0x8FFF0200, Property, "TabForm", "BgHighQuality BgPattern"},
    {0x8FFF0200, Method, "Form TabForm", "GetSvgElementAt GetSvgElementBounds"},
    {0x8FFF0200, Event, "Form", "MouseMove"},
    {0x8FFF0200, Value, "TabFrame.Arrangement", "$MULTILINE"},
    {0x8FFF0200, Value, "TabFrame.TabPosition", "$TABRIGHT $TABLEFT"},
    {0x8FFF0200, Value, "TabFrame.TabStyle", "$PUSH"},
    {0x8FFF0200, Method, "ImageList", "loadIcon"},
    {0x8FFF0200, Constant, "Decryptor Encryptor", "CALG_3DES_EEE CALG_RC2"},
    {0x8FFF0200, Constant, "Hash", "HALG_MD4"},
    {0x8FFF0200, Method, "Runtime", "ShellEdit CallDll ShellExplore"},
    {0x8FFF0200, Event, "Runtime", "EndProcess"},
    {0x8FFF0300, Method, "NumberEdit DateEdit", "ShowHelper"},
    {0x8FFF0301, Property, "root", "AutoDial"},
    {0x8FFF0301, Constant, "root", "Off Up Down"},
    {0x8FFF0310, Global, "", "$SIP_UPPER $SIP_AUTOPOS"},
    {0x8FFF0310, Property, "root", "UseHttpPreconfig"},
    {0x8FFF0310, Constant, "root", "TaskBar SIPBar deg0 deg90 deg180 deg270"},
    {0x8FFF0320, Event, "root", "ExternalCall"},
    {0x8FFF0321, Property, "root", "DialEntry"},
    {0x8FFF0321, Method, "root", "Dial CopyString PasteString"},
    {0x8FFF0322, Global, "", "$SIP_PREDICTIVE"},
    {0x8FFF0322, Constant, "root", "Silent DownAlt"},
    {0x8FFF0400, Global, "", "$SIP_USER1 $SIP_USER2 $SIP_USER3"},
    {0x8FFF0400, Property, "root", "HttpRetryTime"},
    {0x8FFF0400, Method, "root", "SetUserSIP"},
    {0x8FFF0400, Constant, "root", "indEngine indFile indNet"},
    {0x8FFF0450, Property, "*", "NoPrefix"},
    {0x8FFF0450, Property, "root", "MinimizeBox"},
    {0x8FFF0450, Property, "PulldownList", "DropDownKey DropDownStyle"},
    {0x8FFF0450, Property, "FlexListBox", "DropDownKey KeySelect DropDownStyle"},
    {0x8FFF0451, Method, "httpRequest", "write"},
    {0x8FFF0452, Property, "FlexTextBox", "DisableEditKey"},
    {0x8FFF2000, Constant, "Runtime",
     "MODE_HIDE MODE_MAXIMIZE MODE_MINIMIZE MODE_SHOW MODE_DEFAULT WaitExit"},
    {0x8FFF4100, Global, "", "$Vosstrel"},
    {0x8FFF4100, Method, "root", "SetCompatibleMode"},
    {0x8FFF4100, Property, "NumberEdit DateEdit", "UseHelper"},
    {0x8FFF4110, Property, "root", "SelectAllOnFocus"},
    {0x8FFF4110, Method, "EditBox TextBox", "GetSelection SetSelection"},
    {0x8FFF4120, Property, "root", "ShowSIPOnFocus"},
    {0x8FFF4120, Event, "Form", "KeyUp"},
    {0x8FFF4122, Method, "root", "RemapKeyName"},
};

constexpr Row highestWords[] = {
    {0x320, Property, "_sys_OBJECT", "HELPURL"},
    {0x8200, Property, "*", "ToolTip NextTabKey PrevTabKey AutoTabFocus UseTapAndHold AutoTab"},
    {0x8200, Event, "*", "FocusOperation"},
    {0x8200, Event, "Form", "KeyDown"},
    {0x8200, Event, "Label", "LButtonUp RButtonUp"},
    {0x8200, Property, "Button EditBox", "VerticalAlign"},
    {0x8200, Property, "Dialog", "Scroll"},
    {0x8200, Event, "Dialog", "Clicked"},
    {0x8200, Event, "EditBox MaskEdit", "RClicked"},
    {0x8200, Event, "TextBox NumberEdit", "Clicked RClicked"},
    {0x8200, Property, "DateEdit", "UndecidedStyle InvalidDate ShowFormat"},
    {0x8200, Event, "DateEdit", "Clicked DoubleClicked RClicked"},
    {0x8200, Property, "FlexListBox FlexTextBox", "AutoCursorMove TitleResize"},
    {0x8200, Event, "FlexListBox", "DoubleClicked"},
    {0x8200, Property, "FlexView", "CursorMove"},
    {0x8200, Property,
     "FlexButton FlexCheckButton FlexColumnSet FlexData FlexGroupHeader FlexHeader FlexIndentLabel FlexItem "
     "FlexLabel FlexRowSet FlexTreeHeader",
     "TitleResize"},
    {0x8200, Constant, "CSVDocument", "UNICODE"},
    {0x8210, Global, "",
     "$SIP_HIRAKATA $SIP_ROMAJI $SIP_HWINPUT $SIP_HWSEARCH $SIP_UPPER $SIP_AUTOPOS $SIP_KEYBOARD "
     "$SIP_ENUMBER $SIP_BUSYU $SIP_SOKAKU $SIP_PREDICTIVE $SIP_USER1 $SIP_USER2 $SIP_USER3"},
    {0x8210, Property, "TabForm", "TabFgColor TabBgColor"},
    {0x8220, Method, "Runtime", "GetMaxMemory"},
    {0x8200FFFF, Class, "", "MaskEdit"},
    {0x82204100, Constant, "root", "RaiseKeyDown"},
    {0x82204100, Method, "root", "GetDesktopWidth GetDesktopHeight SetMemoryLimitThreshold"},
    {0x82204100, Event, "root", "MemoryLimitExceeded"},
};

// From which target on the property window offers a property; bit 15: never.
constexpr Row propertyWindowWords[] = {
    {0x03000000, Property, "Dialog", "X Y"},
    {0x0F000000, Property, "*", "FontKind"},
    {0x0F000000, Property, "root", "X Y"},
    {0x0F000000, Property, "TextBox", "HorizontalAlign"},
    {0x82100000, Property, "TextBox NumberEdit DateEdit", "VerticalAlign"},
    {0x8FFF0000, Property, "*", "ToolTip"},
    {0x8FFF0000, Property, "Button EditBox", "VerticalAlign"},
};

// The device has these whatever its API word says.
constexpr Row keptByRunEdition[] = {
    {0, Class, "", "xmlText"},
    {0, Method, "FlexView", "SetScrollPos GetScrollPos"},
    {0, Event, "FlexView", "Scrolled"},
    {0, Property, "FlexColumnSet FlexRowSet", "Value"},
    {0, Method, "root", "SetBookMark RemBookMark GetBookMark ReSize"},
    {0, Property, "root", "ReSize"},
    {0, Property, "xmlNodeList", "length"},
    {0, Constant, "ExtVal", "Int64 UInt64"},
    {0, Constant, "Runtime", "MODE_HIDE MODE_MAXIMIZE MODE_MINIMIZE MODE_SHOW MODE_DEFAULT WaitExit"},
};

template <class Visit>
void ForEachWord(std::string_view words, Visit visit) {
    do {
        const size_t end = std::min(words.find(' '), words.size());
        visit(words.substr(0, end));
        words.remove_prefix(std::min(end + 1, words.size()));
    } while (!words.empty());
}

// Every program asks about each name of each class when it starts, and most have no row: one look finds that.
class WordTable {
public:
    explicit WordTable(std::span<const Row> rows) {
        for (const Row& row : rows)
            ForEachWord(row.owners, [&](std::string_view owner) {
                ForEachWord(row.names, [&](std::string_view name) {
                    byName_[HashName(name)].push_back({row.kind, owner, name, row.word});
                });
            });
    }

    // What holds for every class goes before what holds for one.
    const uint32_t* Find(ApiEntry kind, std::string_view owner, NameKey name) const {
        const auto namesakes = byName_.find(name.hash);
        if (namesakes == byName_.end()) return nullptr;
        const auto lastOf = [&](std::string_view wanted) -> const uint32_t* {
            for (const Entry& entry : namesakes->second | std::views::reverse)
                if (entry.kind == kind && EqualsIgnoreCase(wanted, entry.owner) && name.Names(entry.name))
                    return &entry.word;
            return nullptr;
        };
        const uint32_t* word = owner.empty() ? nullptr : lastOf("*");
        if (!word && owner.starts_with("xml")) word = lastOf("xml*");
        return word ? word : lastOf(owner);
    }

private:
    struct Entry {
        ApiEntry kind;
        std::string_view owner, name;
        uint32_t word;
    };
    std::unordered_map<uint32_t, std::vector<Entry>> byName_; // by its hash
};

} // namespace

ApiRange AvailabilityOf(Edition edition, ApiEntry kind, std::string_view owner, std::string_view name,
                        ApiRange declared) {
    static const WordTable lowest(lowestWords), highest(highestWords), kept(keptByRunEdition);
    if (edition == Edition::Run && kept.Find(kind, owner, name)) return {};
    const uint32_t* low = lowest.Find(kind, owner, name);
    const uint32_t* high = highest.Find(kind, owner, name);
    return {low ? *low : declared.low, high ? *high : declared.high};
}

uint32_t PropertyWindowWord(std::string_view className, std::string_view property) {
    static const WordTable words(propertyWindowWords);
    uint32_t word = 0;
    for (const std::string_view owner : {std::string_view("*"), className})
        if (const uint32_t* found = words.Find(Property, owner, property)) word |= *found;
    return word;
}
