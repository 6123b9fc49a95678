#include "designer/frame/tools/user_tools.h"

#include "designer/base/commands/commands.h"
#include "designer/base/programs/launcher.h"
#include "designer/base/services.h"
#include "designer/base/settings/designer_settings.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "platform/base/files/file_associations.h"

namespace {

constexpr int toolFailed = 401;

QString WithPath(const QString& text, const QString& path) {
    QString filled;
    for (const QChar character : text)
        filled += character == '%' || character == '&' ? path : QString(character);
    return filled;
}

std::string CommandName(int index) {
    return "tools.user" + std::to_string(index + 1);
}

} // namespace

QStringList ToolArguments(const QString& argumentText, const QString& path) {
    QStringList arguments;
    for (const std::string& word : plat::SplitCommandLine(argumentText.toStdString())) {
        const QString argument = WithPath(QString::fromStdString(word), path);
        if (word.empty() || !argument.isEmpty()) arguments.append(argument);
    }
    return arguments;
}

UserTools::UserTools(const Services& services) : services_(services) {
    MakeCommands();
    connect(&services.settings, &DesignerSettings::Changed, this, &UserTools::MakeCommands);
}

void UserTools::MakeCommands() {
    Commands& commands = services_.commands;
    const std::vector<USERTOOL>& tools = services_.settings.userTools;
    commands.Remove("tools.noUserTools");
    if (tools.empty()) commands.Add({"tools.noUserTools", "", "", "tools:500"}, Tr("tools.noUserTools"));
    for (int index = 0; index < mostUserTools; ++index) {
        const std::string name = CommandName(index);
        commands.Remove(name);
        if (index >= std::ssize(tools)) continue;
        const std::string shortcut = "Ctrl+" + std::to_string((index + 1) % 10),
                          place = "tools:" + std::to_string(500 + index);
        const QString title = QString(tools[static_cast<size_t>(index)].name).replace('&', "&&");
        commands.Add({name, "tool", shortcut, place}, Tr("tools.userTool", title, index + 1));
        commands.Bind(name, [this, index] { RunUserTool(index); });
    }
}

bool UserTools::RunUserTool(int index, const QString& path) {
    if (index < 0 || index >= std::ssize(services_.settings.userTools)) return false;
    const USERTOOL tool = services_.settings.userTools[static_cast<size_t>(index)];
    const ProgramCall call{tool.command, ToolArguments(tool.argument, path), tool.folder};
    services_.output.Line("----------\n> " + tool.command + ' ' + WithPath(tool.argument, path));
    const CapturedRun run = tool.console ? LaunchProcessWithPipe(call, services_.output, OutputSource::Tool)
                                         : CapturedRun{.hasStarted = LaunchProcess(call) != nullptr};
    if (!run.hasStarted)
        CErrorMessage::ShowMessage(toolFailed, tool.name);
    else if (tool.console)
        ReportExitCode(services_.output, run.exitCode);
    return run.hasStarted && !run.isCancelled;
}
