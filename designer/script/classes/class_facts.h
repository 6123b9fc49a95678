// What the rows of the built-in classes say of the members that the definition files describe: for the help
// window and the reference, in the user's language.
#pragma once

#include <QString>
#include <map>

struct MemberFacts {
    QString head;         // a method with its arguments: "Find(text, search, start [, byteUnits])"
    QString type;         // "Integer 0 to 100: 32"; of a method its result's class
    bool isLater = false; // a plain yoxbrowser lacks it
};

struct ClassFacts {
    QString base;
    bool isLater = false;
    // By kind and name, as "method Find"; a method's second form ends in " overload". The class of the global
    // functions has the constants of no class, too.
    std::map<QString, MemberFacts> members;
};

std::map<QString, ClassFacts> ReadClassFacts();
