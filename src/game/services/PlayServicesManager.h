#pragma once
#include <cstdint>
#include <string>
#include "engine/core/Callback.h"

// The platform's achievements and leaderboards. loginIfOffline: asks the player to sign in first, if necessary.
struct PlayServicesManager {
  using ConnectedCallback = engine::Callback<bool>;
  using ScoreCallback = engine::Callback<const std::string&, int64_t>;  // name and score; after an error, "ERROR" and -1

  static bool IsConnected();
  static bool WasConnectedOnClose();  // whether the player was signed in when the game was last closed; at first true
  static void Connect(const ConnectedCallback& completedCallback);  // false at once while another attempt is running
  static void Disconnect();

  static void ShowAchievments(bool loginIfOffline);
  static void ShowLeaderboard(const std::string& leaderboardID, bool daily, bool loginIfOffline);

  // ---- not called by the game yet
  static void AttemptSilentConnection(const ConnectedCallback& completedCallback);  // only if WasConnectedOnClose
  static void ShowLeaderboards(bool loginIfOffline) { ShowLeaderboard(/*leaderboardID=*/"", /*daily=*/false, loginIfOffline); }
  static void GetTopScore(const ScoreCallback& gotBestScore, const std::string& leaderboardID, bool daily, bool friendsOnly);
};
