#pragma once
#include "engine/core/Callback.h"
#include "engine/core/Value.h"
#include "game/data/store/DCaseReward.h"
#include "game/profile/Storage.h"

// When the player was last here, with which version, and for how long in all; and the cases that a new version or a return
// after days bring. The values travel as the items "stats" and "playTime" of the profile's miscellaneous data.
class UserStatsData : public Storage {
 public:
  float LastVersionPlayed() const { return lastVersionPlayed; }  // 1.8; 0: none yet
  int64_t LastDatePlayed() const { return lastDatePlayed; }      // ticks
  int64_t PlayTime() const { return playTime; }                  // ticks, without the period that runs
  int64_t PlayTimeTicks() const;
  float PlayTimeHours() const { return float(double(PlayTimeTicks()) / 36'000'000'000.); }
  Row<DCase> PendingVersionUpdateReward() const { return pendingVersionUpdateReward; }
  Row<DCaseReward> PendingUserReturnedReward() const { return pendingUserReturnedReward; }

  bool CheckVersionAndReturningRewards();                                  // at log-in; true: there is one to claim
  void ClaimVersionOrUserReward(const engine::Callback<>& onFailed = {});  // after a failure the next start offers it again
  void SetVersionUpdateRewardClaimed();
  void SetUserReturnedRewardClaimed();

  void ParseStatsData(const engine::Value& data);     // an object, or the text "ticks,version"
  void ParsePlaytimeData(const engine::Value& data);  // an object, or a number as text
  void StatsChanged();
  void PlaytimeChanged();

  void OnAppAwake();  // the game has the focus
  void OnAppSleep();

  struct VersionNumber {
    int major = 0, minor = 0, build = 0;
  };
  static std::optional<VersionNumber> ParseVersion(const std::string& input);  // two to four numbers with dots
  static void GetVersion(const std::string& input, int& major, int& minor, int& build);

  void LoadLocalCache() override {}
  void DeleteLocalCache() override;

 private:
  void CheckLastVersion();
  void CheckLastDatePlayed();
  engine::Value Stats() const;

  float lastVersionPlayed = 0;
  Row<DCase> pendingVersionUpdateReward;
  int64_t lastDatePlayed = 0;
  Row<DCaseReward> pendingUserReturnedReward;
  int64_t playTime = 0;
  int64_t playTimeStartTick = 0;  // of the period that runs; 0: none
  bool hasFailed = false;         // a claim, since the start
};
