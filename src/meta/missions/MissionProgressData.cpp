#include "meta/missions/MissionProgressData.h"
#include "profile/Storage.h"
#include "profile/UserData.h"
#include "profile/UserGarageData.h"
#include "race/modes/DGameMode.h"

MissionProgressData MissionProgressData::FromRace(Row<DRace> race) {
  MissionProgressData data;
  data.Race = race;
  data.SetValuesFromCurrentRaceIfRequired();
  return data;
}

void MissionProgressData::SetValuesFromCurrentRaceIfRequired() {
  if (!Race) return;
  if (!GameMode) GameMode = Race->gameMode;
  if (!Car && GameMode) Car = GameMode->GetPlayerCarDCar(Race);
  if (!UserCarData && Car) UserCarData = Storage::User().GarageData().GetTypeOfCarFromGarage(Car, false);
}
