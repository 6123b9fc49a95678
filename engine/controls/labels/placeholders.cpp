#include "engine/controls/labels/placeholders.h"

#include "engine/controls/control_members.h"
#include "engine/display/drawing/image_draw.h"
#include "platform/ui/services/system.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/message_words.h"

namespace {

// These two are accepted and do nothing; all other methods are refused.
constexpr int setStroke = 504, goUrl = 480;

constexpr auto canvasProperties = JoinRows(displayProperties, focusProperties);
constexpr OzrMethodEntry canvasMethods[] = {
    Changes("Erase", 500, "void"),
    Changes("Undo", 501, "boolean"),
    Changes("Redo", 502, "boolean"),
    Reads("Snapshot", 503, "Image", 2, "width, height"),
    Acts("SetStroke", setStroke, "void", 2, "color, width"),
    Acts("SetImage", ControlMethod::SetImage, "void", 1, "picture"),
    Acts("ResetImage", ControlMethod::ResetImage, "void"),
};
constexpr auto canvasEvents = JoinRows(focusEvents, displayEvents);

constexpr OzrConstantEntry allowedActions[] = {Named("$STD", 0), Named("$ALLOW_NONE", 0),
                                               Named("$ALLOW_SCRIPT", 1)};
constexpr auto htmlProperties =
    JoinRows(std::array{TextProperty("URL", ControlId::Url), titleProperty,
                        FlagProperty("IsBusy", ControlId::IsBusy, falseTrue),
                        FlagProperty("Silent", ControlId::Silent, falseTrue),
                        IntegerProperty("AllowAction", ControlId::AllowAction, nullptr, allowedActions),
                        Declared(FlagProperty("Border", DisplayId::Border, falseTrue))},
             canvasProperties);
constexpr OzrMethodEntry htmlMethods[] = {
    Changes("GoUrl", goUrl, "void", 1, "url"),
    Changes("GoBack", 481, "void"),
    Changes("GoForward", 482, "void"),
    Changes("Refresh", 483, "void"),
    Acts("Stop", 484, "void"),
    Acts("ScrollBy", 485, "void", 2, "x, y"),
    Acts("Zoom", 486, "void", 1, "factor"),
    Acts("ExecJavascript", 487, "Reference", 1, "script"),
    Acts("ClearCache", 488, "void"),
    Changes("ParseHtml", 489, "void", 1, "html"),
};
constexpr auto htmlEvents =
    JoinRows(std::array{OzrEventEntry{"DocumentComplete", 59, "OnDocumentComplete"},
                        OzrEventEntry{"NavigateError", 58, "OnNavigateError"},
                        OzrEventEntry{"CloseWindow", 62, "OnCloseWindow"},
                        OzrEventEntry{"MessageFromJavascript", 63, "OnMessageFromJavascript"}},
             canvasEvents);

constexpr auto scannerProperties = JoinRows(
    std::array{ValueProperty(), FlagProperty("Border", DisplayId::Border, falseTrue)}, displayProperties);
constexpr OzrMethodEntry scannerMethods[] = {
    Acts("ShowCamera", 510, "void", {0, anyNumber}),
    Acts("HideCamera", 511, "void"),
    Acts("StartCodeScanner", 512, "void", {0, anyNumber}),
    Acts("StopCodeScanner", 513, "void"),
};
constexpr auto scannerEvents =
    JoinRows(std::array{OzrEventEntry{"CodeScanned", 140, "OnCodeScanned"}}, displayEvents);

} // namespace

const OzrClassEntry canvasViewClass{
    .name = "CanvasView",
    .kind = ClassKind::Control,
    .flags = focusControlFlags,
    .baseClass = "FocusObject",
    .factory = MakeObject<OzrCanvasView>,
    .properties = canvasProperties,
    .methods = canvasMethods,
    .events = canvasEvents,
};

const OzrClassEntry htmlViewClass{
    .name = "HtmlView",
    .kind = ClassKind::Control,
    .flags = focusControlFlags,
    .baseClass = "FocusObject",
    .factory = MakeObject<OzrHtmlView>,
    .properties = htmlProperties,
    .methods = htmlMethods,
    .events = htmlEvents,
};

const OzrClassEntry codeScannerViewClass{
    .name = "CodeScannerView",
    .kind = ClassKind::Control,
    .flags = controlFlags,
    .baseClass = "DisplayObject",
    .factory = MakeObject<OzrCodeScannerView>,
    .number = 9,
    .properties = scannerProperties,
    .methods = scannerMethods,
    .events = scannerEvents,
};

plat::HWND OzrBlankView::CreateBlankWindow(plat::HWND parent, plat::DWORD style) {
    constexpr char windowClass[] = "OzrBlankView";
    if (!plat::GetClassProc(windowClass))
        plat::RegisterClassEx({.style = plat::CS_DBLCLKS,
                               .hCursor = plat::LoadCursor(plat::CursorKind::Arrow),
                               .hbrBackground = plat::GetSysColorBrush(plat::COLOR_WINDOW),
                               .lpszClassName = windowClass});
    return CreateChildWindow(parent, windowClass, style, EdgeStyle());
}

plat::LRESULT OzrBlankView::WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                                       plat::LPARAM lParam) {
    if (message == plat::WM_RBUTTONDOWN) RaisePointerEvent(DisplayEvent::RClicked, plat::PointOf(lParam));
    return OzrDisplayObjectMethod::WindowProc(window, message, wParam, lParam);
}

bool OzrCanvasView::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    return id == setStroke || OzrBlankView::CallMethod(id, arguments, result);
}

bool OzrHtmlView::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    return id == goUrl || OzrBlankView::CallMethod(id, arguments, result);
}

bool OzrCodeScannerView::Update() {
    if (std::exchange(hasBorder_, ValueOf(DisplayId::Border).ToBoolean()) != hasBorder_) Repaint();
    return OzrDisplayObjectMethod::Update();
}

void OzrCodeScannerView::PaintWindowless(plat::HDC dc, const plat::RECT& area) {
    if (hasBorder_) ImageDrawDisplay(dc).DrawBorder(area, BorderShape::Box, BorderKind::Sunken);
}
