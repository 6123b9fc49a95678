#include "designer/script/objects/i_ozr_object.h"

#include "designer/script/classes/naming_rules.h"
#include "engine/core/object/ozr_object_manager.h"
#include "platform/base/text/codepage.h"

#include <algorithm>

namespace {

bool IsNameInUse(const OzrObject& container, const NameKey& name) {
    for (const OzrNode* each = &container; each; each = each->Parent())
        if (each->IsNamed(name)) return true;
    return container.FindChild(name) != nullptr;
}

} // namespace

bool IOzrObject::IsEditable() {
    const IDesignHost* host = Object().Context().DesignHost();
    return host && host->IsDefined(Object());
}

void IOzrObject::MarkSelected(bool isSelected) {
    OzrObject& object = Object();
    const bool isArray = object.IsArray() || object.Kind() == NodeKind::Template;
    if (IOzrObject* first = isArray ? Of(object.FirstElement()) : nullptr) {
        isSelected_ = false; // from when it had none
        return first->MarkSelected(isSelected);
    }
    if (isSelected && !IsEditable()) return;
    isSelected_ = isSelected;
    if (isSelected) OnSelected(*this);
}

void IOzrObject::OnSelected(IOzrObject& chosen) {
    if (IOzrObject* parent = Of(Object().Parent())) parent->OnSelected(chosen);
}

std::vector<std::string> IOzrObject::MakeNewChildNames(std::string_view prefix, const NamingRules& rules,
                                                       int count, std::span<const std::string> taken) {
    constexpr size_t longestName = 30;
    std::vector<std::string> names;
    for (auto number = static_cast<uint64_t>(int64_t(rules.start)); std::ssize(names) < count; number++) {
        std::string name = rules.Numbered(prefix, number);
        if (plat::WideFromUtf8(name).size() > longestName) return {};
        const std::string narrow = plat::NarrowFromUtf8(name);
        const NameKey key(narrow);
        const auto isSame = [&](const std::string& other) { return key.Names(plat::NarrowFromUtf8(other)); };
        if (!IsNameInUse(Object(), key) && std::ranges::none_of(taken, isSame))
            names.push_back(std::move(name));
    }
    return names;
}

NamePath GetNamePath(const OzrNode& object) {
    NamePath path;
    for (const OzrNode* each = &object; each->Parent(); each = each->Parent()) path.push_back(each->Name());
    std::ranges::reverse(path);
    return path;
}

std::string GetObjectPath(const NamePath& path) {
    std::string text = "//";
    for (const std::string& name : path) text += '.' + name;
    return plat::Utf8FromNarrow(text);
}

OzrObject* FindByNamePath(OzrObject* root, const NamePath& path) {
    OzrObject* reached = root;
    for (auto name = path.begin(); reached && name != path.end(); ++name)
        reached = reached->Context().Objects().FindChildObject(*reached, *name);
    return reached;
}

OzrObject& DeclaredObject(OzrObject& object) {
    OzrNode* outermost = &object;
    while (outermost->ArrayOwner()) outermost = outermost->ArrayOwner();
    return *AsObject(outermost);
}
