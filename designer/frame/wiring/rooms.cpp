#include "designer/frame/wiring/rooms.h"

#include "designer/base/documents/document_area.h"

#include <ranges>

Rooms::Rooms(CMainFrame& frame) : frame_(frame) {
    WireEditors(*this);
    WireProjects(*this);
    WireVersionControl(*this);
    WireTools(*this);
    WireTestRuns(*this);
    WireFormDesigner(*this);
}

Rooms::~Rooms() {
    DocumentArea& documents = GetServices().documents;
    while (!documents.Documents().empty()) documents.CloseWithoutAsking(*documents.Documents().front());
    for (const auto& step : exitSteps_ | std::views::reverse) step();
    frame_.Hooks() = {};
    GetServices().commands.UnbindAll();
    while (!rooms_.empty()) rooms_.pop_back();
}

void* Rooms::Find(std::type_index type) const {
    for (const auto& [kind, room] : rooms_) {
        if (kind == type) return room.get();
    }
    qFatal("%s is asked for before it is made.", type.name());
}
