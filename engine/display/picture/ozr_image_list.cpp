#include "engine/display/picture/ozr_image_list.h"

#include "engine/classes/errors/ext_errors.h"
#include "engine/classes/member_rows.h"
#include "engine/core/classes/ozr_class_manager.h"
#include "engine/core/object/ozr_object_manager.h"
#include "engine/display/object/display_members.h"
#include "platform/base/text/codepage.h"

namespace {

enum Property {
    IconCount = 188,
    MaskColR = 202,
    MaskColG = 203,
    MaskColB = 204,
    MaskUse = 205,
    LargeImage = 207,
    IconWidth = 217,
    IconHeight = 227
};
constexpr OzrConstantEntry sixteen[] = {{.name = "16", .integer = 16}};

constexpr OzrPropertyEntry properties[] = {
    IntegerProperty("IconWidth", IconWidth, nullptr, sixteen),
    IntegerProperty("IconHeight", IconHeight, nullptr, sixteen),
    IntegerProperty("MaskUse", MaskUse, nullptr, falseTrue),
    IntegerProperty("MaskColR", MaskColR, nullptr),
    IntegerProperty("MaskColG", MaskColG, nullptr),
    IntegerProperty("MaskColB", MaskColB, nullptr),
    IntegerProperty("LargeImage", LargeImage, nullptr, falseTrue),
    ReadOnly("IconCount", IconCount, OzrDataType::Integer),
    ReadOnly("Width", PropertyId::Width, OzrDataType::Integer),
    ReadOnly("Height", PropertyId::Height, OzrDataType::Integer),
};

constexpr OzrMethodEntry AnswersIndex(OzrMethodEntry row) {
    row.hasResult = true;
    return row;
}

constexpr OzrMethodEntry methods[] = {
    AnswersIndex(Changes("LoadImage", 81, "void", 1, "source")),
    AnswersIndex(Changes("LoadIcon", 80, "void", {1, 2}, "fileName, large")),
    Changes("RemoveImage", 91, "void"),
    Reads("GetImage", 93, "Image", 1, "index"),
};

int CellsFor(int pixels, int cell) {
    return static_cast<int>((int64_t(pixels) + cell - 1) / cell);
}

// Across, and down.
plat::SIZE CellsOf(const DibImage& picture, plat::SIZE cell) {
    if (picture.IsEmpty()) return {1, 1};
    if (cell.cx <= 0 || cell.cy <= 0) return {};
    return {CellsFor(picture.Size().cx, cell.cx), CellsFor(picture.Size().cy, cell.cy)};
}

plat::Text IconNameOf(const std::string& fileName) {
    const plat::Text name = plat::FromNarrow(fileName);
    if (name.find(u':') != plat::Text::npos) return name;
    const size_t dot = name.rfind(u'.');
    return dot == plat::Text::npos ? u"." + name : name.substr(dot);
}

} // namespace

const OzrClassEntry imageListClass{
    .name = "ImageList",
    .flags = {.attachable = true, .inForms = true},
    .baseClass = "Image",
    .factory = MakeObject<OzrImageList>,
    .properties = properties,
    .methods = methods,
};

int OzrImageList::IntegerOf(int id) {
    OzrData value;
    GetProperty(id, value);
    return value.ToInteger();
}

plat::SIZE OzrImageList::CellSize() {
    return {IntegerOf(IconWidth), IntegerOf(IconHeight)};
}

plat::COLORREF OzrImageList::MaskColor() {
    if (!IntegerOf(MaskUse)) return plat::RGB(0, 0, 0);
    return plat::RGB(IntegerOf(MaskColR) & 0xFF, IntegerOf(MaskColG) & 0xFF, IntegerOf(MaskColB) & 0xFF);
}

// Nothing, a source, or a source with the size of a cell.
bool OzrImageList::Initialize(std::span<OzrData> arguments) {
    if (arguments.empty()) return true;
    if (arguments.size() == 3) {
        if (!Context().ToInteger(arguments[1]) || !Context().ToInteger(arguments[2])) return false;
        if (!SetProperty(IconWidth, arguments[1], false) || !SetProperty(IconHeight, arguments[2], false))
            return false;
    } else if (arguments.size() != 1) {
        return false;
    }
    OzrData index;
    return LoadPicture(arguments[0], index);
}

bool OzrImageList::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    switch (id) {
    case LoadImageMethod: return LoadPicture(arguments[0], result);
    case LoadIconMethod: return LoadIcon(arguments, result);
    case RemoveImageMethod: return RemoveAll();
    case GetImageMethod: return GetImage(arguments[0], result);
    default: return OzrObject::CallMethod(id, arguments, result);
    }
}

bool OzrImageList::SetProperty(int id, const OzrData& value, bool notify) {
    const bool isSize = id == IconWidth || id == IconHeight, isMask = id >= MaskColR && id <= MaskUse;
    if (isSize && areSizesLocked_) return Refuse(ExtErrors::ImageSizesAreLocked);
    mustRebuild_ |= isMask || isSize;
    if (isMask || isSize) NotifyListeners();
    return OzrImage::SetProperty(id, value, notify);
}

bool OzrImageList::LoadPicture(const OzrData& source, OzrData& result) {
    areSizesLocked_ = true;
    const std::optional<DibImage> picture = Decode(source, "ImageList: LoadImage");
    return picture && Add({*picture}, result);
}

bool OzrImageList::LoadIcon(std::span<OzrData> arguments, OzrData& result) {
    areSizesLocked_ |= Context().Classes().GetEdition() == Edition::Design;
    if (!Context().ToString(arguments[0])) return false;
    if (arguments.size() > 1 && !Context().ToInteger(arguments[1])) return false;
    const bool isLarge = (arguments.size() > 1 ? arguments[1].Integer() : IntegerOf(LargeImage)) != 0;
    return Add({{}, std::string(arguments[0].Text()), isLarge}, result);
}

// All cells side by side, rounded up to four pixels, must not be wider than a bitmap can be.
bool OzrImageList::Add(Entry entry, OzrData& result) {
    constexpr int widest = 32764;
    const plat::SIZE cell = CellSize(), cells = CellsOf(entry.picture, cell);
    const int64_t count = cellCount_ + int64_t(cells.cx) * cells.cy;
    if (count * cell.cx > widest) return Refuse(ExtErrors::ImageListTooWide);
    areSizesLocked_ = true;
    entries_.push_back(std::move(entry));
    result.SetInteger(std::exchange(cellCount_, static_cast<int>(count)));
    SetProperty(IconCount, OzrData::OfInteger(cellCount_), false);
    NotifyListeners();
    return true;
}

bool OzrImageList::RemoveAll() {
    entries_.clear();
    cellCount_ = 0;
    mustRebuild_ = true;
    NotifyListeners();
    return true;
}

bool OzrImageList::GetImage(OzrData& index, OzrData& result) {
    if (!Context().ToInteger(index)) return false;
    auto image = NodeRef<OzrObject>::Adopt(Context().Objects().CreateObjectByClassName("Image", {}));
    if (!image) return false;
    static_cast<OzrImage&>(*image).SetSource(*this, index.Integer());
    result = OzrData::OfReference(std::move(image));
    return true;
}

void OzrImageList::BuildImageList() {
    if (std::exchange(mustRebuild_, false)) {
        cells_ = {};
        builtEntries_ = 0;
    }
    if (builtEntries_ == entries_.size()) return;
    const plat::SIZE cell = CellSize();
    if (!cells_) cells_ = plat::OwnedImageList(plat::CreateImageList(cell.cx, cell.cy, IntegerOf(MaskUse)));
    while (cells_ && builtEntries_ < entries_.size()) AddCells(entries_[builtEntries_++]);
}

void OzrImageList::AddCells(const Entry& entry) {
    if (!entry.picture.IsEmpty()) return plat::AddPicture(cells_, entry.picture.Picture(), MaskColor());
    const plat::OwnedIcon icon(plat::GetFileIcon(IconNameOf(entry.fileName), entry.isLarge));
    plat::AddIcon(cells_, icon, MaskColor());
}

void OzrImageList::DrawImage(plat::HDC dc, const plat::RECT& area, int cell) {
    plat::DrawIcon(dc, area, plat::OwnedIcon(plat::GetCellIcon(cells_, cell)));
}
