// The base of labels and headers: columns whose cells show a picture of an image list beside their text.
#pragma once

#include "engine/display/picture/ozr_image.h"
#include "engine/flexview/items/ozr_flex_data.h"

class OzrFlexPictured : public OzrFlexData {
public:
    using OzrFlexData::OzrFlexData;
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;
    void ReleaseReferences() override;
    void ApplyProperties() override;

protected:
    OzrFlexPictured(const OzrFlexPictured& source) : OzrFlexData(source) {}

    // Answers the room that is left for the text.
    plat::RECT DrawImage(const FlexDrawInfo& info, const plat::RECT& content, plat::TextView text,
                         bool centersByDefault) const;

private:
    bool SetImage(OzrData value);

    ImageLink wanted_;
    NodeRef<OzrImage> shown_;
};
