// Numbers of members that the engine itself reads; the classes' tables use the same.
#pragma once

namespace PropertyId {
enum : int {
    Value = 0,
    Name = 1,
    X = 2,
    Y = 3,
    Width = 4,
    Height = 5,
    TabIndex = 8,
    Length = 15, // of arrays
    Index = 16,  // of their elements
    ExceptionCode = 19,
    EventFrom = 21,
    EventProperty = 22, // which property changed
    UseChange = 24,
    EventName = 30,
    ClassName = 31,
    DataType = 32,
    ExceptionMethod = 33,
    ExceptionSourceUrl = 34,
    ExceptionSourceOffset = 35,
    ExceptionResourceId = 36,
};
}

namespace MethodId {
enum : int {
    GetCsv = 1, // of arrays, like the next two
    Insert = 2,
    Truncate = 3,
    Get = 8,
    Post = 9,
    PostAll = 10,
    Cache = 11,
    Clear = 12,
    ClearChild = 13,
    Delete = 14,
    DeleteChild = 15,
    PostEvent = 17,
    Append = 18,
    FindChild = 19,
    GetChildObjects = 22,
    FindObject = 24,
    Eval = 25,
};
}

namespace EventCode {
enum : int {
    PropertyChanged = 3, // for the machine itself
    Change = 11,
    User = 5000, // from here on a script's own
};
}
