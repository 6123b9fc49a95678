// A script that declares a package. Its tree shows the definitions of the text, not the objects of the run:
// what a class declares exists only once somebody makes an object of it.
#pragma once

#include "designer/script/run/edited_script.h"

class EditedPackage : public EditedScript {
public:
    using EditedScript::EditedScript;

    OzrObject* GetRootObject() override { return IsRunning() ? nullptr : viewRoot_.get(); }

private:
    void OnContextClosing() override { viewRoot_ = {}; }
    void OnTextRan() override;

    const OzrClassDescriptor* ClassToShow(const Definition& definition) const;
    const Definition* FindUnknownObject(const Definition& definition) const;
    void BuildPackageView(const Definition& definition, OzrObject& parent);

    NodeRef<OzrObject> viewRoot_;
};
