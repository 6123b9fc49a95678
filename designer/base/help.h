#pragma once

#include <QString>

class IHelp {
public:
    // A class's name, "Class.Member" or a word of the language. Without one the guide shows, with an unknown
    // one the index.
    virtual void ShowHelp(const QString& keyword = {}) = 0;

protected:
    ~IHelp() = default;
};
