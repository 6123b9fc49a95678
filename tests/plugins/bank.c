/* A plug-in with two classes: accounts as an application would write them, and a probe for the engine's
 * functions. */
#include "ozr_plugin.h"

#include <stdio.h>
#include <stdlib.h>
#include <string.h>

enum { Owner = 10001, Balance = 10002, Opened = 10003, Partner = 10004, Lost = 10005, Branch = 10006 };
enum { Limit = 10010, Rate = 10011, Currency = 10012, Numbers = 10013 };
enum { Deposit = 10020, CountAccounts = 10021, Refuse = 10022 };
enum { BalanceChanged = 6001 };

typedef struct Account {
    OzrPluginValue owner;
    OzrPluginValue partner;
    int32_t balance;
} Account;

static int accounts;
static int callsUnderWay; /* a lock that some function forgets would show here */

static Account* AccountOf(OzrPluginApi* api, OzrObject* object) {
    return (Account*)api->PluginApiGetInstanceData(api, object);
}

/* The library only keeps something for accounts that a script makes with an owner. */
static OzrPluginBool CreateAccount(OzrPluginApi* api, OzrObject* object) {
    (void)object;
    return api->PluginApiPing(api) == 1;
}

static void DestroyAccount(OzrPluginApi* api, OzrObject* object) {
    Account* account = AccountOf(api, object);
    api->PluginApiFreeValue(api, &account->owner);
    api->PluginApiFreeValue(api, &account->partner);
    free(account);
    accounts--;
}

/* When everything went well, the last thing that a run says. */
__attribute__((destructor)) static void Unload(void) {
    printf("bank closed, %d accounts left\n", accounts + callsUnderWay);
}

static OzrPluginBool Construct(OzrPluginApi* api, OzrObject* object, OzrPluginValue* arguments) {
    Account* account = calloc(1, sizeof *account);
    accounts++;
    api->PluginApiSetInstanceData(api, object, (uintptr_t)account);
    if (!api->PluginApiCopyValue(api, &account->owner, &arguments[0])) return 0;
    return api->PluginApiToString(api, &account->owner) && account->owner.text;
}

static OzrPluginBool GetAccountProperty(OzrPluginApi* api, OzrObject* object, int32_t id,
                                        OzrPluginValue* value) {
    switch (id) {
    case Limit: api->PluginApiSetNumber(api, value, 1000); return 1;
    case Rate: api->PluginApiSetNumber(api, value, 0.5); return 1;
    case Currency: return api->PluginApiSetString(api, value, "JPY");
    case Numbers: api->PluginApiSetNumber(api, value, 9999999999.0); return 1;
    default: break;
    }
    Account* account = AccountOf(api, object);
    if (!account) return id != Lost;
    switch (id) {
    case Owner: return api->PluginApiCopyValue(api, value, &account->owner);
    case Balance:
        api->PluginApiCallMethod(api, object, -1, 0, NULL, NULL); /* fails, and it copes with that */
        api->PluginApiSetNumber(api, value, account->balance);
        return 1;
    case Opened: return api->PluginApiSetDate(api, value, 2024, 2, 29, 12, 0, 0);
    case Partner: return api->PluginApiCopyValue(api, value, &account->partner);
    case Branch: api->PluginApiSetInteger(api, value, 12); return 1;
    default: return 0;
    }
}

static OzrPluginBool SetAccountProperty(OzrPluginApi* api, OzrObject* object, int32_t id,
                                        OzrPluginValue* value) {
    Account* account = AccountOf(api, object);
    if (!account) return 0;
    OzrPluginValue* kept = id == Owner ? &account->owner : &account->partner;
    api->PluginApiFreeValue(api, kept);
    return api->PluginApiCopyValue(api, kept, value);
}

static OzrPluginBool CallAccount(OzrPluginApi* api, OzrObject* object, int32_t id, int32_t count,
                                 OzrPluginValue* arguments, OzrPluginValue* result) {
    (void)count; /* the engine keeps to the rows */
    Account* account = AccountOf(api, object);
    char text[32];
    switch (id) {
    case OZR_CONSTRUCTOR: return Construct(api, object, arguments);
    case CountAccounts: api->PluginApiSetInteger(api, result, accounts); return 1;
    case Deposit:
        if (!api->PluginApiToInteger(api, &arguments[0])) return 0;
        if (account->balance + arguments[0].as.integer > 1000) {
            snprintf(text, sizeof text, "%d", account->balance);
            api->PluginApiRaiseError(api, "Bank", 1, account->owner.text, text, NULL);
            return 0;
        }
        account->balance += arguments[0].as.integer;
        api->PluginApiSetNumber(api, result, account->balance);
        return api->PluginApiPostEvent(api, api->PluginApiCreateEvent(api, object, BalanceChanged));
    default: return 0;
    }
}

static const OzrPluginPropertyRow accountProperties[] = {
    {Owner, "Owner", OZR_STRING, OZR_INITIALISED | OZR_READABLE | OZR_WRITABLE},
    {Balance, "Balance", OZR_INTEGER, OZR_READABLE},
    {Opened, "Opened", OZR_DATE, OZR_READABLE},
    {Partner, "Partner", OZR_REFERENCE, OZR_INITIALISED | OZR_READABLE | OZR_WRITABLE},
    {Lost, "Lost", OZR_STRING, OZR_READABLE},
    {Branch, "Branch", OZR_INTEGER, OZR_INITIALISED | OZR_READABLE | OZR_WRITABLE},
    {Limit, "LIMIT", OZR_INTEGER, 0},
    {Rate, "RATE", OZR_NUMBER, 0},
    {Currency, "CURRENCY", OZR_STRING, 0},
    {Numbers, "NUMBERS", OZR_INTEGER, 0},
    {-1, NULL, 0, 0},
};

static const OzrPluginMethodRow accountMethods[] = {
    {OZR_CONSTRUCTOR, "_construct", 0, "void", 1, 1},
    {Deposit, "Deposit", 0, "integer", 1, 1},
    {Refuse, "Refuse", OZR_KEEPS_OBJECT, "void", 0, 0},
    {CountAccounts, "Count", OZR_STATIC, "integer", 0, 0},
    {-1, NULL, 0, NULL, 0, 0},
};

static const OzrPluginEventRow accountEvents[] = {{BalanceChanged, "BalanceChanged", "OnBalanceChanged"},
                                                  {-1, NULL, NULL}};

/* The probe's methods are all static. */
enum { Types = 10001, Convert, IsKind, Read, Write, Call, Make, Family, Parts, Values, Delete };

static OzrPluginBool CreateProbe(OzrPluginApi* api, OzrObject* object) {
    (void)api, (void)object;
    return 1;
}

static void DestroyProbe(OzrPluginApi* api, OzrObject* object) {
    (void)api, (void)object;
}

static OzrPluginBool ShowTypes(OzrPluginApi* api, int32_t count, const OzrPluginValue* values,
                               OzrPluginValue* result) {
    char text[200] = "";
    for (int32_t i = 0; i < count; i++) {
        size_t end = strlen(text);
        const OzrPluginValue* each = &values[i];
        snprintf(text + end, sizeof text - end, "%s%d", i ? " " : "", each->type);
        end = strlen(text);
        if (each->type == OZR_STRING)
            snprintf(text + end, sizeof text - end, ":%d,%d,%s", each->as.string.size, each->as.string.length,
                     each->text ? each->text : "-");
    }
    return api->PluginApiSetString(api, result, text);
}

static OzrPluginBool ConvertTo(OzrPluginApi* api, OzrPluginValue* value, int32_t type) {
    switch (type) {
    case OZR_BOOLEAN: return api->PluginApiToBoolean(api, value);
    case OZR_INTEGER: return api->PluginApiToInteger(api, value);
    case OZR_NUMBER: return api->PluginApiToNumber(api, value);
    case OZR_DATE: return api->PluginApiToDate(api, value);
    default: return api->PluginApiToString(api, value);
    }
}

static OzrPluginBool MakeObject(OzrPluginApi* api, OzrPluginValue* arguments, OzrPluginValue* result) {
    OzrObject* made = api->PluginApiCreateObject(api, arguments[0].text);
    if (!made) return 0;
    OzrPluginBool isDone =
        api->PluginApiAppendChild(api, api->PluginApiFindObject(api, "//"), made, arguments[1].text);
    api->PluginApiSetObject(api, result, made);
    api->PluginApiRelease(api, made);
    return isDone;
}

static OzrPluginBool ShowFamily(OzrPluginApi* api, OzrObject* object, OzrPluginValue* result) {
    OzrObject* parent = api->PluginApiGetParent(api, object);
    OzrObject* next = api->PluginApiGetNextSibling(api, object);
    char text[40];
    snprintf(text, sizeof text, "%d%d%d%d", parent == api->PluginApiFindObject(api, "//"),
             next && api->PluginApiGetPreviousSibling(api, next) == object,
             parent && api->PluginApiGetFirstChild(api, parent) != NULL,
             api->PluginApiGetRootWindow(api) == NULL);
    return api->PluginApiSetString(api, result, text);
}

static OzrPluginBool ShowParts(OzrPluginApi* api, OzrPluginValue* value, OzrPluginValue* result) {
    int32_t year, month, day, minute;
    char text[60];
    if (!api->PluginApiGetDateParts(api, value, &year, &month, &day, NULL, &minute, NULL)) return 0;
    snprintf(text, sizeof text, "%d-%d-%d :%d", year, month, day, minute);
    return api->PluginApiSetString(api, result, text);
}

/* What scripts cannot send. */
static OzrPluginBool CheckValues(OzrPluginApi* api, OzrObject* object, OzrPluginValue* result) {
    OzrPluginValue a = {0}, b = {0};
    char text[60];
    a.type = 9;
    int refusals = !api->PluginApiCopyValue(api, &b, &a) + !api->PluginApiToString(api, &a);
    api->PluginApiSetDateText(api, &a, "no date");
    int isNoDate = a.as.date == 0;
    api->PluginApiSetNow(api, &a);
    int isNow = a.type == OZR_DATE && a.as.date > 45000;
    api->PluginApiSetNull(api, &a);
    int isNull = api->PluginApiCopyValue(api, &b, &a) && b.type == OZR_NULL;
    api->PluginApiSetUndefined(api, &a);
    api->PluginApiSetObject(api, &a, object);
    api->PluginApiSetObject(api, &a, object);
    api->PluginApiAddRef(api, object);
    api->PluginApiRelease(api, object);
    int isSame = api->PluginApiCopyValue(api, &b, &a) && b.as.object == object;
    api->PluginApiFreeValue(api, &a);
    api->PluginApiFreeValue(api, &b);
    uintptr_t data = api->PluginApiSetInstanceData(api, object, 5);
    int isKept = api->PluginApiSetInstanceData(api, object, data) == 5;
    snprintf(text, sizeof text, "%d %d%d%d%d%d %d", refusals, isNoDate, isNow, isNull, isSame, isKept,
             api->PluginApiGetMethodId(api, NULL, "Left") > 0);
    return api->PluginApiSetString(api, result, text);
}

static OzrPluginBool CallMember(OzrPluginApi* api, OzrObject* object, int32_t count,
                                const OzrPluginValue* arguments, OzrPluginValue* result) {
    int32_t id = api->PluginApiGetMethodId(api, object, arguments[1].text);
    callsUnderWay++;
    OzrPluginBool isDone = api->PluginApiCallMethod(api, object, id, count - 2, arguments + 2, result);
    callsUnderWay--;
    return isDone;
}

static OzrPluginBool CallProbe(OzrPluginApi* api, OzrObject* self, int32_t id, int32_t count,
                               OzrPluginValue* arguments, OzrPluginValue* result) {
    (void)self;
    OzrObject* object = count > 0 && arguments[0].type == OZR_OBJECT ? arguments[0].as.object : NULL;
    switch (id) {
    case Types: return ShowTypes(api, count, arguments, result);
    case Convert:
        if (!ConvertTo(api, &arguments[0], arguments[1].as.integer)) return 0;
        return ShowTypes(api, 1, arguments, result) && api->PluginApiToString(api, &arguments[0]) &&
               (api->PluginApiFreeValue(api, result), api->PluginApiCopyValue(api, result, &arguments[0]));
    case IsKind:
        api->PluginApiSetBoolean(api, result, api->PluginApiIsKindOf(api, object, arguments[1].text));
        return 1;
    case Read:
        return api->PluginApiGetProperty(api, object,
                                         api->PluginApiGetPropertyId(api, object, arguments[1].text), result);
    case Write:
        return api->PluginApiSetProperty(
            api, object, api->PluginApiGetPropertyId(api, object, arguments[1].text), &arguments[2]);
    case Call: return CallMember(api, object, count, arguments, result);
    case Make: return MakeObject(api, arguments, result);
    case Family: return ShowFamily(api, object, result);
    case Parts: return ShowParts(api, &arguments[0], result);
    case Values: return CheckValues(api, object, result);
    case Delete:
        api->PluginApiSetBoolean(api, result, api->PluginApiDeleteObject(api, NULL, object));
        return count == 1; /* else it fails behind that */
    default: return 0;
    }
}

static const OzrPluginMethodRow probeMethods[] = {
    {Types, "Types", OZR_STATIC, "String", 0, -1},   {Convert, "Convert", OZR_STATIC, "String", 2, 2},
    {IsKind, "IsKind", OZR_STATIC, "boolean", 2, 2}, {Read, "Read", OZR_STATIC, "object", 2, 2},
    {Write, "Write", OZR_STATIC, "void", 3, 3},      {Call, "Call", OZR_STATIC, "object", 2, -1},
    {Make, "Make", OZR_STATIC, "object", 2, 2},      {Family, "Family", OZR_STATIC, "String", 1, 1},
    {Parts, "Parts", OZR_STATIC, "String", 1, 1},    {Values, "Values", OZR_STATIC, "String", 1, 1},
    {Delete, "Delete", OZR_STATIC, "boolean", 1, 2}, {-1, NULL, 0, NULL, 0, 0},
};

static const OzrPluginClass classes[] = {
    {"Account", 0, accountProperties, accountMethods, accountEvents, CreateAccount, DestroyAccount,
     SetAccountProperty, GetAccountProperty, CallAccount},
    {"Probe", 0, NULL, probeMethods, NULL, CreateProbe, DestroyProbe, NULL, NULL, CallProbe},
};

const OzrPluginInfo* GetPluginInfo(void) {
    static const OzrPluginInfo info = {OZR_PLUGIN_VERSION, 0x6000, 2, classes};
    return &info;
}
