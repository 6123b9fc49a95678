// The classes of a context that the designer runs: their objects are the design-time variants.
#pragma once

#include "engine/core/classes/ozr_class_manager.h"

// The runtime that a project is made for.
struct RuntimeTarget {
    uint16_t apiWord = 0x452;
    bool isCompatibleMode = false; // counts for the codes with bit 14 only

    bool operator==(const RuntimeTarget&) const = default;
};

class OzrClassManagerD : public OzrClassManager {
public:
    explicit OzrClassManagerD(RuntimeTarget target);

    OzrClassDescriptor& RegisterClass(const OzrPackageDescriptor& package,
                                      std::unique_ptr<OzrClassDescriptor> added) override;

    const OzrClassCatalog& Catalog() const { return *builtIn_; }

private:
    OzrClassManagerD(std::shared_ptr<const OzrClassCatalog> catalog, RuntimeTarget target);

    const std::shared_ptr<const OzrClassCatalog> builtIn_;
};
