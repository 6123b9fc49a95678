// The class String: a text with the methods that scripts call on it.
#pragma once

#include "engine/classes/strings/text_units.h"
#include "engine/core/object/ozr_object.h"

extern const OzrClassEntry stringClass;

class OzrStringObject : public OzrObject {
public:
    using OzrObject::OzrObject;
    OzrNode* Clone() const override { return new OzrStringObject(*this); }
    bool Initialize(std::span<OzrData> arguments) override;
    bool ReadProperty(int id, OzrData& value) override;
    bool OnBindingDependency(OzrTrigger& binding, int property) override;
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;

private:
    const OzrData& Value();
    TextUnits Text();
    TextUnits Text(const OzrData& text, WideText& wide);
    bool Store(std::string_view text, OzrData& result);
    bool Join(std::span<OzrData> texts);
    bool MakeFromCodes(std::span<OzrData> codes, OzrData& result);
    bool RefuseRange();
    bool Append(std::span<OzrData> texts, OzrData& result);
    bool Find(std::span<OzrData> arguments, bool fromEnd, OzrData& result);
    bool TakePart(std::span<OzrData> positions, bool countsFromEnd, OzrData& result);
    bool ReplaceAll(std::span<OzrData> arguments, OzrData& result);
    template <char (*change)(char)>
    bool ChangeCase(OzrData& result);
    bool SplitAt(std::span<OzrData> arguments, OzrData& result);
    static std::vector<std::string_view> SplitText(std::string_view text, std::string_view separator,
                                                   int limit);

    WideText wide_; // kept while the same text is asked again
};
