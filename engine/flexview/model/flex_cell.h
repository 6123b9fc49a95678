// What a row keeps for one column, and what the table knows of a column.
#pragma once

#include "engine/core/value/ozr_data.h"

enum class FlexKind : uint8_t {
    Label,
    IndentLabel,
    Button,
    CheckButton,
    TextBox,
    ListBox,
    Header,
    GroupHeader,
    TreeHeader,
};

// The properties of one cell. Which of them scripts can reach depends on the kind of its column.
struct FlexCellProp {
    static bool Keeps(FlexKind kind, int id);

    // Value keeps the type that it first had.
    void SetValue(int id, const OzrData& given, const OzrLocale& locale);
    OzrData GetValue(int id) const;

    std::string_view Key() const { return keys_ ? keys_->own : std::string_view(); }
    std::string_view ParentKey() const { return keys_ ? keys_->parent : std::string_view(); }

    OzrData value, data;
    int fgColor = 0, bgColor = 0, icon = 0;
    bool isActive = true, isSelected = true, isEditable = true, isFolding = false;

private:
    struct Keys {
        std::string own, parent;
    };
    void SetKeys(std::string_view own, std::string_view parent);

    std::shared_ptr<const Keys> keys_; // few cells have any
};

// Where a row stands in the group that a grouping header puts it in.
struct FlexGroupState {
    bool starts = false, ends = false;
    bool isFollowed = false;  // by another group within the same enclosing one
    bool isCollapsed = false; // only in the row that starts the group
};

struct FlexCell {
    FlexCellProp prop;
    FlexGroupState group;
};

struct FlexColumn {
    bool IsHeader() const { return kind >= FlexKind::Header; }
    bool IsGroupColumn() const { return kind >= FlexKind::GroupHeader; }
    bool UsesGroupLine() const { return kind == FlexKind::TreeHeader; }

    FlexKind kind;
    FlexCellProp initial{}; // of new cells
    int groupCount = 0;     // rows in a group; 0: as long as the value stays
    bool indents = true;
    int slot = -1; // of its cell in each row, while it belongs to a table
};
