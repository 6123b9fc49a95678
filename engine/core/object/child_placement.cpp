#include "engine/core/object/child_placement.h"

#include "engine/core/value/ozr_errors.h"

#include <algorithm>

ChildPlacement::ChildPlacement(OzrObject& parent, const OzrClassDescriptor& childClass, int32_t arrayIndex,
                               bool appended)
    : parent_(parent),
      parentClass_(parent.Class()),
      class_(childClass),
      flags_(childClass.Flags()),
      isElement_(arrayIndex >= 0),
      appended_(appended),
      itemMode_(parentClass_.item ? parentClass_.Row().itemClass[0] : '\0') {}

bool ChildPlacement::Refuse(int error, MessageArguments arguments) {
    parent_.Context().Errors().SetError("OZR", error, arguments);
    return false;
}

bool ChildPlacement::Allows(const OzrClassDescriptor* valueClass) {
    if (valueClass && !AllowsValue(*valueClass)) return false;
    if (parent_.IsDeleted()) return Refuse(OzrErrors::ParentIsDeleted, {parent_.Name()});
    if (!appended_ && !flags_.attachable) return Refuse(OzrErrors::CannotBeAppended, {class_.Name()});
    return AllowsArray() && AllowsItem() && AllowsAnother() && AllowsDisplay();
}

bool ChildPlacement::AllowsValue(const OzrClassDescriptor& valueClass) {
    const auto isOneOf = [&](std::initializer_list<NameKey> names) {
        return std::any_of(names.begin(), names.end(),
                           [&](const NameKey& name) { return name.Names(valueClass.Name()); });
    };
    bool fits = false;
    switch (class_.ValueType()) {
    case OzrDataType::Undefined:
        return isOneOf({"Number", "Fixed", "Date", "String"}) ||
               Refuse(OzrErrors::WrongValueType, {valueClass.Name()});
    case OzrDataType::Integer:
    case OzrDataType::Number: fits = isOneOf({"Number"}); break;
    case OzrDataType::Date: fits = isOneOf({"Date"}); break;
    case OzrDataType::String: fits = isOneOf({"String"}); break;
    case OzrDataType::Fixed: fits = isOneOf({"Fixed"}); break;
    default: break;
    }
    return fits || Refuse(OzrErrors::WrongClassOfValue, {class_.Name(), valueClass.Name()});
}

bool ChildPlacement::AllowsArray() {
    const bool inArray = parent_.Kind() == NodeKind::Array || parent_.Kind() == NodeKind::Template;
    if (!appended_ && flags_.arrayOnly && !isElement_)
        return Refuse(OzrErrors::OnlyInArrays, {class_.Name()});
    if (!appended_ && flags_.notAsElement && isElement_)
        return Refuse(OzrErrors::NotAsElement, {class_.Name()});
    if (flags_.notInArrays && (isElement_ || inArray)) return Refuse(OzrErrors::NotInArrays, {class_.Name()});
    return true;
}

bool ChildPlacement::IsItem() const {
    return parentClass_.item && class_.IsDerivedFrom(*parentClass_.item);
}

bool ChildPlacement::IsItemClassItself() const {
    return parentClass_.item &&
           (&class_ == parentClass_.item || &class_ == &parentClass_.item->NativeClass());
}

bool ChildPlacement::AllowsItem() {
    if (IsItem() || (appended_ && IsItemClassItself())) return true;
    const bool isBaseOfParent = itemMode_ == '*' && parentClass_.IsDerivedFrom(class_);
    if (isBaseOfParent) return true;
    const bool takesOthers = !parentClass_.item || itemMode_ == '+' || itemMode_ == '*';
    const bool isVisiblePart = parentClass_.item && class_.IsDisplay() && !flags_.topLevel;
    if (takesOthers && !isVisiblePart && !flags_.itemOnly) return true;
    return Refuse(OzrErrors::WrongParent, {class_.Name(), parentClass_.Name()});
}

bool ChildPlacement::HasLivingChild(const std::function<bool(const OzrObject&)>& counts) const {
    for (const OzrNode* child = parent_.FirstChild(); child; child = child->NextSibling())
        if (!child->IsDeleted() && counts(*AsObject(child))) return true;
    return false;
}

bool ChildPlacement::AllowsAnother() {
    if (!parentClass_.Flags().singleChild) return true;
    if (const OzrClassDescriptor* item = parentClass_.item) {
        const bool isSecond =
            IsItem() && HasLivingChild([&](const OzrObject& child) { return child.IsKindOfClass(*item); });
        return !isSecond || Refuse(OzrErrors::HoldsOneSuch, {parentClass_.Name(), item->Name()});
    }
    if (parentClass_.IsDisplay()) {
        const bool isSecond = class_.IsDisplay() && HasLivingChild([](const OzrObject& child) {
                                  return child.Class().IsDisplay();
                              });
        return !isSecond || Refuse(OzrErrors::HoldsOneVisible, {parentClass_.Name()});
    }
    const bool isSecond =
        HasLivingChild([&](const OzrObject& child) { return !appended_ || !child.Class().IsFunction(); });
    return !isSecond || Refuse(OzrErrors::HoldsOne, {parentClass_.Name()});
}

bool ChildPlacement::AllowsDisplay() {
    if (!class_.IsDisplay()) return true;
    const IOzrContext& context = parent_.Context();
    if (!appended_ && flags_.topLevel) {
        const OzrNode* top = &parent_;
        while (top != context.Root() && top->Parent()) top = top->Parent();
        return top == context.Root() || Refuse(OzrErrors::VisibleOutsideTree, {});
    }
    if (parentClass_.Kind() == ClassKind::Container)
        return !isElement_ || parentClass_.Flags().arrayedChildren ||
               Refuse(OzrErrors::HoldsNoArrays, {parentClass_.Name()});
    if (!appended_ && &parent_ == context.Global())
        return Refuse(OzrErrors::VisibleInGlobals, {class_.Name()});
    return Refuse(OzrErrors::HoldsNothingVisible, {parentClass_.Name()});
}
