// The other library behind plain functions: its names and ours don't fit into one source.
#pragma once

#include <cstddef>
#include <string>

struct OtherDocument;
OtherDocument* LoadOther(const std::string& text);
size_t WriteOther(OtherDocument* document);
void FreeOther(OtherDocument* document);
