// An object of a plug-in's class: what it does lies in the library.
#pragma once

#include "engine/io/plugins/plugin_class.h"

class OzrPluginObject : public OzrObject {
public:
    OzrPluginObject(IOzrContext& context, const OzrClassDescriptor& itsClass, std::string_view name);
    ~OzrPluginObject() override { LeaveLibrary(); }

    bool Initialize(std::span<OzrData> arguments) override;
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;
    bool ReadProperty(int id, OzrData& value) override;
    bool SetProperty(int id, const OzrData& value, bool notify) override;
    void ForgetNodes() override;

    uintptr_t instance = 0; // the library's own

private:
    friend OzrObject* CreatePluginObject(IOzrContext& context, const OzrClassDescriptor& itsClass,
                                         std::string_view name);

    void LeaveLibrary();
    bool LibraryHasProperty(int id) const { return isInLibrary_ && id >= OZR_FIRST_ID; }
    bool LibraryHasMethod(int id) const;

    const PluginClass& plugin_;
    bool isInLibrary_ = false; // its create has seen the object; else the state that it relies on is missing
};

// Null with an error pending when the library refuses. Only the run edition tells the library of its objects;
// in the others their properties are plain values, and their methods do nothing.
OzrObject* CreatePluginObject(IOzrContext& context, const OzrClassDescriptor& itsClass,
                              std::string_view name);
