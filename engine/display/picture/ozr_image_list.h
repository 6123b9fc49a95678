// ImageList: pictures and file icons, cut into cells of one size. Loading only counts the cells; they are
// made when somebody prepares the list.
#pragma once

#include "engine/display/picture/ozr_image.h"
#include "platform/ui/drawing/handles.h"

extern const OzrClassEntry imageListClass;

class OzrImageList : public OzrImage {
public:
    using OzrImage::OzrImage;

    OzrNode* Clone() const override { return new OzrImageList(*this); }
    bool Initialize(std::span<OzrData> arguments) override;
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;
    bool SetProperty(int id, const OzrData& value, bool notify) override;

    void Prepare() override { BuildImageList(); }
    plat::SIZE GetImageSize() override { return plat::GetCellSize(cells_); } // none before it is built
    void Draw(plat::HDC dc, const plat::RECT& area) override { DrawImage(dc, area, 0); }

    void BuildImageList();
    void DrawImage(plat::HDC dc, const plat::RECT& area, int cell); // stretched; no such cell: nothing

protected:
    OzrImageList(const OzrImageList& source) : OzrImage(source) {}

private:
    struct Entry {
        DibImage picture;          // empty: an icon
        std::string fileName = {}; // only its ending counts
        bool isLarge = false;
    };

    int IntegerOf(int id);
    plat::SIZE CellSize();
    plat::COLORREF MaskColor();
    bool LoadPicture(const OzrData& source, OzrData& result);
    bool LoadIcon(std::span<OzrData> arguments, OzrData& result);
    bool Add(Entry entry, OzrData& result);
    bool RemoveAll();
    bool GetImage(OzrData& index, OzrData& result);
    void AddCells(const Entry& entry);

    std::vector<Entry> entries_;
    int cellCount_ = 0;
    bool areSizesLocked_ = false;

    plat::OwnedImageList cells_;
    size_t builtEntries_ = 0; // the first so many have their cells
    bool mustRebuild_ = false;
};
