#include "engine/flexview/script/flex_operators.h"

#include "engine/classes/documents/ozrcsv_object.h"
#include "engine/classes/errors/ext_errors.h"
#include "engine/controls/entry/typed_value.h"
#include "engine/flexview/view/ozr_flex_view.h"
#include "engine/text/ignore_case.h"

#include <algorithm>

namespace {

// Where one field of the source goes.
struct Destination {
    int field;
    NodeRef<OzrFlexData> column;
    int property;
    TypedValueReader reader{column->Context().Locale(), TextProperty(*column, DisplayId::Format), 0, true};

    // A text that it may write as the column shows its numbers and dates. What is none makes the cell empty.
    void Store(OzrFlexView& view, FlexRowEntry& row, std::string_view text) const {
        const FlexColumn& cells = column->Column();
        if (cells.slot < 0) return;
        const bool isValue = property == FlexId::Value;
        view.SetCellValue(row, cells, property,
                          isValue ? reader.Read(text, row.CellOf(cells).prop.value.Type()).value_or(OzrData())
                                  : OzrData::OfText(text));
    }
};
using Mapping = std::vector<Destination>;

// A name is that of a column, and may go on with a dot and one of its properties.
Mapping MapByName(OzrFlexView& view, std::span<const std::string> names) {
    Mapping mapping;
    const auto columns = view.Columns();
    for (int field = 0; field < std::ssize(names); field++) {
        const std::string_view name = names[field], item = name.substr(0, name.find('.'));
        const auto column = std::ranges::find_if(
            columns, [&](const auto& each) { return EqualsIgnoreCase(each->Name(), item); });
        if (name.empty() || column == columns.end()) continue;
        const std::string_view rest = name.substr(std::min(item.size() + 1, name.size()));
        const std::string_view property = rest.substr(0, rest.find('.'));
        if (const OzrPropertyEntry* entry =
                (*column)->Class().FindProperty(property.empty() ? "Value" : property))
            mapping.push_back({field, *column, entry->id});
    }
    return mapping;
}

Mapping MapByPosition(OzrFlexView& view, int fieldCount) {
    Mapping mapping;
    for (const auto& column : view.Columns())
        if (column->Column().slot < fieldCount)
            mapping.push_back({column->Column().slot, column, FlexId::Value});
    return mapping;
}

template <class Wanted>
Wanted* OperandOf(const OzrData& operand) {
    return operand.IsReference(ReferenceKind::Object) ? dynamic_cast<Wanted*>(operand.Node()) : nullptr;
}

// A reader stands on its first record from the start.
class StreamReader {
public:
    explicit StreamReader(OzrObject& reader) : reader_(&reader) {}

    // None when it does not tell them.
    std::vector<std::string> Names(int count) {
        std::vector<std::string> names;
        OzrData name;
        for (int field = 0; field < count && Call(NameMethod, field, name); field++)
            names.emplace_back(name.Text());
        if (std::ssize(names) < count) reader_->Context().Errors().Clear();
        return names;
    }
    int CountFields() { return IntegerProperty(*reader_, FieldCount); }
    bool GetField(int field, OzrData& text) { return Call(FieldMethod, field, text); }
    bool Advance(bool& isThere) {
        OzrData line;
        if (!reader_->CallMethod(NextMethod, {}, line)) return false;
        isThere = !line.IsNull();
        return true;
    }

private:
    enum : int { NextMethod = 31, FieldMethod = 32, NameMethod = 33, FieldCount = 72 };

    bool Call(int method, int field, OzrData& text) {
        OzrData index = OzrData::OfInteger(field);
        return reader_->CallMethod(method, {&index, 1}, text) && reader_->Context().ToString(text);
    }

    NodeRef<OzrObject> reader_;
};

// All its fields are read first, so that a failure leaves no half row.
bool AppendRecord(OzrFlexView& view, StreamReader& reader, const Mapping& mapping) {
    std::vector<OzrData> texts(mapping.size());
    for (size_t i = 0; i < mapping.size(); i++)
        if (!reader.GetField(mapping[i].field, texts[i])) return false;
    if (!view.InsertRows(view.RowCount(), 1)) return false;
    FlexRowEntry& row = *view.Table().Rows()[view.RowCount() - 1];
    for (size_t i = 0; i < mapping.size(); i++) mapping[i].Store(view, row, texts[i].Text());
    return true;
}

} // namespace

bool LoadFromCsv(IOzrContext&, const OzrOperatorEntry&, OzrObject& left, const OzrData& right, OzrData&) {
    auto& view = static_cast<OzrFlexView&>(left);
    const auto* document = OperandOf<OzrcsvObject>(right);
    if (!document || !view.FindRecord()) return false;
    const CsvTable& source = document->table;
    const bool hasNames = !std::ranges::all_of(source.columnNames, &std::string::empty);
    const Mapping mapping =
        hasNames ? MapByName(view, source.columnNames) : MapByPosition(view, source.columnCount);
    view.ClearRows();
    if (source.rows.empty()) return true;
    if (!view.InsertRows(0, source.CountRows())) return false;
    const FlexRowList& rows = view.Table().Rows();
    for (int index = 0; index < rows.Count(); index++)
        for (const Destination& destination : mapping)
            if (const std::optional<std::string_view> text = source.GetCellText(index, destination.field))
                destination.Store(view, *rows[index], *text);
    view.Cursor().OnLoaded();
    return true;
}

bool LoadFromStream(IOzrContext&, const OzrOperatorEntry&, OzrObject& left, const OzrData& right, OzrData&) {
    auto& view = static_cast<OzrFlexView&>(left);
    auto* source = OperandOf<OzrObject>(right);
    if (!source || !view.FindRecord()) return false;
    StreamReader reader(*source);
    const int fieldCount = reader.CountFields();
    Mapping mapping = MapByName(view, reader.Names(fieldCount));
    if (mapping.empty()) mapping = MapByPosition(view, fieldCount);
    view.ClearRows();
    bool isRead = true;
    for (bool isThere = true; isThere && isRead;)
        isRead = AppendRecord(view, reader, mapping) && reader.Advance(isThere);
    view.Cursor().OnLoaded();
    return isRead;
}

bool SaveToCsv(IOzrContext&, const OzrOperatorEntry&, OzrObject& left, const OzrData& right, OzrData&) {
    auto* view = OperandOf<OzrFlexView>(right);
    if (!view || !view->FindRecord()) return false;
    const FlexTable& source = view->Table();
    if (source.Columns().empty()) return RaiseFlexError(*view, ExtErrors::NoColumns);
    CsvTable& table = static_cast<OzrcsvObject&>(left).table;
    table.Clear();
    table.columnCount = static_cast<int>(source.Columns().size());
    for (int index = 0; index < source.RowCount(); index++) {
        CsvRow& row = table.rows.emplace_back();
        for (const FlexColumn* column : source.Columns())
            row.cells.Append(source.CellAt(index, *column).prop.value.GetText());
    }
    return true;
}
