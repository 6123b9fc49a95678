/* A library for services.ozr: two functions for CallDll, and an extension of the input panel.
   mkdir -p build/release/bin/dll
   cc -shared -fPIC -I device/services -o build/release/bin/dll/scanner.so examples/services/scanner.c */
#include "yox_library.h"

#include <stdio.h>
#include <stdlib.h>
#include <string.h>

static char panel[64] = "never asked";

static void SetText(YoxValue* result, uint8_t type, const char* text) {
    result->type = type;
    result->bytes = strdup(text);
    result->value.size.length = (uint32_t)strlen(text);
    result->value.size.allocated = result->value.size.length + 1;
}

/* The last digit of a bar code, from the twelve before it. */
int CheckDigit(int count, YoxValue** arguments, YoxValue* result, void* reserved) {
    (void)reserved;
    const int isText = count == 1 && (arguments[0]->type == YOX_STRING || arguments[0]->type == YOX_BYTES);
    if (!isText || arguments[0]->value.size.length != 12) {
        SetText(result, YOX_ERROR, "twelve digits, please");
        return 0;
    }
    int sum = 0;
    for (int i = 0; i < 12; i++) sum += (arguments[0]->bytes[i] - '0') * (i % 2 ? 3 : 1);
    result->type = YOX_INTEGER;
    result->value.integer = (10 - sum % 10) % 10;
    return 1;
}

int PanelState(int count, YoxValue** arguments, YoxValue* result, void* reserved) {
    (void)count, (void)arguments, (void)reserved;
    SetText(result, YOX_STRING, panel);
    return 1;
}

uint32_t GetAPIVersion(void) {
    return 1;
}

/* A real one would show its keys here. */
int SetSipMode(int isOn, int subMode, int parameter, uintptr_t window) {
    (void)parameter, (void)window;
    snprintf(panel, sizeof panel, "%s in sub-mode %d", isOn ? "shown" : "hidden", subMode);
    return 1;
}
