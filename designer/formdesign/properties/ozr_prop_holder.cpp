#include "designer/formdesign/properties/ozr_prop_holder.h"

#include "designer/base/texts/texts.h"
#include "designer/formdesign/design_objects.h"
#include "engine/core/classes/api_availability.h"
#include "engine/display/object/display_members.h"
#include "engine/text/ignore_case.h"
#include "platform/base/text/codepage.h"

#include <QHash>

namespace {

constexpr std::pair<PropCategory, const char*> categories[] = {
    {PropCategory::Place, "x y width height"},
    {PropCategory::Font, "fontface fontkind fontsize fontcolor"},
    {PropCategory::Array, "layout layoutmargin layoutspacing"},
    {PropCategory::Behaviour,
     "visible active editable maxlength autotab imemode inputmode tabindex nexttabkey prevtabkey "
     "skiptabfocus autotabfocus altkey usechange acceptdrop disablehelper dropdownkey scroll "
     "scrollbarposition selectionmode columnposition selected suppress tooltip expanded hscroll vscroll "
     "printer preview overlay resize usemousemove mask lockcolumns splitdirection splitpolicy "
     "splitposition minposition maxposition step position autoclose colheader dragstyle singlesel colfixed "
     "toggle maximizebox minimizebox isnull tooltipdelaytime imecodeinput imezoomratio disabletoday "
     "usemousewheel closebox controlbox copyable autocomplete mouseoperation showcaret selectallonfocus "
     "directinput modal usegesture silent allowaction retry wait retrywait portid service maskcolr "
     "maskcolg maskcolb maskuse largeimage iconwidth iconheight imageprint storageplace breakkey "
     "autoindent foldbrace usecontextmenu usetabs anchor cursormove titleresize foldable autocursormove "
     "keyselect rowposition usetapandhold usepageturning sipmode disableeditkey usehelper"},
    {PropCategory::Looks,
     "border bgcolor fgcolor format password title horizontalalign verticalalign datalabel direction "
     "example graphtype cursorcolor showlabel shownumber tabheight tabwidth arrangement tabstyle "
     "tabposition bgpattern openicon closeicon labelcolor labelbgcolor numbercolor numberbgcolor image "
     "focusedimage clickedimage disabledimage hoveredimage transparent bghighquality bgpatterncache "
     "undecidedstyle borderstyle boxstyle titleposition titlealign undecidedcolor buttonmode buttonstyle "
     "horzplacement vertplacement thumbcolor thumbsize thumbstyle dropdownwidth barstyle barcolor wordwrap "
     "hyphenation tabsize liststyle textbgcolor gridline checkboxes bold checked colhorzalign "
     "rowlabelwidth rowlabelmode icon spacing horziconspacing verticonspacing imagewidth imageheight "
     "showformat visualstyle horizontalscale verticalscale fontscale noprefix opacity transparencykey "
     "titlebar disabledbgcolor disabledfgcolor focusrect hoveredbgcolor hoveredfgcolor pushedbgcolor "
     "pushedfgcolor pushingbgcolor pushingfgcolor textalign texthoffset textvoffset marginleft margintop "
     "orientation papersize zoomheight zoommatchsize zoomwidth leftmargin rightmargin topmargin "
     "bottommargin linespacing wordspacing letterspacing paragraphspacing wordwraplimit justificationlimit "
     "previewmode toolbar caretline caretlinecolor linenumber vieweol viewwhitespace wordwrapmode "
     "linewidthlimit tabfgcolor tabbgcolor cursorcellopacity cursorlineopacity cursortextcolor rowcount "
     "showtitle titlebgcolor titlefgcolor titleheight stripedopacity titlehorzalign titlemarker titlerows "
     "titlevertalign titlefontface titlefontkind titlefontsize usetitlefont bgstyle groupcount numbered "
     "listdata folding indent key parentkey dropdownstyle itemheight"},
};

PropCategory CategoryOf(const char* property) {
    static const auto byName = [] {
        QHash<QString, PropCategory> table;
        for (const auto& [category, names] : categories)
            for (const QString& name : QString(names).split(' ')) table[name] = category;
        return table;
    }();
    return byName.value(QString::fromLatin1(property).toLower(), PropCategory::Other);
}

// Every colour of the palette has a colour cell; these have a tab of the panel too, with this picture.
uint32_t ColorWordOf(const OzrPropertyEntry& entry) {
    constexpr std::pair<std::string_view, uint32_t> tabs[] = {
        {"FgColor", 0}, {"BgColor", 1}, {"TitleFgColor", 3}, {"TitleBgColor", 4}};
    if (entry.constants.data() != std::data(PaletteTable::names)) return 0;
    for (const auto& [name, picture] : tabs)
        if (name == entry.name) return DesignerWord::colorCell | DesignerWord::colorTab | picture;
    return DesignerWord::colorCell;
}

uint32_t DesignerWordOf(const OzrClassDescriptor& owner, const OzrPropertyEntry& entry) {
    return uint32_t(entry.attribute) | ColorWordOf(entry) |
           PropertyWindowWord(owner.NativeClass().Name(), entry.name);
}

bool IsNothing(const OzrData& value) {
    using enum OzrDataType;
    switch (value.Type()) {
    case Boolean:
    case Integer: return value.Integer() == 0;
    case Number:
    case Date: return value.Number() == 0;
    case Fixed: return value.Fixed() == 0;
    case String: return value.Text().empty();
    default: return true;
    }
}

bool Names(const OzrConstantEntry& choice, const OzrData& value) {
    const bool isWhole = choice.type == OzrDataType::Integer || choice.type == OzrDataType::Boolean;
    if (isWhole && value.Type() == OzrDataType::Boolean) return choice.integer == value.Integer();
    return value.IsEqual(OzrClassManager::MakeConstantValue(choice));
}

std::vector<std::string> ValueTypesOf(uint16_t target) {
    const bool hasFixed =
        target == 0 || (target >= 0x4100 && target < 0x8000) || (target >= 0x8220 && target < 0xFFFF);
    if (hasFixed) return {"", "String", "Number", "Fixed", "Date"};
    return {"", "String", "Number", "Date"};
}

} // namespace

std::vector<const OzrConstantEntry*> ChoicesOf(const OzrClassDescriptor& owner,
                                               const OzrPropertyEntry& property,
                                               const OzrClassManagerP& classes) {
    const std::string list = owner.NativeClass().Name() + '.' + property.name;
    // The form that a property had for old targets keeps its whole list.
    const auto isKnown = [&](const OzrConstantEntry& choice) {
        return property.api.IsOldForm() || *choice.name != '$' || classes.Catalog().FindConstant(choice.name);
    };
    std::vector<const OzrConstantEntry*> choices;
    for (const OzrConstantEntry& choice : property.constants)
        if (isKnown(choice) && AvailabilityOf(Edition::Design, ApiEntry::Value, list, choice.name, choice.api)
                                   .Holds(classes.ApiWord()))
            choices.push_back(&choice);
    // The usual value is the first row of its list; people look for numbers by their size.
    const auto isNumber = [](const OzrConstantEntry* each) {
        return *each->name >= '0' && *each->name <= '9';
    };
    if (std::ranges::all_of(choices, isNumber)) std::ranges::sort(choices, {}, &OzrConstantEntry::integer);
    return choices;
}

OzrPropHolder::OzrPropHolder(const OzrClassManagerP& classes, const OzrDocManager& definitions,
                             std::span<OzrObject* const> objects, bool comparesValues)
    : classes_(classes), definitions_(definitions), target_(classes.ApiWord()) {
    if (objects.size() == 1) AddSingleObject(*objects[0]);
    if (objects.size() > 1) MergeObjects(objects, comparesValues);
}

OzrPropHolder::Entries OzrPropHolder::OfferedBy(const OzrClassDescriptor& owner) const {
    Entries offered;
    for (const OzrPropertyEntry* entry : owner.Members().properties.Rows()) {
        const bool isPlain = entry->type >= OzrDataType::Boolean && entry->type <= OzrDataType::String;
        const bool isForTarget =
            target_ == 0 || (target_ >= DesignerWordOf(owner, *entry) >> 16 && target_ != 0xFFFF);
        if (entry->flags & PropertyFlag::Initialised && (isPlain || entry->id == PropertyId::Value) &&
            isForTarget)
            offered.push_back(entry);
    }
    return offered;
}

OzrPropCount OzrPropHolder::EmptyRow(const OzrClassDescriptor& owner, const OzrPropertyEntry& entry) const {
    OzrPropCount row{.name = plat::Utf8FromNarrow(entry.name),
                     .description = classes_.DescriptionOf(owner, entry),
                     .text = {},
                     .isBindable = (entry.flags & PropertyFlag::Writable) != 0,
                     .category = CategoryOf(entry.name),
                     .designerWord = DesignerWordOf(owner, entry)};
    for (const OzrConstantEntry* choice : ChoicesOf(owner, entry, classes_))
        row.choices.push_back(plat::Utf8FromNarrow(choice->name));
    return row;
}

// False: the object has no such value.
bool OzrPropHolder::ComputeRow(OzrObject& object, const OzrPropertyEntry& entry, OzrPropCount& row) const {
    const auto written = definitions_.GetPropertyValue(GetNamePath(object), plat::Utf8FromNarrow(entry.name));
    if (written && !written->text.empty()) {
        row.text = written->text;
        row.isBound = written->isBound;
        return true;
    }
    const OzrPropertySlot* slot = object.GetPropertyEntry(entry.id);
    if (!slot) return false;
    const OzrData& value = slot->value;
    row.isSet = entry.constants.empty() ? !IsNothing(value) : !Names(entry.constants.front(), value);
    if (!row.isSet) {
        row.text = entry.constants.empty() ? "" : plat::Utf8FromNarrow(entry.constants.front().name);
        return true;
    }
    const auto choices = ChoicesOf(object.Class(), entry, classes_);
    const auto named =
        std::ranges::find_if(choices, [&](const OzrConstantEntry* each) { return Names(*each, value); });
    row.text = plat::Utf8FromNarrow(named == choices.end() ? value.GetText() : (*named)->name);
    return true;
}

void OzrPropHolder::AddSingleObject(OzrObject& object) {
    if (!definitions_.IsAppendDefinition(GetNamePath(object))) {
        const bool isPage = IsPageOfWindow(object);
        bool takesAnyValue = false;
        for (const OzrPropertyEntry* entry : OfferedBy(object.Class())) {
            if (isPage && entry->id >= DisplayId::Layout && entry->id <= DisplayId::LayoutSpacing) continue;
            takesAnyValue |= entry->id == PropertyId::Value && entry->type == OzrDataType::Undefined;
            OzrPropCount row = EmptyRow(object.Class(), *entry);
            if (ComputeRow(object, *entry, row)) rows_.push_back(std::move(row));
        }
        AddDeclaredRows(object, isPage, takesAnyValue);
    }
    const Definition* definition = definitions_.FindDefinition(GetNamePath(object));
    rows_.push_back({std::string(DeclaredProperty::Name), Tr("design.nameHelp").toStdString(),
                     definition ? std::string(definition->name) : plat::Utf8FromNarrow(object.Name())});
}

void OzrPropHolder::AddDeclaredRows(OzrObject& object, bool isPage, bool takesAnyValue) {
    const auto add = [&](std::string_view name, std::string_view help) -> OzrPropCount& {
        const auto written = definitions_.GetPropertyValue(GetNamePath(object), name);
        rows_.push_back({std::string(name), Tr(help).toStdString(), written ? written->text : ""});
        return rows_.back();
    };
    if (CanStandInArray(object.Class()) && !isPage)
        add(DeclaredProperty::Length, "design.lengthHelp").category = PropCategory::Array;
    if (takesAnyValue)
        add(DeclaredProperty::ValueType, "design.valueTypeHelp").choices = ValueTypesOf(target_);
}

void OzrPropHolder::MergeObjects(std::span<OzrObject* const> objects, bool comparesValues) {
    std::map<const OzrClassDescriptor*, Entries> offers;
    for (const OzrObject* object : objects)
        if (!offers.contains(&object->Class())) offers[&object->Class()] = OfferedBy(object->Class());
    const OzrClassDescriptor& firstClass = objects[0]->Class();
    for (const OzrPropertyEntry* first : offers[&firstClass]) {
        // Classes use one number for different things, and the script goes by the name.
        const auto isSame = [&](const OzrPropertyEntry* other) {
            return other->id == first->id && EqualsIgnoreCase(other->name, first->name);
        };
        const auto offersIt = [&](const auto& offer) { return std::ranges::any_of(offer.second, isSame); };
        if (!std::ranges::all_of(offers, offersIt)) continue;
        OzrPropCount row = EmptyRow(firstClass, *first);
        const auto merge = [&](OzrObject* object) {
            const OzrPropertyEntry& entry = *object->Class().FindPropertyByIndex(first->id);
            OzrPropCount other;
            if (!ComputeRow(*object, entry, object == objects[0] ? row : other)) return false;
            row.isBindable &= (entry.flags & PropertyFlag::Writable) != 0;
            if (object != objects[0] && (other.text != row.text || other.isBound != row.isBound)) {
                row.text.clear();
                row.isBound = row.isSet = false;
            }
            return true;
        };
        if (!comparesValues || std::ranges::all_of(objects, merge)) rows_.push_back(std::move(row));
    }
}
