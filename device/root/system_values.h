// What scripts learn of the program and the machine through the object SYS.
#pragma once

#include <array>
#include <string>

class OzrContext;

inline constexpr char productTitle[] = "yoxbrowser";
inline constexpr std::array<unsigned, 4> productVersion{5, 1, 0, 0};

void InitSystemValues(OzrContext& context);
std::string HostName();
