#pragma once
#include <cstdint>
#include <string>
#include "game/profile/Storage.h"

// When a session starts, the server sends the player's profile, but may omit the sections that the device has stored. Each section
// has a flag, such as "hideCases", which the game sends as 1 if the server may omit it, and as 0 if the device's copy may be out of
// date. Only a 0 is stored. DServerCall::hideFlag names the section that a call changes or loads, or "ALL".
struct HideFlags {
  static constexpr const char* flags[] = {"hideMissions", "hideSpecialEvents", "hideGarage", "hideMisc", "hideInventory",
      "hideCases", "hideSkip", "hideGifts", "hideUpgradeCards"};

  // Makes the server send a section when the next session starts. requested: a flag or "ALL".
  static void RequestSection(const std::string& requested) {
    for (const char* flag : flags)
      if (requested == flag || requested == "ALL") Storage::Set(flag, 0);
  }

  // Version of the player's data in the last response. It is sent together with the flags, and tells the server whether the device
  // has missed changes.
  static int64_t SeenVersion() { return Storage::Get("profileVersion", int64_t(0)); }
  static void SetSeenVersion(int64_t version) {
    if (version != SeenVersion()) Storage::Set("profileVersion", version);  // writing is slow, and every response has the version
  }

  // True if an error response has listed sections that have to be loaded again. The next session start then sends the flags in any
  // case, see UserData::SecurityReInit.
  static bool IsRefreshRequested() { return Storage::Get("hideFlagsUpdate", 0) == 1; }
  static void SetRefreshRequested() { Storage::Set("hideFlagsUpdate", 1); }

  // Called when a session start has delivered the requested sections.
  static void DeleteAll() {
    for (const char* flag : flags) Storage::Delete(flag);
    Storage::Delete("hideFlagsUpdate");
  }
};
