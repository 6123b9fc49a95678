#include "designer/base/documents/document_area.h"
#include "designer/base/files/encodings.h"
#include "designer/base/files/paths.h"
#include "designer/editor/documents/generic_file_doc.h"
#include "designer/editor/editor_room.h"
#include "designer/editor/search/search_hit.h"
#include "designer/frame/wiring/rooms.h"

void WireEditors(Rooms& rooms) {
    rooms.Make<EditorRoom>(rooms.GetServices());
    rooms.Frame().Hooks().followHit = [&documents = rooms.GetServices().documents](const QStringList& hits,
                                                                                   int chosen) {
        auto* document = qobject_cast<CGenericFileDoc*>(documents.Active());
        if (!document || !document->Editor().EditsText()) return;
        if (!hits[chosen].contains('/' + GetFileNameOfPath(document->Path()) + '(')) return;
        document->MarkLine({.position = LineOfHit(FromUtf8(document->GetText()), hits, chosen)});
    };
}
