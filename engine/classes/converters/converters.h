// The classes of the package "Converter": filters for text, line ends and Base64. Each also converts single
// texts with its method Convert, whose settings it keeps.
#pragma once

#include "engine/classes/converters/ozr_filter_object.h"
#include "engine/io/formats/text_conversion.h"

extern const OzrPackageEntry converterPackage;

class OzrConvertObject : public OzrFilterObject {
public:
    OzrConvertObject(IOzrContext& context, const OzrClassDescriptor& itsClass, std::string_view name)
        : OzrFilterObject(context, itsClass, name, family) {}

protected:
    static const Family family;
    enum Error : int { ConversionFailed = 2, UnknownConversion = 8, WrongArguments = 10 };

    virtual std::optional<std::string> Convert(std::string_view bytes, TextEnd end) const = 0;
    std::optional<std::string> Transform(std::string_view bytes) final;
    bool ConvertText(std::span<OzrData> arguments, OzrData& result); // the first one
};

class OzrTextConverter : public OzrConvertObject {
public:
    using OzrConvertObject::OzrConvertObject;
    OzrNode* Clone() const override { return new OzrTextConverter(*this); }
    bool Initialize(std::span<OzrData> arguments) override;
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;

protected:
    std::optional<std::string> Convert(std::string_view bytes, TextEnd end) const override;

private:
    bool TakeNames(std::span<OzrData> arguments);

    std::optional<TextConversion> conversion_;
};

class OzrNullConverter : public OzrConvertObject {
public:
    using OzrConvertObject::OzrConvertObject;
    OzrNode* Clone() const override { return new OzrNullConverter(*this); }
    bool Initialize(std::span<OzrData> arguments) override;
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;

protected:
    std::optional<std::string> Convert(std::string_view bytes, TextEnd) const override {
        return std::string(bytes);
    }
};

class OzrNewLineConverter : public OzrConvertObject {
public:
    using OzrConvertObject::OzrConvertObject;
    OzrNode* Clone() const override { return new OzrNewLineConverter(*this); }
    bool Initialize(std::span<OzrData> arguments) override;
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;

protected:
    std::optional<std::string> Convert(std::string_view bytes, TextEnd end) const override;

private:
    bool TakeMode(OzrData& mode, int error);

    int32_t mode_ = 0;
};

class OzrBase64Encoder : public OzrConvertObject {
public:
    using OzrConvertObject::OzrConvertObject;
    OzrNode* Clone() const override { return new OzrBase64Encoder(*this); }
    bool Initialize(std::span<OzrData> arguments) override;
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;

protected:
    std::optional<std::string> Convert(std::string_view bytes, TextEnd end) const override;

private:
    bool TakeGroups(std::span<OzrData> arguments);

    size_t groupsPerLine_ = 18;
};

class OzrBase64Decoder : public OzrConvertObject {
public:
    using OzrConvertObject::OzrConvertObject;
    OzrNode* Clone() const override { return new OzrBase64Decoder(*this); }
    bool Initialize(std::span<OzrData> arguments) override;
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;

protected:
    std::optional<std::string> Convert(std::string_view bytes, TextEnd end) const override;
};
