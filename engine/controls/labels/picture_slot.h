// The picture of a control: an Image or ImageList that a script has given it, or one loaded from a URL. The
// control follows when the picture's content changes.
#pragma once

#include "engine/controls/control_members.h"
#include "engine/display/object/ozr_display_object_base.h"
#include "engine/display/picture/ozr_image.h"

class PictureSlot {
public:
    explicit PictureSlot(OzrObject& owner) : owner_(owner) {}
    PictureSlot(const PictureSlot&) = delete;

    // For scripts. A call that fails changes nothing.
    bool Set(OzrData source, const char* caller);
    bool Reset();
    void Release(); // for ReleaseReferences

    bool Update(); // what was set shows from now on; false: nothing is new
    plat::SIZE Size() const { return shown_ ? shown_->GetImageSize() : plat::SIZE(); }
    void Draw(plat::HDC dc, const plat::RECT& place, plat::SIZE size) const; // what is larger is cut

private:
    NodeRef<OzrImage> Load(OzrData url) const;
    bool MarkNew();

    OzrObject& owner_;
    ImageLink chosen_;
    NodeRef<OzrImage> shown_;
    bool isNew_ = false;
};

// How a control's properties place picture and caption.
struct PictureLook {
    int horzPlacement = 0, vertPlacement = 0, resize = 0, spacing = 0;
    plat::SIZE room;

    static PictureLook Of(OzrDisplayObjectBase& object);
    plat::SIZE DrawnSize(plat::SIZE picture, const DeviceScaler& scaler) const; // in pixels
    bool operator==(const PictureLook&) const = default;
};

inline constexpr auto horzPlacements = NumberedNames({"$STD", "$BEFORETEXT", "$CENTERED", "$AFTERTEXT"});
inline constexpr auto vertPlacements = NumberedNames({"$STD", "$ABOVETEXT", "$CENTERED", "$BELOWTEXT"});
inline constexpr auto resizeModes = NumberedNames({"$STD", "$KEEPRATIO", "$FREE"});
inline constexpr OzrConstantEntry iconSize[] = {Named("32", 32)};
inline constexpr OzrPropertyEntry::Range resizeRange{0, 2};

inline constexpr std::array pictureProperties = {
    IntegerProperty("HorzPlacement", ControlId::HorzPlacement, nullptr, horzPlacements),
    IntegerProperty("VertPlacement", ControlId::VertPlacement, nullptr, vertPlacements),
    IntegerProperty("Resize", ControlId::Resize, &resizeRange, resizeModes),
    IntegerProperty("ImageWidth", ControlId::ImageWidth, &sizeRange, iconSize),
    IntegerProperty("ImageHeight", ControlId::ImageHeight, &sizeRange, iconSize),
};
inline constexpr std::array pictureMethods = {Acts("SetImage", ControlMethod::SetImage, "void", 1, "picture"),
                                              Acts("ResetImage", ControlMethod::ResetImage, "void")};
