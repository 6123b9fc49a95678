// A dynamic library; it stays loaded as long as somebody holds it.
#pragma once

#include <memory>
#include <string>

namespace plat {

class Library {
public:
    // Null when it cannot be loaded; the text then says why. The name must hold a "/": the system's own
    // folders are never searched.
    static std::shared_ptr<Library> Load(const std::string& fileName, std::string* whyNot = nullptr);
    ~Library();
    Library(const Library&) = delete;
    Library& operator=(const Library&) = delete;

    const std::string& FileName() const { return fileName_; }

    // Null when the library has no such name.
    template <class Function>
    Function* Find(const char* name) const {
        return reinterpret_cast<Function*>(FindAddress(name));
    }
    // Only the library's own: Find also sees all of the libraries that it needs.
    template <class Function>
    Function* FindOwn(const char* name) const {
        void* address = FindAddress(name);
        return IsOwn(address) ? reinterpret_cast<Function*>(address) : nullptr;
    }

private:
    Library(void* handle, std::string fileName) : handle_(handle), fileName_(std::move(fileName)) {}
    void* FindAddress(const char* name) const;
    bool IsOwn(const void* address) const;

    void* handle_;
    std::string fileName_;
};

} // namespace plat
