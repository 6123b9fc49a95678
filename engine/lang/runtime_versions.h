// The API versions behind the codes 0x4000 to 0x7FFF by which a project names the runtime that it is made
// for.
#pragma once

#include <algorithm>
#include <cstdint>
#include <iterator>

struct RuntimeVersion {
    uint16_t codePart; // the low 12 bits
    uint16_t apiVersion;
};
constexpr RuntimeVersion runtimeVersions[] = {{0x124, 19}, {0x122, 16}, {0x120, 15},
                                              {0x111, 14}, {0x110, 12}, {0x100, 10}};
constexpr uint16_t runtimeCodes = 0x4000, androidCodes = 0x8000;

constexpr uint16_t MapCompatibleVersionCode(uint16_t code) { // 0: unknown
    const auto found =
        std::find_if(std::begin(runtimeVersions), std::end(runtimeVersions),
                     [&](const RuntimeVersion& each) { return each.codePart == (code & 0xFFF); });
    return code < runtimeCodes || found == std::end(runtimeVersions) ? 0 : found->apiVersion;
}

constexpr uint16_t CompatibleCodeFromApiVersion(uint16_t apiVersion) { // 0x4000: unknown
    const auto found =
        std::find_if(std::begin(runtimeVersions), std::end(runtimeVersions),
                     [&](const RuntimeVersion& each) { return each.apiVersion == apiVersion; });
    return static_cast<uint16_t>(runtimeCodes + (found == std::end(runtimeVersions) ? 0 : found->codePart));
}
