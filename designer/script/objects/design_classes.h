// The packages of the design edition, and the factories that make design-time objects of their classes.
#pragma once

#include "engine/core/classes/ozr_class_catalog.h"

std::span<const OzrPackageEntry* const> DesignPackages();
std::span<const OzrClassCatalog::Override> DesignFactories();

OzrObject* CreatePluginObjectD(IOzrContext& context, const OzrClassDescriptor& itsClass,
                               std::string_view name);

// The two classes of the package "Designer". They show a package's definitions, and no script can name them.
const OzrClassDescriptor& PackageObjectClass();
const OzrClassDescriptor& ClassObjectClass();

// The shares of the sources on this shelf in the table above.
std::span<const OzrClassCatalog::Override> PlainObjectFactories();
std::span<const OzrClassCatalog::Override> WindowFactories();
std::span<const OzrClassCatalog::Override> ControlFactories();
std::span<const OzrClassCatalog::Override> GridFactories();
