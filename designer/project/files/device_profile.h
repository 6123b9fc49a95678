// Files that describe a device.
#pragma once

#include "designer/project/model/project_settings.h"

#include <QStringList>
#include <string>
#include <string_view>

struct Places;

namespace ProfileLimits {
constexpr int smallestSide = 64, largestSide = 2048, highestBar = 128;
constexpr int wizardMenuMode = 15;
}

// The highest menu mode that the runtime of this code knows.
int HighestMenuMode(uint16_t compatibleVersion);

bool HasBarHeight(OsType osType, uint16_t compatibleVersion);

// What the file lacks stays as it is. False, and nothing changes, when the bytes hold no profile.
bool ReadProfile(std::string_view bytes, int highestMenuMode, PROFILESET& profile);
bool ImportProfile(const QString& path, int highestMenuMode, PROFILESET& profile); // with a message
std::string ProfileText(PROFILESET profile, uint16_t compatibleVersion);

void FillEmptyFonts(PROFILESET& profile);

// Where the program's own profiles lie, and where the user's.
QString ShippedProfileFolder(const Places& places);
QString UserProfileFolder(const Places& places);

// Those of both folders; each file that is no profile gets a message.
std::vector<PROFILESET> ReadAllProfiles(const Places& places);
