#include "designer/formdesign/pictures/capture_wnd.h"

#include "designer/base/files/encodings.h"
#include "designer/formdesign/design_objects.h"
#include "designer/project/scripts/pj_design.h"
#include "designer/project/scripts/script_support.h"
#include "designer/script/run/ozr_executor.h"
#include "engine/display/object/ozr_display_object_base.h"
#include "platform/ui/window/capture.h"
#include "platform/ui/window/host.h"

namespace {

OzrObject* FirstWindowOf(const OzrObject* root, const QString& wantedName) {
    OzrObject* first = nullptr;
    for (OzrNode* each = root ? root->FirstChild() : nullptr; each; each = each->NextSibling()) {
        if (!AsObject(each)->Class().IsDisplay()) continue;
        if (!first || each->IsNamed(ToNarrow(wantedName))) first = AsObject(each);
    }
    return first;
}

} // namespace

void ScrollRoot(plat::HWND host, QPoint place) {
    for (const plat::HWND root : plat::Children(host))
        if (plat::MapPoint(host, root, {0, 0}) != plat::POINT{place.x(), place.y()})
            plat::SetWindowPos(root, {}, -place.x(), -place.y(), 0, 0, plat::SWP_NOSIZE | plat::SWP_NOZORDER);
}

QImage CaptureDesign(plat::HWND host, OzrObject* main) {
    constexpr QSize largest(2048, 2048);
    const OzrDisplayObjectBase* shown = AsDisplay(main);
    if (!shown || !shown->GetWindowHandle()) return {};
    const plat::RECT place = shown->RectInRoot();
    const QSize size = QSize(place.Width(), place.Height()).boundedTo(largest);
    if (size.isEmpty()) return {};
    plat::MoveWindow(host, 0, 0, size.width(), size.height(), true);
    ScrollRoot(host, {place.left, place.top});
    plat::PaintNow(host);
    QImage picture = plat::Grab(host).scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    picture.setDevicePixelRatio(1);
    return picture.convertToFormat(QImage::Format_RGB32);
}

QImage CaptureUnseen(CPjDesign& design) {
    const std::optional<std::string> text = design.GetSourceText();
    if (!text) return {};
    QWidget holder;
    const plat::HWND host = plat::CreateHost(&holder);
    plat::SetPaintGate(host, [] { return nullptr; }); // not while the script runs
    COzrExecutor executor(ScriptSupport::Of(design.Root()).SettingsOf(design.Project()), host);
    if (!executor.RunScript(*text, design.Url().toStdString())) return {};
    return CaptureDesign(host, FirstWindowOf(executor.Context().Root(), design.GetName()));
}
