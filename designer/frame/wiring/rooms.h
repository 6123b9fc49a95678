// Makes the rooms, the lowest first, and hands each what it needs of the others.
#pragma once

#include "designer/frame/window/main_frame.h"

#include <memory>
#include <typeindex>
#include <vector>

class Rooms {
public:
    explicit Rooms(CMainFrame& frame);
    ~Rooms();

    CMainFrame& Frame() const { return frame_; }
    const Services& GetServices() const { return frame_.GetServices(); }

    // It lives until the exit. What was made last goes first.
    template <class Room, class... Arguments>
    Room& Make(Arguments&&... arguments) {
        const auto room = std::make_shared<Room>(std::forward<Arguments>(arguments)...);
        rooms_.emplace_back(typeid(Room), room);
        return *room;
    }

    // One that was made before.
    template <class Room>
    Room& Get() const {
        return *static_cast<Room*>(Find(typeid(Room)));
    }

    // At the exit, while all rooms still stand.
    void BeforeExit(std::function<void()> step) { exitSteps_.push_back(std::move(step)); }

private:
    void* Find(std::type_index type) const;

    CMainFrame& frame_;
    std::vector<std::pair<std::type_index, std::shared_ptr<void>>> rooms_;
    std::vector<std::function<void()>> exitSteps_;
};

// One file for each, beside this one.
void WireEditors(Rooms& rooms);
void WireProjects(Rooms& rooms);
void WireFormDesigner(Rooms& rooms);
void WireVersionControl(Rooms& rooms);
void WireTools(Rooms& rooms);
void WireTestRuns(Rooms& rooms);
