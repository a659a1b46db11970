#pragma once
#include <cstdint>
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
class SpecialEventInfo : public LiveEventInfo {
 public:
  explicit SpecialEventInfo(Row<DGameMode> gameMode)
      : LiveEventInfo(gameMode, "SpecialEventImages/" + gameMode->id), racesDone(SpecialEvent()->rounds.size()) {}
  Row<DSpecialEvent> SpecialEvent() const { return dynamic_cast<DSpecialEvent*>(GameMode().Get()); }
  void ParseServerData(const engine::Value& eventData) override;
  bool IsInProgress() const override;
  bool HasEnteredEvent() const override { return !eventCarGUID.empty(); }
  bool IsRestrictedByGaragePower() const override { return IsBelowRequiredLevel(); }
  bool LendsCar() const override { return true; }
  std::string BackupImageIdentifier() const override { return "SpecialEvent"; }

  int InstanceID() const { return instanceID; }
  bool IsCompleted() const { return isCompleted; }
  bool IsExpired() const { return isExpired; }
  engine::Shared<UserCarData> Car() const;             // the lent car; null once the player owns it
  void SetupSpecialEventCar(delegateLoaded callback);  // requests the lent car

  // ---- rounds, which become available one after another, and their races
  int CurrentRoundIndex() const { return engine::Clamp(roundIndex, 0, int(racesDone.size())); }
  Row<DLadderRound> CurrentRound() const;  // null if there is none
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

  // ---- the case won in the event, and the event's end
  Row<DCase> ClaimableCase() const { return claimableCase; }                   // may be null
  Row<DLadderRound> ClaimableCaseRound() const { return claimableCaseRound; }  // the round for which the case was won
  bool IsCaseClaimable(Row<DLadderRound> round) const { return claimableCase && claimableCaseRound == round; }
  Row<DCase> ClaimedCase() const { return claimedCase; }  // kept until it has been shown
  void ClearClaimedCase() { claimedCase = nullptr; }
  void ClaimCase();  // if there is one, claims and shows it
  bool HasConsolationCase() const { return hasConsolationCase; }
  // Call it on the home screen: if the event is over, it tells the server, and gives the player the lent car or takes it back.
  void CheckEndEventConditions();
  engine::Event<> onEventRemoved;  // the event was removed from the profile

  // ---- not called by the game yet
  bool RequiresRefresh() const override { return StartTime() > 0 && !HasEnded() && !isExpired && LiveEventInfo::RequiresRefresh(); }
  bool HasAcknowledged() const { return hasAcknowledged; }          // the event's end was reported to the server
  const std::string& EventCarGUID() const { return eventCarGUID; }  // "": no car was lent
  int64_t RoundDuration() const { return roundDuration; }           // ticks

 private:
  void FindCurrentRace();
  engine::Shared<SpecialEventInfo> Self() const;  // this object, as owned by the profile
  void OnEventAcknowledged(Row<DServerCall> item, int error);
  void Win();
  void Lose();
  void Remove();

  std::vector<int> racesDone;  // by round
  int instanceID = 0;
  int roundIndex = 0;
  int raceIndex = 0;
  std::string eventCarGUID;
  int64_t roundDuration = 0;
  bool isCompleted = false;
  bool isExpired = false;
  bool hasAcknowledged = false;
  bool hasConsolationCase = false;
  Row<DCase> claimableCase;
  Row<DCase> claimedCase;
  Row<DLadderRound> claimableCaseRound;
};
