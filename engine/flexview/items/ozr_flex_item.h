// The base of all that a record is made of: columns, and sets of them. Each has a title and a place.
#pragma once

#include "engine/classes/errors/ext_errors.h"
#include "engine/core/object/ozr_object.h"
#include "engine/flexview/model/flex_members.h"
#include "platform/base/types.h"

#include <algorithm>

class FlexCanvas;
class OzrFlexItem;
class OzrFlexView;

// The living items in a record or an item; of arrays, their elements.
std::vector<OzrFlexItem*> FlexItemsIn(const OzrObject& parent);
std::vector<OzrFlexItem*> FlexItemsBelow(const OzrObject& parent); // at any depth, in column order

OzrFlexView* FindFlexView(const OzrObject& part); // the nearest one above it
int IntegerProperty(OzrObject& object, int id);   // 0 when it has none
std::string TextProperty(OzrObject& object, int id);
bool RaiseFlexError(const OzrObject& object, ExtErrors::Code error,
                    MessageArguments arguments = {}); // gives false

struct FlexTitleInfo {
    const FlexCanvas& canvas;
    const OzrFlexView& view;
    int scroll;
    plat::COLORREF textColor, background;
};

class OzrFlexItem : public OzrObject {
public:
    using OzrObject::OzrObject;
    OzrNode* Clone() const override { return new OzrFlexItem(*this); }
    bool SetProperty(int id, const OzrData& value, bool notify) override;
    bool OnChildAdded(OzrNode& child) override;
    void OnDelete() override;

    // The view shows what the properties said at this moment, until it calls it again.
    virtual void ApplyProperties();

    virtual int GetTitleRows() const { return HasTitle() ? std::max(titleRows_, 1) : 0; }
    virtual int GetLineCount() const { return 1; }
    virtual void SetRects(const plat::RECT& title, const plat::RECT& data);
    void DrawTitle(const FlexTitleInfo& info) const;

    const plat::Text& Title() const { return title_; }
    bool HasTitle() const { return !title_.empty(); }
    int Width() const { return width_; }
    bool IsResizable() const { return isResizable_; }
    virtual bool IsFixed() const { return false; } // stays while the others scroll
    // Both begin at the left edge of the first column, and at the top of their band.
    const plat::RECT& TitleRect() const { return titleRect_; }
    const plat::RECT& DataRect() const { return dataRect_; }
    bool IsShown() const { return !dataRect_.IsEmpty(); } // else it has no width

protected:
    OzrFlexItem(const OzrFlexItem&) = default;
    int IntegerOf(int id) { return IntegerProperty(*this, id); }
    std::string TextOf(int id) { return TextProperty(*this, id); }

private:
    void ApplyTitleAlignment();
    void DrawTitleContent(const FlexTitleInfo& info, const plat::RECT& inner) const;

    plat::Text title_ = u" ";
    int titleBgColor_ = 0, titleFgColor_ = 0, titleMarker_ = 0, titleRows_ = 0;
    int titleHorizontalAlign_ = 0, titleVerticalAlign_ = 0;
    int width_ = 100;
    bool isResizable_ = false;
    plat::RECT titleRect_, dataRect_;
};
