// Global functions that reach beyond values: the machine, the object tree, the host.
#pragma once

#include "engine/classes/functions/global_call.h"

namespace Environment {

bool Print(GlobalCall& call);
bool Sleep(GlobalCall& call);
bool TickCount(GlobalCall& call);
bool CountObjects(GlobalCall& call);
bool CollectGarbage(GlobalCall& call);
bool SetPalette(GlobalCall& call);
bool OpenLink(GlobalCall& call);
bool CacheDate(GlobalCall& call);

// Handed on to the root object, or to the class of HTTP sessions.
bool DeleteCache(GlobalCall& call);
bool SetBookmark(GlobalCall& call);
bool RemoveBookmark(GlobalCall& call);
bool GetBookmarks(GlobalCall& call);
bool GetHttpSession(GlobalCall& call);
bool FindHttpSession(GlobalCall& call);

} // namespace Environment
