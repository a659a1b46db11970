#pragma once
#include <string>
#include <vector>
#include "game/meta/events/ChainEventPrizeData.h"
#include "game/meta/events/ChainEventProgressData.h"
#include "game/meta/events/LiveEventInfo.h"
#include "game/race/modes/DChainEvent.h"

class ChainEventInfo;

// What the player must have achieved before a chain event can be entered.
struct ChainEventRequirementsData {
  ENUM_IN_CLASS(RequirementType, None, ChainEvent, UserLevel)
  RequirementType type = RequirementType::None;
  int userLevelRequired = 0;
  engine::Shared<ChainEventInfo> chainEventRequired;  // must be mastered; null: none
};

// The player's state in a chain event: a chain of races whose scores add up to prizes. Each server response about chain events
// creates a new object.
class ChainEventInfo : public LiveEventInfo {
 public:
  // Completed: all races are driven, and the prize can be claimed. Mastered: the player has won the last prize. Expired: the time
  // is over, but a prize can still be claimed. Locked: the requirements aren't met.
  ENUM_IN_CLASS(EventState, Open, Completed, Mastered, Expired, Locked)
  using Record = engine::Shared<ChainEventProgressData>;

  explicit ChainEventInfo(Row<DGameMode> gameMode) : LiveEventInfo(gameMode, "ChainEventImages/" + gameMode->id) {}
  void ParseServerData(const engine::Value& eventData) override;
  void CopyLocalState(const EventInfo& previous) override { cashEarned = dynamic_cast<const ChainEventInfo&>(previous).cashEarned; }

  Row<DChainEvent> Data() const { return dynamic_cast<DChainEvent*>(GameMode().Get()); }
  EventState State() const { return state; }
  bool IsInProgress() const override;
  bool LendsCar() const override { return !Data()->races.empty() && !Data()->races[0]->carOverride.empty(); }
  std::string BackupImageIdentifier() const override { return "ChainEvent"; }

  // ---- chapters: the chain events of one character, each of which unlocks the next one
  int Chapter() const { return chapter; }  // number of this event, from 1
  int ChaptersCount() const { return chaptersCount; }

  // ---- entering
  bool HasEnteredEvent() const override { return hasEntered; }
  bool IsRestrictedByGaragePower() const override { return IsBelowRequiredLevel(); }
  const ChainEventRequirementsData& Requirements() const { return requirements; }
  int EntryCost() const { return entryCost; }  // gold; below 1: free
  // If the player lacks gold, offers some first. The callback then waits, and isn't called if the player goes to the store.
  // The response replaces the objects of all chain events, so callers have to look up the event again afterwards.
  void Join(delegateLoaded callback);

  // ---- races
  const std::vector<Record>& Progress() const { return progress; }  // one record for each race
  Record GetRaceProgress(Row<DChainRace> race) const;               // null if the event doesn't have the race
  Row<DChainRace> GetNextRace() const;                              // null if all are completed
  int TotalBestScore() const { return totalBestScore; }             // sum of the best scores in all races
  // True if the scores are metres, false if they are takedowns. All races of a chain count the same.
  bool IsAboutDistance() const { return !progress.empty() && progress[0]->Race() && progress[0]->Race()->IsModeDistance(); }

  // ---- prizes
  const std::vector<ChainEventPrizeData>& Prizes() const { return prizes; }  // sorted by required score
  bool HasPrize() const override { return hasEntered && (state == EventState::Completed || state == EventState::Expired); }
  void Claim(delegateLoaded callback);  // claims the prize and shows it; replaces the objects as Join does

  // ---- the race that is being driven
  int CashEarned() const { return cashEarned; }
  void ResetCashEarned() { cashEarned = 0; }
  void AddCashEarned(int cash) { cashEarned += cash; }
  engine::Shared<DGhost> YourLocalGhost;  // the player's best run, loaded before the race; null if there is none
  std::string GetGhostSaveID(Row<DRace> race) const { return race ? race->id : ID(); }  // id under which that run is stored

  // ---- not called by the game yet
  const std::string& InstanceID() const { return instanceID; }  // id of this run of the event
  const std::string& StringID() const { return stringID; }      // id of the event itself, the same in all runs
  const std::string& CarID() const { return carID; }
  int TotalCurrentScore() const { return totalCurrentScore; }
  bool IsLastChapter() const { return chapter == chaptersCount; }
  bool RequiresRefresh() const override {
    return HasEnteredEvent() && StartTime() > 0 && !HasEnded() && LiveEventInfo::RequiresRefresh();
  }

 private:
  void ParseProgress(const engine::Value& races);
  void ParsePrizes(const engine::Value& tiers);
  void ParseRequirements(const engine::Value& data);

  std::string instanceID;
  std::string stringID;
  std::string carID;
  bool hasEntered = false;
  int entryCost = 0;
  int totalCurrentScore = 0;
  int totalBestScore = 0;
  int chapter = 0;
  int chaptersCount = 0;
  int cashEarned = 0;
  EventState state = EventState::Open;
  std::vector<Record> progress;
  std::vector<ChainEventPrizeData> prizes;
  ChainEventRequirementsData requirements;
};
