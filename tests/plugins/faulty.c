/* A plug-in that must be refused; how it is built says why. */
#include "ozr_plugin.h"

#include <stddef.h>

static OzrPluginBool Create(OzrPluginApi* api, OzrObject* object) {
    (void)api, (void)object;
    return 0;
}

static const OzrPluginPropertyRow properties[] = {{10000, "ANSWER", OZR_INTEGER, CONSTANT_FLAGS},
                                                  {-1, NULL, 0, 0}};
static const OzrPluginEventRow events[] = {{5, "Done", "OnDone"}, {6, "Begun", "OnBegun"}, {-1, NULL, NULL}};
static const OzrPluginClass itsClass = {CLASS_NAME, 0,    properties, NULL, events,
                                        Create,     NULL, NULL,       NULL, NULL};

const OzrPluginInfo* GetPluginInfo(void) {
    static const OzrPluginInfo info = {VERSION, 0, 1, &itsClass};
    return &info;
}
