#include "engine/classes/files/ozr_file_system_object.h"

#include "engine/classes/arrays/byte_values.h"
#include "engine/classes/documents/table_of_texts.h"
#include "engine/classes/errors/rtm_errors.h"
#include "engine/classes/files/file_messages.h"
#include "engine/classes/files/ozr_file_object.h"
#include "engine/classes/member_rows.h"
#include "engine/io/files/file_proposal.h"
#include "engine/io/files/folder_list.h"
#include "engine/io/files/private_root.h"
#include "engine/io/files/virtual_path.h"
#include "engine/net/http/http_session_registry.h"
#include "engine/net/http/known_sign_ins.h"
#include "engine/net/http/sign_in.h"
#include "engine/net/loader/ozr_request_loader.h"
#include "engine/text/ignore_case.h"
#include "engine/text/path_text.h"
#include "platform/base/files/file_names.h"

#include <algorithm>
#include <filesystem>

namespace fs = std::filesystem;
using namespace RtmErrors;

namespace {

enum : int { PathName = 0, FirstMethod = 31, MapContentUri = 53 };
enum Root : int { PublicRoot = 0, PrivateRoot = 1 };
enum FindKind : int { FindFile = 1, FindFolder = 2 };
constexpr const char* openModes[] = {"rbe", "wbe", "abe"}; // of OPEN_READ, OPEN_WRITE and OPEN_APPEND

constexpr OzrPropertyEntry properties[] = {{.name = "PathName", .id = PathName, .type = OzrDataType::String}};

constexpr OzrMethodEntry methods[] = {
    Changes("CreateTempFile", 31, "String", 1, "prefix"),
    Changes("DeleteFile", 32, "boolean", {1, 2}, "path, flags"),
    Reads("Exists", 33, "boolean", 1, "path"),
    Reads("IsDirectory", 34, "boolean", 1, "path"),
    Reads("IsFile", 35, "boolean", 1, "path"),
    Reads("GetLength", 36, "integer", 1, "path"),
    Reads("ListFiles", 37, "String[]", {0, 1}, "pattern"),
    Reads("List", 38, "String[]", {0, 1}, "pattern"),
    Changes("ChangeDir", 39, "boolean", 1, "path"),
    Changes("CreateDir", 40, "boolean", 1, "path"),
    Changes("Rename", 41, "boolean", {2, 3}, "from, to, flags"),
    Changes("Copy", 42, "boolean", {2, 3}, "from, to, flags"),
    Changes("Open", 43, "File", 2, "path, mode"),
    Acts("OpenDialog", 44, "File", 4, "title, filter, defaultExtension, fileName"),
    Changes("SaveDialog", 45, "File", 4, "title, filter, defaultExtension, fileName"),
    Reads("SplitPath", 46, "String[]", 1, "path"),
    Reads("Suffix", 47, "String", 1, "path"),
    Reads("MakePath", 48, "String", {0, anyNumber}, "part1, part2"),
    Reads("MapPath", 49, "String", 1, "path"),
    Changes("Mount", 50, "void", {2, 3}, "label, mountPoint, folder"),
    Changes("Unmount", 51, "void", {1, 2}, "mountPoint, forget"),
    Reads("FindFiles", 52, "String[]", {0, 2}, "pattern, kinds"),
    Reads("MapContentUri", MapContentUri, "String", 1, "path"),
};

constexpr OzrConstantEntry constants[] = {
    {.name = "OPEN_READ", .integer = 1},        {.name = "OPEN_WRITE", .integer = 2},
    {.name = "OPEN_APPEND", .integer = 3},      {.name = "SILENT", .integer = 1},
    {.name = "NOCONFIRM", .integer = 2},        {.name = "NOERRORUI", .integer = 4},
    {.name = "PUBLIC_ROOT", .integer = 0},      {.name = "PRIVATE_ROOT", .integer = 1},
    {.name = "FIND_FILE", .integer = FindFile}, {.name = "FIND_FOLDER", .integer = FindFolder},
};

} // namespace

// In the order of the methods' numbers.
struct OzrFileSystemObject::MethodTable {
    using Self = OzrFileSystemObject;
    static constexpr bool (Self::* rows[])(Arguments, OzrData&) = {
        &Self::CreateTempFile, &Self::DeleteFile, &Self::Exists,   &Self::IsDirectory, &Self::IsFile,
        &Self::GetLength,      &Self::ListFiles,  &Self::List,     &Self::ChangeDir,   &Self::CreateDir,
        &Self::Rename,         &Self::Copy,       &Self::Open,     &Self::OpenDialog,  &Self::SaveDialog,
        &Self::SplitPath,      &Self::Suffix,     &Self::MakePath, &Self::MapPath,     &Self::Mount,
        &Self::Unmount,        &Self::FindFiles,
    };
    static_assert(FirstMethod + std::size(rows) == MapContentUri);
};

OzrFileSystemObject::OzrFileSystemObject(const OzrFileSystemObject& source)
    : OzrObject(source), currentFolder_(source.currentFolder_) {
    tree_.SetRoot(source.tree_.Root());
}

bool OzrFileSystemObject::Initialize(Arguments arguments) {
    if (arguments.empty()) return true;
    if (!Context().ToInteger(arguments[0])) return false;
    if (arguments[0].Integer() != PrivateRoot) return arguments[0].Integer() == PublicRoot;
    OzrContext& context = ContextOf(*this);
    context.RequireWorkFolder();
    if (context.GetWorkFolder().empty()) return false;
    const ScriptAsker asker = Asker();
    if (!MayUseFilesOf(asker)) return Fail(NoAccess);
    origin_ = asker.script;
    const auto root = OpenPrivateRoot(context.GetWorkFolder(), *origin_);
    if (!root) return Fail(NoRoot, {plat::NarrowName(context.GetWorkFolder())});
    tree_.SetRoot(*root);
    return true;
}

bool OzrFileSystemObject::CallMethod(int id, Arguments arguments, OzrData& result) {
    const bool isOwn = id >= FirstMethod && id < MapContentUri;
    return isOwn ? (this->*MethodTable::rows[id - FirstMethod])(arguments, result)
                 : OzrObject::CallMethod(id, arguments, result);
}

bool OzrFileSystemObject::ReadProperty(int id, OzrData& value) {
    if (id == PathName) value.SetString(currentFolder_);
    return true;
}

bool OzrFileSystemObject::Fail(int code, MessageArguments arguments) const {
    Context().Errors().SetError("RTM", code, arguments);
    return false;
}

ScriptAsker OzrFileSystemObject::Asker() const {
    OzrContext& context = ContextOf(*this);
    if (const OzrRequestLoader* loader = OzrRequestLoader::Of(context)) return loader->sandbox.CurrentAsker();
    return {ScriptOrigin(OzrUrl(context.CurrentPosition().url)), {}};
}

// Whoever stores files through the scripts of another server has them as before, until somebody else stores
// there, too.
bool OzrFileSystemObject::MayUseFilesOf(const ScriptAsker& asker) {
    HttpSessionRegistry* sessions = ContextOf(*this).Shell().GetSessionRegistry();
    if (!asker.application.IsServer() || !sessions) return true;
    const GuestBook& guests = sessions->Settings().SignIns().guests;
    const bool isAllowed = !guests.HaveOthersUsedFiles(asker.script, asker.application) ||
                           MayUseWhatIsAt(asker.script.Server(), *this);
    if (isAllowed) guests.NoteFileUser(asker.script, asker.application);
    return isAllowed;
}

VirtualTree& OzrFileSystemObject::Tree() {
    if (!tree_.Root().empty()) return tree_;
    ContextOf(*this).RequireWorkFolder();
    tree_.SetRoot(ContextOf(*this).GetRootFolder());
    return tree_;
}

bool OzrFileSystemObject::ToPath(OzrData& argument, std::string& path) {
    if (!Context().ToString(argument)) return false;
    auto normal = NormalPath(argument.Text(), currentFolder_);
    if (!normal) return Fail(WrongPath);
    path = std::move(*normal);
    return true;
}

std::optional<std::string> OzrFileSystemObject::ToDisk(OzrData& argument) {
    std::string path;
    if (!ToPath(argument, path)) return {};
    auto name = Tree().ToDisk(path);
    if (!name) Fail(NoRealPath);
    return name;
}

// Programs obey what lies hidden beside a document: a ".git" of a stranger's could name a command.
bool OzrFileSystemObject::MayWrite(const std::string& path) const {
    return !Asker().script.IsServer() || !HasHiddenPart(path) || Fail(NoAccess);
}

std::optional<std::string> OzrFileSystemObject::ToNewPlace(OzrData& argument) {
    std::string path;
    return ToPath(argument, path) && MayWrite(path) ? ToDisk(argument) : std::nullopt;
}

// What is there.

bool OzrFileSystemObject::Exists(Arguments arguments, OzrData& result) {
    const auto name = ToDisk(arguments[0]);
    if (!name) return false;
    const FileStatus status(ContextOf(*this));
    std::error_code ignored;
    result.AssignBool(fs::exists(*name, ignored));
    return true;
}

bool OzrFileSystemObject::IsDirectory(Arguments arguments, OzrData& result) {
    const auto name = ToDisk(arguments[0]);
    if (!name) return false;
    const FileStatus status(ContextOf(*this));
    std::error_code ignored;
    result.AssignBool(fs::is_directory(*name, ignored));
    return true;
}

bool OzrFileSystemObject::IsFile(Arguments arguments, OzrData& result) {
    const auto name = ToDisk(arguments[0]);
    if (!name) return false;
    const FileStatus status(ContextOf(*this));
    std::error_code ignored;
    result.AssignBool(fs::exists(*name, ignored) && !fs::is_directory(*name, ignored));
    return true;
}

// A real path counts only where the script may reach that file: any other would tell what the disk holds.
bool OzrFileSystemObject::GetLength(Arguments arguments, OzrData& result) {
    std::string path;
    if (!ToPath(arguments[0], path)) return false;
    plat::WriteWaitingText();
    OzrContext& context = ContextOf(*this);
    const FileStatus status(context);
    std::error_code error;
    std::string name = Tree().ToDisk(path).value_or("");
    if (!fs::exists(name, error)) {
        const std::string real = plat::DiskName(arguments[0].Text());
        const OzrRequestLoader* loader = OzrRequestLoader::Of(context);
        const bool mayReach = Tree().Covers(real) || (loader && loader->sandbox.IsGranted(real));
        name = real.starts_with('/') && mayReach ? real : std::string();
    }
    const auto size = fs::is_regular_file(name, error) ? fs::file_size(name, error) : 0;
    const bool isKnown = !error && fs::is_regular_file(name, error);
    result.SetNumber(isKnown ? static_cast<double>(size) : -1);
    return true;
}

bool OzrFileSystemObject::ListFiles(Arguments arguments, OzrData& result) {
    return ListByPattern(arguments, false, result);
}

bool OzrFileSystemObject::List(Arguments arguments, OzrData& result) {
    return ListByPattern(arguments, true, result);
}

bool OzrFileSystemObject::ListByPattern(Arguments arguments, bool withFolders, OzrData& result) {
    std::string pattern = "*.*";
    if (!arguments.empty()) {
        if (!Context().ToString(arguments[0])) return false;
        pattern = BackslashToSlash(std::string(arguments[0].Text()));
        if (pattern.find("..") != pattern.npos) return Fail(WrongPath);
        if (pattern.find('*') == pattern.npos) pattern += "*.*";
    }
    const auto [below, name] = CutPath(pattern);
    const auto folder = NormalPath(currentFolder_ + "/" + std::string(below), "/");
    const auto diskName = folder ? Tree().ToDisk(*folder) : std::nullopt;
    if (!diskName) return false;
    const FileStatus status(ContextOf(*this));
    auto entries = ListFolder(*diskName, name);
    if (!entries) return Fail(NotRead);
    std::vector<std::string> names;
    for (VisibleEntry& each : *entries)
        if (withFolders || !each.isFolder) names.push_back(std::move(each.name));
    return MakeArrayOfTexts(Context(), names, result);
}

// Mounted folders count as entries of the folder that their mount points name.
bool OzrFileSystemObject::FindFiles(Arguments arguments, OzrData& result) {
    OzrData pattern = arguments.empty() ? OzrData::OfText("*.*") : arguments[0];
    OzrData kinds = arguments.size() > 1 ? arguments[1] : OzrData::OfInteger(0);
    if (!Context().ToString(pattern) || !Context().ToInteger(kinds)) return false;
    const int wanted = (kinds.Integer() & 3) ? kinds.Integer() : FindFile | FindFolder;
    const auto whole = NormalPath(pattern.Text(), currentFolder_);
    if (!whole) return false;
    const auto [folder, name] = CutPath(*whole);
    const auto diskName = Tree().ToDisk(folder.empty() ? "/" : folder);
    if (!diskName) return false;

    const FileStatus status(ContextOf(*this));
    auto entries = ListFolder(*diskName, name);
    if (!entries) return Fail(NotRead);
    std::vector<std::string> mounted, names;
    for (const VirtualTree::Mount& each : Tree().Mounts()) {
        const PathEnds point = CutPath(each.point);
        if (EqualsIgnoreCase(point.folder, folder) && MatchesFilePattern(point.name, name))
            mounted.emplace_back(point.name);
    }
    for (VisibleEntry& each : *entries) {
        if (!(wanted & (each.isFolder ? FindFolder : FindFile))) continue;
        const bool isMounted = std::erase_if(
            mounted, [&](const std::string& point) { return EqualsIgnoreCase(point, each.name); });
        if (!isMounted || wanted & FindFolder) names.push_back(std::move(each.name));
    }
    if (wanted & FindFolder) names.insert(names.end(), mounted.begin(), mounted.end());
    return MakeArrayOfTexts(Context(), names, result);
}

bool OzrFileSystemObject::ChangeDir(Arguments arguments, OzrData& result) {
    std::string path;
    if (!ToPath(arguments[0], path)) return false;
    const auto name = Tree().ToDisk(path);
    if (!name) return false;
    const FileStatus status(ContextOf(*this));
    std::error_code ignored;
    const bool isThere = fs::is_directory(*name, ignored);
    if (isThere) currentFolder_ = std::move(path);
    result.AssignBool(isThere);
    return true;
}

// Files.

bool OzrFileSystemObject::Open(Arguments arguments, OzrData& result) {
    if (!Context().ToString(arguments[0]) || !Context().ToInteger(arguments[1])) return false;
    const int mode = arguments[1].Integer();
    if (mode < 1 || mode > static_cast<int>(std::size(openModes))) return Fail(WrongMode);
    const auto path = NormalPath(arguments[0].Text(), currentFolder_);
    const auto name = path ? Tree().ToDisk(*path) : std::nullopt;
    if (!name) return Fail(NoRealPath);
    if (mode != 1 && !MayWrite(*path)) return false;
    return OzrFileObject::Open(ContextOf(*this), arguments[0].Text(), *name, openModes[mode - 1], result);
}

bool OzrFileSystemObject::OpenDialog(Arguments arguments, OzrData&) {
    return ChooseFile(arguments, false);
}

bool OzrFileSystemObject::SaveDialog(Arguments arguments, OzrData&) {
    return ChooseFile(arguments, true);
}

namespace {

// The user has shown the file to the script, so it may ask for it by its real name, too.
bool OpenChosen(OzrContext& context, const ShellFileSelectionBox& answer, OzrData& output) {
    if (answer.answer != 0) return context.Errors().SetError("PKG", answer.answer), false;
    if (OzrRequestLoader* loader = OzrRequestLoader::Of(context)) loader->sandbox.GrantFiles(answer.fileName);
    const std::string name = plat::NarrowName(answer.fileName);
    return OzrFileObject::Open(context, name, answer.fileName, answer.saves ? "wbe" : "rbe", output);
}

} // namespace

bool OzrFileSystemObject::ChooseFile(Arguments arguments, bool saves) {
    for (OzrData& argument : arguments)
        if (!Context().ToString(argument)) return false;
    OzrContext& context = ContextOf(*this);
    const ScriptAsker asker = Asker();
    auto question = std::make_unique<ShellFileSelectionBox>();
    question->saves = saves;
    question->origin = asker.ToString();
    question->title = arguments[0].Text();
    question->filter = arguments[1].Text();
    question->defaultExtension = CutPath(arguments[2].Text()).name;
    question->fileName = plat::Utf8FromName(arguments[3].Text());
    if (asker.script.IsServer())
        question->fileName =
            ProposedFile(plat::DiskName(arguments[3].Text()),
                         {context.GetRootFolder(), PrivateRootName(context.GetWorkFolder(), asker.script)});
    const auto reply = [](OzrObject& waiting, ShellMessage& answer, OzrData& output) {
        return OpenChosen(ContextOf(waiting), static_cast<ShellFileSelectionBox&>(answer), output);
    };
    return context.WaitForShell(*this, *question, reply) && context.PostShellMessage(std::move(question));
}

// Paths.

bool OzrFileSystemObject::SplitPath(Arguments arguments, OzrData& result) {
    if (!Context().ToString(arguments[0])) return false;
    return MakeArrayOfTexts(Context(), ::SplitPath(arguments[0].Text()), result);
}

bool OzrFileSystemObject::Suffix(Arguments arguments, OzrData& result) {
    if (!Context().ToString(arguments[0])) return false;
    result.SetString(PathSuffix(arguments[0].Text()));
    return true;
}

bool OzrFileSystemObject::MakePath(Arguments arguments, OzrData& result) {
    std::string path;
    for (OzrData& argument : arguments) {
        if (!Context().ToString(argument)) return false;
        const std::string part = BackslashToSlash(std::string(argument.Text()));
        &argument == arguments.data() ? path = part : (AppendToPath(path, part), path);
    }
    result.SetString(path);
    return true;
}

bool OzrFileSystemObject::MapPath(Arguments arguments, OzrData& result) {
    const auto name = ToDisk(arguments[0]);
    if (!name) return false;
    plat::WriteWaitingText(); // others may want to read it
    result.SetString(plat::NarrowName(*name));
    return true;
}

const OzrClassEntry fileSystemClass{
    .name = "FileSystem",
    .baseClass = "Object",
    .factory = MakeObject<OzrFileSystemObject>,
    .number = 0,
    .properties = properties,
    .methods = methods,
    .constants = constants,
};
