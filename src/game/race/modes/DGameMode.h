#pragma once
#include "engine/core/Routine.h"
#include "engine/core/Value.h"
#include "game/data/DCopy.h"
#include "game/data/Enums.h"
#include "game/data/races/DRace.h"
#include "game/profile/server/DServerCall.h"

class DCar;
class DCase;
class DGhost;
class GhostLoader;
class MissionProgressData;
class RaceLoader;
class UIPopupBase;
class UserCarData;
struct GarageGridPopupSettings;
namespace KovraEngine {
class CarUpgradeData;
}
namespace KovraEngine::Vehicles {
class VehicleDescriptor;
}

// A way to play. It owns races and carries one of them from the choice of a car to the case that it wins; what belongs to
// that one race stands here until ClearCurrentRaceData. The kinds of modes replace single steps.
//   DGameMode.cpp        who may play, the player's car
//   DGameModeCars.cpp    the choice of a car
//   DGameModeStart.cpp   what the server hears when a race starts, is skipped or suspended
//   DGameModeEnd.cpp     its result, what the server makes of it, missions, cases
class DGameMode : public DCopy {
 public:
  using Results = engine::Value::Map;                         // what the server is told of a race
  using CarSelected = engine::Callback<bool>;                 // whether the car may enter
  static constexpr const char* OverrideCar = "OVERRIDE CAR";  // instead of the id of a car that the race lends

  std::vector<Row<DRace>> races;
  bool visible = true;
  int priority = 1;
  int userLevelRequired = 0, maxLevel = 0;  // open from the first on, closed from the second on
  eCarType restrictedCarType = eCarType::None;
  eCarTier restrictedCarTier = eCarTier::None;  // or better
  eRarity restrictedCarRarity = eRarity::None;  // or better
  std::string restrictedCar;                    // id

  void Init() override;  // links its races to it
  virtual eGameMode GameMode() const { return eGameMode::None; }

  // ---- who may play
  virtual bool IsLevelHighEnough() const;
  virtual bool IsLevelTooHigh() const;
  virtual bool IsInLevelRange() const { return IsLevelHighEnough() && !IsLevelTooHigh(); }
  // That of the event which runs in this mode, else the row's own.
  virtual std::string RestrictedCar();
  virtual eCarType RestrictedCarType();
  virtual eCarTier RestrictedCarTier();
  virtual eRarity RestrictedCarRarity();
  bool HasCarRestriction() const {  // of the row
    return !restrictedCar.empty() || restrictedCarType != eCarType::None || restrictedCarTier != eCarTier::None ||
        restrictedCarRarity != eRarity::None;
  }
  virtual bool IsRequiredCarOwned();
  bool IsRequiredCarCurrent();  // the selected one
  bool IsRaceLockedByPI(Row<DRace> race);

  // ---- the player's car: the selected one, unless the race lends one
  void SelectCar(engine::Shared<UserCarData> car) { selectedCar = std::move(car); }
  virtual std::string GetPlayerCarGUID(Row<DRace> race);
  virtual KovraEngine::Vehicles::VehicleDescriptor GetPlayerCar(Row<DRace> race);
  virtual Row<DCar> GetPlayerCarDCar(Row<DRace> race);
  virtual engine::Shared<UserCarData> GetPlayerCarData(Row<DRace> race);  // none: the race lends one
  virtual engine::Shared<KovraEngine::CarUpgradeData> GetPlayerCarUpgradeData(Row<DRace> race);
  virtual int GetPlayerCarPI(Row<DRace> race);
  int GetSelectedCarPI(Row<DRace> race) const;  // 0 for a car that the race lends

  // ---- the choice of a car
  void ShowCarSelectAndStartRace(Row<DRace> race, engine::Callback<> onCarSelectAborted, bool popupClosesOnSelection);
  virtual void ShowCarSelectWithoutRace(
      Row<DRace> race, CarSelected onCarSelectFinished, engine::Callback<> onCarSelectAborted, bool popupClosesOnSelection);
  void OnCarSelected(Row<DCar> car);
  void OnCarSelectClosed(engine::Ref<UIPopupBase> popup);
  bool CanCloseCarSelect(engine::Ref<UIPopupBase> popup) const;
  bool IsSelectedCarValid(Row<DRace> race);
  // false: it has told the player why
  virtual bool ValidateExtraRaceRestrictions(Row<DRace> race, engine::Shared<UserCarData> car);

  // ---- the start of a race
  virtual void SetAsCurrent(Row<DRace> race);       // in the player's progress
  virtual void StartRace(delegateLoaded callback);  // the current one
  virtual void OnRaceStartedReturned(Row<DServerCall> item, int error);
  virtual void SkipRace(Row<DRace> race, int cost, delegateLoaded callback);  // cost: gold
  void SendRaceAppSuspendedCall();                                            // the player left the game in mid-race
  virtual int GetOpponentCount(Row<DRace> race);
  virtual std::vector<engine::Shared<DGhost>> GetOpponentGhosts() { return {}; }
  virtual bool HasGhostReplays() { return false; }
  virtual engine::Routine AddGhostLoadTasks(engine::Ref<GhostLoader> ghostLoader, engine::Ref<RaceLoader> raceLoader);
  static std::vector<std::string> GetOpponentReplayIDs(const std::vector<engine::Shared<DGhost>>& ghosts);

  // ---- the end of a race
  virtual engine::Routine SetRaceFinishedAsync(bool didWin, bool firstTimeComplete, delegateLoaded callback);
  virtual void BuildRaceResultsCoreData(Results& outResults, Row<DRace> race, bool didWin);
  void BuildRaceResultsWinParameters(Results& outResults, Row<DRace> race) const;
  void OnRaceEndReturned(Row<DServerCall> item, int error);  // goes on in any case: the player waits for the results
  virtual void OnRaceCompletedReturned(Row<DServerCall> item, int error);
  virtual void UpdateMissionProgress(const MissionProgressData& progressData);
  int GetEndRaceCarDamage() const;  // %
  virtual bool IsRaceCompleted(Row<DRace>) { return false; }
  virtual bool WasGameModeJustCompleted(Row<DRace>) { return false; }
  virtual void ClearCurrentRaceData(Row<DRace> race);

  // ---- what it pays. racePosition: from 1; firstWin: never won before
  virtual void GetRaceBonuses(Row<DRace> race, int& cash, std::string& copy, bool firstWin) const;
  virtual void GetRewardCaseData(Row<DRace> race, bool firstWin, int racePosition, eCaseType& caseType, Row<DCase>& specificCase);
  virtual bool PaysLosers() const { return false; }  // a case also to whoever has finished without winning
  virtual bool WouldWinningGiveCase(Row<DRace> race, bool firstWin, int racePosition);
  virtual void SetPendingCase(eCaseType caseType);
  virtual void SetPendingCase(Row<DCase> dCase);
  void SetPendingDelayedCase(eCaseType caseType) { SetPendingCase(caseType); }
  void SetPendingDelayedCase(Row<DCase> dCase) { SetPendingCase(dCase); }

  // ---- what it says
  virtual Row<DCopy> GetRaceCopy(Row<DRace>) { return this; }
  std::string GetRaceTitle(Row<DRace> race) { return GetRaceCopy(race)->NameSplit(); }
  std::string GetRaceDescription(Row<DRace> race) { return GetRaceCopy(race)->DescriptionSplit(); }
  static std::string GetRaceShortDescription(Row<DRace> race) { return DRace::GetRaceShortDescription(race); }

 protected:
  // Where kinds of modes differ.
  virtual engine::Shared<UserCarData> LentByMode(Row<DRace>) { return nullptr; }  // its car for the race; none: the player chooses
  virtual void LimitCars(GarageGridPopupSettings& settings, Row<DRace> race) const;  // to those that may drive it
  virtual std::string StatisticsName(Row<DRace> race) const;                         // under which the player's races are counted
  virtual bool CanServerRefuseWin() const { return true; }                           // by the reason in its answer

  // Steps that modes with calls of their own use too.
  void OnRaceSkipReturned(Row<DServerCall> item, int error);
  void ParseRaceEndData(Row<DServerCall> item, int error);
  void ValidateServerWinConditions(Row<DServerCall> item, int error);
  void CheckForCaseRewards(Row<DServerCall> item, int error);
  void OnCaseHandled(Row<DServerCall> item, int error) { std::exchange(raceStartCallback, nullptr)(item, error); }
  static void LeaveOtherMission(Row<DGameMode> next);                                       // than one played in that mode
  void CountRace(Row<DRace> race) const;                                                    // in the player's statistics
  static void SavePlayerReplay(const std::string& id, bool storeLocally, bool persistent);  // with all that waits to be saved

  delegateLoaded raceStartCallback;  // who waits for the race's start, its skip or its end
  engine::Shared<UserCarData> selectedCar;
  Row<DRace> carSelectionRace;  // for which a car is chosen

 private:
  engine::Ref<UIPopupBase> OpenSingleCar(Row<DRace> race);
  engine::Ref<UIPopupBase> OpenGarage(Row<DRace> race);
  bool UsesSelectedCar(Row<DRace> race) const { return selectedCar && (!race || race->carOverride.empty()); }
  void OnRaceSkipsRefreshed(Row<DServerCall> item, int error);
  void ShowRaceEndError(Row<DServerCall> item, int error);

  CarSelected carSelectedCallback;  // set: it hears of the choice, and no race starts
  engine::Callback<> carSelectAbortedCallback;
};
