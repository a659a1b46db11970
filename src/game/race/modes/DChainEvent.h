#pragma once
#include "game/race/modes/DGameMode.h"

class ChainEventInfo;
class DChainRace;

// A run of races, each scored by distance or takedowns and driven against the player's own best run.
class DChainEvent : public DGameMode {
 public:
  std::string characterId, prizeCaseType, thumbTextureName;
  bool hasSponsor = false;
  std::string logoTextureName;
  std::string socialCopy, descriptionCopy, eventCompletedCopy, eventIncompleteCopy, eventPartialCopy;  // ids of texts
  std::string sponsorURL;
  std::string supportArticle;  // of the customer support
  std::vector<int> distanceCheckpointsCash;

  eGameMode GameMode() const override { return eGameMode::ChainEvent; }
  engine::Shared<ChainEventInfo> GetInfo();  // how the player stands in it; none: not yet
  Row<DChainRace> GetRace(const std::string& id) const;
  static std::string GetStatForRace(Row<DRace> race);  // what the server counts: "takedowns", "distance", ""
  static int64_t GetValueForRace(Row<DRace> race);     // of the run that ends
  static int GetBonusForRace();                        // cash that its statistics earn

  void StartRace(delegateLoaded callback) override;
  int GetOpponentCount(Row<DRace>) override { return int(GetOpponentGhosts().size()); }
  std::vector<engine::Shared<DGhost>> GetOpponentGhosts() override;
  bool HasGhostReplays() override { return bool(GetInfo()); }
  engine::Routine AddGhostLoadTasks(engine::Ref<GhostLoader> ghostLoader, engine::Ref<RaceLoader> raceLoader) override;
  engine::Routine SetRaceFinishedAsync(bool, bool, delegateLoaded callback) override;
  void OnRaceCompletedReturned(Row<DServerCall> item, int error) override;
};
