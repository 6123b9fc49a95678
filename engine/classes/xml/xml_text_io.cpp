#include "engine/classes/xml/xml_text_io.h"

#include "engine/classes/documents/document_sources.h"
#include "engine/classes/files/ozr_file_object.h"
#include "engine/classes/http/ozr_web_response_object.h"
#include "engine/text/half_characters.h"
#include "engine/text/ignore_case.h"
#include "engine/text/japanese_codes.h"
#include "engine/text/text_encoding.h"
#include "platform/base/text/codepage.h"
#include "xml/text/xml_parser.h"

#include <algorithm>

namespace {

// Anything but a function can be read from or written to when it has the method.
OzrObject& StreamOf(const OzrData& value, int error) {
    OzrObject* object = value.IsReference(ReferenceKind::Object) ? AsObject(value.Node()) : nullptr;
    if (!object || object->Class().IsFunction()) throw XmlError{error};
    return *object;
}

const OzrMethodEntry& RequireMethod(const OzrObject& object, const char* name, int argumentCount, int error) {
    if (const OzrMethodEntry* method = FindStreamMethod(object, name, argumentCount)) return *method;
    throw XmlError{error, object.Class().Name(), object.Name()};
}

// False when the method fails. Null is the end. What a server has answered gives lines without their ends.
bool ReadAll(OzrObject& source, const OzrMethodEntry& method, bool inPieces, std::string& text) {
    const bool hasBareLines = inPieces && dynamic_cast<const OzrWebResponseObject*>(&source);
    do {
        OzrData piece;
        if (!source.CallMethod(method.id, {}, piece)) return false;
        if (piece.IsNull()) return true;
        if (!source.Context().ToString(piece)) return false;
        text += piece.Text();
        if (hasBareLines) text += '\n';
    } while (inPieces);
    return true;
}

// Where the source says that it is.
std::string UrlOf(OzrObject& source) {
    for (const auto& [name, scheme] : {std::pair("URL", ""), std::pair("PathName", "file:")}) {
        const OzrPropertyEntry* property = source.Class().FindProperty(name);
        OzrData value;
        if (property && source.GetProperty(property->id, value)) return scheme + value.GetText();
    }
    return {};
}

std::string Utf8Of(std::string_view text) {
    return plat::Utf8FromNarrow(text);
}

bool DeclaresEncoding(std::string_view text) {
    const std::string_view start = text.substr(std::min(text.find('<'), text.size()));
    return start.starts_with("<?xml") && start.substr(0, start.find("?>")).find("encoding") != start.npos;
}

// The parser knows no encoding whose bytes mean this or that after a shift.
std::string WithoutShifts(std::string markup) {
    constexpr std::string_view shifting = "ISO-2022-JP", native = "Shift_JIS";
    if (!DeclaresEncoding(markup)) return markup;
    const std::string declaration = LowerCase(markup.substr(0, markup.find("?>")));
    const size_t name = declaration.find(LowerCase(std::string(shifting)));
    if (name == declaration.npos) return markup;
    markup.replace(name, shifting.size(), native);
    return JisToSjis(markup);
}

// Others have numerals and kanji in EUC-JP where some of a company's own characters would stand, and those
// are read from there, too. References replace these, and stand outside of CDATA sections.
std::string EucOf(std::string_view markup) {
    constexpr std::string_view firstTaken = "\xF7\x93", lastTaken = "\xF7\xFC";
    if (markup.find(firstTaken[0]) == markup.npos) return SjisToEuc(markup);
    std::string mended;
    bool isInSection = false;
    for (size_t at = 0; at < markup.size();) {
        if (markup.substr(at).starts_with(isInSection ? "]]>" : "<![CDATA[")) isInSection = !isInSection;
        const std::string_view character =
            markup.substr(at, plat::IsLeadByte(static_cast<unsigned char>(markup[at])) ? 2 : 1);
        at += character.size();
        if (character.size() < 2 || character < firstTaken || character > lastTaken) {
            mended += character;
            continue;
        }
        const std::string reference = "&#" + std::to_string(plat::FromNarrow(character).at(0)) + ";";
        mended += isInSection ? "]]>" + reference + "<![CDATA[" : reference;
    }
    return SjisToEuc(mended);
}

struct Encoding {
    std::string_view name;
    std::string (*convert)(std::string_view text); // null: as it is
};
constexpr Encoding encodings[] = {
    {"UTF-8", Utf8Of}, {"utf-8", Utf8Of},          {"Shift_JIS", nullptr},     {"EUC-JP", EucOf},
    {"euc-jp", EucOf}, {"ISO-2022-JP", SjisToJis}, {"iso-2022-jp", SjisToJis},
};

const Encoding& FindEncoding(const std::string& name) {
    for (const Encoding& each : encodings)
        if (each.name == name) return each;
    throw XmlError{XmlError::UnknownEncoding, name};
}

std::string Encode(const xmlDocument& document, const std::optional<std::string>& name) {
    const Encoding* encoding = name ? &FindEncoding(*name) : nullptr;
    if (!encoding || !encoding->convert) return document.GetXML();
    // A value that a script has converted is no text here, and must not take markup along.
    return encoding->convert("<?xml version=\"1.0\" encoding=\"" + *name + "\"?>\r\n" +
                             MendHalfCharacters(document.GetContentXML()));
}

} // namespace

xmlRef<xmlDocument> ParseXmlText(std::string_view text) {
    const size_t start = text.find('<');
    if (start == text.npos) throw XmlError{XmlError::NoText};
    // The mark wins over what is declared. The parser goes by it, too.
    constexpr std::string_view mark = "\xEF\xBB\xBF";
    std::string markup(text.substr(start));
    markup = text.starts_with(mark) ? std::string(mark) + markup : WithoutShifts(std::move(markup));
    xmlTextReader reader(markup.c_str());
    xmlParser parser;
    parser.memory.emplace();
    parser.restoresControls = true;
    if (!parser.Parse(reader)) throw XmlError{XmlError::NotParsed, parser.errorCode(), parser.GetErrorText()};
    return xmlAdopt(parser.DetachDocument());
}

xmlRef<xmlDocument> ParseScriptText(std::string_view text) {
    const bool isNarrow = !DeclaresEncoding(text) && !IsRatherUtf8(text);
    return isNarrow ? ParseXmlText(Utf8Of(text)) : ParseXmlText(text);
}

xmlRef<xmlDocument> ParseXmlLiteral(IOzrContext& context, std::string_view text) {
    auto document = DeclaresEncoding(text) ? ParseXmlText(text) : ParseXmlText(Utf8Of(text));
    document->documentURI = context.CurrentPosition().url;
    return document;
}

xmlRef<xmlDocument> ParseScriptXml(IOzrContext& context, std::string_view text) {
    auto document = ParseScriptText(text);
    document->documentURI = context.CurrentPosition().url;
    return document;
}

xmlRef<xmlDocument> LoadXml(const OzrData& source, bool atOnce) {
    const NodeRef<OzrObject> object(&StreamOf(source, XmlError::NoReader));
    const OzrMethodEntry* whole = atOnce ? FindStreamMethod(*object, "Read", 0) : nullptr;
    const OzrMethodEntry& method =
        whole ? *whole : RequireMethod(*object, "ReadLine", 0, XmlError::NoReadLine);
    std::string text;
    if (!ReadAll(*object, method, !whole, text)) return {};
    const std::string url = UrlOf(*object);
    auto document = ParseXmlText(text);
    document->documentURI = url;
    return document;
}

bool SaveXml(const xmlDocument& document, const OzrData& target, const std::optional<std::string>& encoding) {
    const NodeRef<OzrObject> object(&StreamOf(target, XmlError::NoWriter));
    const OzrMethodEntry& method = RequireMethod(*object, "WriteString", 1, XmlError::NoWriteString);
    OzrData text = OzrData::OfText(Encode(document, encoding)), ignored;
    return object->CallMethod(method.id, {&text, 1}, ignored) && OzrFileObject::WriteThrough(*object);
}
