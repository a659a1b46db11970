#pragma once
#include "engine/core/Event.h"
#include "game/meta/events/LiveEventInfo.h"
#include "game/race/modes/DSpecialEvent.h"

class SpecialEventInfo;

// What the popup SpecialEvent_Complete is opened with.
struct SeriesEnd {
  engine::Shared<SpecialEventInfo> series;
  bool isWon = false;    // the lent car is the player's
  int pointsBefore = 0;  // towards the next level, before it was
};

// How the player stands in a series: the car that it lends, the rounds that have opened, the races done.
class SpecialEventInfo : public LiveEventInfo {
 public:
  explicit SpecialEventInfo(Row<DGameMode> gameMode)
      : LiveEventInfo(gameMode, "SpecialEventImages/" + gameMode->id), progress(SpecialEvent()->rounds.size()) {}
  Row<DSpecialEvent> SpecialEvent() const { return dynamic_cast<DSpecialEvent*>(GameMode().Get()); }
  void ParseServerData(const engine::Value& eventData) override;
  bool IsInProgress() const override;
  bool RequiresRefresh() const override {
    return StartTime() >= 1 && !HasEnded() && !isExpired && LiveEventInfo::RequiresRefresh();
  }
  bool HasEnteredEvent() const override { return !eventCarGUID.empty(); }
  bool IsRestrictedByGaragePower() const override { return IsBelowRequiredLevel(); }
  bool LendsCar() const override { return true; }
  std::string BackupImageIdentifier() const override { return "SpecialEvent"; }

  int InstanceID() const { return instanceID; }
  bool IsCompleted() const { return isCompleted; }
  bool IsExpired() const { return isExpired; }
  bool HasAcknowledged() const { return hasAcknowledged; }          // the server knows that the player knows of its end
  const std::string& EventCarGUID() const { return eventCarGUID; }  // "": no car was lent
  engine::Shared<UserCarData> Car() const;                          // the lent one; none once it has become the player's
  void SetupSpecialEventCar(delegateLoaded callback);               // lends it

  // ---- rounds, which open one after another by the clock, and the races in them
  int CurrentRoundIndex() const { return engine::Clamp(round, 0, int(progress.size())); }
  Row<DLadderRound> CurrentRound() const;  // none: there is none
  int CurrentRaceIndex() const;
  Row<DRace> CurrentRace() const;  // none: the round is complete
  int GetRacesTotal() const;
  int GetTotalProgress() const { return SpecialEvent()->GetRacesProgress(); }  // races done
  int GetProgress(Row<DLadderRound> of) const;                                 // races done
  bool IsRoundComplete(Row<DLadderRound> of) const { return GetProgress(of) >= int(of->races.size()); }
  bool IsRoundComplete(int index) const;                   // and where there is no round
  Row<DLadderRound> GetLastCompletedRound() const;         // none
  int64_t RoundDuration() const { return roundDuration; }  // ticks
  int64_t GetTimeRoundIsActive(Row<DLadderRound> of) const;
  bool IsRoundAvailable(Row<DLadderRound> of) const;

  // ---- a case won in it, and its end
  Row<DCase> ClaimableCase() const { return claimableCase; }  // none
  Row<DLadderRound> ClaimableCaseRound() const { return claimableCaseRound; }
  Row<DCase> ClaimedCase() const { return claimedCase; }  // until it was shown
  void ClearClaimedCase() { claimedCase = nullptr; }
  void ClaimCase();  // and shows it, if there is one
  bool HasConsolationCase() const { return hasConsolationCase; }
  void CheckEndEventConditions();  // once it is over, the lent car is won or goes back
  engine::Event<> onEventRemoved;  // the profile has forgotten it

 private:
  void FindCurrentRace();
  engine::Shared<SpecialEventInfo> Me() const;  // as the profile holds it
  void OnEventAcknowledged(Row<DServerCall> item, int error);
  void Win();
  void Lose();
  void Remove();

  std::vector<int> progress;  // races done, by round
  int instanceID = 0, round = 0, race = 0;
  std::string eventCarGUID;
  int64_t roundDuration = 0;
  bool isCompleted = false, isExpired = false, hasAcknowledged = false, hasConsolationCase = false;
  Row<DCase> claimableCase, claimedCase;
  Row<DLadderRound> claimableCaseRound;
};
