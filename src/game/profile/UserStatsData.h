#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include "engine/core/Callback.h"
#include "engine/core/Frame.h"
#include "engine/core/Value.h"
#include "game/data/store/DCaseReward.h"
#include "game/profile/Storage.h"

// Remembers when the player last played, with which version, and for how long in total. Awards a case for a new version, and one
// for returning after days away. The data is synchronised as the items "stats" and "playTime" of the profile's miscellaneous data.
class UserStatsData : public Storage {
 public:
  // Version of the game that was played last, e.g. 1.8; 0: none yet.
  // Stored as a decimal number, so the second part of a version must stay below 10.
  float LastVersionPlayed() const { return lastVersionPlayed; }
  int64_t PlayTimeTicks() const;                 // total play time up to now, in ticks
  int64_t PlayTime() const { return playTime; }  // total play time up to the last loss of the focus, in ticks

  // Call it at login. Returns true if there is a reward to claim. Otherwise remembers this visit and version.
  bool CheckVersionAndReturningRewards();
  void ClaimVersionOrUserReward(const engine::Callback<>& onFailed = {});  // if it fails, the next start offers the reward again
  // Remember this version or this visit, whether or not there was a reward. ClaimVersionOrUserReward calls them; public for tests.
  void SetVersionUpdateRewardClaimed();
  void SetUserReturnedRewardClaimed();

  void ParseStatsData(const engine::Value& data);     // a map, or the text "ticks,version" of earlier versions: "637…,1.8"
  void ParsePlaytimeData(const engine::Value& data);  // a map, or a number as text
  void StatsChanged();                                // makes the next server call send the last visit and version
  void PlaytimeChanged();                             // makes the next server call send the play time

  void OnAppAwake();  // the game has gained the focus
  void OnAppSleep();  // the game has lost the focus

  void LoadLocalCache() override {}
  void DeleteLocalCache() override;

  // ---- not called by the game yet
  int64_t LastDatePlayed() const { return lastDatePlayed; }  // ticks
  float PlayTimeHours() const { return float(double(PlayTimeTicks()) / (3600. * engine::Clock::TicksPerSecond)); }
  Row<DCase> PendingVersionUpdateReward() const { return pendingVersionUpdateReward; }
  Row<DCaseReward> PendingUserReturnedReward() const { return pendingUserReturnedReward; }
  struct VersionNumber {
    int major = 0;
    int minor = 0;
    int build = 0;
  };
  static std::optional<VersionNumber> ParseVersion(const std::string& input);  // two to four numbers with dots; ignores the fourth
  static void GetVersion(const std::string& input, int& major, int& minor, int& build);  // all 0 if it isn't a version

 private:
  // These two find out whether the player gets a reward. If not, they remember this version or this visit.
  void CheckLastVersion();
  void CheckLastDatePlayed();
  enum class Reward { Update, Return };
  void Claim(Reward kind, const engine::Callback<>& onFailed);
  void WithdrawClaim(const engine::Value& previousStats);
  engine::Value Stats() const;  // the last visit and version, as they are synchronised

  float lastVersionPlayed = 0;
  int64_t lastDatePlayed = 0;                  // ticks; 0: none yet
  Row<DCase> pendingVersionUpdateReward;       // null: none
  Row<DCaseReward> pendingUserReturnedReward;  // null: none
  bool hasClaimFailed = false;                 // a claim has failed since the start of the game

  int64_t playTime = 0;           // ticks, up to the last loss of the focus
  int64_t playTimeStartTick = 0;  // when the game gained the focus, in ticks; 0 while it has lost the focus
};
