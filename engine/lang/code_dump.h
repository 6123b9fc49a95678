// Lists compiled code instruction by instruction, for diagnosis.
#pragma once

#include "engine/lang/code_reader.h"

#include <cstdio>

// The listing as a text in the engine's code page. The symbol table is named by its identity; 0: none.
std::string BytecodeListing(const OzrData& code, int indent = 0, uint32_t symbolTable = 0);

// These write to "code.txt" in the current folder when they get no file.
void DumpBytecode(int indent, const OzrData& code, std::FILE* file, uint32_t symbolTable = 0);
// The item at the offset has just been read; its operands are still to come.
void DumpBytecodeItem(int indent, CodeReader& reader, size_t offset, const OzrData& item, std::FILE* file);
void DumpValue(int indent, const OzrData& value, std::FILE* file);
