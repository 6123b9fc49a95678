// ozrshell: runs a script and shows what it says.
#include "engine/classes/packages.h"
#include "platform/base/system/allocator.h"
#include "platform/base/system/process.h"
#include "tools/shell/console_options.h"

int main(int count, char** words) {
    plat::KeepFreedMemory();
    plat::RaiseFileLimit();
    const std::optional<ConsoleOptions> options = ReadOptions(count, words);
    if (options)
        return RunOnConsole(*options,
                            OzrClassCatalog::Get(options->edition, options->apiWord, AllPackages()));
    std::fputs(usageText, stderr);
    return WrongSwitches;
}
