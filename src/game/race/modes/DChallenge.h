#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <vector>
#include "game/data/events/DPrizeTier.h"
#include "game/race/modes/DGameMode.h"

class ChallengeInfo;

// The daily leaderboard: an endless run whose score decides the prize. It has its own server calls for start and end, never counts
// as lost, and is driven against the replays of the four best players. Players who aren't among them also meet their own replay.
//   DChallenge.cpp      score, prizes, start of the run, ghosts
//   DChallengeEnd.cpp   the result for the server, and the server's answer
class DChallenge : public DGameMode {
 public:
  ENUM_IN_CLASS(eChallengeType, Distance, Takedown)

  // ---- columns of the data sheet: rules
  eChallengeType challengeType = eChallengeType::Distance;
  std::vector<Row<DPrizeTier>> tiers;
  int cashCap = 0;             // most cash that all runs of the challenge earn together; 0 means no limit
  bool generateTracks = true;  // each challenge has a new road, made from its seed
  bool showGhosts = true;      // the replays of the best players take part
  std::string metaDataKey;     // name under which the result contains the number of takedowns or checkpoints; empty: not sent

  // ---- columns of the data sheet: the event's panel
  std::string characterId;
  bool hasSponsor = false;
  std::string sponsorURL;
  std::string logoTextureName;
  std::string socialCopy;  // id of the text for the sponsor's link

  // ---- columns of the data sheet: not used by the game yet
  int numOfPrizes = 0;
  std::string iconName;

  eGameMode GameMode() const override { return eGameMode::Challenge; }
  bool IsTakedown() const { return challengeType == eChallengeType::Takedown; }
  engine::Shared<ChallengeInfo> GetChallengeInfo();  // the player's progress in the challenge; null before it is loaded
  // Returns the tier with this id. If there is none, returns the first tier if allowFallback is set, else null.
  Row<DPrizeTier> FindTier(const std::string& id, bool allowFallback = false) const;
  static int64_t GetScoreForRace(Row<DRace> race);  // score of the run that has just ended: points, m or ms

  // ---- the start of the run
  // Starts the run as soon as a car is chosen, unlike other modes. Ignores callback and options.
  void ShowCarSelectWithoutRace(Row<DRace> race, CarSelected /*callback*/, const CarSelectOptions& /*options*/) override;
  void StartRace(delegateLoaded callback) override;
  int GetOpponentCount(Row<DRace>) override { return int(GetOpponentGhosts().size()); }
  std::vector<engine::Shared<DGhost>> GetOpponentGhosts() override;  // best player last
  bool HasGhostReplays() override { return bool(GetChallengeInfo()); }
  engine::Routine AddGhostLoadTasks(engine::Ref<GhostLoader> ghostLoader, engine::Ref<RaceLoader> raceLoader) override;

  // ---- the end of the run
  engine::Routine SetRaceFinishedAsync(bool didWin, bool firstTimeComplete, delegateLoaded callback) override;
  void UpdateMissionProgress(const MissionProgressData& progressData) override;

  // ---- rewards: the prizes of the leaderboard replace cash and cases
  RaceBonus GetRaceBonuses(Row<DRace>, bool /*firstWin*/) const override { return {}; }
  RewardCase GetRewardCaseData(Row<DRace>, bool /*firstWin*/, int /*racePosition*/) override { return {}; }
  bool WouldWinningGiveCase(Row<DRace>, bool /*firstWin*/, int /*racePosition*/) override { return false; }

  // ---- not called by the game yet
  Row<DPrizeTier> GetCurrentTierRewards();
  static Row<DPrize> GetRewardFromRank(int rank);  // the ranks have the same prizes in all challenges

 protected:
  void ApplyCarRestrictions(GarageGridPopupSettings& settings, Row<DRace>) const override;  // uses the challenge's restrictions
  void OnRaceCompletedReturned(Row<DServerCall> call, int error) override;
  std::string StatisticsName(Row<DRace> race) const override;  // depends on how the run is scored
  bool CanServerRefuseWin() const override { return false; }

 private:
  void OnCarSelected(Row<DCar> car);  // starts the run
  void ParseChallengeAnswer(Row<DServerCall> call);
  static void SaveReplay(const DServerCall& call, const ChallengeInfo& state);
};
