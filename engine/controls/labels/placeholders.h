// Views that only other devices can fill: here they keep their place on the form, and show nothing.
#pragma once

#include "engine/display/object/ozr_display_object_method.h"

extern const OzrClassEntry canvasViewClass, htmlViewClass, codeScannerViewClass;

// An empty white window.
class OzrBlankView : public OzrDisplayObjectMethod {
public:
    using OzrDisplayObjectMethod::OzrDisplayObjectMethod;

protected:
    OzrBlankView(const OzrBlankView& source) : OzrDisplayObjectMethod(source) {}
    plat::HWND CreateBlankWindow(plat::HWND parent, plat::DWORD style);
    plat::LRESULT WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                             plat::LPARAM lParam) override;
};

class OzrCanvasView : public OzrBlankView {
public:
    using OzrBlankView::OzrBlankView;
    OzrNode* Clone() const override { return new OzrCanvasView(*this); }
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;

protected:
    OzrCanvasView(const OzrCanvasView& source) : OzrBlankView(source) {}
    plat::HWND CreateOwnWindow(plat::HWND parent) override { return CreateBlankWindow(parent, 0); }
};

class OzrHtmlView : public OzrBlankView {
public:
    using OzrBlankView::OzrBlankView;
    OzrNode* Clone() const override { return new OzrHtmlView(*this); }
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;

protected:
    OzrHtmlView(const OzrHtmlView& source) : OzrBlankView(source) {}
    plat::HWND CreateOwnWindow(plat::HWND parent) override {
        return CreateBlankWindow(parent, plat::WS_VSCROLL);
    }
};

// Without a window; all that shows is its border.
class OzrCodeScannerView : public OzrDisplayObjectMethod {
public:
    using OzrDisplayObjectMethod::OzrDisplayObjectMethod;
    OzrNode* Clone() const override { return new OzrCodeScannerView(*this); }
    bool Update() override;
    bool IsWindowless() const override { return true; }
    void PaintWindowless(plat::HDC dc, const plat::RECT& area) override;

protected:
    OzrCodeScannerView(const OzrCodeScannerView& source) : OzrDisplayObjectMethod(source) {}

private:
    bool hasBorder_ = false;
};
