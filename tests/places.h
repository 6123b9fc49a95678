// Where tests find the project's files.
#pragma once

#include <string>

std::string SourcePath(const std::string& path); // "examples/hello.ozr"
std::string BuildPath(const std::string& path);  // "bin/oza"
