#include "engine/display/page/ozr_page.h"

#include "engine/classes/documents/table_of_texts.h"
#include "engine/classes/errors/ext_errors.h"
#include "engine/classes/xml/xml_document_object.h"
#include "engine/core/object/silent_attempt.h"
#include "engine/display/object/display_host.h"
#include "engine/display/page/svg_background.h"
#include "engine/net/loader/ozr_request_loader.h"
#include "platform/ui/drawing/pictures.h"
#include "platform/ui/services/system.h"
#include "xml/dom/xml_document.h"

namespace {

template <class Wanted>
Wanted* ObjectOf(const OzrData& value) {
    return value.IsReference(ReferenceKind::Object) ? dynamic_cast<Wanted*>(value.Node()) : nullptr;
}

xmlDocument* DocumentOf(const OzrData& value) {
    const auto* object = ObjectOf<OzrxmlDocumentObject>(value);
    return object ? static_cast<xmlDocument*>(object->Node()) : nullptr;
}

// A picture that cannot be had is no error of the script.
QImage LoadPicture(OzrContext& context, const std::string& documentUrl, const std::string& href) {
    OzrRequestLoader* loader = OzrRequestLoader::Of(context);
    if (!loader) return {};
    const OzrUrl base = documentUrl.empty() ? loader->CurrentUrl() : OzrRequestLoader::ParseUrl(documentUrl);
    const SilentAttempt attempt(context.Errors());
    OzrUrl url;
    if (!loader->ResolveUrl(base, OzrRequestLoader::ParseUrl(href), url)) return {};
    std::optional<LoadedFile> file = loader->FetchUrlData(url);
    if (!file) return {};
    QImage picture = plat::LoadPicture(std::as_bytes(std::span(file->body)));
    if (picture.isNull()) loader->cache.MarkUseless(*file);
    return picture;
}

SvgBackground::Look LookOf(OzrPage& page) {
    return {.scaler = page.ContentScaler(),
            .color = page.ColorOr(page.IntegerOf(DisplayId::BgColor), plat::COLOR_BTNFACE),
            .isHighQuality = page.IntegerOf(DisplayId::BgHighQuality) != 0};
}

} // namespace

OzrPage::OzrPage(IOzrContext& context, const OzrClassDescriptor& itsClass, std::string_view name)
    : OzrContainer(context, itsClass, name) {}

// The pictures of the drawing have been loaded for the source.
OzrPage::OzrPage(const OzrPage& source) : OzrContainer(source) {
    if (!source.background_) return;
    auto drawing = SvgDocument::FromXml(DocumentOf(ValueOf(DisplayId::BgPattern)));
    if (drawing && drawing->Prepare()) background_ = std::make_unique<SvgBackground>(std::move(drawing));
}

OzrPage::~OzrPage() = default;

void OzrPage::ReleaseReferences() {
    background_.reset();
    OzrContainer::ReleaseReferences();
}

bool OzrPage::SetProperty(int id, const OzrData& value, bool notify) {
    if (!OzrContainer::SetProperty(id, value, notify)) return false;
    if (id == DisplayId::Visible && Context().Root()) Host().OnPageTurned();
    if (id != DisplayId::BgPattern || IsArray()) return true;
    const bool isSet = SetSvgBackground(value);
    hasNewBackground_ = true;
    MarkChanged();
    return isSet;
}

bool OzrPage::SetSvgBackground(OzrData value) {
    background_.reset();
    if (!Context().ResolveReference(value)) return false;
    if (value.IsNull() || (value.IsReference() && !value.Node())) return true;
    xmlDocument* document = DocumentOf(value);
    if (!document)
        return Context().Errors().SetError("EXT", ExtErrors::IllegalArgument, {"BgPattern"}), false;
    if (!SvgDocument::IsSvgElement(document->GetDocumentElement())) return true;
    if (Context().Objects().FindEnclosingPageForm(*this)) return true;

    auto drawing = SvgDocument::FromXml(document);
    const std::string url = document->GetDocumentUrl();
    if (!drawing->Prepare([&](const std::string& href) { return LoadPicture(ContextOf(*this), url, href); }))
        return false;
    background_ = std::make_unique<SvgBackground>(std::move(drawing));
    return true;
}

bool OzrPage::Update() {
    const bool hasNewQuality = TakeChanged(DisplayId::BgHighQuality);
    const bool isRescaled = background_ && IsPending(Scale);
    if (std::exchange(hasNewBackground_, false) || hasNewQuality || isRescaled)
        plat::InvalidateRect(GetWindowHandle(), nullptr, true);
    return OzrContainer::Update();
}

void OzrPage::PaintBackground(plat::HDC dc) {
    const plat::RECT visible = plat::GetClientRect(GetWindowHandle()).MovedBy(ScrollX(), ScrollY());
    if (!background_ || !background_->Paint(GetWindowHandle(), dc, visible, LookOf(*this)))
        OzrContainer::PaintBackground(dc);
}

plat::LRESULT OzrPage::WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                                  plat::LPARAM lParam) {
    if (message != plat::WM_TIMER || wParam != SvgBackground::copiesTimer)
        return OzrContainer::WindowProc(window, message, wParam, lParam);
    plat::KillTimer(window, wParam);
    plat::InvalidateRect(window, nullptr, true);
    return 0;
}

bool OzrPage::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    switch (id) {
    case GetSvgElementAtMethod: return GetSvgElementAt(arguments, result);
    case GetSvgElementBoundsMethod: return GetSvgElementBounds(arguments[0], result);
    default: return OzrContainer::CallMethod(id, arguments, result);
    }
}

bool OzrPage::GetSvgElementAt(std::span<OzrData> arguments, OzrData& result) {
    if (!ContextOf(*this).ToNumber(arguments[0]) || !ContextOf(*this).ToNumber(arguments[1])) return false;
    const SvgPoint point{arguments[0].ToDouble(), arguments[1].ToDouble()};
    xmlNode* element = background_ ? background_->ElementAt(point, LookOf(*this)) : nullptr;
    if (!element) return result.SetNull(), true;
    result = OzrData::OfReference(WrapXmlNode(Context(), *element));
    return true;
}

bool OzrPage::GetSvgElementBounds(OzrData element, OzrData& result) {
    if (!Context().ResolveReference(element)) return false;
    const auto* object = ObjectOf<OzrxmlNode>(element);
    const auto box = background_ && object && object->Node()
                         ? background_->BoundsOf(*object->Node(), LookOf(*this))
                         : std::nullopt;
    if (!box) return result.SetNull(), true;
    return MakeRecordOfNumbers(
        Context(), {{"left", box->x}, {"top", box->y}, {"width", box->width}, {"height", box->height}},
        result);
}
