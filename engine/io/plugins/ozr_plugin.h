/* What a plug-in library needs to add classes to the script engine: the description that it hands out, and
 * the engine's functions that it may call. Plain C; docs/plugins.md explains how to write one.
 *
 * Texts are zero-terminated, in code page 932. Everything is called on the thread that runs the scripts. */
#ifndef OZR_PLUGIN_H
#define OZR_PLUGIN_H

#include <stdint.h>

#ifdef __cplusplus
extern "C" {
#endif

#define OZR_PLUGIN_VERSION 0x01010000u

typedef struct OzrContext OzrContext; /* one running application */
typedef struct OzrObject OzrObject;   /* a script object */
typedef struct OzrPluginApi OzrPluginApi;
typedef uint8_t OzrPluginBool; /* 0: false */

enum OzrPluginType {
    OZR_UNDEFINED = 0,
    OZR_NULL = 1,
    OZR_BOOLEAN = 2,
    OZR_INTEGER = 3,
    OZR_NUMBER = 4,
    OZR_DATE = 5,
    OZR_STRING = 6,
    OZR_OBJECT = 7,
    OZR_REFERENCE = 12 /* only as the declared type of a property: it holds an object */
};

/* Owns its text and one count of its object. */
typedef struct OzrPluginValue {
    uint8_t type; /* OzrPluginType */
    uint8_t reserved[7];
    union {
        int32_t boolean; /* 0 or 1 */
        int32_t integer;
        double number;
        double date; /* days since 1899-12-31, with the time of day as fraction */
        OzrObject* object;
        struct {
            int32_t size;   /* with the zero at the end; 0 for the empty text */
            int32_t length; /* without it */
        } string;
    } as;
    char* text; /* of a string, from malloc; null when it is empty */
} OzrPluginValue;

/* A row without flags is a constant: its value is asked for once, without an object. */
enum OzrPluginPropertyFlag { OZR_INITIALISED = 1, OZR_READABLE = 2, OZR_WRITABLE = 4 };

typedef struct OzrPluginPropertyRow {
    int32_t id; /* from OZR_FIRST_ID on; -1 ends the rows */
    const char* name;
    int16_t type;
    int16_t flags;
} OzrPluginPropertyRow;

/* OZR_STATIC stands alone: the method is called on the class. Methods that keep their object as it is may be
 * used in bindings. */
enum OzrPluginMethodFlag { OZR_STATIC = 1, OZR_KEEPS_OBJECT = 8 };

typedef struct OzrPluginMethodRow {
    int32_t id; /* from OZR_FIRST_ID on; -1 ends the rows */
    const char* name;
    uint32_t flags;
    const char* returnType; /* "void", "String", "integer" ... */
    int16_t minArguments;
    int16_t maxArguments; /* -1: any number */
} OzrPluginMethodRow;

typedef struct OzrPluginEventRow {
    int32_t code;        /* not 1, 2, 3 or 5, which are the engine's; -1 ends the rows */
    const char* name;    /* "Changed" */
    const char* handler; /* "OnChanged" */
} OzrPluginEventRow;

enum { OZR_FIRST_ID = 10000, OZR_CONSTRUCTOR = 10000 };

typedef struct OzrPluginClass {
    const char* name;
    uint32_t flags;
    const OzrPluginPropertyRow* properties; /* these three may be null */
    const OzrPluginMethodRow* methods;
    const OzrPluginEventRow* events;
    OzrPluginBool (*create)(OzrPluginApi* api, OzrObject* object);
    void (*destroy)(OzrPluginApi* api, OzrObject* object); /* only when the object has instance data */
    /* These three may be null. Results come zeroed. */
    OzrPluginBool (*setProperty)(OzrPluginApi* api, OzrObject* object, int32_t id, OzrPluginValue* value);
    OzrPluginBool (*getProperty)(OzrPluginApi* api, OzrObject* object, int32_t id, OzrPluginValue* value);
    OzrPluginBool (*callMethod)(OzrPluginApi* api, OzrObject* object, int32_t id, int32_t count,
                                OzrPluginValue* arguments, OzrPluginValue* result);
} OzrPluginClass;

typedef struct OzrPluginInfo {
    uint32_t version;         /* OZR_PLUGIN_VERSION */
    uint32_t messageCodeBase; /* the engine does not need it */
    uint32_t classCount;
    const OzrPluginClass* classes;
} OzrPluginInfo;

/* Every library exports it; what it returns stays valid while the library is loaded. */
typedef const OzrPluginInfo* (*OzrGetPluginInfo)(void);

struct OzrPluginApi {
    uint8_t version[4]; /* 1, 0, 0, 0 */
    OzrContext* context;

    int32_t (*PluginApiPing)(OzrPluginApi* api); /* 1 */
    void (*PluginApiRaiseError)(OzrPluginApi* api, const char* package, int32_t code, const char* text1,
                                const char* text2, const char* text3);
    OzrPluginBool (*PluginApiIsKindOf)(OzrPluginApi* api, OzrObject* object, const char* className);
    void* (*PluginApiGetRootWindow)(OzrPluginApi* api);

    /* Values. Who sets one overwrites it without freeing what it held; only objects, set or copied, free it
     * first, so theirs must be a value already. Conversions work in place, and leave the value as it is when
     * they fail. */
    void (*PluginApiSetUndefined)(OzrPluginApi* api, OzrPluginValue* value);
    void (*PluginApiFreeValue)(OzrPluginApi* api, OzrPluginValue* value);
    OzrPluginBool (*PluginApiCopyValue)(OzrPluginApi* api, OzrPluginValue* target,
                                        const OzrPluginValue* source);
    OzrPluginBool (*PluginApiToBoolean)(OzrPluginApi* api, OzrPluginValue* value);
    OzrPluginBool (*PluginApiToInteger)(OzrPluginApi* api, OzrPluginValue* value);
    OzrPluginBool (*PluginApiToNumber)(OzrPluginApi* api, OzrPluginValue* value);
    OzrPluginBool (*PluginApiToDate)(OzrPluginApi* api, OzrPluginValue* value);
    OzrPluginBool (*PluginApiToString)(OzrPluginApi* api, OzrPluginValue* value);
    void (*PluginApiSetNull)(OzrPluginApi* api, OzrPluginValue* value);
    void (*PluginApiSetInteger)(OzrPluginApi* api, OzrPluginValue* value, int32_t integer);
    void (*PluginApiSetNumber)(OzrPluginApi* api, OzrPluginValue* value, double number);
    void (*PluginApiSetBoolean)(OzrPluginApi* api, OzrPluginValue* value, OzrPluginBool boolean);
    OzrPluginBool (*PluginApiSetString)(OzrPluginApi* api, OzrPluginValue* value, const char* text);
    void (*PluginApiSetObject)(OzrPluginApi* api, OzrPluginValue* value, OzrObject* object);
    OzrPluginBool (*PluginApiSetDateText)(OzrPluginApi* api, OzrPluginValue* value, const char* text);
    OzrPluginBool (*PluginApiSetDate)(OzrPluginApi* api, OzrPluginValue* value, int32_t year, int32_t month,
                                      int32_t day, int32_t hour, int32_t minute, int32_t second);
    void (*PluginApiSetNow)(OzrPluginApi* api, OzrPluginValue* value);
    OzrPluginBool (*PluginApiGetDateParts)(OzrPluginApi* api, OzrPluginValue* value, int32_t* year,
                                           int32_t* month, int32_t* day, int32_t* hour, int32_t* minute,
                                           int32_t* second);

    /* Objects. Only new ones come with a count that their caller has to release. */
    void (*PluginApiAddRef)(OzrPluginApi* api, OzrObject* object);
    void (*PluginApiRelease)(OzrPluginApi* api, OzrObject* object);
    OzrObject* (*PluginApiCreateObject)(OzrPluginApi* api, const char* className);
    OzrObject* (*PluginApiCreateEvent)(OzrPluginApi* api, OzrObject* target, int32_t code);
    OzrPluginBool (*PluginApiAppendChild)(OzrPluginApi* api, OzrObject* parent, OzrObject* child,
                                          const char* name);
    OzrPluginBool (*PluginApiDeleteObject)(OzrPluginApi* api, void* reserved, OzrObject* object);
    OzrObject* (*PluginApiGetParent)(OzrPluginApi* api, OzrObject* object);
    OzrObject* (*PluginApiGetFirstChild)(OzrPluginApi* api, OzrObject* object);
    OzrObject* (*PluginApiGetNextSibling)(OzrPluginApi* api, OzrObject* object);
    OzrObject* (*PluginApiGetPreviousSibling)(OzrPluginApi* api, OzrObject* object);
    OzrObject* (*PluginApiFindObject)(OzrPluginApi* api, const char* path);

    /* What a library keeps for each of its own objects, such as a pointer. */
    uintptr_t (*PluginApiGetInstanceData)(OzrPluginApi* api, OzrObject* object);
    uintptr_t (*PluginApiSetInstanceData)(OzrPluginApi* api, OzrObject* object,
                                          uintptr_t data); /* the old one */

    /* Members of any object. Numbers are -1 for names that it lacks. */
    int32_t (*PluginApiGetPropertyId)(OzrPluginApi* api, OzrObject* object, const char* name);
    int32_t (*PluginApiGetMethodId)(OzrPluginApi* api, OzrObject* object,
                                    const char* name); /* null: functions */
    OzrPluginBool (*PluginApiGetProperty)(OzrPluginApi* api, OzrObject* object, int32_t id,
                                          OzrPluginValue* value);
    OzrPluginBool (*PluginApiSetProperty)(OzrPluginApi* api, OzrObject* object, int32_t id,
                                          const OzrPluginValue* value);
    OzrPluginBool (*PluginApiCallMethod)(OzrPluginApi* api, OzrObject* object, int32_t id, int32_t count,
                                         const OzrPluginValue* arguments, OzrPluginValue* result);
    OzrPluginBool (*PluginApiPostEvent)(OzrPluginApi* api,
                                        OzrObject* event); /* takes over the event's count */

    OzrContext* engineLink;
};

#ifdef __cplusplus
}
#endif

#endif
