// The built-in texts that take part in keys. Every program that reads or writes archives and stored secrets
// must hold the same ones, so they are settings of the machine or the user.
#pragma once

#include <string>

struct KeyTexts {
    std::string archivePassword = "xxl2kqt10hn";  // encrypts the keyword inside an archive
    std::string archiveKeySuffix = "3gsr5o4dqs5"; // joins the keyword in the key of its entries
    std::string bufferKey =
        "-|Xu1W*~vc!7a,=X4;Mug%WXcJWgBez2UeSrsx%ODZ|aK]qVeImvrp#v=5iY<s"; // when none is named
    std::string settingsKey = "Rlusipv tt Yho/Xxrxnlpzcvc"; // secrets in the designer's settings
    std::string debugProof = "4F5A5244"; // of the handshake for remote debugging; hexadecimal

    // The values of the settings store, read once.
    static const KeyTexts& Installed();
};
