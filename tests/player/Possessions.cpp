/*
 * Takes a snapshot of the player's profile as a map from names to amounts, compares two snapshots,
 * and puts such a map into words. ListPossessions starts with the plain account values and passes
 * the map through the Add functions, which write entries under their own keys. Losses works on the
 * maps alone, so the snapshots can come from different moments. Keys must therefore be built the
 * same way in both.
 */
#include "tests/player/Possessions.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/missions/MissionData.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"

using namespace engine;

static void AddCars(Possessions& all) {
  for (Row<DCar> car : Data_Cars::car())
    if (const int cards = Storage::User().InventoryData().GetNumberOfCarCards(car)) all["cards of " + car->id] = cards;
  for (auto& [guid, car] : Garage().StoredCars()) {
    const std::string id = car->CarID();
    // Damage is a fraction: .25 gives 75 percent, stored below as 76. The cast drops decimals, so
    // small damage already costs a whole point.
    const float health = 100 - car->Damage() * 100;  // percent
    // A car without upgrades counts as 1. With 0, Losses couldn't tell it from a missing car.
    all[id] = 1 + car->GetUpgradeLevel();
    all["health of " + id] = 1 + int64_t(health);
    all["looks of " + id] = car->GetFavouriteCount() + car->GetAllowedFavouriteSlots();
    for (Row<DPart> part : DPart::GetPartsForCar(car->DCar())) all["parts of " + id] += car->IsPartOwned(part);
  }
}

static void AddCases(Possessions& all) {
  // Pending slot cases move into slots.
  all["cases in slots"] = Cases().NumberOfFilledSlots() + (Cases().AreAnySlotCasesPending() ? 1 : 0);
  all["instant cases"] = Cases().AreAnyInstantCasesPending() ? 1 : 0;
}

static void AddProgress(Possessions& all) {
  all["missions"] = Missions().TotalMissionsCleared();
  for (auto& mission : Missions().GetMissions()) {
    if (!mission || mission->IsClaimed()) continue;
    // The seed separates missions with the same id. Once a mission is claimed or replaced, its key
    // disappears, and Losses reports the whole amount.
    all[mission->Mission()->id + " " + std::to_string(mission->Seed())] = 1 + mission->Progress();
  }
  if (const auto versus = Progress().GetVersusInfo(Data_Gameplay::Versus().Versus_4p())) all["points"] = versus->Score();
  for (int tutorial = 0; tutorial < int(Tutorial::MAX); ++tutorial)
    all["tutorial " + std::to_string(tutorial)] = Tutorials().GetTutorialProgress(Tutorial(tutorial));
}

Possessions ListPossessions() {
  const UserData& user = Storage::User();
  Possessions all{
      {"cash", user.Cash()},
      {"gold", user.Gold()},
      {"stars", user.Stars()},
      {"level", user.RawLevel()},
  };
  AddCars(all);
  AddCases(all);
  AddProgress(all);
  return all;
}

// An item missing from the later snapshot counts as 0. Gold going from 30 to 10 gives {"gold",
// 20}; items that grew, stayed equal or are new don't appear.
Possessions Losses(const Possessions& before, const Possessions& after) {
  Possessions losses;
  for (auto& [item, amount] : before) {
    const auto found = after.find(item);
    const int64_t remaining = found == after.end() ? 0 : found->second;
    if (remaining < amount) losses[item] = amount - remaining;
  }
  return losses;
}

std::string Describe(const Possessions& items) {
  std::string text;
  for (auto& [item, amount] : items) text += (text.empty() ? "" : ", ") + std::to_string(amount) + " " + item;
  return text.empty() ? "nothing" : text;
}
