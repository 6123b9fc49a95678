// The loaded extension libraries, as the designer uses them.
#pragma once

#include "designer/base/extensions/yoxdesigner_extension.h"

#include <QIcon>
#include <QStringList>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

class IOutput;
namespace plat {
class Library;
}

// As UTF-8 with a zero behind it, cut between characters so that the spare bytes stay free as well.
void CopyToField(const QString& text, std::span<char> field, size_t spare = 0);

struct ProjectInfo {
    QString name, folder, path, serverUrl, previewUrl;
    bool isChangedOutside = false;
    bool isStartupProject = false;
    QString startupScript, company, copyright, version, scriptVersion, description, comment;

    void Fill(YDEX_PROJECT_INFO& record) const;
};

struct ProjectWizard {
    QString name;
    QString description;
    QIcon icon;
    std::function<std::optional<QString>(const QString& baseFolder)> create; // answers the new project file
};

struct EditorExtension {
    QString title; // of a new file of its kind
    QString description;
    QIcon icon;
    QStringList fileExtensions;
    bool isText = true;
    int number = 0; // from 1, in the order of loading
    YDEX_EDITOR_INFO record{};

    std::string CommandName(uint32_t id) const;
};

struct DocumentRequest {
    ProjectInfo project;
    QString outputFolder; // with a "/" at its end
    QString format;
    int generator = 0; // an index of Extensions::generators
    bool regeneratesImages = true;
    QString onlyFile; // empty: the whole project
};

// One script, for a generator.
struct DocumentSource {
    QString kind; // "ozrfile", "form", "dialog" or "package"
    QString relativePath;
    QString previewImage; // or empty
    QString outputPath;
    QString modelXml;
};

struct DocumentGenerator {
    QString description;
    QStringList formats;
    YDEX_DOCGEN_INFO record{};

    // A whole run, told in the output: the start callback, then the files, then the end callback.
    bool GenerateDocuments(const DocumentRequest& request, IOutput& output,
                           const std::function<bool()>& generateFiles) const;
    bool Generate(const DocumentRequest& request, const DocumentSource& source) const;

    bool HasComment() const { return record.comment != nullptr; }
    // UTF-8; empty when the generator has nothing to say.
    std::string Comment(const ProjectInfo& project, const QString& kind, const QString& path,
                        const QString& request) const;
};

class Extensions {
    std::vector<std::shared_ptr<plat::Library>> libraries_; // first, so that they go last

public:
    // The files *.so of the folder, in the order of their names. Faulty ones are reported and left out.
    void LoadExtensions(const QString& folder);

    const EditorExtension* FindEditor(const QString& fileExtension) const;
    const DocumentGenerator* Generator(int index) const; // null outside the list

    std::vector<ProjectWizard> wizards;
    std::vector<EditorExtension> editors;
    std::vector<DocumentGenerator> generators;

private:
    void Load(const QString& path);
    bool AddWizard(const plat::Library& library);
    bool AddEditor(const plat::Library& library, const QString& name);
    bool AddGenerator(const plat::Library& library);
};
