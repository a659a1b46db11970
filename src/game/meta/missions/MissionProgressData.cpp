/*
 * Completes the data about a race step by step: the game mode comes from the race, the model from
 * the mode, and the owned car from the model.
 */
#include "game/meta/missions/MissionProgressData.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/race/modes/DGameMode.h"

MissionProgressData MissionProgressData::FromRace(Row<DRace> race) {
  MissionProgressData data{.Race = race};
  data.SetValuesFromCurrentRaceIfRequired();
  return data;
}

void MissionProgressData::SetValuesFromCurrentRaceIfRequired() {
  if (!Race) return;
  // Values that the caller has set are kept.
  if (!GameMode) GameMode = Race->gameMode;
  if (!Car && GameMode) Car = GameMode->GetPlayerCarDCar(Race);
  if (!UserCarData && Car) UserCarData = Storage::User().GarageData().GetTypeOfCarFromGarage(Car, LoanedCars::Exclude);
}
