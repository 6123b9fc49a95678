// Who is at the other end of a connection inside this machine.
#pragma once

#include <string>

// True also where the system does not tell, as in some containers.
bool IsOfThisUser(const std::string& peerAddress, int peerPort, int ownPort);
