// The methods that every object has, and its part of a dump.
#include "engine/core/classes/ozr_class_manager.h"
#include "engine/core/object/ozr_object_manager.h"
#include "engine/core/value/ozr_errors.h"

namespace {

struct MethodName {
    int id;
    std::string_view name;
};

// For objects whose class does not list them.
constexpr MethodName builtInNames[] = {
    {MethodId::Insert, "Insert"},       {MethodId::Truncate, "Truncate"},
    {MethodId::Clear, "Clear"},         {MethodId::ClearChild, "ClearChild"},
    {MethodId::Delete, "Delete"},       {MethodId::DeleteChild, "DeleteChild"},
    {MethodId::PostEvent, "PostEvent"}, {MethodId::GetCsv, "GetCSV"},
};

} // namespace

std::string_view OzrObject::MethodName(int id) const {
    const OzrMethodEntry* method = class_->FindMethodByIndex(id);
    if (!method) method = class_->FindStaticMethodByIndex(id);
    if (method) return method->name;
    for (const auto& each : builtInNames)
        if (each.id == id) return each.name;
    return {};
}

bool OzrObject::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    OzrObjectManager& objects = context_.Objects();
    switch (id) {
    case MethodId::Get:
    case MethodId::Post:
    case MethodId::PostAll:
    case MethodId::Cache: return context_.CallContextMethod(*this, id, arguments, result);
    case MethodId::FindChild: return objects.FindChildMethod(*this, arguments, result);
    case MethodId::FindObject: return objects.FindObjectMethod(*this, arguments, result);
    case MethodId::GetChildObjects: return objects.GetChildObjects(*this, result);
    }
    // While a project is designed, its scripts do not change the tree that the designer shows.
    if (context_.Classes().GetEdition() == Edition::Run)
        if (const auto answer = CallRunEditionMethod(id, arguments, result)) return *answer;
    context_.Errors().SetError("OZR", OzrErrors::NotInDesigner, {MethodName(id)});
    return false;
}

std::optional<bool> OzrObject::CallRunEditionMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    OzrObjectManager& objects = context_.Objects();
    switch (id) {
    case MethodId::Clear: return ClearValue();
    case MethodId::ClearChild:
        for (OzrObject* child : objects.ListChildren(*this))
            if (child->Name() != "SYS") child->ClearValue(); // one that cannot be changed stays as it is
        return true;
    case MethodId::Delete: return objects.DeleteObject(*this);
    case MethodId::DeleteChild:
        for (OzrObject* child : objects.ListChildren(*this))
            if (child->Name() != "SYS") objects.DeleteObject(*child);
        return true;
    case MethodId::Append: return objects.AppendChild(*this, arguments);
    case MethodId::PostEvent:
    case MethodId::Eval: return context_.CallContextMethod(*this, id, arguments, result);
    }
    if (IsArray() || Kind() == NodeKind::Element) return CallArrayMethod(id, arguments, result);
    return {};
}

std::optional<bool> OzrObject::CallArrayMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    OzrObjectManager& objects = context_.Objects();
    switch (id) {
    case MethodId::GetCsv: return context_.CallContextMethod(*this, id, arguments, result);
    case MethodId::Truncate: return objects.DeleteArrayElements(*this);
    case MethodId::Insert: {
        OzrData count = arguments.empty() ? OzrData::OfInteger(1) : arguments[0];
        if (!context_.ToInteger(count)) return false;
        // An element asks for new ones in front of it, the array for new ones at its end.
        OzrNode* array = IsArray() ? this : ArrayOwner();
        return count.Integer() <= 0 ||
               objects.InsertElements(*array, IsArray() ? nullptr : this, count.Integer()) != nullptr;
    }
    }
    return {};
}

void OzrObject::Dump(std::FILE* file) const {
    OzrNode::Dump(file);
    std::fprintf(file, "object:\tre:%d de:%d\n", isCreated_, IsDeleted());
    std::fprintf(file, "class:\t%s\n", class_->Name().c_str());
    if (class_->IsDisplay()) DumpPlace(file);
    const auto defaults = class_->Defaults();
    for (size_t i = 0; i < defaults.size(); i++) {
        const OzrPropertyEntry& entry = *defaults[i].entry;
        if (entry.type == OzrDataType::Reference) continue;
        OzrData value = *ValueAt(static_cast<int>(i));
        if (ReadForDump(entry.id, value))
            DumpProperty(file, entry, value);
        else
            std::fprintf(file, "prop:\t%d %s -- can't access --\n", static_cast<int>(entry.type), entry.name);
    }
    for (const OzrEventHandler& handler : EventHandlers()) {
        std::fprintf(file, "event(code):\t%s\n\texpr\n", handler.peeks ? "peek" : "chatch");
        context_.DumpCode(file, handler.selector);
        std::fputs("\texec code\n", file);
        context_.DumpCode(file, handler.code);
    }
    std::fputc('\n', file);
}

void OzrObject::DumpPlace(std::FILE* file) const {
    int place[4] = {};
    constexpr int ids[] = {PropertyId::X, PropertyId::Y, PropertyId::Width, PropertyId::Height};
    for (int i = 0; i < 4; i++)
        if (const OzrData* value = ValueAt(class_->SlotOf(ids[i]))) place[i] = value->ToInteger();
    std::fprintf(file, "dsp: x:%d y:%d w:%d h:%d\n", place[0], place[1], place[2], place[3]);
}

void OzrObject::DumpProperty(std::FILE* file, const OzrPropertyEntry& entry, const OzrData& value) {
    std::fprintf(file, "prop:\t%d %s %s", static_cast<int>(value.Type()), entry.name,
                 value.GetText().c_str());
    if (value.IsReference()) {
        const bool hasNode = value.Kind() >= ReferenceKind::Property && value.Kind() <= ReferenceKind::Object;
        const OzrNode* node = hasNode ? value.Node() : nullptr;
        std::fprintf(file, " (rt:%d re:%d rp:%8.8x)", static_cast<int>(value.Kind()), value.Index(),
                     node ? node->Identity() : 0);
        if (node) std::fprintf(file, " %s", node->Name().c_str());
    }
    std::fputc('\n', file);
}
