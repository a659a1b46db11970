#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>
#include "engine/core/Event.h"
#include "game/meta/events/LiveEventInfo.h"
#include "game/race/modes/DSpecialEvent.h"

class SpecialEventInfo;

// Parameter of the popup SpecialEvent_Complete.
struct SeriesResult {
  engine::Shared<SpecialEventInfo> series;
  bool isWon = false;           // the player now owns the lent car
  int previousLevelPoints = 0;  // the player's level points before the victory; the popup counts up from there
};

// The player's state in a series, which the code calls special event: the lent car, the available rounds and the completed races.
// Its rounds are DLadderRounds; players know them as chapters.
class SpecialEventInfo : public LiveEventInfo, public std::enable_shared_from_this<SpecialEventInfo> {
 public:
  explicit SpecialEventInfo(Row<DGameMode> gameMode)
      : LiveEventInfo(gameMode, "SpecialEventImages/" + gameMode->id), racesDone(SpecialEvent()->rounds.size()) {}
  Row<DSpecialEvent> SpecialEvent() const { return dynamic_cast<DSpecialEvent*>(GameMode().Get()); }
  void ParseServerData(const engine::Value& eventData) override;
  std::string BackupImageIdentifier() const override { return "SpecialEvent"; }

  // ---- the event's state
  bool IsInProgress() const override;
  bool IsCompleted() const { return isCompleted; }  // the player has won all races
  bool IsExpired() const { return isExpired; }      // the event ended before the player had won all races
  bool IsRestrictedByGaragePower() const override { return IsBelowRequiredLevel(); }

  // ---- the lent car. Players enter the event by borrowing it.
  bool LendsCar() const override { return true; }
  bool HasEnteredEvent() const override { return !eventCarGUID.empty(); }
  void SetupSpecialEventCar(delegateLoaded callback);  // borrows the car
  engine::Shared<UserCarData> Car() const;             // null if it isn't borrowed, or if the player has won it

  // ---- rounds, which become available one after another, and their races
  int CurrentRoundIndex() const;
  Row<DLadderRound> CurrentRound() const;  // null if the event has no rounds
  int CurrentRaceIndex() const;            // the number of races if the round is complete
  Row<DRace> CurrentRace() const;          // null if the round is complete
  int GetRacesTotal() const;
  int GetTotalProgress() const { return SpecialEvent()->GetRacesProgress(); }  // completed races of all rounds
  int GetProgress(Row<DLadderRound> ladderRound) const;                        // completed races of this round
  bool IsRoundComplete(Row<DLadderRound> ladderRound) const { return GetProgress(ladderRound) >= int(ladderRound->races.size()); }
  bool IsRoundComplete(int index) const;                              // true if it is complete or doesn't exist
  Row<DLadderRound> GetLastCompletedRound() const;                    // may be null
  int64_t GetTimeRoundIsActive(Row<DLadderRound> ladderRound) const;  // when the round becomes available, in ticks
  bool IsRoundAvailable(Row<DLadderRound> ladderRound) const;

  // ---- the case for completing a round: first it is claimable, then claimed, until the list of rounds has shown it
  Row<DCase> ClaimableCase() const { return claimableCase; }                   // may be null
  Row<DLadderRound> ClaimableCaseRound() const { return claimableCaseRound; }  // the round for which the case was won
  bool IsCaseClaimable(Row<DLadderRound> round) const { return claimableCase && claimableCaseRound == round; }
  void ClaimCase();                                       // claims and opens the claimable case, if there is one
  Row<DCase> ClaimedCase() const { return claimedCase; }  // may be null
  void ClearClaimedCase() { claimedCase = nullptr; }

  // ---- the event's end
  // If the event is over, tells the server. Then the player gets the lent car or returns it, and this object is removed from the
  // profile. Call it on the home screen.
  void CheckEndEventConditions();
  bool HasConsolationCase() const { return hasConsolationCase; }  // the player gets a case for the races won so far
  engine::Event<> onEventRemoved;                                 // raised after the removal from the profile

  // ---- not called by the game yet
  int InstanceID() const { return instanceID; }
  bool RequiresRefresh() const override { return StartTime() > 0 && !HasEnded() && !isExpired && LiveEventInfo::RequiresRefresh(); }
  bool HasAcknowledged() const { return hasAcknowledged; }
  const std::string& EventCarGUID() const { return eventCarGUID; }
  int64_t RoundDuration() const { return roundDuration; }

 private:
  void OnEventAcknowledged(Row<DServerCall> item, int error);
  void Win();
  void Lose();
  void Remove();

  int instanceID = 0;  // the server's id of this run of the event
  bool isCompleted = false;
  bool isExpired = false;
  std::string eventCarGUID;      // "": no car is lent
  int64_t roundDuration = 0;     // ticks from the start of a round to that of the next one
  std::vector<int> racesDone;    // by round
  bool hasAcknowledged = false;  // the server knows that the player has seen the event's end
  bool hasConsolationCase = false;
  Row<DCase> claimableCase;
  Row<DLadderRound> claimableCaseRound;
  Row<DCase> claimedCase;
};
