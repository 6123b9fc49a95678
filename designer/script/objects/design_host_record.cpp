#include "designer/script/objects/design_host_record.h"

#include "designer/script/objects/i_ozr_object.h"
#include "designer/script/text/ozr_script_document.h"

const DesignHostRecord& DesignHostRecord::Of(const OzrObject& object) {
    static const DesignHostRecord none;
    const IDesignHost* host = object.Context().DesignHost();
    return host ? static_cast<const DesignHostRecord&>(*host) : none;
}

uint64_t DesignHostRecord::DesignWindow() const {
    return designWindow.id;
}

bool DesignHostRecord::IsDefined(const OzrObject& object) const {
    return !definitions || definitions->FindDefinition(GetNamePath(object));
}
