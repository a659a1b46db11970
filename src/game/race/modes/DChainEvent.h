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
  std::string characterId;
  std::string prizeCaseType;
  std::string thumbTextureName;  // picture in the list of events
  bool hasSponsor = false;
  std::string logoTextureName;  // the sponsor's
  std::string sponsorURL;

  // ids of texts
  std::string socialCopy;
  std::string descriptionCopy;
  std::string eventCompletedCopy;
  std::string eventIncompleteCopy;
  std::string eventPartialCopy;

  std::string supportArticle;                // id of the customer support article
  std::vector<int> distanceCheckpointsCash;  // cash for each checkpoint in turn; all later ones pay as much as the last

  eGameMode GameMode() const override { return eGameMode::ChainEvent; }
  engine::Shared<ChainEventInfo> GetInfo();  // the player's progress in the event; null before the event is loaded
  Row<DChainRace> GetRace(const std::string& id) const;
  static std::string GetStatForRace(Row<DRace> race);  // name of the score on the server: "takedowns", "distance" or empty
  static int64_t GetValueForRace(Row<DRace> race);     // score of the run that has just ended, in takedowns or m
  static int GetBonusForRace();                        // cash for drifts, jumps and other statistics

  void StartRace(delegateLoaded callback) override;
  int GetOpponentCount(Row<DRace>) override { return int(GetOpponentGhosts().size()); }
  std::vector<engine::Shared<DGhost>> GetOpponentGhosts() override;
  bool HasGhostReplays() override { return bool(GetInfo()); }
  engine::Routine AddGhostLoadTasks(engine::Ref<GhostLoader> ghostLoader, engine::Ref<RaceLoader> raceLoader) override;
  engine::Routine SetRaceFinishedAsync(bool /*didWin*/, bool /*firstTimeComplete*/, delegateLoaded callback) override;
  void OnRaceCompletedReturned(Row<DServerCall> item, int error) override;
};
