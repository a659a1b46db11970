#pragma once
#include "game/data/events/DPrizeTier.h"
#include "game/race/modes/DGameMode.h"

class ChallengeInfo;

// The daily leaderboard: one endless run whose score decides a prize. It has a start and an end of its own at the server,
// never counts as lost, and is driven against the recordings of the best four.
class DChallenge : public DGameMode {
 public:
  ENUM_IN_CLASS(eChallengeType, Distance, Takedown)

  int numOfPrizes = 0;
  std::vector<Row<DPrizeTier>> tiers;
  bool generateTracks = true, showGhosts = true;
  std::string metaDataKey;  // under which the server gets the details of a run; "": it gets none
  int cashCap = 0;          // in all
  std::string iconName;
  bool hasSponsor = false;
  std::string sponsorURL, logoTextureName, socialCopy, characterId;
  eChallengeType challengeType = eChallengeType::Distance;

  eGameMode GameMode() const override { return eGameMode::Challenge; }
  engine::Shared<ChallengeInfo> GetChallengeInfo();                           // how the player stands in it; none: not yet
  static int64_t GetScoreForRace(Row<DRace> race);                            // of the run that ends
  static std::optional<int> GetMetadataForRace(Row<DRace> race);              // its takedowns or checkpoints
  Row<DPrizeTier> FindTier(const std::string& id, bool allowFallback) const;  // else the first one
  Row<DPrizeTier> GetCurrentTierRewards();
  static Row<DPrize> GetRewardFromRank(int rank);  // of any challenge

  void OnCarSelected(Row<DCar> car);
  void ShowCarSelectWithoutRace(Row<DRace> race, CarSelected, engine::Callback<>, bool) override;  // starts it none the less
  void StartRace(delegateLoaded callback) override;
  int GetOpponentCount(Row<DRace>) override { return int(GetOpponentGhosts().size()); }
  std::vector<engine::Shared<DGhost>> GetOpponentGhosts() override;  // the best at the end
  bool HasGhostReplays() override { return bool(GetChallengeInfo()); }
  engine::Routine AddGhostLoadTasks(engine::Ref<GhostLoader> ghostLoader, engine::Ref<RaceLoader> raceLoader) override;

  engine::Routine SetRaceFinishedAsync(bool, bool, delegateLoaded callback) override;
  void OnRaceCompletedReturned(Row<DServerCall> item, int error) override;
  void UpdateMissionProgress(const MissionProgressData& progressData) override;
  void GetRaceBonuses(Row<DRace>, int& cash, std::string& copy, bool) const override {
    cash = 0;
    copy.clear();
  }
  void GetRewardCaseData(Row<DRace>, bool, int, eCaseType& caseType, Row<DCase>& specificCase) override {
    caseType = eCaseType::None;
    specificCase = nullptr;
  }
  bool WouldWinningGiveCase(Row<DRace>, bool, int) override { return false; }
  bool PaysLosers() const override { return true; }

 protected:
  void LimitCars(GarageGridPopupSettings& settings, Row<DRace>) const override;  // by the event that runs
  std::string StatisticsName(Row<DRace> race) const override;                    // by what the run is scored
  bool CanServerRefuseWin() const override { return false; }

 private:
  void KeepReplay(Row<DServerCall> item, ChallengeInfo& state);
};
