#include "designer/editor/editor_room.h"
#include "designer/frame/wiring/rooms.h"

void WireEditors(Rooms& rooms) {
    rooms.Make<EditorRoom>(rooms.GetServices());
}
