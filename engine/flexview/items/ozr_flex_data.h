// The base of all columns: items that have a cell in every row, draw it and take its input.
#pragma once

#include "engine/flexview/items/flex_draw_info.h"
#include "engine/flexview/items/ozr_flex_item.h"

struct FlexCellTarget;
struct KeyEventArgs;

class OzrFlexData : public OzrFlexItem {
public:
    OzrFlexData(IOzrContext& context, const OzrClassDescriptor& objectClass, std::string_view name,
                FlexKind kind)
        : OzrFlexItem(context, objectClass, name), column_{kind} {}
    OzrNode* Clone() const override { return new OzrFlexData(*this); }
    bool SetProperty(int id, const OzrData& value, bool notify) override; // in all rows too
    void ApplyProperties() override;
    bool IsFixed() const override { return column_.IsHeader(); }

    FlexColumn& Column() { return column_; }
    const FlexColumn& Column() const { return column_; }
    void LoadInitialCell(); // from the properties, when it joins a table

    virtual void DrawRowBackground(const FlexDrawInfo&) const {}
    virtual void DrawCell(const FlexDrawInfo&) const {}

    // True: the cell has dealt with it. x counts as in DataRect.
    virtual bool IsInputCell() const { return false; }
    virtual bool OnLButtonDown(const FlexCellTarget&, int /*x*/) { return false; }
    virtual bool OnLButtonDblClk(const FlexCellTarget&) { return false; }
    virtual bool TakesQuickPresses() const { return false; } // a double click is two presses
    virtual bool OnKeyDown(const FlexCellTarget&, const KeyEventArgs&) { return false; }
    virtual bool OnCtrlKey(const FlexCellTarget&, const KeyEventArgs&) { return false; }
    virtual bool OnChar(const FlexCellTarget&, char16_t, plat::LPARAM) { return false; }
    virtual bool TakesInputMethod(const FlexCellProp&) const { return false; }

    // While the view tracks one of its cells; the point lies in the client area.
    virtual void OnMouseMove(const FlexCellTarget&, plat::POINT) {}
    virtual void OnLButtonUp(const FlexCellTarget&) {}
    virtual void OnKeyUp(const FlexCellTarget&, int /*virtualKey*/) {}
    virtual void CancelTracking() {}

    const std::string& Format() const { return format_; }
    int HorizontalAlign() const { return horizontalAlign_; }
    int VerticalAlign() const { return verticalAlign_; }
    std::optional<int> Border() const { return border_; }

protected:
    OzrFlexData(const OzrFlexData& source);

    static constexpr int handleWidth = 15; // of the strip in which a check box, fold box or arrow is hit
    static bool IsPlainKey(const KeyEventArgs& key, int virtualKey); // without Ctrl and Shift

    // What the kinds draw alike.
    plat::Text ShownText(const FlexDrawInfo& info) const;
    plat::RECT ContentRect(const FlexDrawInfo& info) const;
    plat::UINT TextFormat(int standardHorizontal, int standardVertical) const;
    void DrawBorder(const FlexDrawInfo& info, const plat::RECT& area) const; // when it has one
    void DrawInnerBorder(const FlexDrawInfo& info) const;                    // inside the grid's lines
    static void DrawFocus(const FlexDrawInfo& info, int rightInset = 1);

private:
    FlexColumn column_;
    std::string format_;
    int horizontalAlign_ = 0, verticalAlign_ = 0;
    std::optional<int> border_;
};

const FlexColumn* ColumnOf(const OzrObject& object); // null: it is no column
bool IsFlexHeader(const OzrObject& object);

// One cell, as input finds it. It stays that cell wherever its row and column move.
struct FlexCellTarget {
    bool IsAlive() const { return !row->IsDeleted() && item->Column().slot >= 0; }
    FlexCell& Cell() const { return row->CellOf(item->Column()); }
    bool operator==(const FlexCellTarget& other) const {
        return row == other.row && item.get() == other.item.get();
    }

    OzrFlexView* view;
    NodeRef<OzrFlexData> item;
    FlexRowRef row;
};
