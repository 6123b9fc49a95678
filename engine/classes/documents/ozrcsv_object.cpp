#include "engine/classes/documents/ozrcsv_object.h"

#include "engine/classes/documents/document_sources.h"
#include "engine/classes/member_rows.h"
#include "engine/vm/context/ozr_context.h"

#include <algorithm>

namespace {

enum : int {
    Columns = 71,
    Rows = 72,
    FirstMethod = 31, // the others follow in the order of the rows below
};

constexpr OzrPropertyEntry properties[] = {
    {.name = "value", .id = PropertyId::Value},
    ReadOnly("columns", Columns, OzrDataType::Integer),
    ReadOnly("rows", Rows, OzrDataType::Integer),
};

constexpr OzrMethodEntry ForTargets(ApiRange api, OzrMethodEntry row) {
    row.api = api;
    row.isOverload = api.IsOldForm(); // so it has a help line of its own
    return row;
}

constexpr OzrMethodEntry methods[] = {
    Changes("get", MethodId::Get, "void", {1, anyNumber}, "url, value"),
    Reads("getCell", 31, "String", 2, "row, column"),
    Changes("setCell", 32, "void", 3, "row, column, text"),
    Changes("insertColumn", 33, "void", {0, 1}, "column"),
    Changes("insertRow", 34, "void", {0, 1}, "row"),
    Changes("deleteColumn", 35, "void", 1, "column"),
    Changes("deleteRow", 36, "void", 1, "row"),
    ForTargets({.low = 0x300}, Changes("truncate", 37, "void", {0, 1}, "rows")),
    ForTargets(ApiRange::OldFormBefore(0x300), Changes("truncate", 37, "void")), // it emptied the table
    Changes("clear", 38, "void"),
    Changes("parse", 39, "void", {1, anyNumber}, "text, condition"),
    Changes("load", 40, "void", {1, anyNumber}, "source, condition"),
    Reads("save", 41, "void", {1, anyNumber}, "target, condition"),
    Changes("sort", 42, "void", {0, anyNumber}, "column"),
    Reads("merge", 43, "CSVDocument", 1, "document"),
    OtherName(Reads("marge", 43, "CSVDocument", 1, "document")), // as it was once spelt
    Changes("splice", 44, "CSVDocument", {1, anyNumber}, "row, condition"),
    Reads("find", 45, "integer", {1, anyNumber}, "row, condition"),
    Reads("getColumnName", 46, "String", 1, "column"),
    Changes("setColumnName", 47, "void", 2, "column, name"),
    Changes("clearColumnName", 48, "void"),
    Changes("replace", 49, "integer", {3, anyNumber}, "row, column, value, condition"),
    Changes("setCells", 50, "void", {2, anyNumber}, "row, column, text"),
    Reads("getCells", 51, "String[]", {1, 3}, "row, from, to"),
    Reads("getCellByName", 52, "String", 2, "row, name"),
    Changes("setCellByName", 53, "void", 3, "row, name, text"),
};

constexpr OzrEventEntry events[] = {
    {.name = "KeyBreak", .code = 14, .handler = "OnKeyBreak"},
    {.name = "BeginBreak", .code = 16, .handler = "OnBeginBreak"},
    {.name = "EndBreak", .code = 17, .handler = "OnEndBreak"},
    {.name = "LoadBreak", .code = 18, .handler = "OnLoadBreak"},
};

constexpr OzrConstantEntry constants[] = {{.name = "UNICODE", .integer = 1}};

} // namespace

const OzrClassEntry csvDocumentClass{
    .name = "CSVDocument",
    .flags = {.attachable = true},
    .baseClass = "Object",
    .factory = MakeObject<OzrcsvObject>,
    .properties = properties,
    .methods = methods,
    .events = events,
    .constants = constants,
};

bool RaiseCsvError(IOzrContext& context, CsvError error, MessageArguments arguments) {
    context.Errors().SetError("CSV", static_cast<int>(error), arguments);
    return false;
}

bool OzrcsvObject::Fail(CsvError error) const {
    return RaiseCsvError(Context(), error);
}

bool OzrcsvObject::ReadProperty(int id, OzrData& value) {
    if (id == Columns) value.SetInteger(table.columnCount);
    if (id == Rows) value.SetInteger(table.CountRows());
    return true;
}

bool OzrcsvObject::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    using Method = bool (OzrcsvObject::*)(Arguments, OzrData&);
    static constexpr Method byId[] = {
        &OzrcsvObject::GetCell,       &OzrcsvObject::SetCell,       &OzrcsvObject::InsertColumn,
        &OzrcsvObject::InsertRow,     &OzrcsvObject::DeleteColumn,  &OzrcsvObject::DeleteRow,
        &OzrcsvObject::Truncate,      &OzrcsvObject::Clear,         &OzrcsvObject::Parse,
        &OzrcsvObject::Load,          &OzrcsvObject::Save,          &OzrcsvObject::Sort,
        &OzrcsvObject::Merge,         &OzrcsvObject::Splice,        &OzrcsvObject::Find,
        &OzrcsvObject::GetColumnName, &OzrcsvObject::SetColumnName, &OzrcsvObject::ClearColumnName,
        &OzrcsvObject::Replace,       &OzrcsvObject::SetCells,      &OzrcsvObject::GetCells,
        &OzrcsvObject::GetCellByName, &OzrcsvObject::SetCellByName,
    };
    if (id == MethodId::Get) return Get(arguments);
    if (id < FirstMethod || id >= FirstMethod + static_cast<int>(std::size(byId)))
        return OzrObject::CallMethod(id, arguments, result);
    return (this->*byId[id - FirstMethod])(arguments, result);
}

// Arguments.

bool OzrcsvObject::TakeArgument(OzrData& argument, int& number) const {
    if (!Context().ToInteger(argument)) return false;
    number = argument.Integer();
    return true;
}

bool OzrcsvObject::TakeArgument(OzrData& argument, std::string& text) const {
    if (!Context().ToString(argument)) return false;
    text = argument.Text();
    return true;
}

// Converts the first arguments and leaves the others; a value without an argument stays as it is.
template <class... Values>
bool OzrcsvObject::Take(Arguments& arguments, Values&... values) const {
    const auto take = [&](auto& value) {
        if (arguments.empty()) return true;
        OzrData& argument = arguments.front();
        arguments = arguments.subspan(1);
        return TakeArgument(argument, value);
    };
    return (take(values) && ...);
}

template <class Made>
bool OzrcsvObject::ParseEach(Arguments arguments, std::vector<Made>& made) const {
    for (OzrData& argument : arguments) {
        if (!Context().ToString(argument)) return false;
        made.push_back(Made::Parse(argument.Text()));
    }
    return true;
}

// Reading and writing.

bool OzrcsvObject::Read(const CsvTokenizer& tokens, std::span<const CsvCondition> conditions,
                        size_t namedColumns) {
    const CsvReadResult result = table.Read(tokens, conditions, namedColumns);
    return result.error == CsvError::None ||
           RaiseCsvError(Context(), result.error, {result.row, result.field});
}

bool OzrcsvObject::Get(Arguments arguments) {
    auto fetched = FetchDocument(*this, arguments);
    if (!fetched) return false;
    table.Clear();
    // Older targets know no character sets.
    const std::string text =
        Context().Classes().HasCharacterMode() ? fetched->Text() : TextOfBytes(std::move(fetched->bytes));
    fetched.reset(); // long texts need not stand in memory twice
    return Read(CsvTokenizer(text));
}

bool OzrcsvObject::Parse(Arguments arguments, OzrData&) {
    std::string text;
    CsvConditions conditions;
    if (!Take(arguments, text) || !ParseEach(arguments, conditions)) return false;
    text = TextOfBytes(std::move(text));
    table.Clear();
    return Read(CsvTokenizer(text), conditions);
}

bool OzrcsvObject::Load(Arguments arguments, OzrData&) {
    DocumentStream source(Context(), arguments[0]);
    if (!source) return Fail(CsvError::NoReader);
    const OzrMethodEntry* whole = source.FindMethod("Read", 0);
    const OzrMethodEntry* method = whole ? whole : source.FindMethod("ReadLine", 0);
    if (!method) return RaiseCsvError(Context(), CsvError::NoReadLine, {source.ClassName(), source.Name()});
    std::string text;
    std::optional<std::string> piece;
    do {
        if (!source.Read(*method, piece)) return false;
        text += piece.value_or("");
        if (piece && !whole && !piece->ends_with('\n')) text += '\n';
    } while (piece && !whole);
    text = TextOfBytes(std::move(text));
    std::erase(text, '\0'); // other systems fill empty fields with them, and a text would end there
    CsvConditions conditions;
    if (!ParseEach(arguments.subspan(1), conditions)) return false;
    table.Clear();
    return Read(CsvTokenizer(text), conditions);
}

// In pieces, so that a long table never stands in memory twice.
bool OzrcsvObject::Save(Arguments arguments, OzrData&) {
    constexpr int mostLines = 100;
    DocumentStream target(Context(), arguments[0]);
    if (!target) return Fail(CsvError::NoWriter);
    const OzrMethodEntry* method = target.FindMethod("WriteString", 1);
    if (!method)
        return RaiseCsvError(Context(), CsvError::NoWriteString, {target.ClassName(), target.Name()});
    CsvConditions conditions;
    if (!ParseEach(arguments.subspan(1), conditions)) return false;
    const int threshold = std::min(table.CountRows() / 10, mostLines);
    std::string text;
    int lines = 0;
    for (int i = 0; i < table.CountRows(); i++) {
        if (!CsvRowMatches(conditions, table.rows[i].cells)) continue;
        AppendCsvRow(text, table.rows[i].cells);
        if (++lines <= threshold) continue;
        if (!target.Write(*method, text)) return false;
        text.clear();
        lines = 0;
    }
    return (text.empty() || target.Write(*method, text)) && target.Finish();
}

// Cells.

bool OzrcsvObject::SetCellText(int row, int column, std::string_view text) {
    if (!table.HasColumn(column)) return Fail(CsvError::WrongColumn);
    CsvRow* found = table.FindRow(row);
    if (!found) return Fail(CsvError::WrongRow);
    return found->SetCell(column, text) || Fail(CsvError::WrongColumn);
}

bool OzrcsvObject::GetCell(Arguments arguments, OzrData& result) {
    int row = 0, column = 0;
    if (!Take(arguments, row, column)) return false;
    const std::optional<std::string_view> cell = table.GetCellText(row, column);
    cell ? result.SetString(*cell) : result.SetNull();
    return true;
}

bool OzrcsvObject::SetCell(Arguments arguments, OzrData&) {
    int row = 0, column = 0;
    std::string text;
    return Take(arguments, row, column, text) && SetCellText(row, column, text);
}

bool OzrcsvObject::GetCellByName(Arguments arguments, OzrData& result) {
    int row = 0;
    std::string name;
    if (!Take(arguments, row, name)) return false;
    const int column = table.FindColumn(name);
    if (column < 0) return Fail(CsvError::WrongColumn);
    const std::optional<std::string_view> cell = table.GetCellText(row, column);
    if (!cell) return Fail(CsvError::WrongRow);
    result.SetString(*cell);
    return true;
}

bool OzrcsvObject::SetCellByName(Arguments arguments, OzrData&) {
    int row = 0;
    std::string name, text;
    if (!Take(arguments, row, name, text)) return false;
    return SetCellText(row, table.FindColumn(name), text);
}

bool OzrcsvObject::SetCells(Arguments arguments, OzrData&) {
    int row = 0, column = 0;
    if (!Take(arguments, row, column)) return false;
    CsvRow* found = table.FindRow(row);
    if (!found) return Fail(CsvError::WrongRow);
    if (column + static_cast<int64_t>(arguments.size()) > table.columnCount)
        return Fail(CsvError::WrongColumn);
    for (OzrData& argument : arguments) {
        if (!ContextOf(*this).ResolveValue(argument)) return false;
        std::string text;
        const bool isCell = found->GetCell(column).has_value();
        if (!isCell) return Fail(CsvError::WrongColumn);
        if (!argument.IsNull()) {
            if (!TakeArgument(argument, text)) return false;
            found->SetCell(column, text);
        }
        column++;
    }
    return true;
}

bool OzrcsvObject::GetCells(Arguments arguments, OzrData& result) {
    int row = 0, from = 0, to = table.columnCount;
    if (!Take(arguments, row, from, to)) return false;
    const CsvRow* found = table.FindRow(row);
    if (!found) return Fail(CsvError::WrongRow);
    const int end = std::min(table.columnCount, static_cast<int>(found->cells.size()));
    from = std::max(from, 0);
    to = std::min(to, end);
    OzrObjectManager& objects = Context().Objects();
    const auto array = NodeRef<OzrObject>::Adopt(objects.CreateArrayObject("String", {}, 0));
    if (!array || (to > from && !objects.CreateElements(*array, to - from))) return false;
    for (OzrNode* element = array->FirstElement(); element; element = element->NextElement())
        AsObject(element)->SetProperty(PropertyId::Value, OzrData::OfText(found->cells[from++]), false);
    result.SetReference(array.get());
    return true;
}

bool OzrcsvObject::Replace(Arguments arguments, OzrData& result) {
    int row = 0, column = 0;
    std::string value;
    CsvConditions conditions;
    if (!Take(arguments, row, column, value) || !ParseEach(arguments, conditions)) return false;
    const std::optional<CsvValueSpec> spec = CsvValueSpec::Parse(value);
    if (!table.HasColumn(column) || !spec || spec->column >= table.columnCount)
        return Fail(CsvError::WrongColumn);
    int count = 0;
    for (int i = std::max(row, 0); i < table.CountRows(); i++) {
        CsvRow& each = table.rows[i];
        if (!CsvRowMatches(conditions, each.cells)) continue;
        const std::string copied(each.GetCell(spec->column).value_or(""));
        each.SetCell(column, spec->column < 0 ? spec->text : copied);
        count++;
    }
    result.SetInteger(count);
    return true;
}

// Rows and columns.

bool OzrcsvObject::InsertColumn(Arguments arguments, OzrData&) {
    int index = -1;
    if (!Take(arguments, index)) return false;
    table.InsertColumn(index);
    return true;
}

bool OzrcsvObject::InsertRow(Arguments arguments, OzrData&) {
    int index = -1;
    if (!Take(arguments, index)) return false;
    table.InsertRow(index);
    return true;
}

bool OzrcsvObject::DeleteColumn(Arguments arguments, OzrData&) {
    int index = 0;
    return Take(arguments, index) && (table.DeleteColumn(index) || Fail(CsvError::CannotDeleteColumn));
}

bool OzrcsvObject::DeleteRow(Arguments arguments, OzrData&) {
    int index = 0;
    return Take(arguments, index) && (table.DeleteRow(index) || Fail(CsvError::CannotDeleteRow));
}

bool OzrcsvObject::Truncate(Arguments arguments, OzrData&) {
    int count = 0;
    if (!Take(arguments, count)) return false;
    if (count < 0 || count > table.CountRows()) return Fail(CsvError::WrongRow);
    table.TruncateRows(count);
    return true;
}

bool OzrcsvObject::Clear(Arguments, OzrData&) {
    table.Clear();
    return true;
}

bool OzrcsvObject::GetColumnName(Arguments arguments, OzrData& result) {
    int index = 0;
    if (!Take(arguments, index)) return false;
    if (!table.HasColumn(index)) return Fail(CsvError::WrongColumn);
    result.SetString(table.GetColumnName(index));
    return true;
}

bool OzrcsvObject::SetColumnName(Arguments arguments, OzrData&) {
    int index = 0;
    std::string name;
    if (!Take(arguments, index, name)) return false;
    if (!table.HasColumn(index)) return Fail(CsvError::WrongColumn);
    table.SetColumnName(index, std::move(name));
    return true;
}

bool OzrcsvObject::ClearColumnName(Arguments, OzrData&) {
    table.columnNames.clear();
    return true;
}

bool OzrcsvObject::Sort(Arguments arguments, OzrData&) {
    std::vector<CsvSortKey> keys;
    if (table.columnCount == 0) return true;
    if (!ParseEach(arguments.first(std::min<size_t>(arguments.size(), table.columnCount)), keys))
        return false;
    if (keys.empty()) keys.emplace_back();
    table.Sort(keys);
    return true;
}

bool OzrcsvObject::Find(Arguments arguments, OzrData& result) {
    int row = 0;
    CsvConditions conditions;
    if (!Take(arguments, row) || !ParseEach(arguments, conditions)) return false;
    result.SetInteger(-1);
    for (int i = std::max(row, 0); i < table.CountRows() && table.columnCount > 0; i++) {
        if (!CsvRowMatches(conditions, table.rows[i].cells)) continue;
        result.SetInteger(i);
        break;
    }
    return true;
}

// New documents.

NodeRef<OzrObject> OzrcsvObject::NewDocument() const {
    return NodeRef<OzrObject>::Adopt(Context().Objects().CreateObject(Class(), {}));
}

bool OzrcsvObject::Splice(Arguments arguments, OzrData& result) {
    int row = 0;
    CsvConditions conditions;
    if (!Take(arguments, row) || !ParseEach(arguments, conditions)) return false;
    const NodeRef<OzrObject> made = NewDocument();
    if (!made) return false;
    CsvTable& taken = static_cast<OzrcsvObject&>(*made).table;
    taken.columnCount = table.columnCount;
    std::deque<CsvRow> kept;
    for (int i = 0; i < table.CountRows(); i++) {
        const bool isTaken = i >= row && CsvRowMatches(conditions, table.rows[i].cells);
        (isTaken ? taken.rows : kept).push_back(std::move(table.rows[i]));
    }
    table.rows = std::move(kept);
    result.SetReference(made.get());
    return true;
}

// The argument's rows come first.
bool OzrcsvObject::Merge(Arguments arguments, OzrData& result) {
    if (!Context().ResolveReference(arguments[0])) return false;
    const bool isObject = arguments[0].IsReference(ReferenceKind::Object);
    const auto* other = isObject ? dynamic_cast<const OzrcsvObject*>(arguments[0].Node()) : nullptr;
    if (!other) return Fail(CsvError::NotADocument);
    const NodeRef<OzrObject> made = NewDocument();
    if (!made) return false;
    CsvTable& merged = static_cast<OzrcsvObject&>(*made).table;
    merged.columnCount = std::max(table.columnCount, other->table.columnCount);
    for (const OzrcsvObject* from : {other, static_cast<const OzrcsvObject*>(this)})
        for (const CsvRow& row : from->table.rows) {
            CsvCells& cells = merged.rows.emplace_back(row).cells;
            cells.Resize(std::max<size_t>(cells.size(), merged.columnCount));
        }
    result.SetReference(made.get());
    return true;
}
