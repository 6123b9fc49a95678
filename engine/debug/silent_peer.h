#pragma once

// Ends a debug link over TCP when nothing has come from the other machine for two minutes, not even from its
// system: it is off, or out of the network's reach. Else a stopped application would wait for it for ever.
void NoticeSilentPeer(int socket);
