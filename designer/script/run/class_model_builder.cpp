#include "designer/script/run/class_model_builder.h"

#include "designer/base/files/encodings.h"
#include "designer/base/output.h"
#include "designer/base/texts/texts.h"
#include "designer/script/run/ozr_executor.h"
#include "designer/script/text/script_source.h"
#include "engine/net/loader/ozr_request_loader.h"
#include "platform/base/text/codepage.h"

namespace {

OzrUrl UrlOf(const std::string& text) {
    return OzrRequestLoader::ParseUrl(plat::NarrowFromUtf8(text));
}

std::vector<OzaInfo> ImportArchives(OzrClassManagerP& model, const ScriptSettings& settings,
                                    IOutput& output) {
    constexpr int noteStyle = 2;
    const std::string loaderUrl = settings.previewUrl + "ArchiveLoader.ozr";
    std::vector<QString> errors; // they follow the line that says what failed
    LightShell shell;
    shell.onError = [&](const ShellError& error) { errors.push_back(ErrorText(error)); };
    DesignContext context(shell, model);
    context.Configure(settings);
    model.FetchWith(&context);
    std::vector<OzaInfo> loaded;
    for (const std::string& url : settings.imports) {
        shell.subject = FromUtf8(url);
        output.Text(Tr("script.loadingArchive", shell.subject));
        if (context.Run("import " + ScriptString(url) + ';', loaderUrl) != OzrRun::State::Done) {
            output.Line(Tr("script.failed"), OutputStyle::Failure);
            for (const QString& error : errors) output.OnOutputLine(OutputSource::Error, error);
            output.Line(Tr("script.loadingStopped"), OutputStyle::Failure);
            break;
        }
        loaded.push_back(
            OzrRequestLoader::Of(context)->FindArchiveInfo(UrlOf(loaderUrl), UrlOf(url)).value_or(OzaInfo()));
        output.Line(Tr("script.done"), OutputStyle::Success);
        if (const std::string notes = model.TakeMessages(); !notes.empty())
            output.Line(FromUtf8(notes), noteStyle);
    }
    model.FetchWith(nullptr);
    return loaded;
}

} // namespace

BuiltClassModel BuildClassModel(const ScriptSettings& settings, IOutput& output) {
    auto model = std::make_shared<OzrClassManagerP>(settings.target, OzrLangContextD::OfUser());
    std::vector<OzaInfo> loaded;
    if (!settings.imports.empty()) loaded = ImportArchives(*model, settings, output);
    if (loaded.size() < settings.imports.size()) return {OzrClassManagerP::BuiltIn(settings.target), loaded};
    model->BuildKeywordLists();
    return {model, loaded};
}
