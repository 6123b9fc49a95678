// Packs a project's folder into an archive, or copies it.
#include "engine/archive/arc_packer.h"
#include "platform/base/files/file_names.h"
#include "platform/base/files/files.h"
#include "platform/base/text/codepage.h"
#include "platform/base/text/letter_case.h"
#include "tools/oza/folder_walk.h"
#include "tools/oza/messages.h"

#include <sys/stat.h>
#include <unistd.h>

#include <cstring>
#include <filesystem>
#include <fstream>
#include <iostream>

namespace {

class Archive : public FileReceiver {
public:
    explicit Archive(std::string output) : output_(std::move(output)) {}

    bool EnterFolder(const std::string&) override { return true; }

    bool Refuses(const std::string& source) const override {
        std::error_code ignored;
        return std::filesystem::equivalent(source, output_, ignored);
    }

    bool TakeFile(const std::string& source, const std::string& path, std::string content,
                  uint32_t dateTime) override {
        const std::string folder = source.substr(0, source.size() - path.size());
        packer.AddFile(plat::NarrowName(PathInUtf8(path, folder), folder), std::move(content), dateTime);
        return true;
    }

    CArcPacker packer;

private:
    std::string output_; // may be there from the last time
};

// The folder is new, so no file needs protection from a half-written one.
bool WriteNew(const std::string& path, const std::string& content) {
    std::ofstream file(path, std::ios::binary);
    file << content;
    file.close();
    if (!file) unlink(path.c_str());
    return !file.fail();
}

class Copy : public FileReceiver {
public:
    bool EnterFolder(const std::string& path) override {
        if (mkdir(path.c_str(), 0777) == 0) return true;
        Print(Message::CannotCreateFolder, path);
        return false;
    }

    bool TakeFile(const std::string& source, const std::string& path, std::string content,
                  uint32_t) override {
        if (WriteNew(path, content)) {
            std::cout << Text(Message::Copying) << ' ' << source << " --> " << path << '\n';
        } else {
            Print(Message::CannotOpenFile, path.substr(0, path.rfind('/')));
            isWhole = false;
        }
        return true;
    }

    bool isWhole = true;
};

void PrintUsage() {
    std::cout << "oza Ver.1.0.4.0\n";
    for (const Message message : {Message::Banner, Message::Usage, Message::Options, Message::Example})
        Print(message);
}

std::string WithoutEndSlashes(std::string name) {
    while (name.size() > 1 && name.back() == '/') name.pop_back();
    return name;
}

// Paths come from the shell, or from programs that write them with "\".
std::string FolderName(const std::string& argument) {
    return WithoutEndSlashes(plat::DiskName(plat::WideFromUtf8(argument)));
}

// A new name keeps its letter case, whatever lies beside it.
std::string OutputName(const std::string& argument) {
    return WithoutEndSlashes(
        argument.find('\\') == std::string::npos ? argument : plat::DiskName(plat::WideFromUtf8(argument)));
}

std::string DefaultOutput(const std::string& folder) {
    const std::string name = folder.substr(folder.rfind('/') + 1);
    const std::string stem = name == ".." ? "" : name.substr(0, name.rfind('.'));
    return (stem.empty() ? "new" : stem) + ".oza";
}

bool IsInside(const std::string& path, const std::string& folder) {
    const auto spell = [](const std::string& name) {
        std::error_code ignored;
        const std::filesystem::path whole =
            std::filesystem::weakly_canonical(std::filesystem::absolute(name), ignored);
        const std::string text = whole.string();
        return plat::WideFromUtf8(text.ends_with('/') ? text : text + '/');
    };
    const std::u16string inner = spell(path), outer = spell(folder);
    return plat::EqualsInAnyCase(std::u16string_view(inner).substr(0, outer.size()), outer);
}

bool ReportProgress(PackStage stage, const CArcCentralDir& entry) {
    if (stage == PackStage::Compressing) {
        std::cout << plat::Utf8FromName(entry.name) << '\t' << Text(Message::Compressing) << std::flush;
    } else if (stage == PackStage::Compressed) {
        const uint64_t size = entry.uncompressedSize;
        std::cout << Text(Message::Done) << '(' << (size ? entry.compressedSize * uint64_t{100} / size : 0)
                  << "%)\n";
    } else if (stage == PackStage::Failed) {
        std::cout << Text(Message::Error) << '\n';
    }
    return true;
}

int Export(const Options& options, const std::string& folder) {
    const std::string output = OutputName(options.output);
    if (IsInside(output, folder)) {
        Print(Message::OutputInsideTarget);
        return 1;
    }
    Print(Message::Exporting);
    Copy copy;
    if (!FolderWalk(options, copy).WalkFolder(folder, output) || !copy.isWhole) return 1;
    Print(Message::Success);
    return 0;
}

bool IsWriteFault(const std::error_code& error) {
    return error == std::errc::no_space_on_device || error == std::errc::io_error ||
           error == std::errc::file_too_large;
}

int Pack(const Options& options, const std::string& folder) {
    const std::string output = options.output.empty() ? DefaultOutput(folder) : OutputName(options.output);
    Archive archive(output);
    if (!FolderWalk(options, archive).WalkFolder(folder, "")) return 1;
    const std::optional<std::string> keyword = plat::ToNarrowExact(plat::WideFromUtf8(options.keyword));
    archive.packer.SetPassword(keyword.value_or(""));
    if (options.weakKey) archive.packer.SetMode(ArchiveMode::rc2);
    if (options.blowfish) archive.packer.SetMode(ArchiveMode::blowfish);
    Print(Message::Archiving);
    if (!keyword || !archive.packer.Pack(options.verbose ? ReportProgress : PackProgress())) {
        Print(Message::ArchivingFailed);
        return 1;
    }
    if (const std::error_code error = plat::WriteFile(output, archive.packer.Image())) {
        Print(IsWriteFault(error) ? Message::ArchivingFailed : Message::CannotOpenOutput);
        return 1;
    }
    Print(Message::Success);
    return 0;
}

} // namespace

int main(int count, char** arguments) {
    const std::optional<Options> options = ParseOptions({arguments + 1, arguments + count});
    if (!options) {
        PrintUsage();
        return 0;
    }
    for (int i = 2; i < count; i++) // everybody sees the list of processes
        if (arguments[i - 1] == std::string_view("-k"))
            std::memset(arguments[i], '*', std::strlen(arguments[i]));
    const std::string folder = FolderName(options->folder);
    try {
        return options->exports ? Export(*options, folder) : Pack(*options, folder);
    } catch (const std::bad_alloc&) {
        Print(Message::ArchivingFailed);
        return 1;
    }
}
