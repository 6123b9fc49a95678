// The language of all contexts that the designer runs, with the help texts of the built-in packages.
#pragma once

#include "engine/lang/package_descriptions.h"

class OzrLangContextD : public OzrLangContext {
public:
    // Both live as long as the program.
    static const OzrLangContextD& OfUser();
    static const OzrLangContextD& Of(int languageId);

    // Read when first asked for.
    const PackageDescriptions& DescriptionsOf(const std::string& builtInPackage) const;

private:
    explicit OzrLangContextD(int languageId) { Load("lang", languageId); }

    mutable std::mutex descriptionsLock_;
    mutable std::map<std::string, PackageDescriptions> descriptions_;
};
