#pragma once
#include <cstdint>
#include <string>
#include "engine/core/Callback.h"

// The platform's achievements and leaderboards. Not used by the game yet.
struct PlayServicesManager {
  using ConnectedCallback = engine::Callback<bool>;
  using ScoreCallback = engine::Callback<const std::string&, int64_t>;  // name and score; after an error, "ERROR" and -1

  // ---- the player's sign-in at the platform
  static bool IsConnected();
  // Returns whether the player was signed in when the game was last closed; true before the first attempt.
  static bool WasConnectedOnClose();
  // completedCallback: gets whether the player is signed in; false at once while another attempt is running
  static void Connect(const ConnectedCallback& completedCallback);
  static void AttemptSilentConnection(const ConnectedCallback& completedCallback);  // only if WasConnectedOnClose
  static void Disconnect();

  // ---- achievements and leaderboards
  // loginIfOffline: asks the player to sign in first, if necessary; daily: only the results of this day; friendsOnly: only the
  // player's friends
  static void ShowAchievments(bool loginIfOffline);
  static void ShowLeaderboard(const std::string& leaderboardID, bool daily, bool loginIfOffline);
  static void ShowLeaderboards(bool loginIfOffline) { ShowLeaderboard(/*leaderboardID=*/"", /*daily=*/false, loginIfOffline); }
  static void GetTopScore(const ScoreCallback& gotBestScore, const std::string& leaderboardID, bool daily, bool friendsOnly);
};
