#pragma once
#include <string>
#include <utility>
#include <vector>
#include "engine/core/Routine.h"
#include "engine/core/Value.h"
#include "game/data/DCopy.h"
#include "game/data/Enums.h"
#include "game/data/races/DRace.h"
#include "game/profile/server/DServerCall.h"
#include "game/race/replays/GhostReplay.h"

class DCar;
class DCase;
class DGhost;
class GhostLoader;
class RaceLoader;
class UIPopupBase;
class UserCarData;
struct GarageGridPopupSettings;
struct MissionProgressData;
namespace KovraEngine {
class CarUpgradeData;
}
namespace KovraEngine::Vehicles {
class VehicleDescriptor;
}

struct CarSelectOptions {
  engine::Callback<> onCarSelectAborted = {};  // the player has closed the popup without selecting a car

  // ---- not used by the game yet
  bool popupClosesOnSelection = false;  // false: once a car is selected, the popup stays open until the race has loaded
};

// Cash for winning a race. Cash for drifts, jumps and other statistics is paid in addition.
struct RaceBonus {
  int cash = 0;
  std::string caption;  // text beside the cash
};

// The case that a race wins: either of a type, or a specific one. If both are unset, the race wins none.
struct RewardCase {
  eCaseType type = eCaseType::None;
  Row<DCase> specificCase;
};

// Base of all game modes. A mode owns races, and accompanies one of them from the car selection to the reward case; the data of
// this race is kept here until ClearCurrentRaceData. Subclasses override single steps.
//   DGameMode.cpp         access restrictions, the player's car
//   DGameModeCars.cpp     car selection
//   DGameModeStart.cpp    server calls when a race starts, is skipped or suspended
//   DGameModeEnd.cpp      the result of a race, and what it wins
//   DGameModeAnswer.cpp   the server's answer to the result
class DGameMode : public DCopy {
 public:
  using CarSelected = engine::Callback<bool>;  // true if the car may enter the race

  // ---- columns of the data sheets
  std::vector<Row<DRace>> races;
  int userLevelRequired = 0;  // lowest level of the player
  int maxLevel = 0;           // the mode closes when the player reaches this level; below 1: never
  eCarType restrictedCarType = eCarType::None;
  eCarTier restrictedCarTier = eCarTier::None;  // minimum tier
  eRarity restrictedCarRarity = eRarity::None;  // minimum rarity
  std::string restrictedCar;                    // id

  void Init() override;  // sets this mode on its races, and replaces a maxLevel below 1 with the highest number
  virtual eGameMode GameMode() const { return eGameMode::None; }

  // ---- access restrictions
  bool IsLevelHighEnough() const;
  bool IsLevelTooHigh() const;
  bool IsInLevelRange() const { return IsLevelHighEnough() && !IsLevelTooHigh(); }
  // The following restrictions come from the event that runs in this mode, else from the data sheet.
  virtual std::string RestrictedCar();
  virtual eCarType RestrictedCarType();
  virtual eCarTier RestrictedCarTier();
  eRarity RestrictedCarRarity();
  bool HasCarRestriction() const;          // whether the data sheet restricts the choice of cars; ignores the event
  bool IsRaceLockedByPI(Row<DRace> race);  // true if the player's car is too weak for the race

  // ---- the player's car: the selected one, unless the race lends one
  void SelectCar(engine::Shared<UserCarData> car) { selectedCar = std::move(car); }
  virtual std::string GetPlayerCarGUID(Row<DRace> race);                           // the car's id on the server
  virtual KovraEngine::Vehicles::VehicleDescriptor GetPlayerCar(Row<DRace> race);  // its look
  virtual Row<DCar> GetPlayerCarDCar(Row<DRace> race);                             // its model
  virtual engine::Shared<UserCarData> GetPlayerCarData(Row<DRace> race);  // its record in the garage; null if the race lends it
  virtual engine::Shared<KovraEngine::CarUpgradeData> GetPlayerCarUpgradeData(Row<DRace> race);
  virtual int GetPlayerCarPI(Row<DRace> race);

  // ---- car selection
  void ShowCarSelectAndStartRace(Row<DRace> race, const CarSelectOptions& options = {});
  // Lets the player choose a car without starting the race. The callback decides what follows.
  virtual void ShowCarSelectWithoutRace(Row<DRace> race, CarSelected onCarSelectFinished, const CarSelectOptions& options = {});
  bool IsSelectedCarValid(Row<DRace> race);

  // ---- the start of a race. RaceStart calls the first two functions.
  virtual void SetAsCurrent(Row<DRace> race);  // makes the race current in the player's progress
  // Reports the start of the current race to the server. This callback, like those below, receives the server call, which may be
  // null, and its error.
  virtual void StartRace(delegateLoaded callback);
  virtual void SkipRace(Row<DRace> race, int cost, delegateLoaded callback);  // cost in gold
  void SendRaceAppSuspendedCall();                                            // the player has left the app during a race

  // ---- opponents
  virtual int GetOpponentCount(Row<DRace> race);
  virtual std::vector<engine::Shared<DGhost>> GetOpponentGhosts() { return {}; }
  virtual bool HasGhostReplays() { return false; }  // true if recorded players can take part as ghosts
  // Starts to load the ghosts' replays while the race loads.
  virtual engine::Routine AddGhostLoadTasks(engine::Ref<GhostLoader> ghostLoader, engine::Ref<RaceLoader> raceLoader);

  // ---- the end of a race
  // Sends the result to the server. The callback runs once the server has answered and a won case is registered. No mode uses
  // firstTimeComplete.
  virtual engine::Routine SetRaceFinishedAsync(bool didWin, bool firstTimeComplete, delegateLoaded callback);
  virtual void UpdateMissionProgress(const MissionProgressData& progressData);
  virtual bool IsRaceCompleted(Row<DRace>) { return false; }
  virtual void ClearCurrentRaceData(Row<DRace> race);

  // ---- rewards. racePosition counts from 1; firstWin is true if the player had never won the race before.
  virtual RaceBonus GetRaceBonuses(Row<DRace> race, bool firstWin) const;
  virtual RewardCase GetRewardCaseData(Row<DRace> race, bool firstWin, int racePosition);
  virtual bool WouldWinningGiveCase(Row<DRace> race, bool firstWin, int racePosition);
  // Request a won case from the server. The caller of SetRaceFinishedAsync gets the server's answer.
  virtual void SetPendingCase(eCaseType caseType);
  virtual void SetPendingCase(Row<DCase> dCase);

  // ---- texts
  std::string GetRaceTitle(Row<DRace> race) { return GetRaceCopy(race)->NameSplit(); }
  std::string GetRaceDescription(Row<DRace> race) { return GetRaceCopy(race)->DescriptionSplit(); }
  static std::string GetRaceShortDescription(Row<DRace> race) { return DRace::GetRaceShortDescription(race); }

  // ---- not used by the game yet
  bool visible = true;
  int priority = 1;
  virtual bool WasGameModeJustCompleted(Row<DRace>) { return false; }
  int GetSelectedCarPI(Row<DRace> race) const;  // 0 if the race lends the car
  virtual bool IsRequiredCarOwned();
  bool IsRequiredCarCurrent();  // checks the selected car
  void SetPendingDelayedCase(eCaseType caseType) { SetPendingCase(caseType); }
  void SetPendingDelayedCase(Row<DCase> dCase) { SetPendingCase(dCase); }

 protected:
  using Results = engine::Value::Map;  // the result of a race for the server

  // ---- steps that subclasses customise
  // The car that the mode lends for the race; null if the player chooses one.
  virtual engine::Shared<UserCarData> CarLentByMode(Row<DRace>) { return nullptr; }
  // Restricts the settings to cars that may enter the race.
  virtual void ApplyCarRestrictions(GarageGridPopupSettings& settings, Row<DRace> race) const;
  virtual void OnRaceStartedReturned(Row<DServerCall> call, int error);
  // Fills in what all modes report, and counts for missions what the player has achieved.
  virtual void BuildRaceResultsCoreData(Results& outResults, Row<DRace> race, bool didWin);
  // Evaluates the server's answer to the result: ParseRaceEndData reads it, then missions and cases follow.
  virtual void OnRaceCompletedReturned(Row<DServerCall> call, int error);
  virtual std::string StatisticsName(Row<DRace> race) const;   // name under which races are counted in the player's statistics
  virtual bool CanServerRefuseWin() const { return true; }     // true if the server's answer can reject a win, with a reason
  virtual bool PaysLosers() const { return false; }            // true if players who finish without winning get a case, too
  virtual Row<DCopy> GetRaceCopy(Row<DRace>) { return this; }  // the title and the description of the race

  // ---- the caller of StartRace, SkipRace or SetRaceFinishedAsync
  void SetCaller(delegateLoaded callback);              // the caller waits until AnswerCaller is called
  void AnswerCaller(Row<DServerCall> call, int error);  // only the first answer reaches the caller

  // ---- steps for modes with their own server calls
  static void LeaveOtherMission(Row<DGameMode> next);  // leaves the current mission unless it is played in the mode "next"
  void OnRaceSkipReturned(Row<DServerCall> call, int error);
  // Has OnRaceCompletedReturned evaluate the server's answer. If that throws, still answers the caller, since the player waits for
  // the results.
  void OnRaceEndReturned(Row<DServerCall> call, int error);
  void ParseRaceEndData(Row<DServerCall> call, int error);             // shows errors to the player; doesn't answer the caller
  void ValidateServerWinConditions(Row<DServerCall> call, int error);  // counts a win as lost if the server rejects it
  void CountRaceInStatistics(Row<DRace> race) const;
  void CountRaceForMissions(bool didWin);           // call this only once the server has accepted the result
  void CheckForCaseRewards(Row<DServerCall> call);  // answers the caller, once a won case is registered
  // Saves the recording of the player's drive, and all others that are still waiting to be saved.
  static void StorePlayerReplay(const std::string& id, const KovraEngine::Replays::ReplaySaveOptions& options = {});

 private:
  delegateLoaded raceStartCallback;  // the waiting caller, also at the end of a race; empty if nobody waits

  // ---- car selection
  void OpenCarSelect(Row<DRace> race, CarSelected onSelected, const CarSelectOptions& options);
  engine::Ref<UIPopupBase> OpenLentCar(Row<DRace> race);
  engine::Ref<UIPopupBase> OpenGarage(Row<DRace> race);
  void OnCarSelected(Row<DCar> car);
  bool ValidateExtraRaceRestrictions(Row<DRace> race);
  void StartRaceWithSelectedCar();
  void RejectCar(Row<DCar> car);
  void OnCarSelectClosed(engine::Ref<UIPopupBase> popup);
  bool CanCloseCarSelect(engine::Ref<UIPopupBase> popup) const;
  bool UsesSelectedCar(Row<DRace> race) const;

  engine::Shared<UserCarData> selectedCar;
  Row<DRace> carSelectionRace;      // the race for which the player selects a car
  CarSelected carSelectedCallback;  // if set, it receives the selection and no race starts
  engine::Callback<> carSelectAbortedCallback;
  bool isCarAccepted = false;  // the player has selected a car, and it may enter the race

  // ---- server calls
  static int GetEndRaceCarDamage();             // %
  void ReadCarDamage(const DServerCall& call);  // updates the selected car
  void HandleRaceEndError(Row<DServerCall> call, int error);
  void RefreshRaceSkips();
  void OnRaceSkipsRefreshed(Row<DServerCall> call, int error);
};
