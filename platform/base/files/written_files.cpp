#include "platform/base/files/written_files.h"

#include <sys/stat.h>

#include <algorithm>
#include <mutex>
#include <vector>

namespace plat {

namespace {

std::mutex lock;
std::vector<std::FILE*> files;
std::vector<struct stat> tornFiles; // as their last text was lost; who writes one anew makes it whole

struct stat StatusOf(std::FILE* file) {
    struct stat status{};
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

void ForgetTorn(const struct stat& status) {
    std::erase_if(tornFiles, [&](const struct stat& each) { return IsSame(each, status); });
}

void RememberTorn(const struct stat& status) {
    ForgetTorn(status);
    tornFiles.push_back(status);
}

// The system forgets what a full disk has not taken, but marks the file.
void WriteThrough(std::FILE* file) {
    if (!std::ferror(file) && std::fflush(file) != 0) RememberTorn(StatusOf(file));
}

} // namespace

void AddWrittenFile(std::FILE& file, bool isEmptied) {
    const std::lock_guard guard(lock);
    files.push_back(&file);
    if (isEmptied) ForgetTorn(StatusOf(&file));
}

void WriteWaitingText() {
    const std::lock_guard guard(lock);
    std::ranges::for_each(files, WriteThrough);
}

bool CloseFile(std::FILE* file) {
    std::unique_lock guard(lock);
    std::erase(files, file);
    const bool isWhole = !std::ferror(file);
    if (!isWhole) ForgetTorn(StatusOf(file));
    guard.unlock();
    return std::fclose(file) == 0 && isWhole;
}

void CloseForNobody(std::FILE* file) {
    std::unique_lock guard(lock);
    std::erase(files, file);
    WriteThrough(file);
    const bool isKnown = std::ferror(file);
    const struct stat status = StatusOf(file);
    guard.unlock();
    if (std::fclose(file) == 0 || isKnown) return;
    guard.lock();
    RememberTorn(status); // a server can refuse the text as late as this
}

bool IsTorn(const std::string& name) {
    struct stat status{};
    if (stat(name.c_str(), &status) != 0) return false;
    const std::lock_guard guard(lock);
    return std::ranges::any_of(tornFiles, [&](const struct stat& each) { return IsUnchanged(each, status); });
}

bool HasLostText() {
    const std::lock_guard guard(lock);
    return !tornFiles.empty();
}

} // namespace plat
