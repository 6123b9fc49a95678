// The encodings that expat does not know by itself.
#pragma once

#include <expat.h>

#include <string_view>

// False when the name is neither "EUC-JP" nor the native encoding's.
bool xmlDescribeEncoding(std::string_view name, std::string_view nativeName, XML_Encoding& encoding);
