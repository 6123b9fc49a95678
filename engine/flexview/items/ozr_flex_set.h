// FlexColumnSet puts items side by side, FlexRowSet one above the other. Neither has cells of its own.
#pragma once

#include "engine/flexview/items/ozr_flex_item.h"

class OzrFlexSet : public OzrFlexItem {
public:
    using OzrFlexItem::OzrFlexItem;
    void ApplyProperties() override;
    bool IsFixed() const override { return holdsHeader_; }

protected:
    OzrFlexSet(const OzrFlexSet&) = default;
    bool CanAddHeader(const OzrObject& header, bool isInRowSet) const;
    void WarnOfWidth(const OzrFlexItem& child, std::string_view warning) const;

private:
    bool holdsHeader_ = false;
};

// As the properties say: scripts ask before there is a layout.
bool HasWidth(const OzrFlexItem& item);

class OzrFlexColSet : public OzrFlexSet {
public:
    using OzrFlexSet::OzrFlexSet;
    OzrNode* Clone() const override { return new OzrFlexColSet(*this); }
    bool CanAddChild(OzrObject& child, int32_t arrayIndex) override;
    int GetTitleRows() const override;
    int GetLineCount() const override;
    void SetRects(const plat::RECT& title, const plat::RECT& data) override;

protected:
    OzrFlexColSet(const OzrFlexColSet&) = default;
};

class OzrFlexRowSet : public OzrFlexSet {
public:
    using OzrFlexSet::OzrFlexSet;
    OzrNode* Clone() const override { return new OzrFlexRowSet(*this); }
    bool CanAddChild(OzrObject& child, int32_t arrayIndex) override;
    int GetTitleRows() const override;
    int GetLineCount() const override;
    void SetRects(const plat::RECT& title, const plat::RECT& data) override;

protected:
    OzrFlexRowSet(const OzrFlexRowSet&) = default;
};
