// An archive and a plug-in whose classes a project can use, with their help texts in both languages.
#pragma once

#include "engine/archive/arc_packer.h"
#include "platform/base/files/settings.h"
#include "tests/places.h"

#include <filesystem>
#include <fstream>

// Its classes are Money, Plain and Coin.
inline std::string LibraryArchive() {
    const auto reference = [](const std::string& money) {
        return R"(<project_ref xmlns:xlink="http://www.w3.org/1999/xlink"><package name="lib"><class name="Money">
            <description>)" +
               money + R"(</description><help xlink:href="doc/money.html"/>
            <designer createChild="false" objectName="yen"/></class>
            <class name="Plain"><help xlink:href="file:///bin/sh"/><designer show="false"/></class>
            <class name="Coin"><help xlink:href="/help/coin.html"/></class>
            </package></project_ref>)";
    };
    const std::pair<const char*, std::string> files[] = {
        {"project.xml",
         R"(<project xmlns:xlink="http://www.w3.org/1999/xlink"><ozainfo><company>Acme</company>
            <project_reference lang="fr" xlink:href="none.xml"/><project_reference lang="en" xlink:href="en.xml"/>
            <project_reference lang="ja" xlink:href="ja.xml"/></ozainfo><import src="lib.ozr"/></project>)"},
        {"lib.ozr", "package lib { class Money extends Number { String unit; } class Plain extends Record { "
                    "} class Coin extends Record { } }"},
        {"en.xml", reference("An amount")},
        {"ja.xml", "<?xml version=\"1.0\" encoding=\"UTF-8\"?>" + reference("金額")},
    };
    CArcPacker packer;
    for (const auto& [name, data] : files) packer.AddFile(name, data, 0);
    if (!packer.Pack()) throw std::runtime_error("The library was not packed");
    return packer.Image();
}

// Afterwards "plugin:Bank" has the class Account. The machine's settings must be private ones.
inline void InstallBankPlugin(const std::string& folder) {
    const char* const texts[][4] = {{"1033", "Holds money", "Whose it is", "Pays in"},
                                    {"1041", "口座", "名義人", "入金します"}};
    for (const auto& [language, account, owner, deposit] : texts) {
        std::filesystem::create_directories(folder + "/lang/" + language);
        std::ofstream(folder + "/lang/" + language + "/Bank_def.xml")
            << R"(<?xml version="1.0" encoding="UTF-8"?><package name="Bank"><class name="Account"><description>)"
            << account << R"(</description><property name="Owner"><description>)" << owner
            << "</description></property><method name=\"Deposit\"><description>Deposit(amount)\n"
            << deposit << "</description></method></class></package>";
    }
    std::filesystem::copy(BuildPath("plugins/bank.so"), folder);
    const std::filesystem::path settings = plat::SettingsFileName(plat::SettingsOwner::Machine);
    std::filesystem::create_directories(settings.parent_path());
    std::ofstream(settings) << "[Software\\Vyrn Software\\OzrPlugins]\n\"Bank\" = \"" + folder +
                                   "/bank.so\"\n";
}
