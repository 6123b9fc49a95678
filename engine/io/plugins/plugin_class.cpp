#include "engine/io/plugins/plugin_class.h"

#include "engine/core/value/ozr_errors.h"
#include "engine/io/plugins/plugin_values.h"
#include "engine/vm/events/ozr_event_object.h"

#include <algorithm>

std::shared_ptr<const PluginClass> PluginClass::Read(const OzrPluginClass& description,
                                                     std::shared_ptr<PluginApi> api) {
    std::shared_ptr<PluginClass> made(new PluginClass(description, std::move(api)));
    if (!made->ReadProperties()) return nullptr;
    made->ReadMethods();
    made->ReadEvents();
    made->row_ = {.name = description.name,
                  .flags = {.attachable = true,
                            .notAsElement = true,
                            .notInArrays = true,
                            .arrayedChildren = true,
                            .singleChild = true},
                  .baseClass = "Object",
                  .number = static_cast<int32_t>(description.flags),
                  .properties = made->properties_,
                  .methods = made->methods_,
                  .events = made->events_,
                  .constants = made->constants_,
                  .staticMethods = made->staticMethods_};
    return made;
}

const PluginClass& PluginClass::Of(const OzrClassDescriptor& descriptor) {
    const OzrClassDescriptor* each = &descriptor;
    while (each->origin != ClassOrigin::Plugin) each = each->base;
    return *static_cast<const PluginClass*>(each->owned.get());
}

bool PluginClass::ReadProperties() {
    for (const OzrPluginPropertyRow* each = library_.properties; each && each->id != -1; each++) {
        if (each->flags == 0) {
            if (!AddConstant(*each)) return false;
            continue;
        }
        properties_.push_back({.name = each->name,
                               .id = static_cast<int16_t>(each->id),
                               .type = static_cast<OzrDataType>(each->type),
                               .flags = static_cast<uint8_t>(each->flags)});
    }
    return true;
}

bool PluginClass::AddConstant(const OzrPluginPropertyRow& from) {
    PluginValues answer(1);
    if (!library_.getProperty || !library_.getProperty(api_.get(), nullptr, from.id, answer.data()))
        return false;
    const auto value = PluginValueToData(answer[0]);
    if (!value) return false;
    OzrConstantEntry constant{.name = from.name, .type = static_cast<OzrDataType>(from.type)};
    if (constant.type == OzrDataType::Integer && !value->FitsInteger()) constant.type = OzrDataType::Number;
    switch (constant.type) {
    case OzrDataType::Integer: constant.integer = value->ToInteger(); break;
    case OzrDataType::Number: constant.number = value->ToDouble(); break;
    default:
        constant.type = OzrDataType::String;
        constant.text = constantTexts_.emplace_back(value->GetText()).c_str();
    }
    constants_.push_back(constant);
    return true;
}

void PluginClass::ReadMethods() {
    for (const OzrPluginMethodRow* each = library_.methods; each && each->id != -1; each++) {
        const char* returnType = each->returnType ? each->returnType : "void";
        (each->flags == OZR_STATIC ? staticMethods_ : methods_)
            .push_back({.name = each->name,
                        .id = static_cast<int16_t>(each->id),
                        .returnType = returnType,
                        .hasResult = std::string_view(returnType) != "void",
                        .minArguments = each->minArguments,
                        .maxArguments = each->maxArguments,
                        .keepsObject = (each->flags & OZR_KEEPS_OBJECT) != 0});
    }
}

// Events with the machine's own codes would never reach their handlers.
void PluginClass::ReadEvents() {
    using Machine = OzrEventObject;
    constexpr int32_t taken[] = {Machine::None, Machine::FocusForward, Machine::FocusBackward,
                                 Machine::PropertyChanged, Machine::Answer};
    OzrContext& context = *api_->context;
    for (const OzrPluginEventRow* each = library_.events; each && each->code != -1; each++) {
        if (std::ranges::find(taken, each->code) == std::end(taken))
            events_.push_back({.name = each->name, .code = each->code, .handler = each->handler});
        else
            context.Print(context.Messages().Format("OZR", OzrErrors::PluginEventLeftOut,
                                                    {library_.name, each->name, each->code}));
    }
}
