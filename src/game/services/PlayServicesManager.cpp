/*
 * Signs the player in to Google Play through SocialLogin, and passes requests for achievements,
 * leaderboards and top scores on to GamesService. AttemptSilentConnection and the two Show
 * functions lead to Connect, where the flag connecting keeps attempts from overlapping. The
 * outcome is stored, so that the next start knows whether to try again.
 */
#include "game/services/PlayServicesManager.h"
#include "core/QuonLog.h"
#include "engine/core/Static.h"
#include "game/profile/UserData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/services/SocialLogin.h"
#include "game/services/external/GamesService.h"
#include "game/services/external/SocialNetwork.h"

static engine::Static<bool> connecting;  // the player is signing in

// Remembers for the next start whether the player is connected. Called at each change, since the game may not be able to store
// anything when it closes.
static void StoreIsConnected(bool isConnected) { Storage::Set("connectedOnClose", isConnected); }
bool PlayServicesManager::WasConnectedOnClose() { return Storage::Get("connectedOnClose", true); }

bool PlayServicesManager::IsConnected() { return SocialNetwork::Instance().IsSignedIn(SocialNetworkID::GooglePlay); }

// Runs the same Connect as a deliberate sign-in, which may prompt the player. Only the stored flag
// keeps it from asking again after a refusal.
void PlayServicesManager::AttemptSilentConnection(const ConnectedCallback& completedCallback) {
  if (WasConnectedOnClose()) Connect(completedCallback);
  else completedCallback(false);
}

void PlayServicesManager::Connect(const ConnectedCallback& completedCallback) {
  if (connecting) return completedCallback(false);
  if (IsConnected()) return completedCallback(true);

  // Set before LoginSocial, which can call back at once, for example for a minor. Set afterwards,
  // the flag would stay true and block later attempts.
  connecting = true;
  StoreIsConnected(false);  // a player who declines isn't asked again at the next start
  // Success needs both the sign-in at the network and the link on the game's server. Without
  // takesOver, an account that belongs to another player ends as an error.
  const delegateLoaded onLoggedIn(&Storage::User(), [completedCallback](Row<DServerCall>, int error) {
    connecting = false;
    StoreIsConnected(error == ErrorCode::SUCCESS);
    completedCallback(error == ErrorCode::SUCCESS);
  });
  SocialLogin::LoginSocial(SocialNetworkID::GooglePlay, onLoggedIn);
}

void PlayServicesManager::Disconnect() {
  SocialLogin::DisconnectSocial(SocialNetworkID::GooglePlay, {});
  // Lets Connect start anew even if the callback of an earlier attempt is still due.
  connecting = false;
  StoreIsConnected(false);
}

// ---- achievements and leaderboards

// Returns a callback that logs the error, if there is one.
static engine::Callback<const std::string&> ErrorLogger(const char* prefix) {
  return {&Storage::User(), [prefix](const std::string& error) {
            if (!error.empty()) QuonLog::LogError(prefix + error);
          }};
}

void PlayServicesManager::ShowAchievments(bool loginIfOffline) {
  if (IsConnected()) return GamesService::Instance().ShowAchievements(ErrorLogger("Failed to Get Achievements Intent "));
  if (!loginIfOffline) return;
  // The second call passes false, so that it can't start another sign-in.
  Connect({&Storage::User(), [](bool isConnected) {
             if (isConnected) ShowAchievments(/*loginIfOffline=*/false);
           }});
}

void PlayServicesManager::ShowLeaderboard(const std::string& leaderboardID, bool daily, bool loginIfOffline) {
  if (IsConnected())
    return GamesService::Instance().ShowLeaderboard(leaderboardID, daily, ErrorLogger("Failed to Get leaderboards Intent "));
  if (!loginIfOffline) return;
  Connect({&Storage::User(), [leaderboardID, daily](bool isConnected) {
             if (isConnected) ShowLeaderboard(leaderboardID, daily, /*loginIfOffline=*/false);
           }});
}

void PlayServicesManager::GetTopScore(
    const ScoreCallback& gotBestScore, const std::string& leaderboardID, bool daily, bool friendsOnly) {
  const auto reportFailure = [gotBestScore] { gotBestScore("ERROR", -1); };
  // Unlike the Show functions, this one doesn't start a sign-in.
  if (!IsConnected()) return reportFailure();
  const auto onLoaded = [gotBestScore, reportFailure](const std::string& name, int64_t score, const std::string& error) {
    if (error.empty()) return gotBestScore(name, score);
    QuonLog::LogError("Failed to Load Top Scores " + error);
    reportFailure();
  };
  GamesService::Instance().LoadTopScore(leaderboardID, daily, friendsOnly, {&Storage::User(), onLoaded});
}
