#include "designer/script/run/ozr_clip_info.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>

namespace {

// A length stands in one byte; these say that it follows in two, and in four.
constexpr uint32_t longText = 0xFF, longerText = 0xFFFF;
constexpr uint32_t wideText = 0xFFFE; // never written here

struct Writer {
    void Number(uint32_t value, int size) {
        for (int i = 0; i < size; i++) bytes += static_cast<char>(value >> 8 * i);
    }
    void operator()(int32_t value) { Number(static_cast<uint32_t>(value), 4); }
    void operator()(const std::string& text) {
        const auto length = static_cast<uint32_t>(text.size());
        Number(std::min(length, longText), 1);
        if (length >= longText) Number(length < wideText ? length : longerText, 2);
        if (length >= wideText) Number(length, 4);
        bytes += text;
    }

    std::string bytes;
};

struct Reader {
    std::string_view Take(size_t size) {
        isWhole &= size <= rest.size();
        const std::string_view taken = rest.substr(0, size);
        rest.remove_prefix(taken.size());
        return taken;
    }
    uint32_t Number(size_t size) {
        uint32_t value = 0;
        for (int shift = 0; const char byte : Take(size))
            value |= uint32_t(uint8_t(byte)) << std::exchange(shift, shift + 8);
        return value;
    }
    void operator()(int32_t& value) { value = static_cast<int32_t>(Number(4)); }
    void operator()(std::string& text) {
        uint32_t length = Number(1);
        if (length == longText) length = Number(2);
        isWhole &= length != wideText;
        if (length == longerText) length = Number(4);
        text = Take(length);
    }

    std::string_view rest;
    bool isWhole = true;
};

template <class Record, class Archive>
void Serialize(Record& record, Archive& archive) {
    archive(record.name);
    archive(record.arraySize);
    archive(record.className);
    for (auto* number : {&record.display, &record.x, &record.y, &record.width, &record.height})
        archive(*number);
    archive(record.definition);
}

} // namespace

std::string WriteClipRecords(std::span<const COzrClipInfo> records) {
    Writer writer;
    writer(static_cast<int32_t>(records.size()));
    for (const COzrClipInfo& record : records) Serialize(record, writer);
    return writer.bytes;
}

std::optional<std::vector<COzrClipInfo>> ReadClipRecords(std::string_view bytes) {
    Reader reader{bytes};
    std::vector<COzrClipInfo> records;
    for (uint32_t left = reader.Number(4); left > 0 && reader.isWhole; left--)
        Serialize(records.emplace_back(), reader);
    if (!reader.isWhole) return {};
    return records;
}

void PutOnClipboard(std::span<const COzrClipInfo> records) {
    auto data = std::make_unique<QMimeData>();
    data->setData(kObjectClipboardFormat, QByteArray::fromStdString(WriteClipRecords(records)));
    QGuiApplication::clipboard()->setMimeData(data.release());
}

std::vector<COzrClipInfo> ObjectsOnClipboard() {
    const QMimeData* data = QGuiApplication::clipboard()->mimeData();
    const auto records =
        data ? ReadClipRecords(data->data(kObjectClipboardFormat).toStdString()) : std::nullopt;
    return records.value_or(std::vector<COzrClipInfo>());
}
