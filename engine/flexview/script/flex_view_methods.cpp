#include "engine/flexview/script/flex_view_methods.h"

#include "engine/classes/errors/ext_errors.h"
#include "engine/flexview/model/flex_sort.h"
#include "engine/flexview/script/ozr_flex_row.h"

namespace {

class MethodCall {
public:
    MethodCall(OzrFlexView& view, std::span<OzrData> arguments, OzrData& result)
        : view_(view), arguments_(arguments), result_(result) {}

    bool InsertRow() {
        int count = 1, position = -1;
        if (!Take(0, count)) return false;
        if (count < 0) return Refuse(ExtErrors::IllegalArgument, {"InsertRow"});
        if (!Take(1, position)) return false;
        if (count == 0) return result_.SetNull(), true;
        const int first = Rows().Has(position) ? position : Rows().Count();
        return HasRecord() && view_.InsertRows(first, count) && AnswerRow(first);
    }

    bool DeleteRow() {
        int index = 0;
        if (!Take(0, index) || !HasRecord() || !HasRow(index)) return false;
        view_.DeleteRow(index);
        return AnswerRow(index);
    }

    bool GetRow() {
        int index = 0;
        if (!Take(0, index) || !HasRecord()) return false;
        if (index < 0) index = Rows().Count() - 1;
        return HasRow(index) && AnswerRow(index);
    }

    bool Sort(bool asTree) {
        int column = -1;
        std::string order, property;
        if (!Take(0, column) || !Take(1, order) || !Take(2, property) || !HasRecord()) return false;
        if (asTree && !view_.Table().IndentColumn()) return Refuse(ExtErrors::NoSuchColumn);
        FlexSortKey key{.isDescending = order == "d" || order == "dq"};
        if ((!asTree || column >= 0) && !FindSortColumn(column, property, key)) return false;
        view_.SortRows(key, asTree);
        return true;
    }

    bool SetScrollPos() {
        int row = 0;
        if (!Take(0, row)) return false;
        if (!Rows().Has(row)) return Refuse(ExtErrors::IllegalArgument, {"SetScrollPos"});
        view_.SetScrollPos(row);
        return true;
    }

private:
    const FlexRowList& Rows() const { return view_.Table().Rows(); }
    bool Refuse(ExtErrors::Code error, MessageArguments texts = {}) const {
        return RaiseFlexError(view_, error, texts);
    }
    bool HasRecord() const { return view_.FindRecord() || Refuse(ExtErrors::NoRecord); }
    bool HasRow(int index) const { return Rows().Has(index) || Refuse(ExtErrors::NoSuchRow); }

    // An argument that is not given leaves the value as it is.
    bool Take(size_t place, int& number) const {
        if (place >= arguments_.size()) return true;
        OzrData value = arguments_[place];
        return view_.Context().ToInteger(value) && (number = value.Integer(), true);
    }
    bool Take(size_t place, std::string& text) const {
        if (place >= arguments_.size()) return true;
        OzrData value = arguments_[place];
        return view_.Context().ToString(value) && (text = value.Text(), true);
    }

    bool FindSortColumn(int index, const std::string& property, FlexSortKey& key) const {
        const auto columns = view_.Columns();
        if (index < 0 || index >= std::ssize(columns)) return Refuse(ExtErrors::NoSuchColumn);
        key.column = &columns[index]->Column();
        if (property.empty()) return true;
        const OzrPropertyEntry* entry = columns[index]->Class().FindProperty(property);
        if (!entry) return Refuse(ExtErrors::NoSuchProperty);
        key.property = entry->id;
        return true;
    }

    bool AnswerRow(int index) {
        NodeRef<OzrFlexRow> row = OzrFlexRow::Make(view_, Rows().Has(index) ? Rows()[index] : nullptr);
        if (!row) return false;
        row->CreateCellObjects();
        result_ = OzrData::OfReference(std::move(row));
        return true;
    }

    OzrFlexView& view_;
    std::span<OzrData> arguments_;
    OzrData& result_;
};

} // namespace

std::optional<bool> CallFlexViewMethod(OzrFlexView& view, int id, std::span<OzrData> arguments,
                                       OzrData& result) {
    MethodCall call(view, arguments, result);
    switch (id) {
    case FlexMethod::ClearRows: view.ClearRows(); return true;
    case FlexMethod::InsertRow: return call.InsertRow();
    case FlexMethod::DeleteRow: return call.DeleteRow();
    case FlexMethod::GetRow: return call.GetRow();
    case FlexMethod::Sort: return call.Sort(false);
    case FlexMethod::IndentSort: return call.Sort(true);
    }
    if (!view.IsRunEdition()) return {};
    if (id == FlexMethod::SetScrollPos) return call.SetScrollPos();
    if (id == FlexMethod::GetScrollPos) return result.SetInteger(view.GetScrollPos()), true;
    return {};
}
