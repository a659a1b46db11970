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
  bool popupClosesOnSelection = false;         // false: once a car is selected, the popup stays open until the race has loaded
};

// Base of all game modes. A mode owns races, and accompanies one of them from the car selection to the reward case; the data of
// this race is kept here until ClearCurrentRaceData. Subclasses override single steps.
//   DGameMode.cpp        access restrictions, the player's car
//   DGameModeCars.cpp    car selection
//   DGameModeStart.cpp   server calls when a race starts, is skipped or suspended
//   DGameModeEnd.cpp     race result, the server's answer, missions, cases
class DGameMode : public DCopy {
 public:
  using Results = engine::Value::Map;                         // race results for the server
  using CarSelected = engine::Callback<bool>;                 // true if the car may enter the race
  static constexpr const char* OverrideCar = "OVERRIDE CAR";  // sent in place of a car id when the race lends the car

  std::vector<Row<DRace>> races;

  int userLevelRequired = 0;  // lowest level of the player
  int maxLevel = 0;           // the mode closes when the player reaches this level; below 1 in the data sheet: never
  eCarType restrictedCarType = eCarType::None;
  eCarTier restrictedCarTier = eCarTier::None;  // minimum tier
  eRarity restrictedCarRarity = eRarity::None;  // minimum rarity
  std::string restrictedCar;                    // id

  void Init() override;  // sets this mode on its races, and replaces a maxLevel of 0 with the highest number
  virtual eGameMode GameMode() const { return eGameMode::None; }

  // ---- access restrictions
  virtual bool IsLevelHighEnough() const;
  virtual bool IsLevelTooHigh() const;
  virtual bool IsInLevelRange() const { return IsLevelHighEnough() && !IsLevelTooHigh(); }
  // The following restrictions come from the event that runs in this mode, else from the data sheet.
  virtual std::string RestrictedCar();
  virtual eCarType RestrictedCarType();
  virtual eCarTier RestrictedCarTier();
  virtual eRarity RestrictedCarRarity();
  bool HasCarRestriction() const {  // whether the mode's data sheet itself restricts the choice of cars
    return !restrictedCar.empty() || restrictedCarType != eCarType::None || restrictedCarTier != eCarTier::None ||
        restrictedCarRarity != eRarity::None;
  }
  bool IsRaceLockedByPI(Row<DRace> race);  // true if the player's car is too weak for the race

  // ---- the player's car: the selected one, unless the race lends one
  void SelectCar(engine::Shared<UserCarData> car) { selectedCar = std::move(car); }
  virtual std::string GetPlayerCarGUID(Row<DRace> race);                           // id of the player's car for the server
  virtual KovraEngine::Vehicles::VehicleDescriptor GetPlayerCar(Row<DRace> race);  // its look
  virtual Row<DCar> GetPlayerCarDCar(Row<DRace> race);                             // its model
  virtual engine::Shared<UserCarData> GetPlayerCarData(Row<DRace> race);  // the player's own; null if the race lends the car
  virtual engine::Shared<KovraEngine::CarUpgradeData> GetPlayerCarUpgradeData(Row<DRace> race);
  virtual int GetPlayerCarPI(Row<DRace> race);

  // ---- car selection
  void ShowCarSelectAndStartRace(Row<DRace> race, const CarSelectOptions& options = {});
  // Lets the player choose a car without starting the race. The callback decides what follows.
  virtual void ShowCarSelectWithoutRace(Row<DRace> race, CarSelected onCarSelectFinished, const CarSelectOptions& options = {});
  void OnCarSelected(Row<DCar> car);
  void OnCarSelectClosed(engine::Ref<UIPopupBase> popup);
  bool CanCloseCarSelect(engine::Ref<UIPopupBase> popup) const;
  bool IsSelectedCarValid(Row<DRace> race);
  // Checks additional conditions of the race. If one isn't met, shows the reason to the player and returns false.
  virtual bool ValidateExtraRaceRestrictions(Row<DRace> race, engine::Shared<UserCarData> car);

  // ---- the start of a race. RaceStart calls the first two.
  virtual void SetAsCurrent(Row<DRace> race);  // makes the race current in the player's progress
  // Reports the start of the current race to the server. A delegateLoaded receives the server call, which may be null, and its
  // error.
  virtual void StartRace(delegateLoaded callback);
  virtual void OnRaceStartedReturned(Row<DServerCall> item, int error);
  virtual void SkipRace(Row<DRace> race, int cost, delegateLoaded callback);  // cost in gold
  void SendRaceAppSuspendedCall();                                            // the player left the app during a race
  virtual int GetOpponentCount(Row<DRace> race);
  virtual std::vector<engine::Shared<DGhost>> GetOpponentGhosts() { return {}; }
  virtual bool HasGhostReplays() { return false; }  // true if recorded players can take part as ghosts
  // Starts to load the ghosts' replays while the race loads.
  virtual engine::Routine AddGhostLoadTasks(engine::Ref<GhostLoader> ghostLoader, engine::Ref<RaceLoader> raceLoader);
  static std::vector<std::string> GetOpponentReplayIDs(const std::vector<engine::Shared<DGhost>>& ghosts);

  // ---- the end of a race
  // Sends the result to the server. The callback runs once the server has answered and a won case is registered. No mode uses
  // firstTimeComplete.
  virtual engine::Routine SetRaceFinishedAsync(bool didWin, bool firstTimeComplete, delegateLoaded callback);
  // Fills in the results, and counts the race for missions.
  virtual void BuildRaceResultsCoreData(Results& outResults, Row<DRace> race, bool didWin);
  // Adds what the race's goal counts: takedowns, air time or destruction.
  void BuildRaceResultsWinParameters(Results& outResults, Row<DRace> race) const;
  // Receives the server's answer, and has OnRaceCompletedReturned evaluate it. If that throws, still answers the caller, since the
  // player waits for the results.
  void OnRaceEndReturned(Row<DServerCall> item, int error);
  // Evaluates the answer: ParseRaceEndData reads the result, then missions and cases follow.
  virtual void OnRaceCompletedReturned(Row<DServerCall> item, int error);
  virtual void UpdateMissionProgress(const MissionProgressData& progressData);
  int GetEndRaceCarDamage() const;  // %
  virtual bool IsRaceCompleted(Row<DRace>) { return false; }
  virtual void ClearCurrentRaceData(Row<DRace> race);

  // ---- rewards. racePosition counts from 1; firstWin is true if the player had never won the race before.
  virtual void GetRaceBonuses(Row<DRace> race, int& cash, std::string& copy, bool firstWin) const;  // copy: text beside the cash
  virtual void GetRewardCaseData(Row<DRace> race, bool firstWin, int racePosition, eCaseType& caseType, Row<DCase>& specificCase);
  virtual bool PaysLosers() const { return false; }  // true if players who finish without winning get a case, too
  virtual bool WouldWinningGiveCase(Row<DRace> race, bool firstWin, int racePosition);
  // Request a won case from the server. AnswerCaller handles the server's answer.
  virtual void SetPendingCase(eCaseType caseType);
  virtual void SetPendingCase(Row<DCase> dCase);

  // ---- texts
  virtual Row<DCopy> GetRaceCopy(Row<DRace>) { return this; }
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
  // ---- steps that subclasses customise
  // The car that the mode lends for the race; null if the player chooses one.
  virtual engine::Shared<UserCarData> CarLentByMode(Row<DRace>) { return nullptr; }
  // Restricts the settings to cars that may enter the race.
  virtual void ApplyCarRestrictions(GarageGridPopupSettings& settings, Row<DRace> race) const;
  virtual std::string StatisticsName(Row<DRace> race) const;  // name under which races are counted in the player's statistics
  virtual bool CanServerRefuseWin() const { return true; }    // true if the server's answer can reject a win, with a reason

  // ---- steps that are also used by modes with their own server calls
  void OnRaceSkipReturned(Row<DServerCall> item, int error);
  void ParseRaceEndData(Row<DServerCall> item, int error);  // reads the server's answer and shows errors; doesn't answer the caller
  void ValidateServerWinConditions(Row<DServerCall> item, int error);  // counts a win as lost if the server rejects it
  void CheckForCaseRewards(Row<DServerCall> item, int error);          // answers the caller, once a won case is registered
  void AnswerCaller(Row<DServerCall> item, int error);                 // calls raceStartCallback and clears it
  static void LeaveOtherMission(Row<DGameMode> next);  // leaves the current mission unless it is played in the mode "next"
  void CountRaceInStatistics(Row<DRace> race) const;   // adds the race to the player's statistics
  // Saves the recording of the player's drive, and all others that are still waiting to be saved.
  static void StorePlayerReplay(const std::string& id, const KovraEngine::Replays::ReplaySaveOptions& options = {});

  // Answers the caller that waits for the start, the skipping or the end of a race.
  delegateLoaded raceStartCallback;
  engine::Shared<UserCarData> selectedCar;
  Row<DRace> carSelectionRace;  // the race for which the player selects a car

 private:
  engine::Ref<UIPopupBase> OpenSingleCar(Row<DRace> race);
  engine::Ref<UIPopupBase> OpenGarage(Row<DRace> race);
  bool UsesSelectedCar(Row<DRace> race) const { return selectedCar && (!race || race->carOverride.empty()); }
  void OnRaceSkipsRefreshed(Row<DServerCall> item, int error);
  void StartRaceWithSelectedCar();
  void RejectCar(Row<DCar> car);  // tells the player that the car can't enter the race
  void ShowRaceEndError(Row<DServerCall> item, int error);
  void StoreRaceEndExtras(Row<DServerCall> item, int error);
  void CountRaceForMissions();

  CarSelected carSelectedCallback;  // if set, it receives the selection and no race starts
  engine::Callback<> carSelectAbortedCallback;
  bool isCarAccepted = false;  // the player has selected a car, and it may enter the race
};
