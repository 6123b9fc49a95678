#include "engine/classes/documents/document_sources.h"

#include "engine/classes/files/ozr_file_object.h"
#include "engine/core/object/silent_attempt.h"
#include "engine/net/http/body_text.h"
#include "engine/net/loader/package_loader.h"
#include "engine/text/encoding_names.h"
#include "platform/base/text/codepage.h"

#include <algorithm>

namespace {

// Scripts add lines in Shift_JIS to files that others have begun in UTF-8.
std::string TextOfMarkedLines(std::string_view bytes) {
    const bool isWhole = plat::IsValidUtf8(bytes);
    std::string text;
    while (!bytes.empty()) {
        const std::string_view line = bytes.substr(0, std::min(bytes.find('\n'), bytes.size() - 1) + 1);
        const bool isUtf8 = isWhole || IsRatherUtf8(line);
        text += isUtf8 ? plat::NarrowFromUtf8(line) : std::string(line);
        bytes.remove_prefix(line.size());
    }
    return text;
}

} // namespace

DocumentStream::DocumentStream(IOzrContext& context, OzrData argument) {
    {
        const SilentAttempt attempt(context.Errors());
        context.ResolveReference(argument);
    }
    OzrObject* object = argument.IsReference(ReferenceKind::Object) ? AsObject(argument.Node()) : nullptr;
    if (object && !object->IsDeleted() && !object->Class().IsFunction()) object_ = NodeRef(object);
}

const OzrMethodEntry* FindStreamMethod(const OzrObject& stream, const char* name, int arguments) {
    const OzrMethodEntry* method = stream.Class().FindMethod(name);
    return method && method->minArguments == arguments ? method : nullptr;
}

bool DocumentStream::Read(const OzrMethodEntry& method, std::optional<std::string>& text) {
    OzrData read;
    text.reset();
    if (!object_->CallMethod(method.id, {}, read)) return false;
    if (read.IsNull()) return true;
    if (!object_->Context().ToString(read)) return false;
    text = read.Text();
    return true;
}

bool DocumentStream::Write(const OzrMethodEntry& method, std::string_view text) {
    OzrData argument = OzrData::OfText(text), ignored;
    return object_->CallMethod(method.id, {&argument, 1}, ignored);
}

bool DocumentStream::Finish() {
    return OzrFileObject::WriteThrough(*object_);
}

std::string TextOfBytes(std::string bytes) {
    constexpr size_t lengthOfUtf8Mark = 3;
    switch (EncodingOfMark(bytes)) {
    case encodingPlain: return bytes;
    case encodingUtf8: return TextOfMarkedLines(std::string_view(bytes).substr(lengthOfUtf8Mark));
    default: return TextOfBody(bytes, {});
    }
}

std::string FetchedDocument::Text() const {
    return TextOfBody(bytes, charset);
}

std::optional<FetchedDocument> FetchDocument(OzrObject& document, std::span<OzrData> arguments) {
    OzrContext& context = ContextOf(document);
    OzrPackageLoader* loader = OzrPackageLoader::Of(context);
    if (!loader) {
        OzrData ignored; // says that there is no communication
        context.CallContextMethod(document, MethodId::Get, arguments, ignored);
        return {};
    }
    const auto request = loader->RequestFor(document, arguments);
    auto file = request ? loader->requests.Execute(*request) : std::nullopt;
    if (!file) return {};
    return FetchedDocument{std::move(file->body), file->GetContentTypeCharset()};
}

LiteralBlock::LiteralBlock(const OzrData& literal) {
    size_t offset = 0;
    literal.ReadValueAt(offset); // the tag
    for (int32_t left = literal.ReadValueAt(offset).ToInteger(); left > 0; left--)
        names.emplace_back(literal.ReadValueAt(offset).Text());
    text = literal.ReadValueAt(offset).Text();
}
