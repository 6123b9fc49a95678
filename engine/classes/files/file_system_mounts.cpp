// Real folders in a script's file system. The user decides, and can keep the answer for the next time.
#include "engine/classes/errors/rtm_errors.h"
#include "engine/classes/files/file_messages.h"
#include "engine/classes/files/ozr_file_system_object.h"
#include "engine/io/files/mount_memory.h"
#include "engine/io/files/virtual_path.h"
#include "engine/net/loader/ozr_request_loader.h"
#include "platform/base/files/file_names.h"

using namespace RtmErrors;

// All test runs share one origin, but a stranger's project gets no folder for which another one has asked.
std::string OzrFileSystemObject::NameOfMounts() const {
    const OzrRequestLoader* loader = OzrRequestLoader::Of(ContextOf(*this));
    const bool isApart = loader && !loader->sandbox.stranger.empty();
    return origin_->StoreName() + (isApart ? '+' + loader->sandbox.stranger : "");
}

bool OzrFileSystemObject::Mount(Arguments arguments, OzrData&) {
    if (!origin_) return Fail(NotPrivate);
    auto question = std::make_unique<ShellMountConfirm>();
    for (OzrData& argument : arguments)
        if (!Context().ToString(argument)) return false;
    if (!ToPath(arguments[1], question->mountPoint)) return false;
    if (question->mountPoint == "/") return Fail(MountsRoot);
    if (Tree().FindMount(question->mountPoint)) return Fail(IsMounted, {question->mountPoint});
    question->label = arguments[0].Text();
    question->origin = Asker().ToString();
    if (arguments.size() > 2) question->folder = plat::DiskName(arguments[2].Text());

    auto memory = MountMemory::Open(NameOfMounts());
    if (!memory) return Fail(NoSettings);
    const auto remembered = memory->Find(question->mountPoint);
    if (remembered && IsMountableFolder(remembered->folder)) {
        question->folder = remembered->folder;
        question->asksNoMore = remembered->asksNoMore;
        if (remembered->asksNoMore) return CompleteMount(*question);
    }
    const auto reply = [](OzrObject& waiting, ShellMessage& answer, OzrData&) {
        return static_cast<OzrFileSystemObject&>(waiting).CompleteMount(
            static_cast<ShellMountConfirm&>(answer));
    };
    OzrContext& context = ContextOf(*this);
    return context.WaitForShell(*this, *question, reply) && context.PostShellMessage(std::move(question));
}

bool OzrFileSystemObject::CompleteMount(const ShellMountConfirm& answer) {
    auto memory = MountMemory::Open(NameOfMounts());
    if (!memory) return Fail(NoSettings);
    if (answer.answer != 0) {
        memory->Forget(answer.mountPoint);
        return Fail(MountRefused);
    }
    if (!IsMountableFolder(answer.folder) && !IsListedForMounts(answer.folder)) return Fail(NoAccess);
    if (Tree().FindMount(answer.mountPoint)) return Fail(IsMounted, {answer.mountPoint});
    if (!memory->Keep(answer.mountPoint, {answer.folder, answer.asksNoMore})) return Fail(NoSettings);
    Tree().Add({answer.mountPoint, answer.folder});
    if (OzrRequestLoader* loader = OzrRequestLoader::Of(ContextOf(*this)))
        loader->sandbox.GrantFiles(answer.folder);
    return true;
}

bool OzrFileSystemObject::Unmount(Arguments arguments, OzrData&) {
    if (!origin_) return Fail(NotPrivate);
    if (!Context().ToString(arguments[0])) return false;
    const bool hasForget = arguments.size() > 1;
    if (hasForget && !ContextOf(*this).ToBoolean(arguments[1])) return false;
    const std::string point(arguments[0].Text());
    const VirtualTree::Mount* mount = Tree().FindMount(point);
    if (!mount) return Fail(NotMounted, {point});
    if (IsPathAtOrBelow(currentFolder_, point)) return Fail(IsCurrent);
    if (OzrRequestLoader* loader = OzrRequestLoader::Of(ContextOf(*this)))
        loader->sandbox.RevokeFiles(mount->folder);
    Tree().Remove(*mount);
    if (!hasForget || !arguments[1].ToBoolean()) return true;
    auto memory = MountMemory::Open(NameOfMounts());
    return (memory && memory->Forget(point)) || Fail(NoSettings);
}
