#include "engine/vm/events/ozr_trigger.h"

#include "engine/core/object/ozr_object.h"
#include "engine/text/ignore_case.h"

#include <algorithm>

std::string PathKey(const OzrObject& object) {
    return LowerCase(object.GetPath());
}

static uint32_t HashOfLastName(std::string_view path) {
    return HashName(path.substr(path.rfind('.') + 1));
}

void DependencyTable::Add(const std::string& path, Reader reader) {
    std::vector<Reader>& readers = readers_[path];
    if (readers.empty()) lastNames_[HashOfLastName(path)]++;
    readers.push_back(reader);
}

bool DependencyTable::MayBeRead(const OzrObject& object) const {
    return lastNames_.contains(HashOfLastName(object.Name()));
}

void DependencyTable::Remove(const std::string& path, const OzrTrigger& binding) {
    const auto found = readers_.find(path);
    if (found == readers_.end()) return;
    std::erase_if(found->second, [&](const Reader& each) { return each.binding == &binding; });
    if (!found->second.empty()) return;
    if (const uint32_t name = HashOfLastName(path); --lastNames_[name] == 0) lastNames_.erase(name);
    readers_.erase(found);
}

void DependencyTable::ForEach(const std::string& path, int property,
                              const std::function<void(OzrTrigger&)>& visit) const {
    if (property != IOzrBindings::AllProperties) {
        const auto found = readers_.find(path);
        if (found == readers_.end()) return;
        for (const Reader& each : found->second)
            if (each.property == property) visit(*each.binding);
        return;
    }
    for (auto each = readers_.lower_bound(path); each != readers_.end() && each->first.starts_with(path);
         ++each)
        for (const Reader& reader : each->second) visit(*reader.binding);
}

OzrTrigger::OzrTrigger(OzrObject& itsOwner, OzrObject& itsTarget, int itsProperty, OzrData itsCode,
                       std::shared_ptr<const OzrvmSymbolTable> itsSymbols, std::string url)
    : owner(&itsOwner),
      target(&itsTarget),
      property(itsProperty),
      targetPath(PathKey(itsTarget)),
      code(std::move(itsCode)),
      symbols(std::move(itsSymbols)),
      sourceUrl(std::move(url)) {}

OzrTrigger::~OzrTrigger() {
    ForgetDependencies();
}

bool OzrTrigger::RecordDependency(const OzrData& value) {
    if (isRunning) return true;
    const bool names = value.IsReference(ReferenceKind::Object) || value.IsReference(ReferenceKind::Property);
    if (!names || !value.Node()) {
        isComplete = false;
        return true;
    }
    OzrObject& object = *AsObject(value.Node());
    if (&object == target && value.Index() == property) {
        object.Context().Errors().SetError("OZR", 354, {target->GetPath()});
        return false;
    }
    const std::string path = PathKey(object);
    if (Knows(path, value.Index())) return true;
    if (!object.OnBindingDependency(*this, value.Index())) return false;
    Add(path, value.Index());
    return true;
}

// The objects that serve the global functions and the classes' static methods never change.
bool OzrTrigger::AddDependency(OzrObject& object, int dependency) {
    const OzrObject* global = object.Context().Global();
    if (global && &object != global && object.ParentObject() != global) Add(PathKey(object), dependency);
    return true;
}

bool OzrTrigger::Knows(std::string_view path, int dependency) const {
    return std::any_of(dependencies_.begin(), dependencies_.end(), [&](const Dependency& each) {
        return each.property == dependency && each.path == path;
    });
}

// Methods report what they read at every run.
void OzrTrigger::Add(std::string path, int dependency) {
    if (Knows(path, dependency)) return;
    if (table_) table_->Add(path, {this, dependency});
    dependencies_.push_back({std::move(path), dependency});
}

void OzrTrigger::ForgetDependencies() {
    if (table_)
        for (const Dependency& each : dependencies_) table_->Remove(each.path, *this);
    dependencies_.clear();
}

void OzrTrigger::EnterInto(DependencyTable& table) {
    table_ = &table;
    for (const Dependency& each : dependencies_) table.Add(each.path, {this, each.property});
}

bool OzrTrigger::DependsOn(const std::string& pathKey, int wanted) const {
    return std::any_of(dependencies_.begin(), dependencies_.end(), [&](const Dependency& each) {
        return (wanted == IOzrBindings::AllProperties || each.property == wanted) && each.path == pathKey;
    });
}
