#pragma once
#include <cstdint>
#include <string>
#include "engine/core/Callback.h"

// The platform's achievements and leaderboards. Whoever isn't signed in there is asked to first, where loginIfOffline says so.
struct PlayServicesManager {
  using Connected = engine::Callback<bool>;
  using GotScore = engine::Callback<const std::string&, int64_t>;  // whose, how much; "ERROR", -1

  static bool IsConnected();
  static bool WasConnectedOnClose();                                        // of the last run, too
  static void AttemptSilentConnection(const Connected& completedCallback);  // only who was connected then
  static void Connect(const Connected& completedCallback);                  // false at once while it is being tried
  static void Disconnect();

  static void ShowAchievments(bool loginIfOffline);
  static void ShowLeaderboards(bool loginIfOffline) { ShowLeaderboard("", false, loginIfOffline); }
  static void ShowLeaderboard(const std::string& leaderboardID, bool daily, bool loginIfOffline);
  static void GetTopScore(const GotScore& gotBestScore, const std::string& leaderboardID, bool daily, bool friendsOnly);
};
