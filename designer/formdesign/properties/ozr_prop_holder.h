// The properties that all selected objects have, as the panes show them. Texts are UTF-8.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

class OzrClassDescriptor;
class OzrClassManagerP;
class OzrDocManager;
class OzrObject;
struct OzrConstantEntry;
struct OzrPropertyEntry;

enum class PropCategory { Place, Font, Looks, Behaviour, Array, Other }; // in the order of the window

namespace DesignerWord { // the low byte names the picture of a colour's tab
constexpr uint32_t colorCell = 0x100, colorTab = 0x400;
}

struct OzrPropCount {
    std::string name, description;
    std::string text;
    bool isBound = false;
    bool isSet = false; // on the object, and not in its definition
    bool isBindable = false;
    PropCategory category = PropCategory::Other;
    uint32_t designerWord = 0;
    std::vector<std::string> choices{};
};

// Those of a property's constants that exist for the target.
std::vector<const OzrConstantEntry*>
ChoicesOf(const OzrClassDescriptor& owner, const OzrPropertyEntry& property, const OzrClassManagerP& classes);

class OzrPropHolder {
public:
    // Without comparing, several objects show no values.
    OzrPropHolder(const OzrClassManagerP& classes, const OzrDocManager& definitions,
                  std::span<OzrObject* const> objects, bool comparesValues);

    const std::vector<OzrPropCount>& Rows() const { return rows_; } // in the order of the class's table

private:
    using Entries = std::vector<const OzrPropertyEntry*>;

    Entries OfferedBy(const OzrClassDescriptor& owner) const;
    void AddSingleObject(OzrObject& object);
    void AddDeclaredRows(OzrObject& object, bool isPage, bool takesAnyValue);
    void MergeObjects(std::span<OzrObject* const> objects, bool comparesValues);
    OzrPropCount EmptyRow(const OzrClassDescriptor& owner, const OzrPropertyEntry& entry) const;
    bool ComputeRow(OzrObject& object, const OzrPropertyEntry& entry, OzrPropCount& row) const;

    const OzrClassManagerP& classes_;
    const OzrDocManager& definitions_;
    const uint16_t target_;
    std::vector<OzrPropCount> rows_;
};
