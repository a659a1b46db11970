#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "game/race/modes/DGameMode.h"

class ChainEventInfo;
class DChainRace;

// Several endless races whose scores, by distance or takedowns, add up to prizes. The player drives against their own best run.
class DChainEvent : public DGameMode {
 public:
  // ---- columns of the data sheet
  std::string characterId;
  std::string prizeCaseType;
  std::string thumbTextureName;              // picture in the list of events
  std::string supportArticle;                // id of the customer support article
  std::vector<int> distanceCheckpointsCash;  // cash for each checkpoint; further checkpoints pay the last amount

  // ---- the sponsor, if there is one
  bool hasSponsor = false;
  std::string logoTextureName;
  std::string sponsorURL;

  // ---- ids of texts
  std::string socialCopy;
  std::string descriptionCopy;
  std::string eventCompletedCopy;
  std::string eventIncompleteCopy;
  std::string eventPartialCopy;

  eGameMode GameMode() const override { return eGameMode::ChainEvent; }
  engine::Shared<ChainEventInfo> GetInfo();              // the player's progress in the event; null before the event is loaded
  Row<DChainRace> GetRace(const std::string& id) const;  // null if the event doesn't have the race
  static int GetBonusForRace();                          // cash for drifts, jumps and other statistics of the last race

  // ---- the race
  void StartRace(delegateLoaded callback) override;
  int GetOpponentCount(Row<DRace>) override { return int(GetOpponentGhosts().size()); }
  std::vector<engine::Shared<DGhost>> GetOpponentGhosts() override;
  bool HasGhostReplays() override { return bool(GetInfo()); }
  engine::Routine AddGhostLoadTasks(engine::Ref<GhostLoader> ghostLoader, engine::Ref<RaceLoader> raceLoader) override;
  engine::Routine SetRaceFinishedAsync(bool didWin, bool firstTimeComplete, delegateLoaded callback) override;

 protected:
  void OnRaceCompletedReturned(Row<DServerCall> call, int error) override;

 private:
  // ---- the score of the run that has just ended
  static std::string GetStatForRace(Row<DRace> race);  // its name on the server: "takedowns", "distance" or empty
  static int64_t GetValueForRace(Row<DRace> race);     // takedowns or m
};
