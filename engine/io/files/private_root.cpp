#include "engine/io/files/private_root.h"

#include "engine/io/files/mount_memory.h"

#include <filesystem>

namespace fs = std::filesystem;

namespace {

// An https application once shared folder and mounts with whoever answered http for its host.
void TakeOver(const fs::path& former, const fs::path& root) {
    std::error_code error;
    if (fs::exists(root, error) || !fs::is_directory(former, error)) return;
    MountMemory::Move(former.filename().string(), root.filename().string());
    fs::rename(former, root, error);
}

} // namespace

std::string PrivateRootName(const std::string& workFolder, const ScriptOrigin& origin) {
    return workFolder + "/private_root/" + origin.StoreName();
}

std::optional<std::string> OpenPrivateRoot(const std::string& workFolder, const ScriptOrigin& origin) {
    const fs::path root = PrivateRootName(workFolder, origin);
    if (origin.IsSecure()) TakeOver(root.parent_path() / origin.FormerStoreName(), root);
    std::error_code error;
    fs::create_directories(root, error);
    return !error && fs::is_directory(root, error) ? std::optional(root.string()) : std::nullopt;
}
