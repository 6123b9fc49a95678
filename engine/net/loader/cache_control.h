// Fills and cleans the host's cache for a controlling program, without running an application. What is to be
// done stands in a file:
//     + /home/a/menu.ozr http://server/menu.ozr Wed Jan  2 02:03:55 1980
//     - http://server/old/*
#pragma once

#include <string>

class OzrContext;

// The controlling program's ends, which stay its own.
struct CacheControlChannel {
    int output = -1;       // takes the reports: a 32-bit length, then the text
    int reported = -1;     // an event that is set after each report
    int acknowledged = -1; // and one that says that it was read
};

// False at the first line that fails; the last report then tells why.
bool RunCacheControl(OzrContext& context, const std::string& controlFile, const CacheControlChannel& channel);
