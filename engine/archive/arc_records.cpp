#include "engine/archive/arc_records.h"

#include "engine/archive/little_endian.h"

#include <chrono>
#include <cstdio>

namespace {

constexpr std::string_view localSignature = "PK\x03\x04";
constexpr std::string_view centralSignature = "PK\x01\x02";
constexpr std::string_view endSignature = "PK\x05\x06";

bool HasRecordAt(std::string_view image, uint64_t offset, size_t size, std::string_view signature) {
    return offset <= image.size() && image.size() - offset >= size &&
           image.substr(offset, signature.size()) == signature;
}

} // namespace

// The fields from "version needed" to "uncompressed size" stand in the same order in both kinds of record.
void CArcLocalHeader::ReadCommon(std::string_view image, size_t offset) {
    versionNeeded = ReadLittle<uint8_t>(image, offset);
    hostNeeded = ReadLittle<uint8_t>(image, offset + 1);
    flags = ReadLittle<uint16_t>(image, offset + 2);
    method = ReadLittle<uint16_t>(image, offset + 4);
    dateTime = ReadLittle<uint32_t>(image, offset + 6);
    crc = ReadLittle<uint32_t>(image, offset + 10);
    compressedSize = ReadLittle<uint32_t>(image, offset + 14);
    uncompressedSize = ReadLittle<uint32_t>(image, offset + 18);
}

void CArcLocalHeader::WriteCommon(std::string& image) const {
    AppendLittle(image, versionNeeded);
    AppendLittle(image, hostNeeded);
    AppendLittle(image, flags);
    AppendLittle(image, method);
    AppendLittle(image, dateTime);
    AppendLittle(image, crc);
    AppendLittle(image, compressedSize);
    AppendLittle(image, uncompressedSize);
    AppendLittle(image, static_cast<uint16_t>(name.size()));
    AppendLittle<uint16_t>(image, 0); // extra field
}

bool CArcLocalHeader::Read(std::string_view image, uint64_t offset) {
    if (!HasRecordAt(image, offset, fixedSize, localSignature)) return false;
    ReadCommon(image, offset + 4);
    const auto nameLength = ReadLittle<uint16_t>(image, offset + 26);
    const auto extraLength = ReadLittle<uint16_t>(image, offset + 28);
    end = offset + fixedSize + nameLength + extraLength;
    if (end > image.size()) return false;
    name = image.substr(offset + fixedSize, nameLength);
    return true;
}

void CArcLocalHeader::Write(std::string& image) const {
    image += localSignature;
    WriteCommon(image);
    image += name;
}

bool CArcCentralDir::Read(std::string_view image, uint64_t offset) {
    if (!HasRecordAt(image, offset, fixedSize, centralSignature)) return false;
    versionMade = ReadLittle<uint8_t>(image, offset + 4);
    hostMade = ReadLittle<uint8_t>(image, offset + 5);
    ReadCommon(image, offset + 6);
    const auto nameLength = ReadLittle<uint16_t>(image, offset + 28);
    const auto extraLength = ReadLittle<uint16_t>(image, offset + 30);
    const auto commentLength = ReadLittle<uint16_t>(image, offset + 32);
    headerOffset = ReadLittle<uint32_t>(image, offset + 42);
    end = offset + fixedSize + nameLength + extraLength + commentLength;
    if (end > image.size()) return false;
    name = image.substr(offset + fixedSize, nameLength);
    return true;
}

void CArcCentralDir::Write(std::string& image) const {
    image += centralSignature;
    AppendLittle(image, versionMade);
    AppendLittle(image, hostMade);
    WriteCommon(image);
    AppendLittle<uint16_t>(image, 0); // comment length
    AppendLittle<uint16_t>(image, 0); // disk
    AppendLittle<uint16_t>(image, 0); // internal attributes
    AppendLittle<uint32_t>(image, 0); // external attributes
    AppendLittle(image, headerOffset);
    image += name;
}

std::string CArcCentralDir::TimeText() const {
    static constexpr const char* days[] = {"Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"};
    static constexpr const char* months[] = {"Jan", "Feb", "Mar", "Apr", "May", "Jun",
                                             "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
    const unsigned date = dateTime >> 16, time = dateTime & 0xFFFF;
    const std::chrono::year_month_day day(std::chrono::year(static_cast<int>(1980 + (date >> 9))),
                                          std::chrono::month(date >> 5 & 15), std::chrono::day(date & 31));
    const unsigned hour = time >> 11, minute = time >> 5 & 63, second = (time & 31) * 2;
    if (!day.ok() || hour > 23 || minute > 59 || second > 59) return "";
    const std::chrono::weekday weekday{std::chrono::sys_days(day)};
    char text[64];
    std::snprintf(text, sizeof text, "%s %s %2u %02u:%02u:%02u %d\n", days[weekday.c_encoding()],
                  months[(date >> 5 & 15) - 1], date & 31, hour, minute, second,
                  static_cast<int>(day.year()));
    return text;
}

bool CArcEndRecord::Read(std::string_view image) {
    if (image.size() < fixedSize) return false;
    start = image.rfind(endSignature, image.size() - fixedSize);
    if (start == std::string_view::npos) return false;
    entries = ReadLittle<uint16_t>(image, start + 10);
    directorySize = ReadLittle<uint32_t>(image, start + 12);
    directoryOffset = ReadLittle<uint32_t>(image, start + 16);
    return true;
}

void CArcEndRecord::Write(std::string& image) const {
    image += endSignature;
    AppendLittle<uint32_t>(image, 0); // disks
    AppendLittle(image, entries);
    AppendLittle(image, entries);
    AppendLittle(image, directorySize);
    AppendLittle(image, directoryOffset);
    AppendLittle<uint16_t>(image, 0); // comment length
}
