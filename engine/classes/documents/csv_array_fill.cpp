#include "engine/classes/documents/csv_array_fill.h"

#include "engine/classes/documents/document_sources.h"
#include "engine/classes/documents/ozrcsv_object.h"
#include "engine/core/value/ozr_errors.h"
#include "engine/core/value/written_value.h"
#include "engine/vm/context/ozr_context.h"

#include <algorithm>
#include <cstdlib>

namespace {

enum Property : int { BreakOrder = 18, PageNumber = 112 }; // of targets, of page containers

struct BreakEvent {
    int code;
    const char* name;
};
constexpr BreakEvent keyBreak{14, "KeyBreak"}, beginBreak{16, "BeginBreak"}, endBreak{17, "EndBreak"},
    loadBreak{18, "LoadBreak"};

int ReadInteger(OzrObject& object, int property) {
    OzrData value;
    const bool isThere = object.Class().FindPropertyByIndex(property) && object.GetProperty(property, value);
    return isThere ? value.ToInteger() : 0;
}

OzrObject* NextLiving(const OzrNode& element) {
    OzrNode* next = element.NextElement();
    while (next && next->IsDeleted()) next = next->NextElement();
    return AsObject(next);
}

// Where a column's texts go: a member of the element, of one of its members, or the element's own value.
struct Target {
    OzrObject* object = nullptr;
    int property = PropertyId::Value;

    bool MoveTo(std::string_view name) {
        const OzrData member = object->Context().Objects().ResolveMember(*object, name);
        if (member.IsReference(ReferenceKind::Object) && member.Node())
            object = AsObject(member.Node());
        else if (NameKey(name).Names(object->Name()))
            return true;
        else if (member.IsReference(ReferenceKind::Property))
            property = member.Index();
        else
            return false;
        return true;
    }

    // A number or a date may be written as in a file for a grid.
    OzrData Read(std::string_view text) const {
        const OzrPropertySlot* slot = object->GetPropertyEntry(property);
        const bool isValue = slot && property == PropertyId::Value;
        return isValue ? ReadLoadedValue(object->Context().Locale(), text, slot->value.Type())
                       : OzrData::OfText(text);
    }
};

struct Binding {
    explicit Binding(std::string_view column) {
        const size_t point = column.find('.'); // never a second byte
        objectName = column.substr(0, point);
        if (point == column.npos) return;
        memberName = column.substr(point + 1);
        memberName.resize(std::min(memberName.find('.'), memberName.size()));
    }

    Target FindTarget(OzrObject& element) const {
        Target target{&element};
        if (!objectName.empty() && !target.MoveTo(objectName)) return {};
        if (target.property == PropertyId::Value && !memberName.empty()) target.MoveTo(memberName);
        return target;
    }

    std::string objectName, memberName;
    bool isEnabled = true;
    int order = 0; // below 0 a key whose groups are announced, above 0 one whose groups are closed
};

struct Cell {
    std::string text;
    NodeRef<OzrObject> target;
};

class ArrayFill {
public:
    ArrayFill(OzrObject& array, const std::vector<std::string>& columns);

    bool IsFull() const { return !page_ && capacity_ > 0 && count_ >= capacity_; } // for literals only
    int CountRows() const { return count_; }
    bool Put(const CsvCells& texts);
    bool Finish();

private:
    using Cells = std::vector<Cell>;

    void BindColumns(const std::vector<std::string>& columns);
    void BindMembers();

    bool ShowFullPage();
    bool IsPageFull() const;
    void StartPage();
    static void ResetToTemplate(OzrObject& element);

    bool LocateElement();
    bool Store();
    void MoveOn();
    void RemoveSurplus();

    const Binding* FindBreak() const;
    bool FireKeyBreak(const Binding* broken, int sign, const Cells& cells);
    bool FireAtGreatest(const BreakEvent& event, int sign, const Cells& cells);
    bool Post(const BreakEvent& event, OzrObject& target, int* index);

    OzrObject& array_;
    IOzrContext& context_;
    OzrObject* const page_;              // the container that shows pages; most forms are none
    const int capacity_;                 // declared elements; without a bound 0 or less
    NodeRef<OzrObject> previous_, next_; // the element filled last, and the one that comes now
    int index_ = -1;
    int count_ = 0;
    std::vector<Binding> bindings_;
    Cells before_, cells_;
};

ArrayFill::ArrayFill(OzrObject& array, const std::vector<std::string>& columns)
    : array_(array),
      context_(array.Context()),
      page_(context_.Objects().FindEnclosingPageForm(array)),
      capacity_(array.ArrayIndex()) {
    columns.empty() ? BindMembers() : BindColumns(columns);
}

void ArrayFill::BindColumns(const std::vector<std::string>& columns) {
    for (const std::string& column : columns) {
        Binding& binding = bindings_.emplace_back(column);
        const Target target = binding.FindTarget(array_);
        binding.isEnabled = target.object != nullptr;
        if (target.object && target.property == PropertyId::Value)
            binding.order = ReadInteger(*target.object, BreakOrder);
    }
}

void ArrayFill::BindMembers() {
    OzrObject& model = array_.ArrayOwner() ? *AsObject(array_.ArrayOwner()) : array_;
    for (OzrObject* member : ListMembers(model))
        bindings_.emplace_back(member->Name()).order = ReadInteger(*member, BreakOrder);
    if (bindings_.empty()) bindings_.emplace_back("").order = ReadInteger(model, BreakOrder);
}

// Pages.

bool ArrayFill::IsPageFull() const {
    if (!previous_) return false;
    OzrObject* parent = previous_->ParentObject();
    if (parent && parent->Class().IsDisplay()) {
        parent->LayOutChildren();
        if (parent->IsChildOutside(*previous_)) return true;
    }
    return capacity_ > 0 && index_ + 1 >= capacity_;
}

bool ArrayFill::ShowFullPage() {
    if (!IsPageFull()) return true;
    const OzrMethodEntry* show = page_->Class().FindMethod("ShowPage");
    OzrData ignored;
    if (!page_->CallMethod(show ? show->id : 0, {}, ignored)) return false;
    StartPage();
    return true;
}

void ArrayFill::StartPage() {
    for (OzrNode* element = array_.FirstElement(); element; element = element->NextElement()) {
        if (element->IsDeleted()) continue;
        ResetToTemplate(*AsObject(element));
        for (OzrNode* child = element->FirstChild(); child; child = child->NextSibling())
            if (!child->IsDeleted()) ResetToTemplate(*AsObject(child));
    }
    previous_ = next_ = {};
    index_ = -1;
}

// Everything but the place.
void ArrayFill::ResetToTemplate(OzrObject& element) {
    OzrNode* model = element.ArrayOwner();
    while (model && model->ArrayOwner()) model = model->ArrayOwner();
    if (!model) return;
    for (const OzrPropertyEntry* property : AsObject(model)->Class().Members().properties.Rows()) {
        if (property->id == PropertyId::X || property->id == PropertyId::Y) continue;
        OzrData value;
        if (AsObject(model)->GetProperty(property->id, value))
            element.SetProperty(property->id, value, false);
    }
}

// Elements.

// New elements are made up to the index.
bool ArrayFill::LocateElement() {
    if (index_ < 0) return true; // a handler has begun a new page
    if (array_.IsDeleted()) return context_.Errors().SetError("OZR", OzrErrors::NoObject), false;
    const int missing = index_ + 1 - static_cast<int>(array_.CountLivingElements());
    if (missing > 0 && !context_.Objects().CreateElements(array_, missing)) return false;
    next_ = NodeRef(AsObject(array_.LivingElement(index_)));
    return true;
}

bool ArrayFill::Store() {
    const size_t count = std::min(bindings_.size(), cells_.size());
    for (size_t i = 0; i < count; i++) {
        if (!bindings_[i].isEnabled) continue;
        const Target target = bindings_[i].FindTarget(*next_);
        if (!target.object) continue;
        if (!target.object->SetPropertyFromScript(target.property, target.Read(cells_[i].text)))
            return RaiseCsvError(context_, CsvError::CannotWrite,
                                 {count_, static_cast<int>(i), target.object->Name()});
        cells_[i].target = NodeRef(target.object);
    }
    return true;
}

void ArrayFill::MoveOn() {
    previous_ = std::exchange(next_, {});
    if (previous_) next_ = NodeRef(NextLiving(*previous_));
    before_.swap(cells_);
    count_++;
}

void ArrayFill::RemoveSurplus() {
    std::vector<OzrObject*> surplus;
    for (size_t i = index_ + 1; i < array_.CountLivingElements(); i++)
        surplus.push_back(AsObject(array_.LivingElement(i)));
    for (OzrObject* element : surplus) context_.Objects().DeleteObject(*element);
}

// Events.

// Of the keys whose values differ from the row before the one of the highest rank.
const Binding* ArrayFill::FindBreak() const {
    const auto breaks = [&](size_t at) {
        const int order = bindings_[at].order;
        if (at >= before_.size()) return false;
        return at < cells_.size() ? order != 0 && before_[at].text != cells_[at].text : order > 0;
    };
    const Binding* found = nullptr;
    for (size_t i = 0; i < bindings_.size(); i++)
        if (breaks(i) && (!found || std::abs(int64_t(bindings_[i].order)) > std::abs(int64_t(found->order))))
            found = &bindings_[i];
    return found;
}

// The handler may go on at another element, or on another page.
bool ArrayFill::FireKeyBreak(const Binding* broken, int sign, const Cells& cells) {
    constexpr int mostSkipped = 10'000; // elements that a handler may leave empty at once
    if (!broken || (broken->order > 0) != (sign > 0)) return true;
    const size_t at = broken - bindings_.data();
    const NodeRef<OzrObject> target = at < cells.size() ? cells[at].target : NodeRef<OzrObject>();
    if (!target) return true;
    const int page = ReadInteger(*page_, PageNumber);
    int index = index_;
    if (!Post(keyBreak, *target, &index)) return false;
    if (ReadInteger(*page_, PageNumber) != page) {
        StartPage();
    } else if (index != index_) {
        index_ = std::clamp(index, -1, capacity_ > 0 ? capacity_ - 1 : index_ + mostSkipped);
        next_ = {};
    }
    return true;
}

bool ArrayFill::FireAtGreatest(const BreakEvent& event, int sign, const Cells& cells) {
    int64_t greatest = 0;
    NodeRef<OzrObject> target;
    for (size_t i = 0; i < std::min(bindings_.size(), cells.size()); i++) {
        const int64_t order = int64_t(bindings_[i].order) * sign;
        if (order <= greatest || !cells[i].target) continue;
        greatest = order;
        target = cells[i].target;
    }
    int index = index_;
    return !target || Post(event, *target, &index);
}

bool ArrayFill::Post(const BreakEvent& event, OzrObject& target, int* index) {
    OzrObjectManager& objects = context_.Objects();
    auto posted = NodeRef<OzrObject>::Adopt(objects.CreateEventObject(&target, event.code, event.name));
    if (!posted) return false;
    if (!index) return context_.PostEvent(*posted.Detach());
    const auto number = NodeRef<OzrObject>::Adopt(objects.CreateObjectByClassName("Number", "CurrentIndex"));
    if (!number || !number->SetProperty(PropertyId::Value, OzrData::OfInteger(*index), false) ||
        !posted->InsertBefore(*number, nullptr) || !context_.PostEvent(*posted.Detach()))
        return false;
    *index = ReadInteger(*number, PropertyId::Value);
    return true;
}

// The whole course.

bool ArrayFill::Put(const CsvCells& texts) {
    cells_.clear();
    for (size_t i = 0; i < texts.size(); i++) cells_.push_back({std::string(texts[i]), {}});
    const Binding* broken = nullptr; // never by the first row
    if (page_) {
        if (!ShowFullPage()) return false;
        broken = FindBreak();
        if (count_ > 0 && !(FireKeyBreak(broken, 1, before_) && ShowFullPage())) return false;
    }
    index_++;
    if (!next_ && !LocateElement()) return false;
    if (!Store()) return false;
    if (page_ && !(count_ > 0 ? FireKeyBreak(broken, -1, cells_) : FireAtGreatest(beginBreak, -1, cells_)))
        return false;
    if (!next_ && !LocateElement()) return false;
    MoveOn();
    return true;
}

bool ArrayFill::Finish() {
    if (page_) {
        if (capacity_ <= 0) RemoveSurplus();
        if (!FireAtGreatest(endBreak, 1, before_)) return false;
    }
    return Post(loadBreak, array_, nullptr);
}

} // namespace

std::vector<OzrObject*> ListMembers(const OzrObject& object) {
    std::vector<OzrObject*> members;
    for (OzrNode* child = object.FirstChild(); child; child = child->NextSibling())
        if (!child->IsDeleted() && !AsObject(child)->Class().IsFunction()) members.push_back(AsObject(child));
    return members;
}

bool FillArrayFromCsvLiteral(IOzrContext& context, const OzrOperatorEntry&, OzrObject& array,
                             const OzrData& right, OzrData&) {
    if (!array.IsArray()) return RaiseCsvError(context, CsvError::NotAnArray);
    const LiteralBlock literal(right);
    ArrayFill fill(array, literal.names);
    CsvTokenizer tokens(literal.text);
    tokens.SkipLine();
    while (!fill.IsFull()) {
        CsvCells cells;
        const CsvLine line = ReadCsvRow(tokens, cells);
        if (line == CsvLine::End) break;
        const int fields = static_cast<int>(cells.size());
        if (line == CsvLine::Wrong)
            return RaiseCsvError(context, CsvError::WrongForm, {fill.CountRows() + 1, fields + 1});
        if (!fill.Put(cells)) return false;
    }
    return fill.Finish();
}

bool FillArrayFromCsvDocument(IOzrContext&, const OzrOperatorEntry&, OzrObject& array, const OzrData& right,
                              OzrData&) {
    if (!right.IsReference(ReferenceKind::Object)) return false;
    const NodeRef<OzrObject> document(AsObject(right.Node()));
    if (!document) return true;
    const CsvTable& table = static_cast<OzrcsvObject&>(*document).table;
    ArrayFill fill(array, table.columnNames);
    for (int i = 0; i < table.CountRows(); i++) // handlers may change the document
        if (!fill.Put(table.rows[i].cells)) return false;
    return fill.Finish();
}
