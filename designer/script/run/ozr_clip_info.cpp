#include "designer/script/run/ozr_clip_info.h"

#include "designer/base/files/binary_reader.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>
#include <algorithm>
#include <memory>

namespace {

struct Writer {
    void Number(uint32_t value, int size) {
        for (int i = 0; i < size; i++) bytes += static_cast<char>(value >> 8 * i);
    }
    void operator()(int32_t value) { Number(static_cast<uint32_t>(value), 4); }
    void operator()(const std::string& text) {
        const auto length = static_cast<uint32_t>(text.size());
        Number(std::min(length, BinaryReader::longText), 1);
        if (length >= BinaryReader::longText)
            Number(length < BinaryReader::wideText ? length : BinaryReader::longerText, 2);
        if (length >= BinaryReader::wideText) Number(length, 4);
        bytes += text;
    }

    std::string bytes;
};

struct Reader : BinaryReader {
    using BinaryReader::BinaryReader;
    void operator()(int32_t& value) { value = static_cast<int32_t>(Number(4)); }
    void operator()(std::string& text) { text = TextBytes(); }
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
    Reader reader(bytes);
    std::vector<COzrClipInfo> records;
    for (uint32_t left = reader.Number(4); left > 0 && reader.IsWhole(); left--)
        Serialize(records.emplace_back(), reader);
    if (!reader.IsWhole()) return {};
    return records;
}

void PutOnClipboard(std::span<const COzrClipInfo> records) {
    auto data = std::make_unique<QMimeData>();
    data->setData(objectClipboardFormat, QByteArray::fromStdString(WriteClipRecords(records)));
    QGuiApplication::clipboard()->setMimeData(data.release());
}

std::vector<COzrClipInfo> ObjectsOnClipboard() {
    const QMimeData* data = QGuiApplication::clipboard()->mimeData();
    const auto records =
        data ? ReadClipRecords(data->data(objectClipboardFormat).toStdString()) : std::nullopt;
    return records.value_or(std::vector<COzrClipInfo>());
}
