// What a Form and the page of a TabFrame share: a drawing as their background, whose elements scripts can
// find.
#pragma once

#include "engine/classes/member_rows.h"
#include "engine/display/container/ozr_container.h"

class SvgBackground;

class OzrPage : public OzrContainer {
public:
    enum Method { GetSvgElementAtMethod = 62, GetSvgElementBoundsMethod = 63 };

    OzrPage(IOzrContext& context, const OzrClassDescriptor& itsClass, std::string_view name);
    ~OzrPage() override;

    bool SetProperty(int id, const OzrData& value, bool notify) override;
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;
    bool CollectValues(const ValueSink& sink) override { return CollectChildValues(sink); }
    void ReleaseReferences() override;
    bool Update() override;
    void PaintBackground(plat::HDC dc) override;

protected:
    OzrPage(const OzrPage& source);
    plat::LRESULT WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                             plat::LPARAM lParam) override;

private:
    bool SetSvgBackground(OzrData value);
    bool GetSvgElementAt(std::span<OzrData> arguments, OzrData& result);
    bool GetSvgElementBounds(OzrData element, OzrData& result);

    std::unique_ptr<SvgBackground> background_; // null: it has none
    bool hasNewBackground_ = false;
};

inline constexpr std::array backgroundProperties = {
    OzrPropertyEntry{.name = "BgPattern", .id = DisplayId::BgPattern, .type = OzrDataType::Reference},
    FlagProperty("BgHighQuality", DisplayId::BgHighQuality, falseTrue),
};
inline constexpr OzrMethodEntry backgroundMethods[] = {
    Reads("GetSvgElementAt", OzrPage::GetSvgElementAtMethod, "xmlElement", 2, "x, y"),
    Reads("GetSvgElementBounds", OzrPage::GetSvgElementBoundsMethod, "Record", 1, "element"),
};
