// Objects and their properties as a debugger shows them. Looking changes nothing.
#pragma once

#include "engine/core/object/ozr_object.h"

struct ShownProperty {
    std::string name;
    std::u16string value;
};

// `yieldsToChildren`: a child hides the property of its name.
std::vector<ShownProperty> ShownProperties(OzrObject& object, bool yieldsToChildren);
std::u16string ShortValue(OzrObject& object, int property = PropertyId::Value); // empty when it has none
std::string GetMemberName(const OzrObject& object, int id);
std::optional<int> FindMember(const OzrObject& object, std::string_view name);

std::string AddressText(uint32_t identity);
std::string OzrObjectPath(const OzrObject& object); // by addresses
