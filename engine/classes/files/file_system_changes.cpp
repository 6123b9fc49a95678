// What scripts change on the disk, with the user's consent.
#include "engine/classes/arrays/byte_values.h"
#include "engine/classes/errors/rtm_errors.h"
#include "engine/classes/files/ozr_file_system_object.h"
#include "engine/io/files/file_operations.h"
#include "engine/io/files/folder_list.h"
#include "engine/io/files/virtual_path.h"
#include "engine/lang/ozr_lang_context.h"
#include "engine/text/narrow_find.h"
#include "engine/text/path_text.h"
#include "platform/base/files/descriptor.h"
#include "platform/base/files/file_names.h"
#include "platform/base/files/written_files.h"
#include "platform/base/text/codepage.h"

#include <fcntl.h>

#include <filesystem>

namespace fs = std::filesystem;
using namespace RtmErrors;

namespace {

constexpr int codeOfError = 200; // for errors without a text

// Texts of the set "FILE", for systems that know no language but English.
constexpr std::pair<std::errc, int> errorTexts[] = {
    {std::errc::no_such_file_or_directory, 202}, {std::errc::not_a_directory, 203},
    {std::errc::too_many_files_open, 204},       {std::errc::permission_denied, 205},
    {std::errc::operation_not_permitted, 205},   {std::errc::is_a_directory, 205},
    {std::errc::device_or_resource_busy, 216},   {std::errc::text_file_busy, 232},
    {std::errc::read_only_file_system, 282},     {std::errc::filename_too_long, 211},
    {std::errc::no_space_on_device, 212},        {std::errc::invalid_argument, 223},
    {std::errc::directory_not_empty, 245},       {std::errc::file_exists, 283},
};

bool IsAscii(const std::string& text) {
    return std::ranges::all_of(text, [](char c) { return static_cast<unsigned char>(c) < 0x80; });
}

std::string ErrorText(OzrContext& context, const std::error_code& error) {
    const std::string text = error.message();
    if (context.Language().Id() != LanguageId::Japanese || !IsAscii(text)) return plat::NarrowFromUtf8(text);
    for (const auto& [known, code] : errorTexts)
        if (error == known) return context.Messages().Format("FILE", code);
    return context.Messages().Format("FILE", codeOfError, {error.value()});
}

// Asks through the host. Without an answer, since the script ends, everything is refused.
class FileDialogs : public IFileDialogs {
public:
    explicit FileDialogs(OzrObject& fileSystem) : fileSystem_(fileSystem) {}

    FileReply Ask(FileQuestion question, const std::string& name) override {
        using Box = ShellMessageBox;
        const int style = question == FileQuestion::ReplaceFolder  ? Box::YesNoCancel | Box::Question
                          : question < FileQuestion::ReplaceFolder ? Box::YesNo | Box::Question
                                                                   : Box::YesNo | Box::Exclamation;
        const int button = Show(static_cast<int>(question), plat::NarrowName(name), style);
        return button == Box::YesPressed  ? FileReply::Yes
               : button == Box::NoPressed ? FileReply::No
                                          : FileReply::Cancel;
    }

    void Tell(FileComplaint complaint, const std::string& text) override {
        Show(static_cast<int>(complaint), plat::NarrowFromUtf8(text),
             ShellMessageBox::Ok | ShellMessageBox::Stop);
    }

    void TellError(const std::error_code& error) override {
        Show(systemError, ErrorText(ContextOf(fileSystem_), error),
             ShellMessageBox::Ok | ShellMessageBox::Stop);
    }

    bool hasFailed = false;

private:
    static constexpr int systemError = 14; // it has no title

    int Show(int message, const std::string& name, int style) {
        constexpr int toTitle = 100;
        OzrContext& context = ContextOf(fileSystem_);
        if (hasFailed) return 0;
        auto box = std::make_unique<ShellMessageBox>();
        box->text = context.Messages().Format("FILE", message, {name});
        if (message != systemError) box->title = context.Messages().Format("FILE", message + toTitle);
        box->style = style;
        int button = 0;
        const auto takeAnswer = [&](OzrObject&, ShellMessage& answer, OzrData&) {
            button = answer.answer;
            return true;
        };
        hasFailed = !context.AskShell(fileSystem_, std::move(box), takeAnswer);
        return button;
    }

    OzrObject& fileSystem_;
};

bool ToFlags(IOzrContext& context, std::span<OzrData> arguments, size_t position, int& flags) {
    if (arguments.size() <= position) return true;
    if (!context.ToInteger(arguments[position])) return false;
    flags = arguments[position].Integer();
    return true;
}

// As many bytes as the system had for it, without half a character.
std::string TempPrefix(std::string_view text) {
    constexpr size_t longest = 3;
    size_t end = 0;
    while (end < text.size() && end + plat::CharLength(text, end) <= longest)
        end += plat::CharLength(text, end);
    return std::string(text.substr(0, end));
}

// The disk knows the name in another letter case than the one that it is to get.
std::string Respelled(const std::string& diskName, std::string_view path) {
    const std::string written = NormalPath(path, "/").value_or("");
    return fs::path(diskName).replace_filename(plat::Utf8FromName(CutPath(written).name));
}

} // namespace

bool OzrFileSystemObject::CreateTempFile(Arguments arguments, OzrData& result) {
    if (!Context().ToString(arguments[0])) return false;
    const std::string prefix = TempPrefix(BackslashToSlash(std::string(arguments[0].Text())));
    const bool isWrong = FindAnyOf(prefix, std::string_view("/:,;*?\"<>|\0", 11)) < prefix.size();
    const auto folder = Tree().ToDisk("/temp");
    const FileStatus status(ContextOf(*this));
    std::error_code error;
    if (folder) fs::create_directories(*folder, error);
    if (isWrong || prefix.find("..") != prefix.npos || !folder || error) return Fail(WrongName);
    constexpr std::string_view ending = ".tmp";
    std::string name = *folder + "/" + plat::Utf8FromName(prefix) + "XXXXXX" + std::string(ending);
    const plat::Descriptor file(mkostemps(name.data(), static_cast<int>(ending.size()), O_CLOEXEC));
    file ? result.SetString("/temp/" + plat::NarrowName(fs::path(name).filename(), *folder + "/"))
         : result.SetNull();
    return true;
}

bool OzrFileSystemObject::CreateDir(Arguments arguments, OzrData& result) {
    const auto name = ToNewPlace(arguments[0]);
    if (!name) return false;
    const FileStatus status(ContextOf(*this));
    std::error_code error;
    result.AssignBool(fs::create_directory(*name, error));
    return true;
}

// The root and mounted folders themselves stay: an empty text means the root.
bool OzrFileSystemObject::DeleteFile(Arguments arguments, OzrData& result) {
    const auto name = ToDisk(arguments[0]);
    int flags = 0;
    if (!name || !ToFlags(Context(), arguments, 1, flags)) return false;
    const FileStatus status(ContextOf(*this));
    FileDialogs dialogs(*this);
    result.AssignBool(!Tree().IsFixed(*name) && FileOperations(dialogs, flags).Delete(*name));
    return !dialogs.hasFailed;
}

bool OzrFileSystemObject::Rename(Arguments arguments, OzrData& result) {
    return Transfer(arguments, false, result);
}

bool OzrFileSystemObject::Copy(Arguments arguments, OzrData& result) {
    return Transfer(arguments, true, result);
}

// The design edition also takes "*" and "?" in the last part, for all files that match.
bool OzrFileSystemObject::SourcesOf(OzrData& argument, std::vector<std::string>& sources, bool& areMany) {
    std::string path;
    if (!ToPath(argument, path)) return false;
    const auto [folder, pattern] = CutPath(path);
    areMany =
        Context().Classes().GetEdition() == Edition::Design && pattern.find_first_of("*?") != pattern.npos;
    const auto name = Tree().ToDisk(!areMany ? path : folder.empty() ? "/" : folder);
    if (!name) return Fail(NoRealPath);
    if (!areMany) return sources.push_back(*name), true;
    for (const VisibleEntry& each : ListFolder(*name, pattern).value_or(std::vector<VisibleEntry>()))
        sources.push_back(plat::SpellAsOnDisk(*name + "/" + plat::Utf8FromName(each.name)));
    return true;
}

bool OzrFileSystemObject::Transfer(Arguments arguments, bool keepsSource, OzrData& result) {
    std::vector<std::string> sources;
    bool areMany = false;
    int flags = 0;
    if (!SourcesOf(arguments[0], sources, areMany)) return false;
    auto target = ToNewPlace(arguments[1]);
    if (!target || !ToFlags(Context(), arguments, 2, flags)) return false;
    plat::WriteWaitingText();
    if (!keepsSource && !areMany && *target == sources[0]) *target = Respelled(*target, arguments[1].Text());
    const FileStatus status(ContextOf(*this));
    FileDialogs dialogs(*this);
    const OzrVm* vm = ContextOf(*this).Vm();
    FileOperations operations(dialogs, flags, vm ? &vm->Stopping() : nullptr);
    bool isDone = !sources.empty();
    for (const std::string& source : sources) {
        // Several ones go into a folder, even into one that is still to be made.
        const std::string place = areMany ? *target + "/" + fs::path(source).filename().string() : *target;
        isDone = isDone && !plat::IsTorn(source) &&
                 (keepsSource ? operations.Copy(source, place)
                              : !Tree().IsFixed(source) && operations.Move(source, place));
    }
    result.AssignBool(isDone);
    return !dialogs.hasFailed;
}
