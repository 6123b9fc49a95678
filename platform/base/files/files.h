// Whole files, read and written safely, and private temporary ones. All names are names on disk.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <system_error>

namespace plat {

constexpr uint64_t noLimit = UINT64_MAX;

// No value for folders, unreadable files and files longer than the limit; the error then says why.
std::optional<std::string> ReadFile(const std::string& name, uint64_t limit = noLimit,
                                    std::error_code* error = nullptr);

// The rest of an open file.
std::optional<std::string> ReadRest(int descriptor, uint64_t limit = noLimit,
                                    std::error_code* error = nullptr);

// Readers see the old file or the whole new one: the bytes go to a temporary name beside it, which then takes
// its place. Links are followed, the rights of an existing file are kept. New files get the given rights.
[[nodiscard]] std::error_code WriteFile(const std::string& name, std::string_view bytes,
                                        unsigned rights = 0666);

// Of the environment, or else of the user's account: services are often started without the first.
std::string HomeFolder();

// The system's folder for temporary files.
std::string TempRoot();

// An empty file that only this user can open; removed with the object. Throws std::system_error.
class TempFile {
public:
    explicit TempFile(std::string_view ending = "", const std::string& folder = TempRoot());
    ~TempFile();
    TempFile(TempFile&& other) noexcept;
    TempFile& operator=(TempFile&& other) noexcept;

    const std::string& Name() const { return name_; }

private:
    std::string name_;
};

// An empty folder that only this user can enter; removed with the object and all it holds.
class TempFolder {
public:
    explicit TempFolder(const std::string& folder = TempRoot());
    ~TempFolder();
    TempFolder(TempFolder&& other) noexcept;
    TempFolder& operator=(TempFolder&& other) noexcept;

    const std::string& Name() const { return name_; }

private:
    std::string name_;
};

} // namespace plat
