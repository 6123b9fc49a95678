// Brings the views up to date while a script waits for just that: syncObject().
#pragma once

class OzrObject;

// On the user-interface thread, under the context's lock. What is deleted loses its windows, but stays in the
// tree until the script has ended, since that may still hold on to it.
bool SyncViewsEarly(OzrObject& root);
