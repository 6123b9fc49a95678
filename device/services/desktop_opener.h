// Hands documents, folders and links to the programs that the user's desktop has for them.
#pragma once

#include <string>

// Whether opening the file would run or install it. Links count as what they lead to, too.
bool IsProgramFile(const std::string& diskName);

// False: no program was started.
bool OpenWithDesktop(const std::string& diskName);
bool OpenDeviceLink(const std::string& link); // http, https or mailto, in UTF-8
