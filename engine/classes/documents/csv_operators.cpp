#include "engine/classes/documents/csv_operators.h"

#include "engine/classes/documents/csv_array_fill.h"
#include "engine/classes/documents/document_sources.h"
#include "engine/classes/documents/ozrcsv_object.h"
#include "engine/vm/context/ozr_context.h"

namespace {

// A literal's first line is the rest of the line on which it opens.
CsvTokenizer RowsOf(const LiteralBlock& literal) {
    CsvTokenizer tokens(literal.text);
    tokens.SkipLine();
    return tokens;
}

CsvTable& EmptyTableOf(OzrObject& document) {
    CsvTable& table = static_cast<OzrcsvObject&>(document).table;
    table.Clear();
    return table;
}

bool AppendValue(OzrObject& object, CsvRow& row) {
    OzrData value;
    if (!object.GetProperty(PropertyId::Value, value) || !object.Context().ToString(value)) return false;
    row.cells.Append(value.Text());
    return true;
}

// The objects that each element repeats; only so many count.
bool AppendMembers(const OzrObject& element, size_t most, CsvRow& row) {
    for (OzrObject* each : ListMembers(element)) {
        if (row.cells.size() == most) break;
        if (!AppendValue(*each, row)) return false;
    }
    return true;
}

class MatrixReader {
public:
    explicit MatrixReader(OzrObject& reader) : reader_(&reader) {}

    bool CountColumns(int& count) {
        OzrData value;
        if (!reader_->GetProperty(ColumnCount, value) || !reader_->Context().ToInteger(value)) return false;
        count = value.Integer();
        return true;
    }
    bool GetName(int column, std::string& name) { return GetText(Name, column, name); }
    bool GetCell(int column, std::string& text) { return GetText(Cell, column, text); }
    bool MoveNext(bool& isThere) {
        OzrData moved;
        if (!reader_->CallMethod(Next, {}, moved) || !reader_->Context().ToInteger(moved)) return false;
        isThere = moved.Integer() != 0;
        return true;
    }

private:
    enum : int { Next = 31, Cell = 32, Name = 33, ColumnCount = 72 };

    bool GetText(int method, int column, std::string& text) {
        OzrData index = OzrData::OfInteger(column), read;
        if (!reader_->CallMethod(method, {&index, 1}, read) || !reader_->Context().ToString(read))
            return false;
        text = read.Text();
        return true;
    }

    NodeRef<OzrObject> reader_;
};

void TakeNames(MatrixReader& reader, CsvTable& table) {
    for (int i = 0; i < table.columnCount; i++)
        if (!reader.GetName(i, table.columnNames.emplace_back())) return table.columnNames.clear();
}

} // namespace

OzrObject* BuildCsvLiteral(IOzrContext& context, const OzrLiteralTypeEntry& type, const OzrData& literal) {
    auto made = NodeRef<OzrObject>::Adopt(context.Objects().CreateObjectByClassName(type.className, {}));
    if (!made) return nullptr;
    auto& document = static_cast<OzrcsvObject&>(*made);
    const LiteralBlock block(literal);
    document.table.columnNames = block.names;
    return document.Read(RowsOf(block)) ? made.Detach() : nullptr;
}

bool CopyCsvDocument(IOzrContext&, const OzrOperatorEntry&, OzrObject& document, const OzrData& right,
                     OzrData&) {
    if (!right.IsReference(ReferenceKind::Object)) return false;
    const CsvTable copy = right.Node() ? static_cast<OzrcsvObject*>(right.Node())->table : CsvTable();
    static_cast<OzrcsvObject&>(document).table = copy;
    return true;
}

// Members of the elements, or without any the elements themselves, become columns.
bool CsvFromArray(IOzrContext&, const OzrOperatorEntry&, OzrObject& document, const OzrData& right,
                  OzrData&) {
    if (!right.IsReference(ReferenceKind::Object)) return false;
    CsvTable& table = EmptyTableOf(document);
    if (!right.Node()) return true;
    OzrObject& array = *AsObject(right.Node());
    if (!array.IsArray() || array.Class().IsFunction()) return false;
    const size_t members = ListMembers(array).size();
    table.columnCount = std::max(static_cast<int>(members), 1);
    for (OzrNode* each = array.FirstElement(); each; each = each->NextElement()) {
        if (each->IsDeleted()) continue;
        CsvRow& row = table.rows.emplace_back();
        OzrObject& element = *AsObject(each);
        if (!(members > 0 ? AppendMembers(element, members, row) : AppendValue(element, row))) return false;
    }
    return true;
}

bool CsvFromLiteral(IOzrContext&, const OzrOperatorEntry&, OzrObject& document, const OzrData& right,
                    OzrData&) {
    const LiteralBlock block(right);
    EmptyTableOf(document).columnNames = block.names;
    return static_cast<OzrcsvObject&>(document).Read(RowsOf(block), {}, block.names.size());
}

bool CsvFromMatrixReader(IOzrContext& context, const OzrOperatorEntry&, OzrObject& document,
                         const OzrData& right, OzrData&) {
    if (!right.IsReference(ReferenceKind::Object) || !right.Node()) return false;
    CsvTable& table = EmptyTableOf(document);
    MatrixReader reader(*AsObject(right.Node()));
    if (!reader.CountColumns(table.columnCount)) return false;
    TakeNames(reader, table);
    if (table.columnNames.empty()) context.Errors().Clear(); // it can do without names
    for (bool isThere = true; isThere;) {
        CsvRow row;
        for (int i = 0; i < table.columnCount; i++) {
            std::string text;
            if (!reader.GetCell(i, text)) return false;
            row.cells.Append(text);
        }
        table.rows.push_back(std::move(row));
        if (!reader.MoveNext(isThere)) return false;
    }
    return true;
}
