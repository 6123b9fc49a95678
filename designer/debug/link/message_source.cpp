#include "designer/debug/link/message_source.h"

#include "designer/base/files/paths.h"
#include "designer/debug/link/run_server.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/project.h"
#include "designer/project/scripts/pj_ozr_file.h"
#include "designer/script/text/neighbour.h"
#include "designer/script/text/ozr_script_document.h"
#include "engine/archive/arc_extractor.h"
#include "engine/text/text_offsets.h"
#include "platform/base/files/name_marks.h"
#include "platform/base/text/codepage.h"

#include <QRegularExpression>
#include <QUrl>

namespace {

const QString missing = " is not found"; // as the runtime has it in all languages

struct ArchivePlace {
    QString archive, member;
};

std::optional<ArchivePlace> SplitAtArchive(const QString& text) {
    const QString ending = ".oza";
    const qsizetype at = text.indexOf(ending + '/'), end = at + ending.size();
    if (at < 0 || end + 1 == text.size()) return std::nullopt;
    return ArchivePlace{text.left(end), text.mid(end + 1)};
}

// Nothing of an archive shows from its first encrypted entry on.
void OpenArchiveMember(CAppRootNode& root, const MessageSource& source, const QString& member,
                       std::string image) {
    const std::string name = plat::ToNarrow(member.toStdU16String());
    CArcExtractor archive;
    if (!archive.Open(std::move(image)) || !archive.ReadDirectory()) return;
    for (const CArcCentralDir& entry : archive.Entries()) {
        if (entry.IsEncrypted()) return;
        if (entry.name != name) continue;
        if (auto content = archive.ExtractEntry(entry); content && !content->empty())
            root.ShowTextDocument({}, source.url, std::move(*content), true, source.position);
        return;
    }
}

bool JumpToServed(CAppRootNode& root, IRunServer& server, const MessageSource& source) {
    const IRunServer::LocalPlace place = server.FindLocalPlace(source.url);
    const bool isLocal = place.project && !place.path.isEmpty();
    if (CPjFile* file = isLocal ? place.project->FindFileNode(place.path) : nullptr) {
        file->ShowPosition(source.position);
        return true;
    }
    const std::optional<ArchivePlace> packed = SplitAtArchive(isLocal ? place.path : source.url);
    if (!packed || (isLocal && !place.project->FindFileNode(packed->archive))) return false;
    std::optional<std::string> image =
        isLocal ? ReadFileToString(packed->archive, true) : server.FetchedBody(packed->archive);
    if (image) OpenArchiveMember(root, source, packed->member, std::move(*image));
    return image.has_value();
}

size_t OffsetIn(const std::string& text, TextPosition position) {
    const TextOffsets offsets = TextOffsets::OfUtf8(text);
    const auto number = static_cast<size_t>(std::max(position.number, 0));
    return (position.countsUtf16 ? offsets.AtWide(number) : offsets.AtNarrow(number)).utf8;
}

} // namespace

std::optional<MessageSource> SourceOfMessage(const QString& line) {
    static const QRegularExpression place(R"((?|(\()(-?\d+)\)|(\[)(-?\d+)\]|(\{)(\d+)\}): )");
    const QRegularExpressionMatch match = place.match(line);
    if (!match.hasMatch()) return std::nullopt;
    const QString bracket = match.captured(1);
    return MessageSource{line.left(match.capturedStart()).trimmed(),
                         {match.captured(2).toInt(), bracket == "(", bracket == "{"}};
}

bool IsAboutMissingName(const QString& line) {
    return line.contains(missing);
}

QString NeighbourMeantBy(const QString& line, IRunServer& server) {
    const std::optional<MessageSource> source = SourceOfMessage(line);
    if (!source || source->position.isLine) return {};
    const IRunServer::LocalPlace place = server.FindLocalPlace(source->url);
    auto* file = place.project ? dynamic_cast<CPjOzrFile*>(place.project->FindFileNode(place.path)) : nullptr;
    const std::optional<std::string> text = file ? file->GetSourceText() : std::nullopt;
    if (!text) return {};
    const ClassModel classes = file->ClassModel();
    const auto found = FindNeighbour(OzrScriptDocument(*classes, *text), OffsetIn(*text, source->position));
    const QString path = QString::fromStdString(found.value_or(""));
    return line.contains(path.section('.', -1) + missing) ? path : QString();
}

bool JumpToMessageSource(CAppRootNode& root, IRunServer& server, const QString& line) {
    std::optional<MessageSource> source = SourceOfMessage(line);
    if (!source) return false;
    // It lies behind the word that is meant, and that can be the last one of its line.
    if (!source->position.isLine && source->position.number > 0) source->position.number--;
    const QUrl url(source->url);
    if (url.scheme() == "http" || url.scheme() == "https") return JumpToServed(root, server, *source);
    if (url.isLocalFile()) {
        const std::string name = plat::WithoutMarks(url.toLocalFile().toStdString());
        return root.OpenFileAtLine(QString::fromStdString(name), source->position);
    }
    return url.scheme().isEmpty() && root.OpenFileAtLine(source->url, source->position);
}
