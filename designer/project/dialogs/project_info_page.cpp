#include "designer/project/dialogs/project_info_page.h"

#include "designer/project/model/project.h"

#include <QFormLayout>
#include <QLineEdit>

CProjectInfoPage::CProjectInfoPage(CProject& project) : SettingsPage(project) {
    struct Row {
        const char* text;
        QString& value;
        int limit;
    };
    ArchiveInformation& about = project.Settings().information;
    const Row rows[] = {
        {"project.company", about.company, 128},
        {"project.copyright", about.copyright, 128},
        {"project.description", about.description, 256},
        {"project.comment", about.comment, 256},
        {"project.informationUrl", project.Settings().projectReference, 256},
        {"project.projectVersion", about.version, 20},
        {"project.supportedVersion", about.scriptVersion, 7},
    };
    auto* form = new QFormLayout(this);
    for (const Row& row : rows) {
        fields_.emplace_back(NewLine(row.value, row.limit), &row.value);
        AddField(*form, row.text, fields_.back().first);
    }
    setFocusProxy(fields_.front().first);
}

void CProjectInfoPage::Store() {
    for (const auto& [line, value] : fields_) *value = line->text();
}
