// The class JSONDocument: JSON text as Arrays, and back.
#pragma once

#include "engine/core/object/ozr_object.h"
#include "engine/io/formats/json_text.h"

class OzrjsonDocument : public OzrObject {
public:
    using OzrObject::OzrObject;
    OzrNode* Clone() const override { return new OzrjsonDocument(*this); } // shares the Array
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;

    static OzrObject* BuildLiteral(IOzrContext& context, const OzrLiteralTypeEntry& type,
                                   const OzrData& literal);
    static bool TakeLiteral(IOzrContext& context, const OzrOperatorEntry& entry, OzrObject& document,
                            const OzrData& right, OzrData& result);

protected:
    OzrjsonDocument(const OzrjsonDocument&) = default;

private:
    // Makes a new Array the value; what was read before an error stays in it. None: no Array could be made.
    std::optional<JsonReadResult> ParseJson(std::string_view text);
    bool Parse(std::string_view text); // false with the error pending

    bool Load(const OzrData& source);
    bool Save(const OzrData& target);
    std::optional<std::string> ToText();
};

extern const OzrClassEntry jsonDocumentClass;
