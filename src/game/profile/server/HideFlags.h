#pragma once
#include "game/profile/Storage.h"

// The sections of the profile that a session may begin without, since the device has them: stored by these names, 1 leaves a
// section out, 0 asks for it. A server call is marked with the one that it changes, or with "ALL". What is asked for stays so
// until a session has brought it.
struct HideFlags {
  static constexpr const char* all[] = {"hideMissions", "hideSpecialEvents", "hideGarage", "hideMisc", "hideInventory", "hideCases",
      "hideSkip", "hideGifts", "hideUpgradeCards"};

  // The next session brings what the device may have wrong.
  static void AskFor(const std::string& section) {
    for (const char* flag : all)
      if (section == flag || section == "ALL") Storage::Set(flag, 0);
  }
  // The player's data as the last answer left it. It is stored together with what the answer brought, so the server can tell at the
  // next start whether the device lacks something.
  static int64_t SeenVersion() { return Storage::Get("profileVersion", int64_t(0)); }
  static void SetSeenVersion(int64_t version) {
    if (version != SeenVersion()) Storage::Set("profileVersion", version);
  }
  // The server has asked the device to fetch some.
  static bool AreServersWish() { return Storage::Get("hideFlagsUpdate", 0) == 1; }
  static void SetServersWish() { Storage::Set("hideFlagsUpdate", 1); }
  static void Forget() {
    for (const char* flag : all) Storage::Delete(flag);
    Storage::Delete("hideFlagsUpdate");
  }
};
