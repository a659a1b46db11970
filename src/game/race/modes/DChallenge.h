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
class DChallenge : public DGameMode {
 public:
  ENUM_IN_CLASS(eChallengeType, Distance, Takedown)
  bool IsTakedown() const { return challengeType == eChallengeType::Takedown; }

  std::vector<Row<DPrizeTier>> tiers;
  bool generateTracks = true;  // each challenge has a new road, made from its seed
  bool showGhosts = true;      // the replays of the best players take part
  std::string metaDataKey;     // name under which the result contains the number of takedowns or checkpoints; empty: not sent
  int cashCap = 0;             // most cash that all runs of the challenge earn together; 0 means no limit
  eChallengeType challengeType = eChallengeType::Distance;

  // ---- shown on the event's panel
  bool hasSponsor = false;
  std::string sponsorURL;
  std::string logoTextureName;
  std::string socialCopy;  // id of the text for the sponsor's link
  std::string characterId;

  // ---- not used by the game yet
  int numOfPrizes = 0;
  std::string iconName;

  // ---- the current challenge
  eGameMode GameMode() const override { return eGameMode::Challenge; }
  engine::Shared<ChallengeInfo> GetChallengeInfo();  // the player's progress in the challenge; null before it is loaded
  static int64_t GetScoreForRace(Row<DRace> race);   // score of the run that has just ended: points, m or ms
  // The number of takedowns or checkpoints of the run that has just ended; none if the race isn't endless.
  static std::optional<int> GetMetadataForRace(Row<DRace> race);
  Row<DPrizeTier> FindTier(const std::string& id, bool allowFallback) const;  // fallback: the first tier

  // ---- the race
  // Starts the race as soon as a car is chosen, unlike other modes. Ignores callback and options.
  void ShowCarSelectWithoutRace(Row<DRace> race, CarSelected /*callback*/, const CarSelectOptions& /*options*/) override;
  void OnCarSelected(Row<DCar> car);  // starts the run with this car; hides the function of DGameMode, which isn't virtual
  void StartRace(delegateLoaded callback) override;
  int GetOpponentCount(Row<DRace>) override { return int(GetOpponentGhosts().size()); }
  std::vector<engine::Shared<DGhost>> GetOpponentGhosts() override;  // best player last
  bool HasGhostReplays() override { return bool(GetChallengeInfo()); }
  engine::Routine AddGhostLoadTasks(engine::Ref<GhostLoader> ghostLoader, engine::Ref<RaceLoader> raceLoader) override;

  engine::Routine SetRaceFinishedAsync(bool /*didWin*/, bool /*firstTimeComplete*/, delegateLoaded callback) override;
  void OnRaceCompletedReturned(Row<DServerCall> item, int error) override;
  void UpdateMissionProgress(const MissionProgressData& progressData) override;

  // ---- rewards: the prizes of the leaderboard replace cash and cases
  void GetRaceBonuses(Row<DRace>, int& cash, std::string& copy, bool /*firstWin*/) const override {
    cash = 0;
    copy.clear();
  }
  void GetRewardCaseData(
      Row<DRace>, bool /*firstWin*/, int /*racePosition*/, eCaseType& caseType, Row<DCase>& specificCase) override {
    caseType = eCaseType::None;
    specificCase = nullptr;
  }
  bool WouldWinningGiveCase(Row<DRace>, bool /*firstWin*/, int /*racePosition*/) override { return false; }

  // ---- not called by the game yet
  Row<DPrizeTier> GetCurrentTierRewards();
  static Row<DPrize> GetRewardFromRank(int rank);  // the ranks have the same prizes in all challenges

 protected:
  // Applies the restrictions of the current event.
  void ApplyCarRestrictions(GarageGridPopupSettings& settings, Row<DRace>) const override;
  std::string StatisticsName(Row<DRace> race) const override;  // depends on how the run is scored
  bool CanServerRefuseWin() const override { return false; }

 private:
  void ParseChallengeReply(Row<DServerCall> item, int error);  // reads the server's answer after a run
  void CountForMissions(Row<DRace> race);
  void SaveReplay(Row<DServerCall> item, ChallengeInfo& state);
};
