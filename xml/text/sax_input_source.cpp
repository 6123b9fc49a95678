#include "xml/text/sax_input_source.h"

int saxBytesReader::Read(char* buffer, int capacity) {
    const size_t count = rest_.copy(buffer, static_cast<size_t>(capacity));
    rest_.remove_prefix(count);
    return static_cast<int>(count);
}

int xmlTextReader::Read(char* buffer, int capacity) {
    int count = 0;
    while (count < capacity && *position_ != '\0') {
        const char byte = *position_++;
        if (byte == '\r' && *position_ == '\n') ++position_;
        if (byte == '\r' || byte == '\n') {
            buffer[count++] = '\n';
            break;
        }
        buffer[count++] = byte;
    }
    return count;
}
