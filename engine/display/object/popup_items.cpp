#include "engine/display/object/popup_items.h"

#include "engine/core/object/ozr_object_manager.h"

namespace {

constexpr int itemsInMenu = 100, largestId = 9'999'999;

// Of an array, the elements.
std::vector<OzrObject*> PartsOf(OzrObject& object) {
    if (!object.IsArray()) return object.Context().Objects().ListChildren(object);
    std::vector<OzrObject*> elements(object.CountLivingElements());
    for (size_t i = 0; i < elements.size(); i++) elements[i] = AsObject(object.LivingElement(i));
    return elements;
}

std::string TextOf(OzrObject& object, int property) {
    OzrData value;
    object.GetProperty(property, value);
    return value.GetText();
}

} // namespace

void PopupItems::Add(const OzrData& argument) {
    if (!argument.IsReference()) return items.push_back({++lastId_, argument.GetText()});
    const bool isObject = argument.IsReference(ReferenceKind::Object);
    OzrObject* object =
        isObject || argument.IsReference(ReferenceKind::Property) ? AsObject(argument.Node()) : nullptr;
    if (!object || object->IsDeleted()) return items.push_back({++lastId_, ""});
    const std::vector<OzrObject*> parts = isObject ? PartsOf(*object) : std::vector<OzrObject*>();
    for (OzrObject* part : parts) AddObject(items, ++lastId_, *part);
    if (parts.empty()) items.push_back({++lastId_, TextOf(*object, isObject ? 0 : argument.Index())});
}

void PopupItems::AddObject(std::vector<ShellPopup::Item>& menu, int id, OzrObject& object) {
    ShellPopup::Item item{id, TextOf(object, PropertyId::Value)};
    const std::vector<OzrObject*> parts = PartsOf(object);
    if (!parts.empty() && int64_t(id) * itemsInMenu + 1 > largestId) {
        isTooDeep = true;
        return;
    }
    for (size_t i = 0; i < parts.size(); i++)
        AddObject(item.items, id * itemsInMenu + 1 + static_cast<int>(i), *parts[i]);
    menu.push_back(std::move(item));
}
