#include "engine/classes/converters/converters.h"

#include "engine/classes/arrays/byte_values.h"
#include "engine/classes/member_rows.h"
#include "engine/text/base64.h"

namespace {

enum Method : int {
    CloseMethod = 31,
    ReadMethod,
    ReadLineMethod,
    WriteMethod,
    WriteStringMethod,
    ConvertCharset,
    ConvertNothing,
    ConvertLineEnds,
    DecodeBase64,
    EncodeBase64
};

constexpr OzrMethodEntry closeRow = Changes("Close", CloseMethod, "void", {0, 1}, "closesStream");
constexpr OzrMethodEntry readRow = Changes("Read", ReadMethod, "ByteArray", {0, 1}, "count");
constexpr OzrMethodEntry readLineRow = Changes("ReadLine", ReadLineMethod, "String");
constexpr OzrMethodEntry writeRow = Changes("Write", WriteMethod, "void", 1, "value");
constexpr OzrMethodEntry writeStringRow = Changes("WriteString", WriteStringMethod, "void", 1, "text");

// The converters themselves complain about a wrong number of arguments.
constexpr OzrMethodEntry ConvertRow(int id, const char* returnType, const char* arguments) {
    return Changes("Convert", id, returnType, {0, anyNumber}, arguments);
}

} // namespace

const OzrFilterObject::Family OzrConvertObject::family{
    .errors = "CONVERTER",
    .closeMethod = CloseMethod,
    .noWriteMember = 3,
    .noReadMember = 4,
    .wrongOrder = 5,
    .unknownType = 7,
    .endsWithNull = true,
};

std::optional<std::string> OzrConvertObject::Transform(std::string_view bytes) {
    auto converted = Convert(bytes, TextEnd::LastZeros);
    if (!converted) Fail(ConversionFailed);
    return converted;
}

bool OzrConvertObject::ConvertText(std::span<OzrData> arguments, OzrData& result) {
    if (!Context().ToString(arguments[0])) return false;
    const auto converted = Convert(arguments[0].Text(), TextEnd::FirstZero);
    if (!converted) return Fail(ConversionFailed);
    result.SetString(*converted);
    return true;
}

// Character sets.

bool OzrTextConverter::TakeNames(std::span<OzrData> arguments) {
    if (!Context().ToString(arguments[1]) || !Context().ToString(arguments[2])) return false;
    conversion_.emplace(arguments[1].Text(), arguments[2].Text());
    return conversion_->IsSupported() || Fail(UnknownConversion);
}

bool OzrTextConverter::Initialize(std::span<OzrData> arguments) {
    if (arguments.size() != 3) return Fail(WrongArguments);
    return TakeStream(arguments[0]) && TakeNames(arguments);
}

bool OzrTextConverter::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    if (id != ConvertCharset) return OzrConvertObject::CallMethod(id, arguments, result);
    if (arguments.size() != 3) return Fail(WrongArguments);
    return TakeNames(arguments) && ConvertText(arguments, result);
}

std::optional<std::string> OzrTextConverter::Convert(std::string_view bytes, TextEnd end) const {
    return conversion_ ? conversion_->Convert(bytes, end) : std::nullopt;
}

// Nothing.

bool OzrNullConverter::Initialize(std::span<OzrData> arguments) {
    return arguments.size() == 1 ? TakeStream(arguments[0]) : Fail(WrongArguments);
}

bool OzrNullConverter::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    if (id != ConvertNothing) return OzrConvertObject::CallMethod(id, arguments, result);
    return arguments.size() == 1 ? ConvertText(arguments, result) : Fail(WrongArguments);
}

// Line ends.

bool OzrNewLineConverter::TakeMode(OzrData& mode, int error) {
    if (!Context().ToInteger(mode)) return false;
    if (mode.Integer() > static_cast<int32_t>(NewLine::Cr)) return Fail(error);
    mode_ = mode.Integer();
    return true;
}

bool OzrNewLineConverter::Initialize(std::span<OzrData> arguments) {
    if (arguments.size() != 2) return Fail(WrongArguments);
    return TakeStream(arguments[0]) && TakeMode(arguments[1], noStream);
}

bool OzrNewLineConverter::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    if (id != ConvertLineEnds) return OzrConvertObject::CallMethod(id, arguments, result);
    if (arguments.size() != 2) return Fail(WrongArguments);
    return TakeMode(arguments[1], WrongArguments) && ConvertText(arguments, result);
}

std::optional<std::string> OzrNewLineConverter::Convert(std::string_view bytes, TextEnd end) const {
    return ConvertNewLines(bytes, mode_, end);
}

// Base64.

bool OzrBase64Encoder::TakeGroups(std::span<OzrData> arguments) {
    constexpr size_t usual = 18;
    groupsPerLine_ = usual;
    if (arguments.size() < 2) return true;
    if (!Context().ToInteger(arguments[1])) return false;
    groupsPerLine_ = static_cast<size_t>(std::max(arguments[1].Integer(), 0));
    return true;
}

bool OzrBase64Encoder::Initialize(std::span<OzrData> arguments) {
    if (arguments.empty()) return Fail(WrongArguments);
    return TakeStream(arguments[0]) && TakeGroups(arguments);
}

bool OzrBase64Encoder::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    if (id != EncodeBase64) return OzrConvertObject::CallMethod(id, arguments, result);
    if (arguments.empty()) return Fail(WrongArguments);
    return TakeGroups(arguments) && ConvertText(arguments, result);
}

std::optional<std::string> OzrBase64Encoder::Convert(std::string_view bytes, TextEnd) const {
    return Base64Encode(bytes, groupsPerLine_);
}

bool OzrBase64Decoder::Initialize(std::span<OzrData> arguments) {
    return arguments.size() == 1 ? TakeStream(arguments[0]) : Fail(WrongArguments);
}

bool OzrBase64Decoder::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    if (id != DecodeBase64) return OzrConvertObject::CallMethod(id, arguments, result);
    if (arguments.size() != 1) return Fail(WrongArguments);
    OzrData bytes;
    if (!ConvertText(arguments, bytes)) return false;
    if (bytes.Text().empty()) return result.SetNull(), true;
    return MakeByteArray(Context(), bytes.Text(), result);
}

std::optional<std::string> OzrBase64Decoder::Convert(std::string_view bytes, TextEnd) const {
    return Base64Decode(bytes);
}

namespace {

constexpr OzrPropertyEntry properties[] = {
    {.name = "Value", .id = PropertyId::Value},
    {.name = "FileName", .id = 71, .type = OzrDataType::String},
    {.name = "PathName", .id = 72, .type = OzrDataType::String},
};

constexpr OzrMethodEntry decoderMethods[] = {closeRow, readRow, writeRow,
                                             ConvertRow(DecodeBase64, "ByteArray", "text")};
constexpr OzrClassEntry base64Decoder{.name = "Base64Decoder",
                                      .baseClass = "Object",
                                      .factory = MakeObject<OzrBase64Decoder>,
                                      .number = 0,
                                      .properties = properties,
                                      .methods = decoderMethods};

constexpr OzrMethodEntry encoderMethods[] = {
    closeRow, readRow,        readLineRow,
    writeRow, writeStringRow, ConvertRow(EncodeBase64, "String", "text, groupsPerLine")};
constexpr OzrClassEntry base64Encoder{.name = "Base64Encoder",
                                      .baseClass = "Object",
                                      .factory = MakeObject<OzrBase64Encoder>,
                                      .number = 1,
                                      .properties = properties,
                                      .methods = encoderMethods};

constexpr OzrMethodEntry newLineMethods[] = {
    closeRow, readRow,        readLineRow,
    writeRow, writeStringRow, ConvertRow(ConvertLineEnds, "String", "text, mode")};
constexpr OzrConstantEntry newLineConstants[] = {
    {.name = "CODE_CRLF", .integer = static_cast<int32_t>(NewLine::CrLf)},
    {.name = "CODE_LF", .integer = static_cast<int32_t>(NewLine::Lf)},
    {.name = "CODE_CR", .integer = static_cast<int32_t>(NewLine::Cr)}};
constexpr OzrClassEntry newLineConverter{.name = "NewLineConverter",
                                         .baseClass = "Object",
                                         .factory = MakeObject<OzrNewLineConverter>,
                                         .number = 2,
                                         .properties = properties,
                                         .methods = newLineMethods,
                                         .constants = newLineConstants};

constexpr OzrMethodEntry nullMethods[] = {
    closeRow, readRow, readLineRow, writeRow, writeStringRow, ConvertRow(ConvertNothing, "String", "text")};
constexpr OzrClassEntry nullConverter{.name = "NullConverter",
                                      .baseClass = "Object",
                                      .factory = MakeObject<OzrNullConverter>,
                                      .number = 3,
                                      .properties = properties,
                                      .methods = nullMethods};

constexpr OzrMethodEntry textMethods[] = {
    closeRow, readRow,        readLineRow,
    writeRow, writeStringRow, ConvertRow(ConvertCharset, "String", "text, source, target")};
constexpr OzrClassEntry textConverter{.name = "TextConverter",
                                      .baseClass = "Object",
                                      .factory = MakeObject<OzrTextConverter>,
                                      .number = 4,
                                      .properties = properties,
                                      .methods = textMethods};

constexpr const OzrClassEntry* classes[] = {&textConverter, &nullConverter, &newLineConverter, &base64Decoder,
                                            &base64Encoder};

} // namespace

const OzrPackageEntry converterPackage{
    .name = "Converter",
    .kindWord = 0x103,
    .code = 0x500C,
    .messageName = "converter",
    .messageFile = "converter_msg.xml",
    .classes = classes,
};
