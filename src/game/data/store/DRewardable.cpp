/*
 * Implements what rewards have in common: their look by rarity, weighted random choice, and the
 * link from currencies to reward rows. A random choice first filters a sheet by IsOfRarity, then
 * draws by GetWeightFromRarity, so a reward's rarity decides both whether it can be drawn and how
 * often. Several lookups use an enum's number as a row index, so the rows of those sheets must
 * stay in the order of the enum.
 */
#include "game/data/store/DRewardable.h"
#include "engine/core/Clock.h"
#include "engine/interface/Graphics.h"
#include "game/data/Definitions.h"
#include "game/data/cars/DCustomiseUnlock.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/RarityWeights.h"
#include "game/data/sheets/common/Settings.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/data/sheets/upgrades/Powerups.h"
#include "game/data/store/Prices.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/UIColors.h"

std::string DRewardable::ToString() const {
  return "DRewardable - Name: " + Name() + " Type: " + std::string(engine::EnumNames<eRewardType>::Of(rewardType));
}

// ---- look

std::string DRewardable::GetIcon(IconType) const { return Assets::iconMissingSprite; }

engine::Color DRewardable::GetRarityColor(eRarity rarity) {
  switch (rarity) {
    case eRarity::Uncommon: return UIColors::Performance;
    case eRarity::Rare: return UIColors::Custom;
    case eRarity::Epic: return UIColors::Epic;
    case eRarity::Legendary: return UIColors::Legendary;
    default: return UIColors::Stock;
  }
}

// A value that selects several rarities, such as RareOrHigher, has no name of its own and gets
// that of Common. This also keeps its number from being used as an index into the list of names.
std::string DRewardable::GetNameOfRarity(eRarity rarity) {
  return UICopy::General_Rarity()->ToArray().at(int(IsSingleRarity(rarity) ? rarity : eRarity::Common));
}

// ---- random choice

Row<DRewardable> DRewardable::FindRandomRewardableOfRarity(eRewardType type, eRarity rarity) {
  // Copies the sheet into a list of its own row type, so the same template serves each sheet.
  auto choose = [&](const auto& sheet) { return FindRandomRewardableOfRarity(rarity, sheet.ToArray().List()); };
  switch (type) {
    case eRewardType::Powerup: return choose(Data_Upgrades::Powerups());
    case eRewardType::Car: return choose(Data_Cars::car());
    case eRewardType::CustomisationPart: {
      // The rarity applies twice, to the car and then to its part. Only one car is drawn: if it
      // has no part of this rarity, the result is null and no other car is tried.
      const Row<DCar> car = choose(Data_Cars::car());
      const Row<DPart> part = car ? FindRandomRewardableOfRarity(rarity, DPart::GetPartsForCar(car)) : nullptr;
      return part ? Definitions::Keep(std::make_unique<DCustomiseUnlock>(car, part)) : nullptr;
    }
    default: return nullptr;
  }
}

// selector: a rarity, or a value that selects several
bool DRewardable::IsOfRarity(eRarity rarity, eRarity selector) {
  switch (selector) {
    case eRarity::UncommonOrLower: return rarity <= eRarity::Uncommon;
    case eRarity::RareOrLower: return rarity <= eRarity::Rare;
    case eRarity::EpicOrLower: return rarity <= eRarity::Epic;
    case eRarity::UncommonOrHigher: return rarity >= eRarity::Uncommon;
    case eRarity::RareOrHigher: return rarity >= eRarity::Rare;
    case eRarity::EpicOrHigher: return rarity >= eRarity::Epic;
    // These three don't restrict the choice, so rewards of every rarity pass.
    case eRarity::Adaptive:
    case eRarity::Random:
    case eRarity::None: return true;
    default: return rarity == selector;
  }
}

float DRewardable::GetWeightFromRarity() const {
  const auto& weights = Data_Common::RarityWeights();  // in the order of eRarity
  // A rarity without a row weighs 0, which also covers the values that select several rarities if
  // they lie beyond the sheet's end.
  const bool hasWeight = int(rarity) >= 0 && int(rarity) < weights.Length();
  return hasWeight ? weights.Item(int(rarity))->randomWeight : 0;
}

// ---- currencies

Row<DRewardable> DRewardable::GetRewardForCurrency(eCurrencyType currency) {
  const auto& rewards = Data_Common::CurrencyRewards();  // begins with cash, gold and stars, like eCurrencyType
  // A currency whose number lies outside the sheet gives null instead of a row.
  const bool isReward = int(currency) >= 0 && int(currency) < rewards.Length();
  return isReward ? rewards.Item(int(currency)) : nullptr;
}

int DRewardable::CalculateRushCost(int64_t ticksRemaining) {
  constexpr int64_t ticksPerMinute = 60 * engine::Clock::TicksPerSecond;
  // Converted before the division to keep fractions of a minute. With 90.5 seconds left, this is
  // about 1.508 minutes, which becomes 91 seconds below; at 2 gold per minute the price is 3 gold,
  // unless the minimum is higher.
  const float minutes = float(ticksRemaining) / ticksPerMinute;
  const float seconds = std::ceil(minutes * 60);  // rounded up, since the server refuses a price below its own
  const auto settings = Data_Common::Settings().Globals();
  return Prices::Rush(seconds, settings->rushGoldPerMinute, settings->minRushGoldCost);
}

// ---- not called by the game yet

void DRewardable::GetIconAsync(engine::Ref<engine::Image> imageToPlaceIn, IconType type) const {
  if (imageToPlaceIn) imageToPlaceIn->SetSprite(GetIcon(type));
}
