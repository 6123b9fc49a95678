// Typesetter: collects text in the styles that its properties have at the time, and sets it into SVG pages.
#pragma once

#include "engine/core/object/ozr_object.h"
#include "engine/display/print/page_setter.h"

extern const OzrPackageEntry typesetterPackage;

class OzrTypesetter : public OzrObject {
public:
    using OzrObject::OzrObject;

    OzrNode* Clone() const override { return new OzrTypesetter(*this); }
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;

protected:
    OzrTypesetter(const OzrTypesetter&) = default;

private:
    bool AddText(OzrData& text);
    bool Typeset(OzrData& result);

    double NumberOf(int id);
    TypesetStyle ReadStyle();
    PageSettings ReadSettings();

    std::string text_;
    std::vector<TypesetStyleRun> runs_;
};
