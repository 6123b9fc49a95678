#include "designer/formdesign/form_design_room.h"
#include "designer/frame/wiring/rooms.h"
#include "designer/project/project_room.h"

void WireFormDesigner(Rooms& rooms) {
    rooms.Make<FormDesignRoom>(rooms.Get<ProjectRoom>());
}
