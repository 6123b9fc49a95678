// The class CSVDocument: a table of texts.
#pragma once

#include "engine/core/object/ozr_object.h"
#include "engine/io/formats/csv_table.h"

class OzrcsvObject : public OzrObject {
public:
    using OzrObject::OzrObject;
    OzrNode* Clone() const override { return new OzrcsvObject(*this); }
    bool ReadProperty(int id, OzrData& value) override;
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;

    // All are false with an error pending when something is wrong.
    bool SetCellText(int row, int column, std::string_view text);
    bool Read(const CsvTokenizer& tokens, std::span<const CsvCondition> conditions = {},
              size_t namedColumns = 0); // in place of what the table holds

    CsvTable table;

protected:
    OzrcsvObject(const OzrcsvObject&) = default;

private:
    using Arguments = std::span<OzrData>;

    // The script's methods.
    bool GetCell(Arguments arguments, OzrData& result);
    bool SetCell(Arguments arguments, OzrData& result);
    bool InsertColumn(Arguments arguments, OzrData& result);
    bool InsertRow(Arguments arguments, OzrData& result);
    bool DeleteColumn(Arguments arguments, OzrData& result);
    bool DeleteRow(Arguments arguments, OzrData& result);
    bool Truncate(Arguments arguments, OzrData& result);
    bool Clear(Arguments arguments, OzrData& result);
    bool Parse(Arguments arguments, OzrData& result);
    bool Load(Arguments arguments, OzrData& result);
    bool Save(Arguments arguments, OzrData& result);
    bool Sort(Arguments arguments, OzrData& result);
    bool Merge(Arguments arguments, OzrData& result);
    bool Splice(Arguments arguments, OzrData& result);
    bool Find(Arguments arguments, OzrData& result);
    bool GetColumnName(Arguments arguments, OzrData& result);
    bool SetColumnName(Arguments arguments, OzrData& result);
    bool ClearColumnName(Arguments arguments, OzrData& result);
    bool Replace(Arguments arguments, OzrData& result);
    bool SetCells(Arguments arguments, OzrData& result);
    bool GetCells(Arguments arguments, OzrData& result);
    bool GetCellByName(Arguments arguments, OzrData& result);
    bool SetCellByName(Arguments arguments, OzrData& result);
    bool Get(Arguments arguments);

    template <class... Values>
    bool Take(Arguments& arguments, Values&... values) const;
    bool TakeArgument(OzrData& argument, int& number) const;
    bool TakeArgument(OzrData& argument, std::string& text) const;
    template <class Made>
    bool ParseEach(Arguments arguments, std::vector<Made>& made) const;

    bool Fail(CsvError error) const;
    NodeRef<OzrObject> NewDocument() const;
};

// Raises that error of the package, and gives false.
bool RaiseCsvError(IOzrContext& context, CsvError error, MessageArguments arguments = {});

extern const OzrClassEntry csvDocumentClass;
