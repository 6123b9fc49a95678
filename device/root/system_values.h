// What scripts learn of the program and the machine through the object SYS.
#pragma once

#include <string>

class OzrContext;

inline constexpr char productTitle[] = "yoxbrowser";
inline constexpr double deviceEngineVersion = 4.04109;
std::string ProductVersionText(char separator); // four numbers

void InitSystemValues(OzrContext& context);
std::string HostName();
