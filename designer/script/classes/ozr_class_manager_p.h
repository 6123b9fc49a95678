// A project's class model: every class that its scripts can use, with help texts, keywords and the class
// tree. It never changes once it is built; the project builds the next one beside it, and users hold it by
// count. Its texts are UTF-8. Member tables of descriptors hold only what exists for the project's target.
#pragma once

#include "designer/script/classes/naming_rules.h"
#include "designer/script/classes/ozr_class_manager_d.h"
#include "designer/script/classes/ozr_lang_context_d.h"

class OzrContext;
class OzrClassManagerP;
using ClassModel = std::shared_ptr<const OzrClassManagerP>;

// What the designer knows of a class besides its descriptor.
struct ClassInfo {
    std::string description;
    std::string helpUrl;  // of an archive's or a plug-in's class
    std::string iconName; // "class-label": by its built-in class, or "class-plugin"
    bool isShown = false; // in the palette and the dialogs that insert objects
    bool createsChildren = true;
    bool ignoresSize = false;
};

// One row of the class tree.
struct CLSDATA {
    int level = 0; // from 1
    std::string name, description, iconName;
    const OzrClassDescriptor* descriptor = nullptr;
};

class OzrClassManagerP : public OzrClassManagerD {
public:
    // With the built-in classes alone.
    static ClassModel BuiltIn(RuntimeTarget target,
                              const OzrLangContextD& language = OzrLangContextD::OfUser());

    // In lower case, with a blank between two.
    struct Keywords {
        std::string classes, properties, constants, events, methods;
    };
    const Keywords& GetKeywords() const { return keywords_; }
    std::vector<const OzrConstantEntry*> GlobalConstants() const; // the codes of events last
    std::string GetWordTip(std::string_view word) const; // numbered lines; empty when nothing is so named

    // These go by the class's name, so descriptors of any context will do. A member without a text has its
    // base's; a method's begins with its prototype and a line feed.
    ClassInfo InfoOf(const OzrClassDescriptor& described) const;
    std::string DescriptionOf(const OzrClassDescriptor& owner, const OzrPropertyEntry& property) const;
    std::string DescriptionOf(const OzrClassDescriptor& owner, const OzrMethodEntry& method) const;
    std::string DescriptionOf(const OzrClassDescriptor& owner, const OzrEventEntry& event) const;
    // The class whose help tells of the property or event: the owner or one of its bases.
    const OzrClassDescriptor& DescribedAt(const OzrClassDescriptor& owner, std::string_view member) const;
    std::string DescriptionOfCommon(std::string_view member) const; // Name, length, insert and their like
    std::string DescriptionOf(const OzrPackageDescriptor& package) const;
    std::string HelpUrlOf(const OzrPackageDescriptor& package) const;
    // The prefixes that archives ask for; a project's own rules go before them.
    const NamingRules& Naming() const { return naming_; }

    // Bases before what derives from them.
    const std::vector<CLSDATA>& CollectAllClassData() const { return tree_; }
    std::vector<CLSDATA> CollectClassData(const OzrClassDescriptor& top) const; // it has level 1

    // For whoever builds one: run the imports in a context on it, end the context, build the lists.
    OzrClassManagerP(RuntimeTarget target, const OzrLangContextD& language);
    void FetchWith(OzrContext* context) { fetching_ = context; }
    std::string TakeMessages() { return std::exchange(messages_, {}); }
    void BuildKeywordLists();

    OzrPackageDescriptor& RegisterPackage(std::unique_ptr<OzrPackageDescriptor> package) override;
    OzrClassDescriptor& RegisterClass(const OzrPackageDescriptor& package,
                                      std::unique_ptr<OzrClassDescriptor> added) override;
    void UnloadPackages() override; // the code goes, the descriptors stay
    void LoadProjectReferences(std::string_view archiveUrl, const void* manifest) override;

private:
    const PackageDescriptions* DescriptionsOf(const OzrPackageDescriptor& package) const;
    std::string Describe(const OzrClassDescriptor& owner, PackageDescriptions::Member kind,
                         std::string_view name, bool isOverload = false) const;
    void ReadDefinition(const OzrClassDescriptor& added, const xmlNode& element, ClassInfo& info);
    void AddTips(const OzrClassDescriptor& owner, const NameKey& word, std::vector<std::string>& tips) const;
    void BuildClassTree();

    const OzrLangContextD& language_;
    Keywords keywords_;
    std::vector<CLSDATA> tree_;
    NamingRules naming_;
    std::vector<xmlRef<xmlDocument>> documents_;              // that describe the packages of archives
    std::map<std::string, PackageDescriptions> descriptions_; // of added packages
    std::map<std::string, ClassInfo> infos_;                  // of added classes

    OzrContext* fetching_ = nullptr;
    std::vector<OzrClassDescriptor*> added_;
    std::string messages_;
};
