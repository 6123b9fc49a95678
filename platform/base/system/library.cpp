#include "platform/base/system/library.h"

#include <dlfcn.h>

namespace plat {

std::shared_ptr<Library> Library::Load(const std::string& fileName, std::string* whyNot) {
    const bool isFile = fileName.find('/') != std::string::npos;
    void* handle = isFile ? dlopen(fileName.c_str(), RTLD_NOW | RTLD_LOCAL) : nullptr;
    if (handle) return std::shared_ptr<Library>(new Library(handle, fileName));
    if (whyNot) *whyNot = isFile ? dlerror() : "not a file name: " + fileName;
    return nullptr;
}

Library::~Library() {
    dlclose(handle_);
}

void* Library::FindAddress(const char* name) const {
    return dlsym(handle_, name);
}

bool Library::IsOwn(const void* address) const {
    Dl_info symbol;
    void *own = nullptr, *holder = nullptr;
    return address && dlinfo(handle_, RTLD_DI_LINKMAP, &own) == 0 &&
           dladdr1(address, &symbol, &holder, RTLD_DL_LINKMAP) && holder == own;
}

} // namespace plat
