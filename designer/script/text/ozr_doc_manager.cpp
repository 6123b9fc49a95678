// Reading definitions, and their comments.
#include "designer/script/text/ozr_doc_manager.h"

#include "designer/script/text/script_layout.h"
#include "engine/core/classes/name_key.h"
#include "engine/text/ignore_case.h"

#include <algorithm>

namespace {

using Kind = Definition::Kind;

std::string WithoutLeadingTabs(std::string_view lines) {
    std::string kept;
    bool beginsLine = true;
    for (const char c : lines) {
        if (beginsLine && c == '\t') continue;
        beginsLine = c == '\n' || c == '\r';
        kept += c;
    }
    return kept;
}

std::string WithLines(std::string_view text, const std::string& line) {
    std::string made;
    for (size_t at = 0; at < text.size(); at++) {
        if (text.substr(at).starts_with("\r\n")) at++;
        if (text[at] == '\n' || text[at] == '\r')
            made += line;
        else
            made += text[at];
    }
    return made;
}

} // namespace

ScriptLayout OzrDocManager::Layout() const {
    return ScriptLayout(Text());
}

void OzrDocManager::Commit(TextEdits edits) {
    std::erase_if(edits, [this](const TextEdit& edit) { return TextOf(edit.range) == edit.text; });
    if (edits.empty()) return;
    std::ranges::reverse(edits); // so that none moves another
    std::string text = Text();
    ApplyEdits(text, edits);
    std::ranges::move(edits, std::back_inserter(edits_));
    Parse(std::move(text));
}

std::optional<std::string> OzrDocManager::GetDefinitionText(const NamePath& object) const {
    const Definition* found = FindDefinition(object);
    if (!found) return {};
    if (found->listPlace == Definition::ListPlace::Alone) return std::string(TextOf(found->whole));
    std::string text(found->className);
    if (!found->dataClass.empty()) text += ':' + std::string(found->dataClass);
    text += ' ';
    text += TextOf({found->nameAt.begin, found->body ? found->whole.end : found->terminatorAt.begin});
    return found->body ? text : text + ';';
}

bool OzrDocManager::IsAppendDefinition(const NamePath& object) const {
    const Definition* found = FindDefinition(object);
    return found && found->assigns == Definition::Operator::Append;
}

std::vector<EVENTINFO> OzrDocManager::GetEventHandlers(const NamePath& object) const {
    std::vector<EVENTINFO> handlers;
    if (const Definition* found = FindDefinition(object))
        for (const Definition* child : found->children)
            if (child->kind == Kind::EventHandler)
                handlers.push_back({EventOf(*child), std::string(TextOf(child->argumentsAt))});
    return handlers;
}

std::optional<size_t> OzrDocManager::FindMemberOffset(const NamePath& object, std::string_view property,
                                                      std::string_view handlerExpression) const {
    const Definition* found = FindDefinition(object);
    if (!found) return {};
    if (const Definition* assignment = property.empty() ? nullptr : FindAssignment(*found, property))
        return assignment->whole.begin;
    if (property.empty() && !handlerExpression.empty())
        for (const Definition* child : found->children)
            if (child->kind == Kind::EventHandler &&
                EqualsIgnoreCase(TextOf(child->argumentsAt), handlerExpression))
                return child->whole.begin;
    return found->previousInList ? found->nameAt.begin : found->whole.begin;
}

std::optional<std::string> OzrDocManager::GetObjectComment(const NamePath& object) const {
    const Definition* found = FindDefinition(object);
    if (!found) return {};
    const auto comment = Layout().CommentOf(*found);
    return comment ? WithoutLeadingTabs(TextOf({comment->begin + 2, comment->end - 2})) : std::string();
}

bool OzrDocManager::SetObjectComment(const NamePath& object, std::string_view comment) {
    const Definition* found = FindDefinition(object);
    if (!found) return false;
    if (found->previousInList && !comment.empty()) found = DetachFromDeclarationList(object);
    const ScriptLayout layout = Layout();
    const std::string line = layout.LineOf(*found);
    const std::string written = comment.empty() ? "" : "/*" + WithLines(comment, line) + "*/";
    if (const auto old = layout.CommentOf(*found)) {
        Commit({{*old, written}});
    } else if (!comment.empty()) {
        // An empty line sets it off, but for the unindented ones of the script itself.
        const size_t begin = found->whole.begin;
        const bool beginsLine = begin == 0 || !layout.IsOneLine({begin - 1, begin});
        Commit({{{begin, begin}, (beginsLine && !found->parent->parent ? "" : line) + written + line}});
    }
    return true;
}
