#pragma once
#include <cstdint>
#include <string>
#include "game/profile/Storage.h"

// The sections of the profile that the server may omit when a session starts, because the device has cached them. Usually all are
// omitted. RequestSection stores a 0 under the name of a section that may be wrong on the device, until a session has delivered it.
// A server call is marked with the section that it changes, or with "ALL".
struct HideFlags {
  static constexpr const char* flags[] = {"hideMissions", "hideSpecialEvents", "hideGarage", "hideMisc", "hideInventory",
      "hideCases", "hideSkip", "hideGifts", "hideUpgradeCards"};

  // Makes the next session deliver a section that may be wrong on the device.
  static void RequestSection(const std::string& section) {
    for (const char* flag : flags)
      if (section == flag || section == "ALL") Storage::Set(flag, 0);
  }

  // Version of the player's data in the last response. It is stored together with the response's data, so that the server can tell
  // at the next start whether the device has missed changes.
  static int64_t SeenVersion() { return Storage::Get("profileVersion", int64_t(0)); }
  static void SetSeenVersion(int64_t version) {
    if (version != SeenVersion()) Storage::Set("profileVersion", version);  // writing is slow, and every response has the version
  }

  // True if the server has asked the device to refresh some sections.
  static bool IsRefreshRequested() { return Storage::Get("hideFlagsUpdate", 0) == 1; }
  static void SetRefreshRequested() { Storage::Set("hideFlagsUpdate", 1); }
  static void DeleteAll() {  // a session has delivered the requested sections
    for (const char* flag : flags) Storage::Delete(flag);
    Storage::Delete("hideFlagsUpdate");
  }
};
