#include "designer/project/files/legacy_design.h"

#include "designer/base/files/binary_reader.h"
#include "designer/project/files/legacy_kinds.h"
#include "designer/project/files/older_format.h"
#include "designer/project/model/message_codes.h"

#include <QMap>
#include <algorithm>
#include <memory>
#include <vector>

namespace {

const QString lineEnd = "\r\n";

QString Tabs(int count) {
    return QString(std::max(count, 0), '\t');
}

QString IndentLines(QString code, int depth) {
    if (code.isEmpty()) return {};
    if (code.endsWith(lineEnd)) code.chop(lineEnd.size());
    return Tabs(depth) + code.replace(lineEnd, lineEnd + Tabs(depth)) + lineEnd;
}

QString Latin(std::string_view text) {
    return QString::fromLatin1(text.data(), std::ssize(text));
}

// One object of the design, with those inside of it.
class CATCObject {
public:
    CATCObject(const CATCObject* parent, uint32_t version)
        : parent_(parent), depth_(parent ? parent->depth_ + 1 : 1), version_(version) {}

    bool ReadEntry(BinaryReader& reader);
    QString WriteBlock() const;

private:
    struct FieldRecord {
        bool isBound = false;
        QString value;
    };
    struct CEventInfo {
        QString title, selector, code;
        bool catches;
    };

    void ReadContent(BinaryReader& reader);
    const legacy::Kind& Kind() const { return legacy::kinds[kind_]; }
    FieldRecord Field(int index) const { return fields_.value(index); }
    std::string_view ClassName() const;
    QString GenerateHead() const;
    QString Declaration() const;
    QString Statements(const QString& entry) const;
    QString ItemList() const;

    const CATCObject* parent_;
    int depth_;
    uint32_t version_, kind_ = 0;
    bool isDropped_ = false;
    QString name_, initialCode_, comment_;
    QMap<int, FieldRecord> fields_;
    std::vector<CEventInfo> events_;
    QStringList items_; // title and value
    std::vector<std::unique_ptr<CATCObject>> children_;
};

bool CATCObject::ReadEntry(BinaryReader& reader) {
    constexpr int deepest = 256;
    const uint32_t childCount = reader.Number(4);
    kind_ = reader.Number(2);
    reader.Bytes(4);
    name_ = reader.Text();
    isDropped_ = reader.Number(4) != 0;
    reader.Bytes(6);
    ReadContent(reader);
    if (isDropped_ || !reader.IsWhole()) return reader.IsWhole();
    if (kind_ >= std::size(legacy::kinds) || depth_ > deepest) return false;
    for (uint32_t left = childCount; left > 0; left--) {
        auto child = std::make_unique<CATCObject>(this, version_);
        if (!child->ReadEntry(reader)) return false;
        if (!child->isDropped_) children_.push_back(std::move(child));
    }
    return true;
}

void CATCObject::ReadContent(BinaryReader& reader) {
    constexpr uint32_t withSpareText = 0x501, firstWithItems = 0x10001, firstWithComment = 0x10002;
    for (uint32_t left = reader.Number(2); left > 0 && reader.IsWhole(); left--) {
        const auto index = static_cast<int>(reader.Number(2));
        reader.Bytes(4);
        fields_[index] = {.isBound = reader.Number(4) != 0, .value = reader.Text()};
    }
    for (uint32_t left = reader.Number(4); left > 0 && reader.IsWhole(); left--)
        events_.push_back({reader.Text(), reader.Text(), reader.Text(), reader.Number(4) != 0});
    initialCode_ = reader.Text();
    if (version_ == withSpareText) reader.Text();
    for (uint32_t left = version_ >= firstWithItems ? reader.Number(4) : 0; left > 0 && reader.IsWhole();
         left--) {
        const QString title = reader.Text();
        items_ << title + ", " + reader.Text();
    }
    if (version_ >= firstWithComment) comment_ = reader.Text();
}

// Items and records are named after what they stand in.
std::string_view CATCObject::ClassName() const {
    struct Row {
        std::string_view own, parent, grandparent, written;
    };
    static constexpr Row rows[] = {
        {"_ITEM_", "ListBox", "", "ListItem"},          {"_ITEM_", "PulldownList", "", "PulldownItem"},
        {"_ITEM_", "OptionButton", "", "OptionItem"},   {"_ITEM_", "CheckBox", "", "CheckItem"},
        {"Record", "Spread", "", "SpreadRow"},          {"Record", "Graph", "", "GraphAxis"},
        {"Number", "Record", "Spread", "SpreadColumn"}, {"Number", "Record", "Graph", "GraphSeries"},
        {"String", "Record", "Spread", "SpreadColumn"}, {"Date", "Record", "Spread", "SpreadColumn"},
    };
    const auto classOf = [](const CATCObject* entry) { return entry ? entry->Kind().className : ""; };
    for (const Row& row : rows)
        if (row.own == classOf(this) && row.parent == classOf(parent_) &&
            (row.grandparent.empty() || row.grandparent == classOf(parent_->parent_)))
            return row.written;
    return classOf(this);
}

QString CATCObject::Declaration() const {
    const int head = Kind().head;
    QString text = Latin(ClassName());
    if (const QString type = Field(legacy::ValueType).value; head & legacy::Typed)
        text += type == "1" || type == "$NUMBER" ? ":Number"
                : type == "2" || type == "$DATE" ? ":Date"
                                                 : ":String";
    text += ' ' + name_;
    if (head & legacy::Array)
        text += '[' + (head & legacy::Count ? Field(legacy::MatrixCount).value : QString()) + ']';
    return text;
}

// For one entry of the kind's list of fields; none when the value is the default.
QString CATCObject::Statements(const QString& entry) const {
    const int index = entry.section('=', 0, 0).toInt();
    const legacy::Property& property =
        *std::ranges::find(legacy::properties, index, &legacy::Property::field);
    const QString standard = entry.contains('=') ? entry.section('=', 1) : Latin(property.usualDefault);
    const bool isFormSize =
        (kind_ == 2 || kind_ == 48) && (index == legacy::Width || index == legacy::Height);
    FieldRecord field = Field(index);
    if (field.value.isEmpty() || (field.value == standard && !isFormSize)) return {};

    const QString rest = (field.isBound ? " &= " : " = ") +
                         field.value.replace(lineEnd, lineEnd + Tabs(depth_ + 1)) + ';' + lineEnd;
    if (index == legacy::Scroll && ClassName() == "PulldownList") return {};
    if (index == legacy::Scroll && ClassName() == "Spread")
        return Tabs(depth_) + "HScroll" + rest + Tabs(depth_) + "VScroll" + rest;
    return Tabs(depth_) + Latin(property.name) + rest;
}

QString CATCObject::GenerateHead() const {
    QString head;
    if (!comment_.isEmpty()) {
        const QString last = comment_.endsWith(lineEnd) ? lineEnd : QString();
        head = IndentLines("/*", depth_ - 1) + IndentLines(comment_, depth_ - 1) + last +
               IndentLines("*/", depth_ - 1);
    }
    head += Tabs(depth_ - 1) + Declaration() + " {" + lineEnd;
    for (const QString& entry : Latin(Kind().fields).split(' ', Qt::SkipEmptyParts))
        head += Statements(entry);
    for (const CEventInfo& event : events_)
        head += Tabs(depth_) + "/* --------" + event.title + "-------- */" + lineEnd + Tabs(depth_) +
                (event.catches ? "CatchEvent (" : "PeekEvent (") + event.selector + ") {" + lineEnd +
                IndentLines(event.code, depth_ + 1) + IndentLines("}", depth_);
    return head;
}

QString CATCObject::ItemList() const {
    if (children_.empty() || items_.isEmpty()) return {};
    QString list =
        IndentLines("/* --------以下はアイテムエディタの出力です-------- */", depth_) +
        IndentLines(QString("%1 << ( %1.Title, %1.Value ) {").arg(children_.back()->name_), depth_);
    for (const QString& item : items_) list += Tabs(depth_ + 1) + item + lineEnd;
    return list + IndentLines("};", depth_);
}

QString CATCObject::WriteBlock() const {
    constexpr uint32_t blocklessForm = 47;
    if (isDropped_) return {};
    QString inner;
    for (const auto& child : children_) inner += child->WriteBlock();
    if (kind_ == blocklessForm) return inner;
    inner += ItemList();
    if (!initialCode_.isEmpty())
        inner += IndentLines("if ( !$DESIGNTIME ) {", depth_) +
                 IndentLines("/* --------イニシャライズ-------- */", depth_ + 1) +
                 IndentLines(initialCode_, depth_ + 1) + IndentLines("}", depth_);
    return GenerateHead() + inner + IndentLines("}", depth_ - 1) + lineEnd;
}

// The first of a list of names, whose end has a mark.
QString ReadFirstName(BinaryReader& reader) {
    std::optional<QString> first;
    while (reader.Number(4) != UINT32_MAX && reader.IsWhole()) {
        reader.Bytes(6);
        if (const QString name = reader.Text(); !first) first = name;
    }
    return first.value_or(QString());
}

} // namespace

LegacyDesignFile ReadLegacyDesign(std::string_view bytes) {
    constexpr uint32_t lastOldVersion = 1282;
    BinaryReader reader(bytes);
    if (reader.Bytes(4) != std::string_view("YDF\0", 4)) return {};
    if (reader.Number(4) <= lastOldVersion && reader.IsWhole()) return {.outcome = LegacyDesignFile::TooOld};
    if (KindOfLegacyDesign(bytes) == LegacyDesign::Damaged) return {};

    LegacyDesignFile design;
    const uint32_t version = reader.Number(4);
    design.isLocked = reader.Number(4) == 1;
    reader.Bytes(31 * 4 + 2);
    design.usesGrid = reader.Number(4) == 1;
    design.gridStep = QSize{static_cast<int>(reader.Number(4)), static_cast<int>(reader.Number(4))};
    reader.Bytes(100 * 2);
    if (version > lastOldVersion) reader.Text();
    design.name = ReadFirstName(reader);

    CATCObject root(nullptr, version);
    if (!root.ReadEntry(reader)) return {};
    design.text = root.WriteBlock().toStdString();
    design.outcome = LegacyDesignFile::Read;
    return design;
}

void ReportUnreadableDesign(LegacyDesignFile::Outcome why) {
    CErrorMessage::ShowMessage(why == LegacyDesignFile::TooOld ? ProjectMessage::NewerVersion
                                                               : ProjectMessage::BadFormat);
}
