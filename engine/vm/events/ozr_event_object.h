// An event on its way: to a handler, to the machine itself, or with an answer to a frame that waits.
#pragma once

#include "engine/core/object/ozr_object.h"
#include "engine/vm/context/shell_messages.h"

class OzrEventObject : public OzrObject {
public:
    using OzrObject::OzrObject;
    OzrNode* Clone() const override { return new OzrEventObject(*this); }
    bool Initialize(std::span<OzrData> arguments) override; // code and name
    bool Destroy() override { return true; }                // it has no view
    void ForgetNodes() override;

    // Codes that the machine handles itself.
    enum : int { None = -999, FocusForward = 1, FocusBackward = 2, PropertyChanged = 3, Answer = 5 };

    int Code();
    OzrObject* Target();
    void SetTarget(OzrObject* target);
    std::string EventName();

    NodeRef<OzrObject> resumeFrom; // where a handler asked for the event to travel on
    OzrObject* current = nullptr;  // whose handler runs
    bool isHandled = false;
    bool travelsOn = false;
    bool isSynchronous = false;

    enum class Phase { Begin, Handler, End };
    std::function<void(OzrObject& target, OzrEventObject&, Phase)> completion;

    std::unique_ptr<ShellMessage> message; // an answer carries the very message that was posted

protected:
    OzrEventObject(const OzrEventObject& source);
};
