// The records of an archive: local headers, the central directory and the end record.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

struct CArcLocalHeader {
    static constexpr size_t fixedSize = 30;
    static constexpr uint16_t encryptedFlag = 1;
    enum Method : uint16_t { stored = 0, deflated = 8 };

    uint8_t versionNeeded = 20, hostNeeded = 0;
    uint16_t flags = 0;
    uint16_t method = deflated;
    uint32_t dateTime = 0; // MS-DOS date in the high half, time in the low half
    uint32_t crc = 0;
    uint32_t compressedSize = 0, uncompressedSize = 0;
    std::string name;
    uint64_t end = 0; // where the record's variable part ended when it was read

    bool IsEncrypted() const { return (flags & encryptedFlag) != 0; }

    // False when the record does not lie whole inside the image.
    bool Read(std::string_view image, uint64_t offset);
    void Write(std::string& image) const;

protected:
    void ReadCommon(std::string_view image, size_t offset);
    void WriteCommon(std::string& image) const;
};

struct CArcCentralDir : CArcLocalHeader {
    static constexpr size_t fixedSize = 46;

    uint8_t versionMade = 23, hostMade = 11;
    uint32_t headerOffset = 0;

    bool Read(std::string_view image, uint64_t offset);
    void Write(std::string& image) const;

    // Such as "Wed Jan  2 02:03:04 1980\n"; empty when the date or the time does not exist.
    std::string TimeText() const;
};

struct CArcEndRecord {
    static constexpr size_t fixedSize = 22;

    uint16_t entries = 0;
    uint32_t directorySize = 0, directoryOffset = 0;
    size_t start = 0; // where the record was found

    // Looks for the record from the end of the image backwards.
    bool Read(std::string_view image);
    void Write(std::string& image) const;
};
