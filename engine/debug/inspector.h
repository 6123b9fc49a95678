// Answers one of the designer's questions about objects, frames and classes. Under the context's lock.
#pragma once

#include "engine/debug/debug_protocol.h"
#include "engine/debug/reply_text.h"
#include "engine/vm/context/ozr_context.h"

class CreationRecords;
class DebuggedScripts;

class Inspector {
public:
    Inspector(OzrContext& context, const DebuggedScripts& scripts, const CreationRecords& creations);

    static bool IsQuestion(const DebugCommand& command);
    DebugNotification Answer(const DebugCommand& question);

private:
    // inspector.cpp
    void WriteNodeList(const DebugCommand& question);
    void WriteContextNodeList(const DebugCommand&);
    void WritePropertyList(const DebugCommand& question);
    void WriteEvaluation(const DebugCommand& question);
    void WriteClassInfo(const DebugCommand& question);

    NodeRef<OzrObject> Find(std::string_view path) const;
    std::vector<OzrObject*> ChildrenOf(const OzrObject& parent, bool withElements = false) const;
    std::vector<NodeRef<OzrObject>> TopLevelObjects() const;
    std::string NameOf(const OzrObject& object) const;
    ReplyElement GetNodeText(const OzrObject& object, std::string_view element = "node") const;
    void WriteNodeTree(const OzrObject& object, int levelsLeft);
    void WriteScopePath(const OzrObject& object);
    void WriteProperties(OzrObject& object, bool yieldsToChildren);

    // inspector_stack.cpp
    void WriteStackList(const DebugCommand&);
    void WriteVariable(const FrameView& frame, const ScriptDebugInfo::Variable& variable);

    struct Question;
    static const Question* FindQuestion(int32_t code);

    OzrContext& context_;
    const DebuggedScripts& scripts_;
    const CreationRecords& creations_;
    const OzrErrorReporter::Guard keepsError_;
    const OzrObject* const current_; // "this" of the innermost frame
    ReplyText reply_;
};
