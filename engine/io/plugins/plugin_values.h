// Values on their way between scripts and plug-in libraries.
#pragma once

#include "engine/io/plugins/ozr_plugin.h"
#include "engine/vm/context/ozr_context.h"

#include <vector>

// Lets go of what the value holds; it is undefined then.
void FreePluginValue(OzrPluginValue& value);

// Each overwrites the value without freeing what it held. False: there is no memory for it.
bool SetPluginText(OzrPluginValue& value, std::string_view text);
void SetPluginObject(OzrPluginValue& value, OzrObject* object);

// No value for an invalid type.
std::optional<OzrData> PluginValueToData(const OzrPluginValue& value);
// Objects stay objects; texts, numbers and dates keep their type, everything else becomes its text. False
// with an error pending; the value is undefined then.
bool DataToPluginValue(OzrContext& context, OzrData data, OzrPluginValue& value);

// Libraries and native methods read the arguments that a method's row promises without looking. False with an
// error pending, which calls the method by that name.
bool HasEnoughArguments(OzrContext& context, const OzrMethodEntry& method, size_t count,
                        std::string_view name);

// Arguments of one call, freed after it.
class PluginValues {
public:
    explicit PluginValues(size_t count) : values_(count) {}
    ~PluginValues() {
        for (OzrPluginValue& each : values_) FreePluginValue(each);
    }
    PluginValues(const PluginValues&) = delete;
    PluginValues& operator=(const PluginValues&) = delete;

    OzrPluginValue& operator[](size_t at) { return values_[at]; }
    OzrPluginValue* data() { return values_.data(); }

private:
    std::vector<OzrPluginValue> values_;
};
