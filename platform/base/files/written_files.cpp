#include "platform/base/files/written_files.h"

#include <sys/stat.h>

#include <algorithm>
#include <mutex>
#include <vector>

namespace plat {

namespace {

std::mutex lock;
std::vector<std::FILE*> files;
std::vector<struct stat> tornFiles; // closed ones

struct stat StatusOf(std::FILE* file) {
    struct stat status {};
    fstat(fileno(file), &status);
    return status;
}

bool IsSame(const struct stat& one, const struct stat& other) {
    return one.st_dev == other.st_dev && one.st_ino == other.st_ino;
}

bool IsUnchanged(const struct stat& one, const struct stat& other) {
    return IsSame(one, other) && one.st_size == other.st_size && one.st_mtim.tv_sec == other.st_mtim.tv_sec &&
           one.st_mtim.tv_nsec == other.st_mtim.tv_nsec;
}

} // namespace

void AddWrittenFile(std::FILE& file) {
    const std::lock_guard guard(lock);
    files.push_back(&file);
}

// The system forgets what a full disk has not taken, but marks the file.
void WriteWaitingText() {
    const std::lock_guard guard(lock);
    for (std::FILE* each : files)
        if (!std::ferror(each)) std::fflush(each);
}

bool CloseFile(std::FILE* file) {
    {
        const std::lock_guard guard(lock);
        std::erase(files, file);
    }
    const bool isWhole = !std::ferror(file);
    return std::fclose(file) == 0 && isWhole;
}

void CloseForNobody(std::FILE* file) {
    std::fflush(file);
    const struct stat status = StatusOf(file);
    if (CloseFile(file)) return;
    const std::lock_guard guard(lock);
    std::erase_if(tornFiles, [&](const auto& each) { return IsSame(each, status); });
    tornFiles.push_back(status);
}

bool IsTorn(const std::string& name) {
    struct stat status {};
    if (stat(name.c_str(), &status) != 0) return false;
    const std::lock_guard guard(lock);
    return std::ranges::any_of(tornFiles, [&](const auto& each) { return IsUnchanged(each, status); }) ||
           std::ranges::any_of(
               files, [&](std::FILE* each) { return std::ferror(each) && IsSame(StatusOf(each), status); });
}

bool HasLostText() {
    const std::lock_guard guard(lock);
    return !tornFiles.empty() ||
           std::ranges::any_of(files, [](std::FILE* each) { return std::ferror(each); });
}

} // namespace plat
