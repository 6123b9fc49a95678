#include "designer/project/nodes/pj_oza_file.h"

#include "designer/base/files/encodings.h"
#include "designer/base/programs/wait.h"
#include "designer/project/files/stored_text.h"
#include "engine/archive/arc_extractor.h"
#include "platform/base/files/plain_files.h"
#include "platform/base/text/codepage.h"

namespace {

constexpr qsizetype deepestMember = 256, mostNodes = 100'000;

} // namespace

CPjOZAFile::CPjOZAFile(CProject& project) : CPjFile(NodeType::Archive, project) {}

CPjOZAFile::~CPjOZAFile() = default;

QString CPjOZAFile::UrlOf(const COZANode& member) const {
    return GetName() + '/' + member.memberName;
}

std::optional<std::string> CPjOZAFile::Extract(size_t entry) {
    if (!reader_ || entry >= reader_->Entries().size()) return std::nullopt;
    return reader_->ExtractEntry(reader_->Entries()[entry]);
}

bool CPjOZAFile::LoadDocument(const QString& path) {
    const WaitCursor waiting;
    wasTried_ = true;
    isEncrypted_ = false;
    contents_ = {};
    nodes_ = 0;
    stamp_ = StampOf(path);
    reader_ = std::make_unique<CArcExtractor>();
    if (reader_->Open(plat::ReadPlainFile(path.toStdString()).value_or("")) && reader_->ReadDirectory()) {
        size_t index = 0;
        for (const CArcCentralDir& entry : reader_->Entries()) {
            isEncrypted_ |= entry.IsEncrypted();
            AddEntryPath(FromNarrow(entry.name), index++);
        }
    } else {
        reader_.reset();
    }
    UpdateTreeItem();
    return reader_ != nullptr;
}

bool CPjOZAFile::IsObjectViewLoaded() const {
    return reader_ && stamp_ == StampOf(Path());
}

void CPjOZAFile::AddEntryPath(const QString& name, size_t entry) {
    QStringList parts = QString(name).replace('\\', '/').split('/', Qt::SkipEmptyParts);
    const qsizetype deepest = nodes_ < mostNodes ? deepestMember : 0;
    if (parts.size() > deepest) parts = parts.mid(0, deepest) << parts.mid(deepest).join('/');
    COZANode* node = &contents_;
    for (const QString& part : parts) {
        const auto [child, isNew] = node->children.try_emplace(part.toLower(), part);
        nodes_ += isNew;
        node = &child->second;
    }
    node->memberName = name;
    node->entry = entry;
}

QString CPjOZAFile::ItemText() const {
    return (wasTried_ && !reader_ ? "[X]" : "") + CPjFile::ItemText();
}

const char* CPjOZAFile::ItemIcon(bool isExpanded) const {
    return isEncrypted_ ? "archive-encrypted" : CPjFile::ItemIcon(isExpanded);
}

void CPjOZAFile::ReadXml(const StoredElement& element, WorkspaceFile file) {
    CPjFile::ReadXml(element, file);
    if (file == WorkspaceFile::Side) isEncrypted_ = element.Value("encrypted") == "true";
}

StoredAttributes CPjOZAFile::OwnAttributes(WorkspaceFile file) const {
    if (file == WorkspaceFile::Project) return {};
    return {{"encrypted", StoredBool(isEncrypted_)}};
}
