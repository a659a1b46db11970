/*
 * Decides which cars a case can have cards of, and calculates what players are promised before
 * they open it. IsCarValidForGeneration looks the car up in the garage: for an owned car, upgrades
 * and cards decide; for a new one, the rules of the case. CaseDraw runs this check for all cars
 * before it draws anything. It also takes its total number of cards from GetGuaranteedContents, so
 * a change there affects both the promise and the draw.
 */
#include "game/meta/cases/CaseRewardGenerator.h"
#include <set>
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/upgrades/Settings.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"

// ---- permitted cars

// After a car's last upgrade, the player keeps getting cards for it until there are more than maxExcessCarCards.
static bool CanUseMoreCards(const UserCarData& car) {
  // With a limit of 100, a fully upgraded car with 100 cards still gets more, one with 101
  // doesn't. The check comes before the draw, so a single case can go past the limit.
  return !car.IsMaxUpgradeLevel() || car.GetNumberOfCards() <= Data_Upgrades::Settings().Globals()->maxExcessCarCards;
}

// Returns true if a case can give the player this car, which the player doesn't have yet.
static bool CanGiveNewCar(const DCase& dCase, const DCar& car) {
  // Skips the checks of level and special prizes. The car still matches the restriction, which the
  // caller has checked.
  if (dCase.caseType == eCaseType::IAP) return true;
  const bool isRestricted = dCase.HasCarRestriction();
  if (isRestricted && dCase.mustOwnRestrictedCar) return false;

  // Only a case with a car restriction can waive the level; without one, the flag has no effect.
  const bool ignoresLevel = isRestricted && dCase.restrictedCarIgnoresGarageLevel;
  const bool needsLevel = car.unlockType == eUnlockType::UserLevel && !ignoresLevel;
  if (needsLevel && Storage::User().UserLevel() < car.userUnlockLevel) return false;

  const bool isSpecialPrize = car.IsSpecialEventUnlocked() || car.IsHeroUnlocked() || car.IsLeagueUnlocked();
  return !isSpecialPrize;
}

bool CaseRewardGenerator::IsCarValidForGeneration(Row<DCase> dCase, Row<DCar> car) {
  if (!car->IsPlayable) return false;
  if (dCase->HasCarRestriction() && !dCase->ValidateCarRestriction(car)) return false;
  const auto owned = Storage::User().GarageData().GetTypeOfCarFromGarage(car, LoanedCars::Include);
  return owned ? CanUseMoreCards(*owned) : CanGiveNewCar(*dCase, *car);
}

// ---- promised contents

CaseRewardGenerator::GuaranteedContents CaseRewardGenerator::GetGuaranteedContents(const DCase& dCase, Row<DVersusBonus> bonus) {
  if (!bonus) bonus = DVersusBonus::GetPlayerVersusBonus();
  return {
      .cash = DVersusBonus::ConvertBonusAmount(dCase.guaranteedCash, bonus->totalBonusCash),
      .gold = DVersusBonus::ConvertBonusAmount(dCase.guaranteedGold, bonus->totalBonusGold),
      .cards = DVersusBonus::ConvertBonusAmount(dCase.totalCards, bonus->totalBonusCards),
  };
}

std::optional<int> CaseRewardGenerator::GetGuaranteedCards(eRarity rarity, const DCase& dCase, Row<DVersusBonus> bonus) {
  std::set<eRarity> availableRarities;
  for (Row<DCar> car : Data_Cars::car())
    if (car->IsPlayable && dCase.ValidateCarRestriction(car)) availableRarities.insert(car->rarity);
  if (!availableRarities.contains(rarity)) return {};

  // If all cars that match are rare, for example, so is each card, and the whole total is
  // guaranteed, including the league's bonus. With several rarities, the bonus isn't counted, as
  // its extra cards can be of any of them.
  const bool doAllCarsHaveThisRarity = availableRarities.size() == 1;
  return doAllCarsHaveThisRarity ? GetGuaranteedContents(dCase, bonus).cards : dCase.GetCardsAmountOfRarity(rarity);
}
