#include "engine/display/picture/ozr_image.h"

#include "engine/classes/errors/ext_errors.h"
#include "engine/classes/member_rows.h"
#include "engine/display/picture/ozr_image_list.h"
#include "engine/net/loader/ozr_request_loader.h"

namespace {

constexpr OzrPropertyEntry properties[] = {
    ReadOnly("Width", PropertyId::Width, OzrDataType::Integer),
    ReadOnly("Height", PropertyId::Height, OzrDataType::Integer),
};

// The last three belong to other devices.
constexpr OzrMethodEntry methods[] = {
    Changes("LoadImage", 81, "void", 1, "source"),
    Changes("RemoveImage", 91, "void"),
    Changes("Rotate", 141, "void", 1, "angle"),
    Reads("Save", 153, "void", {2, anyNumber}, "file, format"),
    Reads("GetInformation", 432, "void", {1, anyNumber}, "kind"),
};

constexpr OzrConstantEntry constants[] = {
    {.name = "deg90", .integer = 0},      {.name = "deg180", .integer = 1},
    {.name = "deg270", .integer = 2},     {.name = "FORMAT_JPEG", .integer = 1},
    {.name = "FORMAT_PNG", .integer = 2}, {.name = "INFO_LUMINANCE", .integer = 1},
};

} // namespace

const OzrClassEntry imageClass{
    .name = "Image",
    .flags = {.attachable = true, .inForms = true},
    .baseClass = "Object",
    .factory = MakeObject<OzrImage>,
    .properties = properties,
    .methods = methods,
    .constants = constants,
};

ImageLink::ImageLink(OzrImage* image, Listener listener)
    : image_(image), listener_(std::make_shared<Listener>(std::move(listener))) {
    if (image) image->AddListener(listener_);
}

// Those that have gone are forgotten when the list is full, and it then has room for as many again as stay.
void OzrImageData::AddListener(std::weak_ptr<ImageLink::Listener> listener) {
    if (listeners_.size() == listeners_.capacity()) {
        std::erase_if(listeners_, [](const auto& each) { return each.expired(); });
        listeners_.reserve(2 * listeners_.size());
    }
    listeners_.push_back(std::move(listener));
}

bool OzrImageData::NotifyListeners() {
    const auto listeners = listeners_; // they may come and go meanwhile
    for (const auto& each : listeners)
        if (const auto listener = each.lock(); listener && *listener && !(*listener)()) return false;
    return true;
}

OzrImage* OzrImage::Of(const OzrData& value) {
    return value.IsReference(ReferenceKind::Object) ? dynamic_cast<OzrImage*>(value.Node()) : nullptr;
}

bool OzrImage::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    switch (id) {
    case LoadImageMethod: return LoadImage(arguments[0]);
    case RemoveImageMethod: return RemoveImage();
    default: return OzrImageData::CallMethod(id, arguments, result);
    }
}

void OzrImage::ReleaseReferences() {
    list_.Reset();
    OzrImageData::ReleaseReferences();
}

bool OzrImage::Refuse(int error, MessageArguments arguments) {
    Context().Errors().SetError("EXT", error, arguments);
    return false;
}

std::optional<std::string> OzrImage::ReadObject(OzrObject& source, const char* caller) {
    if (source.Class().IsFunction()) return Refuse(ExtErrors::InvalidReference, {caller}), std::nullopt;
    const OzrMethodEntry* read = source.Class().FindMethod("Read");
    if (!read || read->minArguments > 0)
        return Refuse(ExtErrors::CannotBeRead, {source.Name(), source.Class().Name()}), std::nullopt;
    OzrData bytes;
    if (!source.CallMethod(read->id, {}, bytes) || bytes.IsNull() || !Context().ToString(bytes)) return {};
    return std::string(bytes.Text());
}

std::optional<LoadedFile> OzrImage::LoadFromUrl(std::string_view url) {
    OzrContext& context = ContextOf(*this);
    OzrRequestLoader* loader = OzrRequestLoader::Of(context);
    if (url.empty() || !loader) return Refuse(ExtErrors::IllegalArgument, {"Image: URL"}), std::nullopt;
    context.PostStatus(ShellStatus::Request, ShellStatus::Begin, 0);
    std::optional<LoadedFile> file = loader->FetchUrlData(OzrRequestLoader::ParseUrl(url));
    context.PostStatus(ShellStatus::Request, ShellStatus::End, 0);
    return file;
}

std::optional<DibImage> OzrImage::Decode(OzrData source, const char* caller) {
    std::optional<std::string> bytes;
    std::optional<LoadedFile> file;
    if (!Context().ResolveReference(source)) return {};
    if (source.IsReference(ReferenceKind::Object) && source.Node()) {
        bytes = ReadObject(*AsObject(source.Node()), caller);
    } else if (Context().ToString(source)) {
        file = LoadFromUrl(source.Text());
        if (file) bytes = std::move(file->body);
    }
    if (!bytes) return {};
    DibImage picture;
    // The designer answers with nothing, and tells so, where only a run can fetch the picture.
    const bool isMissing = bytes->empty() && Context().Classes().GetEdition() == Edition::Design;
    if (picture.LoadMemory(*bytes) || isMissing) return picture;
    if (file) OzrRequestLoader::Of(ContextOf(*this))->cache.MarkUseless(*file);
    return Refuse(ExtErrors::UnknownImage), std::nullopt;
}

bool OzrImage::LoadImage(const OzrData& source) {
    const std::optional<DibImage> picture = Decode(source, "Image: LoadImage");
    if (!picture) return false;
    loaded_ = {*picture, {}};
    list_.Reset();
    TellSize(picture->Size());
    NotifyListeners();
    return true;
}

bool OzrImage::RemoveImage() {
    loaded_ = {};
    list_.Reset();
    NotifyListeners();
    TellSize({});
    return true;
}

void OzrImage::SetSource(OzrImageList& list, int cell) {
    loaded_ = {{}, cell};
    list_ = ImageLink(&list, [this] { return NotifyListeners(), true; });
    TellSize(list.GetImageSize());
}

// Bindings hear of it on either thread.
void OzrImage::TellSize(plat::SIZE size) {
    const bool isFromView = !Context().IsOnVmThread();
    SetProperty(PropertyId::Width, OzrData::OfInteger(size.cx), isFromView);
    SetProperty(PropertyId::Height, OzrData::OfInteger(size.cy), isFromView);
}

void OzrImage::Prepare() {
    shown_ = loaded_;
    if (list_) list_->Prepare();
    TellSize(GetImageSize());
}

plat::SIZE OzrImage::GetImageSize() {
    return shown_.cell && list_ ? list_->GetImageSize() : shown_.picture.Size();
}

void OzrImage::Draw(plat::HDC dc, const plat::RECT& area) {
    if (shown_.cell && list_)
        return static_cast<OzrImageList*>(list_.get())->DrawImage(dc, area, *shown_.cell);
    shown_.picture.Draw(dc, area);
}
