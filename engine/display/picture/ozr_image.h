// Image: a picture that scripts load and controls show, or one cell of an image list.
#pragma once

#include "engine/core/object/ozr_object.h"
#include "engine/display/picture/dib_image.h"

extern const OzrClassEntry imageClass;

class OzrImage;
struct LoadedFile;

// Holds an image, and hears when its content changes. The registration ends with the hold, so neither side
// can call a dead one. Let go in ReleaseReferences.
class ImageLink {
public:
    using Listener = std::function<bool()>; // on the script's thread; false: those behind it hear nothing

    ImageLink() = default;
    ImageLink(OzrImage* image, Listener listener);
    ImageLink(ImageLink&&) = default;
    ImageLink& operator=(ImageLink&&) = default;

    OzrImage* get() const { return image_.get(); }
    OzrImage* operator->() const { return get(); }
    explicit operator bool() const { return get() != nullptr; }
    void Reset() { *this = {}; }

private:
    NodeRef<OzrImage> image_;
    std::shared_ptr<Listener> listener_;
};

class OzrImageData : public OzrObject {
public:
    using OzrObject::OzrObject;

    void AddListener(std::weak_ptr<ImageLink::Listener> listener); // it listens as long as it lives
    bool NotifyListeners();

protected:
    OzrImageData(const OzrImageData& source) : OzrObject(source) {}

private:
    std::vector<std::weak_ptr<ImageLink::Listener>> listeners_;
};

// Who shows one calls Prepare in its Update, and may then ask for the size and draw.
class OzrImage : public OzrImageData {
public:
    using OzrImageData::OzrImageData;

    static OzrImage* Of(const OzrData& value); // null: it refers to no Image or ImageList

    OzrNode* Clone() const override { return new OzrImage(*this); }
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;
    void ReleaseReferences() override;

    virtual void Prepare(); // what was loaded is what is drawn from now on
    virtual plat::SIZE GetImageSize();
    virtual void Draw(plat::HDC dc, const plat::RECT& area); // stretched

protected:
    friend class OzrImageList;
    enum Method { LoadIconMethod = 80, LoadImageMethod = 81, RemoveImageMethod = 91, GetImageMethod = 93 };

    OzrImage(const OzrImage& source) : OzrImageData(source) {}

    // From a URL, or from an object that can be read. No value: it has failed.
    std::optional<DibImage> Decode(OzrData source, const char* caller);
    bool Refuse(int error, MessageArguments arguments = {});

private:
    struct Content {
        DibImage picture;
        std::optional<int> cell; // of the list
    };

    std::optional<std::string> ReadObject(OzrObject& source, const char* caller);
    std::optional<LoadedFile> LoadFromUrl(std::string_view url);
    bool LoadImage(const OzrData& source);
    bool RemoveImage();
    void SetSource(class OzrImageList& list, int cell);
    void TellSize(plat::SIZE size);

    Content loaded_, shown_;
    ImageLink list_;
};
