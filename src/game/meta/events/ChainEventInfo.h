#pragma once
#include <algorithm>
#include <string>
#include <vector>
#include "game/data/events/DChainRace.h"
#include "game/data/store/DCase.h"
#include "game/meta/events/LiveEventInfo.h"
#include "game/race/modes/DChainEvent.h"

// The player's scores in one race of a chain event, in metres or takedowns. After each claimed prize, the player drives the chain
// again. Previous: the best score up to the last claimed prize. Current: the best one since then. Best: the best of all.
class ChainEventProgressData {
 public:
  ENUM_IN_CLASS(ProgressState, Current, Completed, Locked)

  ChainEventProgressData(Row<DChainRace> race, const engine::Value& data);
  Row<DChainRace> Race() const { return race; }
  float PreviousScore() const { return previousScore; }
  float CurrentScore() const { return currentScore; }  // -1: not driven yet
  bool IsDriven() const { return currentScore > -1; }
  float BestScore() const { return bestScore; }
  bool HasPreviousScore() const { return previousScore > 0; }
  bool IsNewBest() const { return state == ProgressState::Completed && currentScore > std::max(previousScore, 0.f); }
  // Returns the difference between the best score and the current one; 0 if the current score is the best.
  float GetImprovement() const { return state == ProgressState::Completed ? std::max(bestScore - currentScore, 0.f) : 0; }
  ProgressState State() const { return state; }
  void CheckState(bool isCurrent) {  // sets the state from the score; isCurrent: the next race to drive
    if (isCurrent) state = ProgressState::Current;
    else state = IsDriven() ? ProgressState::Completed : ProgressState::Locked;
  }

  // ---- not called by the game yet
  bool HasBestScore() const { return GetImprovement() > 0; }  // an earlier score was better than the current one

 private:
  Row<DChainRace> race;
  float previousScore;
  float currentScore;
  float bestScore;
  ProgressState state = ProgressState::Current;
};

// A case awarded for a total score in all races of the chain.
struct ChainEventPrizeData {
  explicit ChainEventPrizeData(const engine::Value& data);
  float total = 0;                 // number of cards in the case
  float required = 0;              // total score
  float percentage = 0;            // on the event's progress bar, 0 to 1
  engine::Shared<DCase> caseInfo;  // the case's contents
};

class ChainEventInfo;

// The requirements for unlocking a chain event.
struct ChainEventRequirementsData {
  ENUM_IN_CLASS(RequirementType, None, ChainEvent, UserLevel)
  RequirementType type = RequirementType::None;
  int userLevelRequired = 0;
  engine::Shared<ChainEventInfo> chainEventRequired;  // may be null
};

// The player's state in a chain event: completed races and their scores. Each server response about chain events creates a new
// object.
class ChainEventInfo : public LiveEventInfo {
 public:
  // Completed: all races are driven, and the prize can be claimed. Mastered: the player has won the last prize. Expired: the time
  // is over, but a prize can still be claimed.
  ENUM_IN_CLASS(EventState, Open, Completed, Mastered, Expired, Locked)
  using Record = engine::Shared<ChainEventProgressData>;

  explicit ChainEventInfo(Row<DGameMode> gameMode) : LiveEventInfo(gameMode, "ChainEventImages/" + gameMode->id) {}
  Row<DChainEvent> Data() const { return dynamic_cast<DChainEvent*>(GameMode().Get()); }
  void ParseServerData(const engine::Value& eventData) override;
  void CopyLocalState(const EventInfo& previous) override { cashEarned = dynamic_cast<const ChainEventInfo&>(previous).cashEarned; }
  bool IsInProgress() const override;
  bool HasEnteredEvent() const override { return hasEntered; }
  bool IsRestrictedByGaragePower() const override { return IsBelowRequiredLevel(); }
  bool LendsCar() const override { return !Data()->races.empty() && !Data()->races[0]->carOverride.empty(); }
  std::string BackupImageIdentifier() const override { return "ChainEvent"; }

  const std::string& InstanceID() const { return instanceID; }  // id of this run of the event
  const std::string& StringID() const { return stringID; }      // id of the event itself, the same in all runs
  EventState State() const { return state; }
  int EntryCost() const { return entryCost; }  // gold; below 1: free
  int TotalBestScore() const { return totalBestScore; }
  // True if the scores are metres, false if they are takedowns. All races of a chain count the same.
  bool IsAboutDistance() const { return !progress.empty() && progress[0]->Race() && progress[0]->Race()->IsModeDistance(); }
  int Chapter() const { return chapter; }  // number of this event among those of its character, from 1; each unlocks the next one
  int ChaptersCount() const { return chaptersCount; }
  bool HasPrize() const override { return hasEntered && (state == EventState::Completed || state == EventState::Expired); }

  const std::vector<Record>& Progress() const { return progress; }           // by race
  Record GetRaceProgress(Row<DChainRace> race) const;                        // null if the event doesn't have the race
  Row<DChainRace> GetNextRace() const;                                       // null if all are completed
  const std::vector<ChainEventPrizeData>& Prizes() const { return prizes; }  // sorted by required score
  const ChainEventRequirementsData& Requirements() const { return requirements; }

  // The responses to these calls replace the objects of all chain events, so callers have to look up the event again afterwards.
  // If the player lacks gold, Join offers some first. The callback then waits, and isn't called if the player goes to the store.
  void Join(delegateLoaded callback);
  void Claim(delegateLoaded callback);  // claims the prize and shows it

  int CashEarned() const { return cashEarned; }  // in the current race
  void ResetCashEarned() { cashEarned = 0; }
  void AddCashEarned(int cash) { cashEarned += cash; }
  std::string GetGhostSaveID(Row<DRace> race) const { return race ? race->id : ID(); }  // id under which the best run is stored
  engine::Shared<DGhost> YourLocalGhost;  // the player's best run of the race that is being loaded

  // ---- not called by the game yet
  bool RequiresRefresh() const override {
    return HasEnteredEvent() && StartTime() > 0 && !HasEnded() && LiveEventInfo::RequiresRefresh();
  }
  const std::string& CarID() const { return carID; }
  int TotalCurrentScore() const { return totalCurrentScore; }
  bool IsLastChapter() const { return chapter == chaptersCount; }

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
