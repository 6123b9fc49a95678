// The engine's exception for internal failures.
#pragma once

#include <exception>
#include <string>

class IOzrContext;

class OzrException : public std::exception {
public:
    explicit OzrException(std::string text, std::string detail = {}, int code = 0, std::string package = {},
                          int number = 0, std::string argument = {})
        : text_(std::move(text)),
          detail_(std::move(detail)),
          code_(code),
          package_(std::move(package)),
          number_(number),
          argument_(std::move(argument)) {}

    const char* what() const noexcept override { return text_.c_str(); }
    virtual const std::string& GetDetail() const { return detail_; }
    virtual int GetCode() const { return code_; }
    bool HasMessage() const { return number_ != 0; } // for scripts

    // Reports the exception as a script error at the position of the running code.
    virtual void RaiseInContext(IOzrContext& context) const;

private:
    std::string text_, detail_;
    int code_;
    std::string package_;
    int number_;
    std::string argument_;
};
