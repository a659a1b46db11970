#pragma once
#include <cstdint>
#include <string>
#include "game/profile/Storage.h"

// Decides which sections of the profile the server has to send when a session starts. Each section has a flag, such as "hideCases",
// which is stored under its name:
//   1 or absent   the server may omit the section, since the device has cached it
//   0             the server has to send the section, since it may be out of date on the device
// A server call is marked with the flag of the section that it changes, or with "ALL".
struct HideFlags {
  static constexpr const char* flags[] = {"hideMissions", "hideSpecialEvents", "hideGarage", "hideMisc", "hideInventory",
      "hideCases", "hideSkip", "hideGifts", "hideUpgradeCards"};

  // Makes the server send a section when the next session starts. requested: a flag or "ALL".
  static void RequestSection(const std::string& requested) {
    for (const char* flag : flags)
      if (requested == flag || requested == "ALL") Storage::Set(flag, 0);
  }

  // Version of the player's data in the last response, which is sent together with the flags. By this, the server finds out whether
  // the device has missed changes.
  static int64_t SeenVersion() { return Storage::Get("profileVersion", int64_t(0)); }
  static void SetSeenVersion(int64_t version) {
    if (version != SeenVersion()) Storage::Set("profileVersion", version);  // writing is slow, and every response has the version
  }

  // True if the server has requested a refresh. The next session start then includes the flags in any case.
  static bool IsRefreshRequested() { return Storage::Get("hideFlagsUpdate", 0) == 1; }
  static void SetRefreshRequested() { Storage::Set("hideFlagsUpdate", 1); }
  static void DeleteAll() {  // a session has delivered the requested sections
    for (const char* flag : flags) Storage::Delete(flag);
    Storage::Delete("hideFlagsUpdate");
  }
};
