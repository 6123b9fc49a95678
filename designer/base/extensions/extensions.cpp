#include "designer/base/extensions/extensions.h"

#include "designer/base/files/encodings.h"
#include "designer/base/output.h"
#include "designer/base/programs/wait.h"
#include "designer/base/services.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "platform/base/system/library.h"

#include <QDir>
#include <QFileInfo>
#include <algorithm>
#include <cstring>

namespace {

// An extension may fill a field to its last byte.
template <size_t size>
QString TextOfField(const char (&field)[size]) {
    return FromUtf8({field, strnlen(field, size)});
}

template <size_t size>
QStringList ListOfField(const char (&field)[size]) {
    return TextOfField(field).split(',', Qt::SkipEmptyParts);
}

QIcon IconOf(const char* svg, const char* otherwise) {
    return svg ? IconFromSvg(svg) : Icon(otherwise);
}

template <class Record>
std::optional<Record> AskRecord(const plat::Library& library, const char* name) {
    const auto fill = library.Find<void(Record*)>(name);
    if (!fill) return std::nullopt;
    Record record{};
    try {
        fill(&record);
    } catch (...) {
        return std::nullopt;
    }
    return record;
}

// The record for a generator, with the texts that it points to.
struct RequestRecord {
    explicit RequestRecord(const DocumentRequest& request)
        : folder(request.outputFolder.toUtf8()),
          format(request.format.toUtf8()),
          onlyFile(request.onlyFile.toUtf8()) {
        request.project.Fill(record);
        record.regeneratesImages = request.regeneratesImages;
        record.outputFolder = folder.constData();
        record.format = format.constData();
        record.onlyFile = onlyFile.isEmpty() ? nullptr : onlyFile.constData();
    }

    const QByteArray folder, format, onlyFile;
    YDEX_PROJECT_INFO record{};
};

bool RunStep(IOutput& output, std::string_view text, const std::function<bool()>& step) {
    output.Text(Tr(text) + " ... ");
    const bool isDone = step();
    output.Line(Tr(isDone ? "generator.done" : "generator.failed"),
                isDone ? OutputStyle::Success : OutputStyle::Failure);
    return isDone;
}

} // namespace

void CopyToField(const QString& text, std::span<char> field, size_t spare) {
    if (field.size() <= spare) return;
    const QByteArray bytes = text.toUtf8();
    size_t length = std::min(static_cast<size_t>(bytes.size()), field.size() - 1 - spare);
    while (length > 0 && (bytes.constData()[length] & 0xC0) == 0x80) --length;
    std::memcpy(field.data(), bytes.constData(), length);
    field[length] = '\0';
}

void ProjectInfo::Fill(YDEX_PROJECT_INFO& record) const {
    record = {};
    CopyToField(name, record.name, 1);
    CopyToField(folder, record.folder, 1);
    CopyToField(path, record.path, 1);
    CopyToField(serverUrl, record.serverUrl, 1);
    CopyToField(previewUrl, record.previewUrl, 1);
    record.isChangedOutside = isChangedOutside;
    record.isStartupProject = isStartupProject;
    CopyToField(startupScript, record.startupScript);
    CopyToField(company, record.company);
    CopyToField(copyright, record.copyright);
    CopyToField(version, record.version);
    CopyToField(scriptVersion, record.scriptVersion);
    CopyToField(description, record.description);
    CopyToField(comment, record.comment);
}

std::string EditorExtension::CommandName(uint32_t id) const {
    return "extension" + std::to_string(number) + "." + std::to_string(id);
}

bool DocumentGenerator::GenerateDocuments(const DocumentRequest& request, IOutput& output,
                                          const std::function<bool()>& generateFiles) const {
    const WaitCursor cursor;
    const RequestRecord given(request);
    output.Line("\r\n-------------------------------");
    output.Line(Tr("generator.title") + " : " + request.project.name);
    const auto start = [&] { return record.start(&given.record, given.folder, given.format); };
    const auto end = [&] { return record.end(given.folder, given.format); };
    return (!record.start || RunStep(output, "generator.start", start)) && generateFiles() &&
           (!record.end || RunStep(output, "generator.end", end));
}

bool DocumentGenerator::Generate(const DocumentRequest& request, const DocumentSource& source) const {
    const RequestRecord given(request);
    const QByteArray image = source.previewImage.toUtf8();
    return record.generate(&given.record, source.kind.toUtf8(), source.relativePath.toUtf8(),
                           image.isEmpty() ? nullptr : image.constData(), source.outputPath.toUtf8(),
                           source.modelXml.toUtf8(), given.format);
}

std::string DocumentGenerator::Comment(const ProjectInfo& project, const QString& kind, const QString& path,
                                       const QString& request) const {
    YDEX_PROJECT_INFO info;
    project.Fill(info);
    char text[YDEX_COMMENT_SIZE] = {};
    if (!record.comment || !record.comment(&info, kind.toUtf8(), path.toUtf8(), request.toUtf8(), text))
        return {};
    return {text, strnlen(text, sizeof text)};
}

void Extensions::LoadExtensions(const QString& folder) {
    for (const QFileInfo& file : QDir(folder).entryInfoList({"*.so"}, QDir::Files, QDir::Name))
        Load(file.absoluteFilePath());
}

void Extensions::Load(const QString& path) {
    const auto refuse = [](std::string_view text, const QString& name) {
        ShowBox(Tr(text, name), plat::MB_OK);
    };
    const QString fileName = QFileInfo(path).fileName();
    std::string whyNot;
    const auto library = plat::Library::Load(path.toStdString(), &whyNot);
    if (!library)
        return void(ShowBox(Tr("extension.cannotLoad", fileName) + "\n\n" + FromUtf8(whyNot), plat::MB_OK));
    const auto info = AskRecord<YDEX_INFO>(*library, "GetExtensionInfo");
    if (!info) return refuse("extension.illegal", fileName);
    const QString name = TextOfField(info->name);
    if (TextOfField(info->requiredVersion) > designerVersionKey) return refuse("extension.tooNew", name);
    bool isKept = false;
    switch (info->type) {
    case YDEX_TYPE_PROJECT_WIZARD: isKept = AddWizard(*library); break;
    case YDEX_TYPE_EDITOR: isKept = AddEditor(*library, name); break;
    case YDEX_TYPE_DOCUMENT_GENERATOR: isKept = AddGenerator(*library); break;
    default: refuse("extension.unknownType", fileName);
    }
    if (isKept) libraries_.push_back(library);
}

bool Extensions::AddWizard(const plat::Library& library) {
    const auto record = AskRecord<YDEX_PROJWIZ_INFO>(library, "GetProzWizInfo");
    if (!record || !record->create) return false;
    const auto create = [entry = record->create](const QString& baseFolder) -> std::optional<QString> {
        char path[YDEX_PATH_SIZE] = {};
        if (!entry(baseFolder.toUtf8(), path)) return std::nullopt;
        return TextOfField(path);
    };
    wizards.push_back({record->name, record->description, IconOf(record->icon, "project"), create});
    return true;
}

bool Extensions::AddEditor(const plat::Library& library, const QString& name) {
    const auto record = AskRecord<YDEX_EDITOR_INFO>(library, "GetEditorInfo");
    if (!record || ListOfField(record->fileExtensions).isEmpty() || !record->createWindow || !record->receive)
        return false;
    editors.push_back({.title = record->title ? record->title : name,
                       .description = record->description,
                       .icon = IconOf(record->icon, "file"),
                       .fileExtensions = ListOfField(record->fileExtensions),
                       .isText = record->contentKind == 0,
                       .number = static_cast<int>(editors.size()) + 1,
                       .record = *record});
    return true;
}

bool Extensions::AddGenerator(const plat::Library& library) {
    const auto record = AskRecord<YDEX_DOCGEN_INFO>(library, "GetDocGenInfo");
    if (!record || !record->description || ListOfField(record->formats).isEmpty() || !record->generate)
        return false;
    generators.push_back({record->description, ListOfField(record->formats), *record});
    return true;
}

const EditorExtension* Extensions::FindEditor(const QString& fileExtension) const {
    for (const EditorExtension& editor : editors) {
        if (editor.fileExtensions.contains(fileExtension, Qt::CaseInsensitive)) return &editor;
    }
    return nullptr;
}

const DocumentGenerator* Extensions::Generator(int index) const {
    return index >= 0 && index < std::ssize(generators) ? &generators[static_cast<size_t>(index)] : nullptr;
}
