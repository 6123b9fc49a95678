#include "engine/lang/code_dump.h"

#include "engine/lang/opcodes.h"

#include <cstdarg>

namespace {

constexpr int deepestListing = 100; // code within code; the rest shows its size only

[[gnu::format(printf, 2, 3)]] void Print(std::string& out, const char* format, ...) {
    char line[128];
    std::va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(line, sizeof(line), format, arguments);
    va_end(arguments);
    out += line;
}

void PrintLine(std::string& out, std::string_view text) {
    out.append(text) += '\n';
}

void Write(const std::string& text, std::FILE* file) {
    std::FILE* own = file ? nullptr : std::fopen("code.txt", "a");
    if (std::FILE* target = file ? file : own) std::fwrite(text.data(), 1, text.size(), target);
    if (own) std::fclose(own);
}

int SizeOf(const OzrData& value) {
    switch (value.Type()) {
    case OzrDataType::String:
    case OzrDataType::Object:
    case OzrDataType::ByteString: return static_cast<int>(value.Text().size());
    case OzrDataType::Bytecode: return static_cast<int>(value.Code()->bytes.size());
    default: return 0;
    }
}

// "(int)5", as PSH and value dumps show it; code follows in a listing of its own.
void PrintValue(std::string& out, const OzrData& value, int indent) {
    switch (value.Type()) {
    case OzrDataType::Boolean: return PrintLine(out, "(bool)" + value.GetText());
    case OzrDataType::Integer: return Print(out, "(int)%d\n", value.Integer());
    case OzrDataType::Number: return PrintLine(out, "(number)" + value.GetText());
    case OzrDataType::Date: return PrintLine(out, "(date)" + value.GetText());
    case OzrDataType::String: return PrintLine(out, "(string)" + value.GetText());
    case OzrDataType::Bytecode:
        Print(out, "(bytecode:size=%d)\n", SizeOf(value));
        if (indent < deepestListing) out += BytecodeListing(value, indent + 1);
        return;
    default: return;
    }
}

bool HasListedType(const OzrData& value) {
    return value.Type() >= OzrDataType::Boolean && value.Type() <= OzrDataType::Bytecode &&
           value.Type() != OzrDataType::Object;
}

std::string ValueListing(const OzrData& value, int indent) {
    std::string out(static_cast<size_t>(indent), '\t');
    if (value.IsNull()) {
        out += "null\n";
    } else if (HasListedType(value)) {
        PrintValue(out, value, indent);
    } else {
        Print(out, "(type=%x,size=%d,value=", unsigned(value.Type()), SizeOf(value));
        PrintLine(out, value.GetText() + ")");
    }
    return out;
}

void PrintPushed(std::string& out, const OzrData& value, int indent) {
    out += "\t\t";
    if (value.IsNull())
        PrintLine(out, "(null)");
    else if (HasListedType(value))
        PrintValue(out, value, indent);
    else
        Print(out, "(type=%x,size=%d)\n", unsigned(value.Type()), SizeOf(value));
}

void PrintOperands(std::string& out, CodeReader& reader, const OpInfo& info, int offset, int indent) {
    OzrData operand;
    const auto next = [&] {
        if (reader.Next(operand) != CodeReader::Result::Item) operand.SetUndefined();
        return operand.ToInteger();
    };
    const auto behind = [&] { return static_cast<int>(reader.Offset()); };
    switch (info.form) {
    case OperandForm::None:
    case OperandForm::Register: out += '\n'; break;
    case OperandForm::Number: Print(out, "\t%d\n", next()); break;
    case OperandForm::Hex: Print(out, "\t%4.4x\n", unsigned(next())); break;
    case OperandForm::Text:
        next();
        PrintLine(out, "\t" + operand.GetText());
        break;
    case OperandForm::Value:
        next();
        PrintPushed(out, operand, indent);
        break;
    case OperandForm::Jump: {
        const int distance = next();
        Print(out, "\t%d (%d)\n", distance, distance + behind());
        break;
    }
    case OperandForm::Try: {
        const int slot = next(), distance = next();
        Print(out, "\t%d,%d (%d)\n", slot, distance, distance + behind());
        break;
    }
    case OperandForm::Symbols: {
        const int count = next();
        Print(out, "\t%d\n", count);
        for (int i = 0; i < count && reader.Next(operand) == CodeReader::Result::Item; ++i) {
            Print(out, "%4.4d\t   %.4d\t", offset, i);
            PrintLine(out, operand.GetText());
        }
        break;
    }
    }
}

void PrintItem(std::string& out, CodeReader& reader, size_t itemOffset, const OzrData& item, int indent) {
    const int offset = static_cast<int>(itemOffset);
    out.append(static_cast<size_t>(indent), '\t');
    if (item.Type() != OzrDataType::Operator) {
        Print(out, "%4.4d\ttype error %d - \n", offset, int(item.Type()));
        out += ValueListing(item, indent);
        return;
    }
    const OpInfo& info = GetOpInfo(item.Integer());
    if (!info.name) {
        Print(out, "%4.4d\t???\t0x%2.2x %x\n", offset, unsigned(item.Type()), unsigned(item.Integer()));
        return;
    }
    Print(out, "%4.4d\t%s", offset, info.name);
    PrintOperands(out, reader, info, offset, indent);
}

} // namespace

std::string BytecodeListing(const OzrData& code, int indent, uint32_t symbolTable) {
    const std::string tabs(static_cast<size_t>(indent), '\t');
    std::string out = tabs;
    const std::string_view bytes =
        code.Type() == OzrDataType::Bytecode ? std::string_view(code.Code()->bytes) : std::string_view();
    Print(out,
          symbolTable ? "----- bytecode size=%d symbol table=%8.8x -----\n"
                      : "----- bytecode size=%d symbol table=%x -----\n",
          static_cast<int>(bytes.size()), symbolTable);
    CodeReader reader(bytes);
    OzrData item;
    size_t offset = 0;
    CodeReader::Result result;
    while ((result = reader.Next(item)) == CodeReader::Result::Item) {
        PrintItem(out, reader, offset, item, indent);
        offset = reader.Offset();
    }
    if (result == CodeReader::Result::Damaged)
        Print(out += tabs, "%4.4d\tdamaged\n", static_cast<int>(offset));
    return out + tabs + "----- bytecode end -----\n";
}

void DumpBytecode(int indent, const OzrData& code, std::FILE* file, uint32_t symbolTable) {
    Write(BytecodeListing(code, indent, symbolTable), file);
}

void DumpBytecodeItem(int indent, CodeReader& reader, size_t offset, const OzrData& item, std::FILE* file) {
    std::string out;
    PrintItem(out, reader, offset, item, indent);
    Write(out, file);
}

void DumpValue(int indent, const OzrData& value, std::FILE* file) {
    Write(ValueListing(value, indent), file);
}
