/* What yoxbrowser asks of the shared objects in the folder "dll" beside it. For C and C++. */
#ifndef YOX_LIBRARY_H
#define YOX_LIBRARY_H

#include <stdint.h>

#ifdef __cplusplus
extern "C" {
#endif

enum {
    YOX_NOTHING = 0, /* a result that the function has not set */
    YOX_ERROR = 1,   /* a text, as the result of a function that returns 0 */
    YOX_INTEGER = 3,
    YOX_NUMBER = 4,
    YOX_DATE = 5, /* a number: days since 1899-12-31 */
    YOX_STRING = 6,
    YOX_BYTES = 20 /* arguments only */
};

typedef struct YoxValue {
    uint8_t type;
    uint8_t reserved[7];
    union {
        int32_t integer;
        double number;
        struct {
            uint32_t length;    /* in bytes; of a text without its zero byte */
            uint32_t allocated; /* not 0 in a result: the runtime gives `bytes` to free() */
        } size;
    } value;
    char* bytes; /* texts are Shift_JIS and end with a zero byte */
} YoxValue;

/* Runtime.CallDll("name", ...). The arguments live until it returns. 0: it has failed. */
typedef int YoxFunction(int count, YoxValue** arguments, YoxValue* result, void* reserved);

/* An extension of the input panel exports "GetAPIVersion", which returns 1, ... */
typedef uint32_t YoxApiVersion(void);

/* ... "SetSipMode", which returns 1 when it has shown or hidden its panel, and "OnSipChange", which hears
   that the user has opened or closed the system's. The window is the frame's, as the window system knows it.
 */
typedef int YoxPanelFunction(int isOn, int subMode, int parameter, uintptr_t window);

#ifdef __cplusplus
}
#endif

#endif
