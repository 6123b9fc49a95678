#include "engine/io/plugins/ozr_plugin_object.h"

#include "engine/core/value/ozr_errors.h"
#include "engine/io/plugins/plugin_values.h"
#include "platform/base/files/written_files.h"

OzrPluginObject::OzrPluginObject(IOzrContext& context, const OzrClassDescriptor& itsClass,
                                 std::string_view name)
    : OzrObject(context, itsClass, name), plugin_(PluginClass::Of(itsClass)) {}

void OzrPluginObject::LeaveLibrary() {
    if (instance == 0) return;
    plugin_.Library().destroy(plugin_.Api(), this);
    instance = 0;
}

// The context ends, and with it the library may go.
void OzrPluginObject::ForgetNodes() {
    LeaveLibrary();
    OzrObject::ForgetNodes();
}

bool OzrPluginObject::Initialize(std::span<OzrData> arguments) {
    const OzrMethodEntry* constructor = Class().FindMethodByIndex(OZR_CONSTRUCTOR);
    if (!constructor || !LibraryHasMethod(OZR_CONSTRUCTOR)) return true;
    OzrData ignored;
    return HasEnoughArguments(ContextOf(*this), *constructor, arguments.size(), plugin_.Library().name) &&
           CallMethod(OZR_CONSTRUCTOR, arguments, ignored);
}

// Static ones need no object's state.
bool OzrPluginObject::LibraryHasMethod(int id) const {
    return isInLibrary_ || Class().FindStaticMethodByIndex(id);
}

bool OzrPluginObject::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    const auto call = plugin_.Library().callMethod;
    if (id < OZR_FIRST_ID || !call) return OzrObject::CallMethod(id, arguments, result);
    if (!LibraryHasMethod(id)) return true;
    plat::WriteWaitingText(); // the library may read a file
    // It may write into any object. Bindings hear of that when it has returned, since they may call it, too.
    OzrContext& context = ContextOf(*this);
    std::optional<IOzrBindings::ChangeScope> changes;
    if (!context.IsInForeignCall() && !context.Machine().RunsBinding()) changes.emplace(context.Bindings());
    const OzrContext::ForeignCall foreign(context);
    PluginValues values(arguments.size()), answer(1);
    for (size_t i = 0; i < arguments.size(); i++)
        if (!DataToPluginValue(context, arguments[i], values[i])) return false;
    const bool isDone =
        call(plugin_.Api(), this, id, static_cast<int32_t>(arguments.size()), values.data(), answer.data());
    if (changes) changes->Finish();
    auto data = PluginValueToData(answer[0]);
    if (!data) return false;
    result = std::move(*data);
    return isDone;
}

bool OzrPluginObject::ReadProperty(int id, OzrData& value) {
    const auto get = plugin_.Library().getProperty;
    if (!LibraryHasProperty(id) || !get) return true;
    PluginValues answer(1);
    const OzrContext::ForeignCall foreign(ContextOf(*this));
    const bool wasClear = Context().Errors().IsClear();
    const bool isRead = get(plugin_.Api(), this, id, answer.data());
    if (isRead && wasClear) Context().Errors().Clear(); // the library has coped with it
    auto data = isRead ? PluginValueToData(answer[0]) : std::nullopt;
    if (data) value = std::move(*data);
    return data.has_value();
}

bool OzrPluginObject::SetProperty(int id, const OzrData& value, bool notify) {
    OzrPropertySlot* slot = GetPropertyEntry(id);
    if (!slot) return false;
    OzrData converted;
    const bool changes = ConvertPropertyValue(slot->entry->type, value, slot->value, converted);
    const auto set = plugin_.Library().setProperty;
    if (changes && LibraryHasProperty(id) && set) {
        PluginValues given(1);
        if (!DataToPluginValue(ContextOf(*this), value, given[0])) return false;
        const OzrContext::ForeignCall foreign(ContextOf(*this));
        if (!set(plugin_.Api(), this, id, given.data())) return false;
    }
    return CommitPropertyValue(changes, *slot, converted, notify);
}

// The library may do anything with the object already, so the manager has to know it.
OzrObject* CreatePluginObject(IOzrContext& context, const OzrClassDescriptor& itsClass,
                              std::string_view name) {
    auto* object = new OzrPluginObject(context, itsClass, name);
    context.Objects().Register(*object);
    const PluginClass& plugin = PluginClass::Of(itsClass);
    const OzrContext::ForeignCall foreign(ContextOf(*object));
    object->isInLibrary_ = context.Classes().GetEdition() != Edition::Design;
    if (!object->isInLibrary_ || plugin.Library().create(plugin.Api(), object)) return object;
    object->Release();
    if (context.Errors().IsClear())
        context.Errors().SetError("OZR", OzrErrors::ConstructorFailed, {itsClass.Name()});
    return nullptr;
}
